/*
 * Shows what a new client version brings, as a page of text followed by pages of pictures, and
 * offers to open the client's address or to quit. selectToggle is the page in view: page 1 is the
 * text, and page n from 2 on shows the picture at textureURLs[n - 2]. Pictures arrive through a
 * callback and are kept in textureDic under their page number. RefreshUI draws the page from these
 * fields alone, so they have to be set before it is called.
 */
#include "client/update/VersionCheckPanel.h"
#include "client/base/DiskManager.h"
#include "client/config/DescriptionFormatter.h"
#include "client/services/LMUtilities.h"
#include "client/services/OutsideAddress.h"
#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/device/Device.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/scene/World.h"
#include "engine/widgets/EventListener.h"
#include "engine/widgets/Grid.h"
#include "engine/widgets/InterfaceCamera.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Picture.h"

namespace Client
{

using Engine::Device;
using Engine::EventListener;
using Engine::Node;

namespace
{

/// In the browser or the store. The server names the address: nothing else may be started by it.
bool CanOpen(const std::string& address)
{
    const auto isOf = [&](std::string_view scheme)
    { return Engine::ToLower(address.substr(0, scheme.size())) == scheme; };
    // A known scheme is not enough: an address for which Translate gives an empty text is refused
    // too.
    return (isOf("https://") || isOf("http://") || isOf("market://")) &&
           !OutsideAddress::Translate(address).empty();
}

void OpenAddress(const std::string& address)
{
    Engine::Log::Info("opens " + address);
    OutsideAddress::Open(address);
}

/// Below the folder of pictures that are kept for a time.
constexpr std::string_view PictureFolder = "Versions";

/// The next version's pictures may have the same names: each address has a folder of its own, until others
/// are shown.
void DropPicturesBut(const std::vector<std::string>& addresses)
{
    // Fetch names its folders by the same digest of the address. If the two ever differ, pictures
    // still in use are deleted here.
    std::set<std::string> kept;
    std::ranges::transform(addresses, std::inserter(kept, kept.end()), &Engine::Md5);
    for (const auto& folder : Engine::Files::FoldersIn(DiskManager::GetTempImagePath() / PictureFolder))
    {
        // Without addresses the set is empty, and all the folders go.
        if (!kept.contains(folder.filename().string()))
        {
            Engine::Files::Delete(folder);
        }
    }
}

} // namespace

void VersionCheckPanel::OnCreated()
{
    EventListener::Get(*_buttonUpdate).onClick.Add<&VersionCheckPanel::ClickUpdate>(*this);
    EventListener::Get(*_buttonExitGame).onClick.Add<&VersionCheckPanel::ClickExit>(*this);
    EventListener::Get(*_leftButton).onClick.Add<&VersionCheckPanel::ClickLeftButton>(*this);
    EventListener::Get(*_rightButton).onClick.Add<&VersionCheckPanel::ClickRightButton>(*this);
    EventListener::Get(*_tipsPanelButtonOK).onClick.Add<&VersionCheckPanel::ClickOK>(*this);
    EventListener::Get(*_tipsPanelButtonCancel).onClick.Add<&VersionCheckPanel::ClickCancel>(*this);
}

void VersionCheckPanel::OnShowCompleted(const Values& parameters)
{
    const auto news = Need<std::string>(parameters, 0, "what is new");
    const auto pictures = Need<std::string>(parameters, 1, "the addresses of pictures");
    const auto client = Need<std::string>(parameters, 2, "the new client's address");
    TemplatePanel::OnShowCompleted(parameters);
    descText = news;
    // "a|b" gives two pictures and so three pages. An empty text is handled apart, so that it does
    // not become a picture without an address.
    textureURLs = pictures.empty() ? std::vector<std::string>() : Engine::Split(pictures, '|');
    clientURL = client;
    DropPicturesBut(textureURLs);
    InitUI();
    RefreshUI();
}

void VersionCheckPanel::InitUI()
{
    const std::pair<Engine::Label*, const char*> texts[] = {
        {_title.Get(), "ui_version_check_versionCheck"},
        {_labelButtonUpdate.Get(), "ui_version_check_update"},
        {_labelButtonExitGame.Get(), "ui_version_check_exit"},
        {_tips.Get(), "ui_version_check_desc"},
        {_tipsPanelTitle.Get(), "ui_version_check_title"},
        {_tipsPanelDesc.Get(), "ui_version_check_tips"},
        {_tipsPanelButtonOKDesc.Get(), "ui_button_ok"},
        {_tipsPanelButtonCancelDesc.Get(), "ui_button_cancel"}};
    for (const auto& [label, key] : texts)
    {
        label->SetText(DescriptionFormatter::GetInstance().DescFormat(key));
    }
    _tipsPanelNetwork->SetActive(false);
    PlaceButtons();
    // Page numbers repeat from one showing to the next, so old pictures would turn up among the
    // new ones.
    textureDic.clear();
    selectToggle = 1;
    _leftButton->SetActive(false);
    // The first page has nothing to its left, and something to its right only if there are
    // pictures.
    _rightButton->SetActive(!textureURLs.empty());
    Node& dots = _grid->GetNode();
    // There is one dot more than there are pictures: dot "0" stands for the text and dot "i" for
    // page i + 1. Two pictures give dots "0" to "2" and fetches for pages 2 and 3.
    for (size_t i = 0; i <= textureURLs.size(); ++i)
    {
        const std::string name = Engine::ToText(uint64_t(i));
        // Dots from an earlier showing are found by name and used again.
        if (dots.FindChild(name) == nullptr)
        {
            Node& dot = _pointItem->Clone(&dots);
            dot.SetName(name);
            dot.SetLocalPosition(Engine::Vector3(0));
            dot.SetLocalScale(Engine::Vector3(1));
        }
        if (i > 0)
        {
            Fetch(static_cast<int>(i) + 1);
        }
    }
    // Waits until the loop is done, so that the new dots are placed with the others.
    _grid->Reposition();
}

/// Where the server names no way to the new version, the player can only leave.
void VersionCheckPanel::PlaceButtons()
{
    const bool hasWay = CanOpen(clientURL);
    // An empty address is an ordinary case and not logged; one that was given but cannot be opened
    // is an error.
    if (!hasWay && !clientURL.empty())
    {
        Engine::Log::Error("the new version is at no address that the game opens: " + clientURL);
    }
    _buttonUpdate->SetActive(hasWay);
    if (!hasWay)
    {
        // Only x changes, to the origin of the parent, because the button no longer shares the row
        // with the other one.
        const Engine::Vector3 place = _buttonExitGame->GetLocalPosition();
        _buttonExitGame->SetLocalPosition({0, place.y, place.z});
    }
    Engine::InterfaceCamera::Select(hasWay ? _buttonUpdate.Get() : _buttonExitGame.Get()); // for Return
}

void VersionCheckPanel::Fetch(int page)
{
    const auto take = [self = Engine::Ref(this), page](const Picture& picture)
    {
        // The download can outlast the panel, hence the test of self. An empty picture is not
        // stored, so GoTo finds the page missing and fetches it again.
        if (self && picture)
        {
            // emplace keeps a picture that is already there, in case the same page was fetched
            // twice.
            self->textureDic.emplace(page, picture);
            self->RefreshUI();
        }
    };
    // Page 2 reads index 0. Page 1 must not come here: 1 - 2 wraps round to an index far beyond
    // the list.
    const std::string& address = textureURLs[static_cast<size_t>(page) - 2];
    LMUtilities::DownloadImage(address, LMUtilities::SaveType::Temp, take,
                               Engine::Concat("/", PictureFolder, "/", Engine::Md5(address)));
}

void VersionCheckPanel::RefreshUI()
{
    for (const Node* dot : _grid->GetNode().GetChildren())
    {
        if (Node* mark = dot->FindChild("Sprite"))
        {
            // Dots count from 0 and pages from 1, so page 3 marks dot "2" and unmarks the others.
            mark->SetActive(dot->GetName() == Engine::ToText(selectToggle - 1));
        }
    }
    const bool isText = selectToggle == 1;
    const auto picture = textureDic.find(selectToggle);
    const bool isHere = picture != textureDic.end();
    _desc->SetText(descText);
    _tipsPanel->SetActive(isText);
    // On a page of pictures either the picture or the loading circle shows; on the page of text
    // neither does.
    _texture->GetNode().SetActive(!isText && isHere);
    _loadingCircle->SetActive(!isText && !isHere);
    // Until the picture is here the old texture stays set, but its node is hidden above.
    if (isHere)
    {
        _texture->SetTexture(picture->second);
    }
}

void VersionCheckPanel::GoTo(int page)
{
    const int last = static_cast<int>(textureURLs.size()) + 1;
    // With two pictures the last page is 3, and GoTo(4) stays there. Without pictures the only
    // page is 1, and both arrows are hidden.
    selectToggle = std::clamp(page, 1, last);
    _leftButton->SetActive(selectToggle > 1);
    _rightButton->SetActive(selectToggle < last);
    // Comes before the fetch, so that the circle shows while the picture is on its way.
    RefreshUI();
    if (selectToggle > 1 && !textureDic.contains(selectToggle))
    {
        Fetch(selectToggle); // it may have failed
    }
}

void VersionCheckPanel::ClickLeftButton(Node&)
{
    GoTo(selectToggle - 1);
}

void VersionCheckPanel::ClickRightButton(Node&)
{
    GoTo(selectToggle + 1);
}

void VersionCheckPanel::ClickUpdate(Node&)
{
    // On a carrier's network the player is asked first: ClickOK opens the address, ClickCancel
    // only closes the question.
    if (Device::GetReachability() == Device::Reachability::Carrier)
    {
        _tipsPanelNetwork->SetActive(true);
        return;
    }
    // PlaceButtons hides the update button unless CanOpen accepts this address, so a click gets
    // here only with one that passed.
    OpenAddress(clientURL);
}

void VersionCheckPanel::ClickOK(Node&)
{
    OpenAddress(clientURL);
    _tipsPanelNetwork->SetActive(false);
}

void VersionCheckPanel::ClickCancel(Node&)
{
    _tipsPanelNetwork->SetActive(false);
}

void VersionCheckPanel::ClickExit(Node&)
{
    Engine::World::Quit();
}

} // namespace Client

