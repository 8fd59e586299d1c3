/*
 * Shares in two ways that both begin in Take, which splits the parameters and numbers the share.
 * `prepare` finds or downloads a picture and opens the phone's chooser, whose answer arrives in
 * OnShareResult; `directFBShare` goes to the social network instead. Both report through
 * ReturnToSDK, which calls a callback at most once. The two network replies compare their number
 * with the current one and do nothing if another share has begun. Initialize must run before
 * `prepare`, as it sets the picture's path.
 */
#include "client/publisher/phone/SDKShare.h"
#include "client/base/Settings.h"
#include "client/publisher/outside/SocialNetwork.h"
#include "client/publisher/phone/LogPlugin.h"
#include "client/publisher/sdk/OrvaniSDK.h"
#include "client/publisher/wire/GameOrvaniString.h"
#include "client/publisher/wire/Preferences.h"
#include "engine/core/Describe.h"
#include "engine/core/Guard.h"
#include "engine/core/Log.h"
#include "engine/core/Random.h"
#include "engine/core/Text.h"
#include "engine/device/AndroidBridge.h"
#include "engine/device/Application.h"
#include "engine/graphics/Images.h"
#include "engine/net/Http.h"
#include "engine/net/Url.h"

namespace GameOrvani
{

using Engine::Concat;
using Engine::Images;
using Engine::Log;
using Engine::ToValue;

namespace
{

constexpr const char* PictureAddress = "MR_SHARE_IMG_URL"; // of the picture that is kept

// The phone's side answers with these numbers, 0 to 4, so their order must stay.
enum ShareResult
{
    Success,
    NotAvailable,
    Error,
    ToSocialNetwork,
    ToTwitter
};

/// Any but the last; the only one of a single one.
size_t Choose(const std::vector<std::string>& list)
{
    // With 4 entries `count` is 3 and the index 0 to 2; with 1 entry `count` is 1 and the index 0.
    // An empty list gives 0 too, so callers need at least one entry.
    const size_t count = std::max<size_t>(list.size(), 2) - 1;
    // The upper bound matters for a draw of exactly 1, which would otherwise give `count` itself.
    return std::min(static_cast<size_t>(Engine::Random::Look(0, 1) * static_cast<float>(count)), count - 1);
}

/// Bilinear, between the middles of the pixels.
Images::Pixels Rescale(const Images::Pixels& from, int width, int height)
{
    Images::Pixels to{width, height, std::vector<uint8_t>(static_cast<size_t>(width * height) * 4)};
    const auto place = [](int index, int size, int oldSize)
    {
        // The halves line up the middles. From 400 to 800 pixels, index 0 gives 0.5 * 400 / 800 -
        // 0.5 = -0.25, held at 0; index 3 gives 1.25, a quarter of the way from pixel 1 to pixel
        // 2.
        const float exact =
            (static_cast<float>(index) + 0.5f) * static_cast<float>(oldSize) / static_cast<float>(size) -
            0.5f;
        const float inside = std::clamp(exact, 0.0f, static_cast<float>(oldSize - 1));
        const int first = static_cast<int>(inside);
        // At the last pixel both neighbours are the same one, so nothing is read past the edge.
        return std::tuple(first, std::min(first + 1, oldSize - 1), inside - static_cast<float>(first));
    };
    for (int y = 0; y < height; ++y)
    {
        const auto [y0, y1, dy] = place(y, height, from.height);
        for (int x = 0; x < width; ++x)
        {
            const auto [x0, x1, dx] = place(x, width, from.width);
            for (int channel = 0; channel < 4; ++channel)
            {
                const auto at = [&](int column, int row)
                { return float(from.bytes[static_cast<size_t>((row * from.width + column) * 4 + channel)]); };
                const float low = at(x0, y0) + (at(x1, y0) - at(x0, y0)) * dx;
                const float high = at(x0, y1) + (at(x1, y1) - at(x0, y1)) * dx;
                // The cast cuts off, so the added half rounds to the nearest. A mix of bytes can't
                // leave 0 to 255.
                to.bytes[static_cast<size_t>((y * width + x) * 4 + channel)] =
                    static_cast<uint8_t>(low + (high - low) * dy + 0.5f);
            }
        }
    }
    return to;
}

} // namespace

void SDKShare::OnCreated()
{
    Engine::Guard("the share chooser",
                  [this] { chooser = Engine::AndroidBridge::Get().Make("ShareChooser", {}); });
}

void SDKShare::Initialize(const Engine::Json& info)
{
    GooglePlayId = info["Shares"]["AppPackageName"].ToText();
    AppleId = info["Shares"]["AppleID"].ToText();
    m_img_path = Engine::Application::persistentFolder / "share_icon.png";
    Engine::Guard("the share chooser", [this]
                  { Engine::AndroidBridge::Get().CallOn(chooser, "Init", {ToValue(GetNode().GetName())}); });
}

bool SDKShare::Take(const std::vector<std::string>& share_params, ShareDelegate a_callback)
{
    // Tested before anything changes: after a short list the running share keeps its number and
    // callback, and the new callback is dropped uncalled.
    if (share_params.size() <= 3)
    {
        Log::Error("Share params length error");
        return false;
    }
    // From here on, network replies to the share before are stale. Its callback is replaced
    // without being called.
    ++number;
    share_callback = std::move(a_callback);
    m_links = Engine::Split(share_params[0], '*');
    m_app = share_params[1];
    m_descs = Engine::Split(share_params[2], '*');
    m_images = Engine::Split(share_params[3], '*');
    return true;
}

void SDKShare::prepare(const std::vector<std::string>& share_params, ShareDelegate a_callback)
{
    if (Take(share_params, std::move(a_callback)))
    {
        Log::Info("Share prepare: ");
        LoadImage();
    }
}

void SDKShare::LoadImage()
{
    const int index = static_cast<int>(Choose(m_images));
    const std::string& address = m_images[static_cast<size_t>(index)];
    if (m_img_path.empty())
    {
        Log::Error("download share_icon img except: ");
        return;
    }
    // Index and address must both match, so a new address at the same place in the list is
    // downloaded again.
    if (std::filesystem::exists(m_img_path) &&
        Preferences::ReadInt(GameOrvaniString::MR_SHARE_IMG_RND) == index &&
        Preferences::ReadText(PictureAddress) == address)
    {
        StartChooser();
        return;
    }
    Log::Info("Load share image");
    // Index and address are copied, since `m_images` may belong to a newer share when the reply
    // comes.
    const auto loaded =
        [self = Engine::Ref(this), share = number, index, address](const Engine::HttpReply& reply)
    {
        if (!self || self->number != share)
        {
            return;
        }
        if (!reply.IsOk())
        {
            Log::Error("download share_icon error: " + reply.Describe());
            return;
        }
        // Proportions aren't kept: a 400 by 400 picture is stretched to twice its width but only
        // 1.05 times its height.
        constexpr int width = 800;
        constexpr int height = 420;
        const auto picture = Images::Read("share image", reply.body);
        if (!picture || !Images::WritePng(self->m_img_path, Rescale(*picture, width, height)))
        {
            Log::Error("download share_icon img except: ");
            return;
        }
        // Noted only once the file is written; otherwise a failed download would leave the old
        // picture under the new address.
        Preferences::Write(GameOrvaniString::MR_SHARE_IMG_RND, index);
        Preferences::Write(PictureAddress, address);
        self->StartChooser();
    };
    Engine::Http::Send({.url = "https://" + address}, loaded);
}

// Draws anew at each call, so a tweet may carry another description than the one the chooser was
// given.
std::string SDKShare::MakeDescription() const
{
    return Concat(m_descs[Choose(m_descs)], " ", m_custom_desc);
}

void SDKShare::StartChooser()
{
    const bool isStarted = Engine::Guard(
        "the share chooser",
        [this]
        {
            Engine::AndroidBridge::Get().CallOn(
                chooser, "createChooser",
                {ToValue(m_app), ToValue(MakeDescription()), ToValue(m_links), ToValue(m_img_path.string())});
        });
    // A chooser that didn't open will send no result, so the share ends here.
    if (!isStarted)
    {
        ReturnToSDK(false);
    }
}

void SDKShare::OnShareResult(const std::string& result)
{
    // Text that isn't a number becomes -1 and, like ToSocialNetwork, is passed over: the callback
    // stays for a later answer.
    switch (Engine::ParseInt(result).value_or(-1))
    {
    case Success:
        Log::Info("Result : Success");
        ReturnToSDK(true);
        break;
    case NotAvailable:
        Log::Info("Result : NotAvailable");
        ReturnToSDK(false);
        break;
    case Error:
        Log::Info("Result : Error");
        ReturnToSDK(false);
        break;
    case ToTwitter:
        Log::Info("Result : Twitter");
        Tweet();
        // Reported as shared once the address has been handed over; whether the player really
        // posts isn't known here.
        ReturnToSDK(true);
        break;
    default:
        break;
    }
}

void SDKShare::Tweet()
{
    // The second link, where there is one, is meant for the tweet; otherwise the first serves.
    const std::string link = m_links.size() > 1 ? m_links[1] : m_links[0];
    const std::string text = Concat(MakeDescription(), " ", link);
    // The link is escaped along with the words, so that an "&" in it doesn't end the `text`
    // parameter.
    OrvaniSDK::OpenURL(Concat(Client::Settings::GetText("publisher.twitter"),
                              "/intent/tweet?text=", Engine::Url::EscapeForm(text)),
                       {"https"});
}

void SDKShare::directFBShare(const std::string&, const std::vector<std::string>& share_params,
                             ShareDelegate a_callback)
{
    if (!Take(share_params, std::move(a_callback)))
    {
        return;
    }
    const auto done = [self = Engine::Ref(this), share = number](bool isShared)
    {
        if (self && self->number == share)
        {
            LogPlugin::log("HandleFBShare: ");
            self->ReturnToSDK(isShared);
        }
    };
    Outside<SocialNetwork>::Get().ShareLink("http://" + m_links[0], "https://" + m_images[Choose(m_images)],
                                            done);
}

void SDKShare::ReturnToSDK(bool a_bSuccess)
{
    // Emptied before the call: a repeated result finds nothing to call, and a callback that starts
    // the next share doesn't have its new callback wiped.
    if (const ShareDelegate callback = std::exchange(share_callback, {}))
    {
        callback(a_bSuccess);
    }
}

} // namespace GameOrvani

DESCRIBE(GameOrvani::SDKShare, Engine::Component)
{
    Method("OnShareResult", &Self::OnShareResult);
}
