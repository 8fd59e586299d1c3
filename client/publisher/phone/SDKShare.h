#pragma once

#include "engine/core/Json.h"
#include "engine/core/Value.h"
#include "engine/scene/Component.h"

namespace GameOrvani
{

/// Shares links with a text and a picture: by whatever the phone offers, or straight on the social network.
/// One at a time; a new one takes the place of the last.
class SDKShare : public Engine::Component
{
public:
    using ShareDelegate = std::function<void(bool isShared)>;

    std::string GooglePlayId; // the game's package, for links to the store
    std::string AppleId;

    void Initialize(const Engine::Json& info);
    /// Links, the application's name, descriptions, pictures: lists are parted by "*", addresses have no
    /// scheme. A picture that can't be had ends it without a word.
    void prepare(const std::vector<std::string>& share_params, ShareDelegate a_callback);
    void directFBShare(const std::string& a_fbTo, const std::vector<std::string>& share_params,
                       ShareDelegate a_callback);
    /// Follows every description from now on.
    void UpdateCustomDesc(const std::string& a_desc) { m_custom_desc = a_desc; }
    void ReturnToSDK(bool a_bSuccess);

    /// What became of it, as a number: see the source.
    void OnShareResult(const std::string& result);

private:
    void OnCreated() override;
    [[nodiscard]] bool Take(const std::vector<std::string>& share_params, ShareDelegate a_callback);
    void LoadImage();
    void StartChooser();
    void Tweet();
    std::string MakeDescription() const;

    ShareDelegate share_callback;
    std::string m_app;
    std::vector<std::string> m_links, m_descs, m_images;
    std::filesystem::path m_img_path;
    std::string m_custom_desc;
    Engine::Value chooser;
    int number = 0; // of the share: pictures of earlier ones come too late
};

} // namespace GameOrvani
