/*
 * Runs the HUD's button for the season of wars. SetActive starts loading a picture when the
 * configured address has changed, and either the downloaded texture or the default icon shows. A
 * season is new while its event id differs from the one in the local data. PlayPingAnim flashes
 * for as long as that holds, and OnClick ends it by storing the id.
 */
#include "social/war/windows/WarSeasonButton.h"

#include <exception>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/WarSettings.h"
#include "content/bundles/BundleDownloader.h"
#include "content/texts/UtilLocale.h"
#include "core/io/LocalData.h"
#include "core/log/DBG.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "social/war/WarSeasonButtonConfig.h"
#include "ui/toolkit/ExtensionsWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<WarSeasonButton> s_warSeasonButton("WarSeasonButton");

bool IsNewSeason() {
    // Without local data no season is new. OnClick relies on this: once it is past the test,
    // localData can be used.
    const auto& local = Main::Context().localData;
    return local && local->LastWarSeasonEventIdSeen != GlobalVars::WarSeasonButtonConfig->PopupEventId;
}

}  // namespace

void WarSeasonButton::SetActive(bool active) {
    // m_hasIcon makes the first showing load a picture even if the configured address equals the
    // still unset one.
    if (active && (!m_hasIcon || m_currentIconSplashUrl != GlobalVars::WarSeasonButtonConfig->IconSplashUrl))
        InitializeIcon();
    Object().SetActive(active);
}

// --- its picture

void WarSeasonButton::InitializeIcon() {
    // Both fields are set before the request, so that showing the button again during a download
    // doesn't start another.
    m_hasIcon = true;
    m_currentIconSplashUrl = GlobalVars::WarSeasonButtonConfig->IconSplashUrl;
    const std::string specific = Util::GetSpecificSplashUrl(m_currentIconSplashUrl);
    // The address travels with the request, because the configured one can change before the
    // answer comes. The button itself may be gone by then, hence the Ref.
    const auto onLoaded = [self = engine::Ref(this), address = m_currentIconSplashUrl](const std::string&,
                                                                                       const auto& job) {
        if (self) self->LoadIconFromSplashBundle(address, job);
    };
    const auto job = specific.empty() ? nullptr : Main::Context().promoSplashManager.GetJob(specific, this, onLoaded);
    // Without a job the default icon shows, and onLoaded can still replace it later.
    job ? LoadIconFromSplashBundle(m_currentIconSplashUrl, job) : LoadDefaultIconSprite();
}

void WarSeasonButton::LoadIconFromSplashBundle(const std::string& address, const std::shared_ptr<BundleJob>& job) {
    // A picture for an earlier address comes too late and is dropped.
    if (address != m_currentIconSplashUrl) return;
    engine::TexturePtr picture;
    try {
        picture = job->LoadDetachedAsset<engine::Texture>("hud_icon");
    } catch (const std::exception& error) {
        DBG::Log("Error loading icon from splash bundle at \"{0}\". Exception: {1}", DBG::ERROR, DBG::Main,
                 job->LocalPath, error.what());
    }
    // A thrown error leaves the picture null, so it ends with the default icon just like a missing
    // asset.
    if (!picture) return LoadDefaultIconSprite();
    iconTexture->SetTexture(std::move(picture));
    iconTexture->Object().SetActive(true);
    icon->Object().SetActive(false);
}

void WarSeasonButton::LoadDefaultIconSprite() {
    iconTexture->Object().SetActive(false);
    icon->Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(icon, "seasons_icon");
}

// --- the season that the player hasn't looked at

void WarSeasonButton::PlayPingAnim() {
    constexpr double PING_INTERVAL_SECONDS = 10;
    constexpr float SECONDS = 0.9f, GROWN = 1.9f;
    const double now = Main::getUnwarpedTime();
    // After a flash at second 100 the next can come at 110. The time is stored only when a flash
    // really starts, so a failed test delays nothing.
    if (!Object().IsActiveSelf() || now - m_lastPingTime < PING_INTERVAL_SECONDS || !IsNewSeason()) return;
    m_lastPingTime = now;
    engine::SceneObject& ping = pingAnim->Object();
    // The last flash left the object grown to 1.9 and transparent, so size and colour start over.
    ping.SetActive(true);
    ping.SetLocalScale(1);
    pingAnim->SetColor({});
    engine::Tween::Scale(&ping, {GROWN, GROWN, 1}, SECONDS);
    engine::Tween::Tint(&ping, engine::Color().WithAlpha(0), SECONDS);
}

void WarSeasonButton::OnClick() {
    WinMgr::ShowPromoWin(
        {.displayPromoHash = GlobalVars::WarSeasonButtonConfig->PopupEventHash, .shouldSendAnalytics = true});
    if (!IsNewSeason()) return;
    Main::Context().localData->LastWarSeasonEventIdSeen = GlobalVars::WarSeasonButtonConfig->PopupEventId;
    Main::Context().localData->QueueSave();
    // Hides a flash that is still running.
    pingAnim->Object().SetActive(false);
}

}  // namespace game
