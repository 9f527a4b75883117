/*
 * Runs the window of the merchant's trades: the grid of trade slots, the row of currencies they
 * cost, the time left and the panel with his story. UpdateUI refreshes the slots in place, or has
 * CreateSaleGrid replace them when the visit or the chance to watch videos is no longer what the
 * grid was built for. FixedUpdate makes the same comparison, so an open window follows a sync or
 * the clock without being told. WinMgr opens the window and hands it the action for its closing
 * through CreateUI.
 */
#include "liveops/merchant/windows/TravelingMerchantWinController.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/VideoSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "liveops/merchant/TravelingMerchantConfig.h"
#include "liveops/merchant/windows/WinMgrMerchant.h"
#include "liveops/quests/windows/QuestWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

constexpr double SECONDS_FOR_A_VIDEO = 60;  // needed before the merchant leaves

// Without a visit this is negative, which FixedUpdate takes as the end of the visit and
// CanWatchForTrades as too little time.
double SecondsLeft() {
    const auto& visit = Main::gameConfig().travelingMerchantConfig;
    return visit ? visit->GetSecondsLeft() : -1;
}

// All three conditions must hold. With 60 seconds left a video is still offered, with 59 no
// longer.
bool CanWatchForTrades() {
    return GlobalVars::EnableVideoRewardsMerchant && QuestWinController::VideosEnabled() &&
           SecondsLeft() >= SECONDS_FOR_A_VIDEO;
}

bool SellsForRubies() {
    const auto& visit = Main::gameConfig().travelingMerchantConfig;
    return visit &&
           std::ranges::any_of(visit->saleItems, [](const auto& trade) { return trade->costKey == TagEnum::RUBIES; });
}

const DeepLinkActions MERCHANT_LINK = {{"travel", [](const DeepLinkParameters&) {
                                            // The link can be followed while no visit is active;
                                            // then a message says so in place of the window.
                                            if (GlobalVars::TravelingMerchantIsActive)
                                                WinMgr::ShowTravelingMerchantWin({});
                                            else
                                                GlobalMessage::Add(
                                                    MiscMessageMgr::GetWithLoc("traveling_merchant_away_title"));
                                        }}};

}  // namespace

void TravelingMerchantWinController::Init() {
    WindowController::Init();
    // The two slots are patterns that the grids copy. They stay hidden themselves, which is why
    // each copy is switched on after it is made.
    saleSlot->Object().SetActive(false);
    resourceSlot->Object().SetActive(false);
    flavorTextWin->SetActive(false);
    SetTitle(MiscMessageMgr::GetWithLoc("traveling_merchant_win_title"));
    constexpr const char *TITLE = "traveling_merchant_flavor_text_title",
                         *STORY = "traveling_merchant_flavor_text_body";
    flavorWinTitle->SetText(FlavorTextMgr::GetWithLoc(TITLE));
    flavorTextLabel->SetText(FlavorTextMgr::GetWithLoc(STORY));
    // Makes the callback for both buttons, one to open the story and one to close it. The rails
    // may refuse either, and open bubbles are closed so that none stays beside the panel.
    const auto show = [this](bool isShown) {
        return engine::Callback<>(this, [this, isShown] {
            if (!RailsMgr::ShouldAllowTravelingMerchantWinAction()) return;
            HideAllInfoBubbles();
            flavorTextWin->SetActive(isShown);
        });
    };
    Util::SetOnClick(infoButton, show(true));
    Util::SetOnClick(flavorWinCloseButton, show(false));
}

void TravelingMerchantWinController::Close() {
    if (!RailsMgr::ShouldAllowTravelingMerchantWinAction()) return;
    DBG::AddEventHistory("traveling_merchant_close");
    // Taken out before the window hides and run after it, so the action runs once and may itself
    // open this window with a new action, which then isn't lost.
    const auto onClose = std::exchange(m_onClose, {});
    WinMgr::HideTravelingMerchantWin();
    if (onClose) onClose();
}

void TravelingMerchantWinController::OnEnable() {
    WindowController::OnEnable();
    if (!Main::pm()) return;
    // The guide to rubies starts only if one of the trades costs them and the alliance currency is
    // switched on.
    if (SellsForRubies() && GlobalVars::EnableAllianceCurrency)
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_MERCHANT_RUBIES, "traveling_merchant_rubies");
    UpdateUI();
    Analytics::GetEvent<PopupEvent>(this).Open(PopupEvent::Name::traveling_merchant);
}

void TravelingMerchantWinController::OnDisable() {
    WindowController::OnDisable();
    HideAllInfoBubbles();
    flavorTextWin->SetActive(false);
    // OnEnable opens no event when there is no player, so there may be none to close.
    if (Analytics::IsInProgress<PopupEvent>(this)) Analytics::GetEvent<PopupEvent>(this).Close();
}

void TravelingMerchantWinController::CreateUI(const std::function<void()>& onClose) {
    m_onClose = onClose;
    // The first opening in a visit goes on from here; later ones have nothing left to mark.
    if (Main::pm()->HasSeenCurrentTravelingMerchant()) return;
    // Stored before the merchant updates his notifications, so that the update already finds this
    // visit seen.
    Main::pm()->LastTravelingMerchantHashSeen(GlobalVars::TravelingMerchantHash);
    if (const auto merchant = TagQuery::FirstOfKind(TagEnum::traveling_merchant))
        merchant->UpdateOffScreenNotifications();
}

