/*
 * Runs the merchant's figure in the city and the empty place that stands there between visits. On
 * each tick the merchant first checks whether the visit is over and, if so, ends it and leaves the
 * simulation; otherwise, at the peaceful home, he greets once, updates his mark and reminds of
 * trades when it is time. The debris helper does the reverse and leaves when a visit begins. Both
 * read the visit from global state that they don't own.
 */
#include "liveops/merchant/TravelingMerchantHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "liveops/FirstAges.h"
#include "liveops/merchant/TravelingMerchantConfig.h"
#include "liveops/merchant/TravelingMerchantVisit.h"
#include "liveops/merchant/windows/WinMgrMerchant.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/OffScreenNotifMgr.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

void TravelingMerchantHelper::Reset() {
    m_guitarPick = nullptr;
    m_reminderInterval = GlobalVars::ReminderTime;
    m_reminderStartTime = Main::getTime();
    m_force = false;
}

void TravelingMerchantHelper::UpdateDisplay(bool) {
    ec.ShowDisplayState("default");
}

// The -1 makes SimTick treat a missing visit like one that has ended.
double TravelingMerchantHelper::GetDuration() const {
    const auto& visit = Main::gameConfig().travelingMerchantConfig;
    return visit ? visit->GetSecondsLeft() : -1;
}

bool TravelingMerchantHelper::IsGuitarPickEnabled() const {
    return m_guitarPick && m_guitarPick->IsOf(ec) && m_guitarPick->Object().IsActiveSelf();
}

void TravelingMerchantHelper::OnAddedToSimulation() {
    ec.ChangeDisplayState(TagEnum::idle);
    const bool isAtHome = Main::IsAtPeacefulHome();
    // Away from the peaceful home the figure is hidden, and SimTick then does no more than watch
    // for the end of the visit.
    if (ec.display) isAtHome ? ec.display->Show() : ec.display->Hide();
    if (isAtHome) UpdateOffScreenNotifications();
}

// Moves the camera to a new merchant once, when no window, guide or placing is active.
void TravelingMerchantHelper::Greet() {
    if (Main::pm()->GetTravelingMerchantHash() == GlobalVars::TravelingMerchantHash) return;
    // Returns before the hash is stored, so the greeting is put off to a later tick and not lost.
    if (GlobalVars::isPurchasingBuilding || WinMgr::IsAnyWindowOpen() || RailsMgr::IsEnabled()) return;
    // Stored before the skipAll check, so a skipped greeting counts as given and doesn't come up
    // later.
    Main::pm()->SetTravelingMerchantHash();
    Main::SavePlayerModel();
    if (RailsMgr::skipAll) return;
    Util::VisitEntity(ec, [](EntityController& merchant) {
        ParticleEffectsMgr::Play(TagEnum::fireworks, merchant);
        AudioMgr::Play(TagEnum::fireworks);
    });
}

void TravelingMerchantHelper::UpdateOffScreenNotifications() {
    const bool isNews = Main::IsAtPeacefulHome() && GlobalVars::TravelingMerchantIsActive && !ec.IsFTUEReady() &&
                        !Main::pm()->HasSeenCurrentTravelingMerchant();
    // A mark that now belongs to another entity must not be switched on or off from here, so the
    // reference is dropped.
    if (m_guitarPick && !m_guitarPick->IsOf(ec)) m_guitarPick = nullptr;
    // Without an overlay component no mark can be attached yet; a later tick tries again.
    if (isNews && !m_guitarPick && ec.GetOverlayComponent())
        m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::Traveling_Merchant);
    if (m_guitarPick) m_guitarPick->Object().SetActive(isNews);
    isNews ? OffScreenNotifMgr::Register(&ec) : OffScreenNotifMgr::Deregister(&ec);
}

void TravelingMerchantHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!Main::gameConfig().travelingMerchantConfig) return;
    list.push_back({.title = MiscMessageMgr::GetInterned("action_trade"),
                    .id = "action_traveling_merchant",
                    .time = GetDuration(),
                    .icon = "merchant_action",
                    .action = [this] { ShowWindow(); }});
}

void TravelingMerchantHelper::DoHarvest(HarvestOptions) {
    // CanHarvest and ShouldHarvestOnTap depend on the same mark, so while it shows, a harvesting
    // tap opens the window.
    if (IsGuitarPickEnabled()) ShowWindow();
}

void TravelingMerchantHelper::ShowWindow() {
    WinMgr::ShowTravelingMerchantWin({});
    // Opening the window sets the reminders back to their first, shortest interval.
    m_reminderInterval = GlobalVars::ReminderTime;
    m_reminderStartTime = Main::getTime();
}

void TravelingMerchantHelper::SimTick() {
    if (GetDuration() < 0) {
        // Ends the visit and removes the notification before the entity leaves the simulation. The
        // return keeps the steps below from running on a merchant who has gone.
        TravelingMerchantVisit::End();
        OffScreenNotifMgr::Deregister(&ec);
        return Main::RemoveFromSimulation(&ec);
    }
    if (!Main::IsAtPeacefulHome()) return;
    Greet();
    UpdateOffScreenNotifications();
    if (Main::getTime() - m_reminderStartTime > m_reminderInterval) RemindOfTrades();
}

// Some reminders are skipped at random, but never two in a row. The interval grows each time.
void TravelingMerchantHelper::RemindOfTrades() {
    constexpr int32_t CHANCE = 85, ALL = 100;
    constexpr engine::Color YELLOW{1, 1, 0.25f, 1};
    // A draw of 40 shows the reminder. A draw of 90 skips it and sets m_force, so the next one
    // shows whatever is drawn, and that clears the flag again.
    const bool isShown = Util::RandomRange(0, ALL) < CHANCE || m_force;
    if (isShown) BubbleText::Fire(MiscMessageMgr::GetWithLoc("traveling_merchant_trades_available"), ec, YELLOW);
    m_force = !isShown;
    // With a ReminderTime of 60 the waits are 60, 120, 180 seconds and so on. A skipped reminder
    // lengthens the interval too.
    m_reminderInterval += GlobalVars::ReminderTime;
    m_reminderStartTime = Main::getTime();
}

// --- between two visits

void TravelingMerchantDebrisHelper::SimTick() {
    const std::string& hash = GlobalVars::TravelingMerchantHash;
    // The hash alone decides here, not the visit's configuration: both an empty hash and "0" keep
    // the empty place standing.
    if (!hash.empty() && hash != "0") Main::RemoveFromSimulation(&ec);
}

void TravelingMerchantDebrisHelper::ShowDebrisPopup() const {
    // Without a player model the age is unknown, and the text about the absent merchant is used.
    const bool isTooEarly = ec.pm && ec.pm->GetAge() < FIRST_AGE_OF_MERCHANTS;
    WinMgr::ShowOkClosePopup(
        MiscMessageMgr::GetWithLoc(isTooEarly ? "traveling_merchant_age_req_title" : "traveling_merchant_away_title"),
        MiscMessageMgr::GetWithLoc(isTooEarly ? "traveling_merchant_age_req_body" : "traveling_merchant_away_body"),
        [] {
            // The popup may be absent when the button's action runs, hence the null check.
            if (PopupWinController* popup = WinMgr::okCloseWin(Load::Never)) popup->CloseAll();
        },
        MiscMessageMgr::GetWithLoc("leaderboard_progress_confirm"));
}

REGISTER_HELPER(TravelingMerchantHelper, TravelingMerchantHelperConfig);
REGISTER_HELPER(TravelingMerchantDebrisHelper, TravelingMerchantDebrisHelperConfig);

}  // namespace game