DESCRIBE(Client::VersionCheckPanel, TavGameUI::TemplatePanel)
{
    Field("_title", &Self::_title);
    Field("_labelButtonUpdate", &Self::_labelButtonUpdate);
    Field("_labelButtonExitGame", &Self::_labelButtonExitGame);
    Field("_buttonUpdate", &Self::_buttonUpdate);
    Field("_buttonExitGame", &Self::_buttonExitGame);
    Field("_leftButton", &Self::_leftButton);
    Field("_rightButton", &Self::_rightButton);
    Field("_grid", &Self::_grid);
    Field("_desc", &Self::_desc);
    Field("_tips", &Self::_tips);
    Field("_texture", &Self::_texture);
    Field("_tipsPanel", &Self::_tipsPanel);
    Field("_pointItem", &Self::_pointItem);
    Field("_tipsPanelTitle", &Self::_tipsPanelTitle);
    Field("_tipsPanelDesc", &Self::_tipsPanelDesc);
    Field("_tipsPanelButtonOKDesc", &Self::_tipsPanelButtonOKDesc);
    Field("_tipsPanelButtonCancelDesc", &Self::_tipsPanelButtonCancelDesc);
    Field("_tipsPanelButtonOK", &Self::_tipsPanelButtonOK);
    Field("_tipsPanelButtonCancel", &Self::_tipsPanelButtonCancel);
    Field("_tipsPanelNetwork", &Self::_tipsPanelNetwork);
    Field("_loadingCircle", &Self::_loadingCircle);
}