void TravelingMerchantWinController::UpdateUI() {
    // Built anew on each call, since a trade changes the amounts the player has.
    CreateResourceGrid();
    // The two flags are opposites, so equal values mean the grid is out of date: it hides videos
    // that can be watched, or shows some that no longer can.
    if (m_visit != GlobalVars::TravelingMerchantHash || m_hidesVideos == CanWatchForTrades()) return CreateSaleGrid();
    for (TravelingMerchantSlotController* slot : m_slots) slot->UpdateUI();
}

void TravelingMerchantWinController::CreateSaleGrid() {
    // Both are noted down for the comparison in UpdateUI and FixedUpdate. Without this the grid
    // would be replaced on each tick.
    m_visit = GlobalVars::TravelingMerchantHash;
    m_hidesVideos = !CanWatchForTrades();
    // Emptied before the children go, as the pointers lead to controllers that sit on them.
    m_slots.clear();
    Util::DestroyChildren(saleGrid->Object());
    if (const auto& visit = Main::gameConfig().travelingMerchantConfig)
        for (const auto& trade : visit->saleItems) {
            // Left out of the grid altogether, so m_slots can be shorter than the list of trades
            // and its index isn't a slot id.
            if (trade->IsVideoTrade() && m_hidesVideos) continue;
            engine::SceneObject* slot = engine::AddChild(saleGrid->Object(), saleSlot->Object());
            slot->SetName("trade_" + std::to_string(trade->slotId));
            slot->SetActive(true);
            m_slots.push_back(slot->GetComponent<TravelingMerchantSlotController>());
            m_slots.back()->Init(trade->slotId);
        }
    saleGrid->repositionNow = true;
}

// One for each currency that the trades ask for.
void TravelingMerchantWinController::CreateResourceGrid() {
    // Indexes 0 to 3 get the normal tooltip; the fifth currency, at index 4, is the first flipped
    // one.
    constexpr size_t SLOTS_ON_THE_LEFT = 4;  // the tooltips of the others are flipped
    Util::DestroyChildren(resourceGrid->Object());
    // Keeps the order in which the trades first name a currency: costs of A, B and A again give
    // two slots, A and B. Locked and used up trades count too, videos don't.
    std::vector<TagEnum> currencies;
    if (const auto& visit = Main::gameConfig().travelingMerchantConfig)
        for (const auto& trade : visit->saleItems)
            if (!trade->IsVideoTrade() && std::ranges::count(currencies, trade->costKey) == 0)
                currencies.push_back(trade->costKey);
    for (size_t i = 0; i < currencies.size(); ++i) {
        engine::SceneObject* slot = engine::AddChild(resourceGrid->Object(), resourceSlot->Object());
        slot->SetActive(true);
        slot->GetComponent<TravelingMerchantResourceSlotController>()->SetupWithResource(currencies[i],
                                                                                         i >= SLOTS_ON_THE_LEFT);
    }
    resourceGrid->repositionNow = true;
}

void TravelingMerchantWinController::FixedUpdate() {
    if (!Main::pm()) return;
    const double left = SecondsLeft();
    // Hides the window directly, not through Close: the rails aren't asked, and the action for
    // closing doesn't run.
    if (left < 0) return WinMgr::HideTravelingMerchantWin();
    const auto seconds = static_cast<int64_t>(left);
    // The exchange stores the new seconds and passes on the old ones, so the label is written only
    // when its text would differ enough.
    if (UIMarkup::HasTimeChangedEnoughToUpdateString(std::exchange(m_shownSeconds, seconds), seconds))
        subtitleLabel->SetText(MiscMessageMgr::GetWithLoc("battle_time_remaining_label") + " [5DF75D]" +
                               UIMarkup::GetTimeString(left));
    // Catches a visit replaced by a sync and the moment when it gets too late for videos.
    if (m_visit != GlobalVars::TravelingMerchantHash || m_hidesVideos == CanWatchForTrades()) UpdateUI();
}

void TravelingMerchantWinController::HideAllInfoBubbles() {
    // Doesn't load the window just to close its bubbles; if there is none, nothing happens. The
    // slots call this too, so it also closes the bubble of the slot that was tapped.
    if (const auto* window = WinMgr::TravelingMerchantWin(Load::Never))
        for (TravelingMerchantSlotController* slot : window->m_slots) slot->HideInfoPanels();
}

REGISTER_WINDOW(TravelingMerchantWinController);

// --- how it opens

void WinMgr::ShowTravelingMerchantWin(const Action& onClose) {
    if (!Main::gameConfig().travelingMerchantConfig) return;
    CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    // The action is handed over only if the window really opens; otherwise it is dropped without
    // being run.
    if (Show(WindowId::TravelingMerchantWin)) TravelingMerchantWin()->CreateUI(onClose);
}

void WinMgr::UpdateTravelingMerchantWin() {
    // A closed window needs no refresh, as OnEnable draws it when it opens next.
    if (IsActive(WindowId::TravelingMerchantWin)) TravelingMerchantWin()->UpdateUI();
}

}  // namespace game
