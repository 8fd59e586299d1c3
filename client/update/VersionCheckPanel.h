#pragma once

#include "client/ui/panels/TemplatePanel.h"
#include "engine/graphics/Texture2D.h"

namespace Engine
{
class Grid;
class Label;
class Picture;
} // namespace Engine

namespace Client
{

/// The program is too old for the server: tells what the new one brings, on a page of text and pages of
/// pictures, and leads to it.
class VersionCheckPanel : public TavGameUI::TemplatePanel
{
public:
    template <class T> using Link = Engine::Link<T>;
    Link<Engine::Label> _title, _labelButtonUpdate, _labelButtonExitGame;
    Link<Engine::Node> _buttonUpdate, _buttonExitGame, _leftButton, _rightButton;
    Link<Engine::Grid> _grid; // of the page dots
    Link<Engine::Label> _desc, _tips;
    Link<Engine::Picture> _texture;
    Link<Engine::Node> _tipsPanel; // the page of text
    Link<Engine::Node> _pointItem; // a dot; its child "Sprite" marks the page in view
    Link<Engine::Label> _tipsPanelTitle, _tipsPanelDesc, _tipsPanelButtonOKDesc, _tipsPanelButtonCancelDesc;
    Link<Engine::Node> _tipsPanelButtonOK, _tipsPanelButtonCancel;
    Link<Engine::Node> _tipsPanelNetwork; // asks before it costs mobile data
    Link<Engine::Node> _loadingCircle;

    /// With the text, the pictures' addresses joined by "|", and where the new program is: nowhere, if empty.
    void OnShowCompleted(const Values& parameters) override;

private:
    using Picture = Engine::Held<Engine::Texture2D>;

    void OnCreated() override;
    void ClickUpdate(Engine::Node&);
    void ClickExit(Engine::Node&);
    void ClickLeftButton(Engine::Node&);
    void ClickRightButton(Engine::Node&);
    void ClickOK(Engine::Node&);
    void ClickCancel(Engine::Node&);

    void InitUI();
    void PlaceButtons();
    void RefreshUI();
    void GoTo(int page);
    void Fetch(int page);

    int selectToggle = 1; // the page: 1 is the text
    std::string descText;
    std::vector<std::string> textureURLs;
    std::string clientURL;
    std::map<int, Picture> textureDic; // by page
};

} // namespace Client
