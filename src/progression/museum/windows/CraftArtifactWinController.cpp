/*
 * Lets the player craft artifacts singly, in a batch or for a watched video. Show builds the slots
 * through SetupCraftSlots and AddSlot, and each slot draws its own price and state. A tap leads
 * back to the window, where Craft or OnVideoWatchButtonClicked checks the conditions before
 * handing over to ArtifactCrafting. Slots and callbacks refer to the configuration entries without
 * copying them, so the entries must outlive both.
 */
#include "progression/museum/windows/CraftArtifactWinController.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/VideoSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/quests/windows/QuestWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactCrafting.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/ArtifactPanels.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "services/analytics/events/AdEvents.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

using SlotType = CraftArtifactWinSlotController::CraftArtifactSlotType;

const engine::TemplateComponent<CraftArtifactWinSlotController> s_craftArtifactSlot("CraftArtifactWinSlotController");

// True means refused, with the message already shown, so callers just return.
bool SayNoRoom(ArtifactCategory category) {
    if (ArtifactCrafting::CapCheck(category)) return false;
    GlobalMessage::Add(std::string(UIMarkup::errorColor) + MiscMessageMgr::GetWithLoc("museum_craft_not_enough_room"));
    return true;
}

// Handed to the shop for missing crowns to restore the windows in order, with crafting opened
// last. Without a museum the first step is skipped.
void ReopenWorkshop() {
    if (const auto museum = TagQuery::First(TagEnum::museum)) WinMgr::ShowMuseumWin(*museum, MuseumWing::PEACE);
    WinMgr::ShowArtifactInventoryWin();
    WinMgr::ShowCraftArtifactWin();
}

// Serves both the countdown on the button and the refusal message, so the two agree.
std::string TimeToNextVideo() {
    return UIMarkup::GetTimeString(Main::pm()->GetArtifactVideoResetTime() - Main::getUnwarpedTime());
}

}  // namespace

// --- a way to craft

void CraftArtifactWinSlotController::Init(SlotType type, const ArtifactCraftableCategory& entry,
                                          std::function<void()> onTap) {
    struct Names {
        const char *button, *history;
    };
    // Guided sequences find the buttons by these names.
    constexpr Names NAMES[] = {{"SingleCraftButton", "craft_artifact_craft_single_click"},
                               {"MultiCraftButton", "craft_artifact_craft_multi_click"},
                               {"VideoCraftButton", "craft_artifact_craft_video_click"}};
    // The type is the index, so the rows must follow the order of the enum, and a new type needs a
    // row of its own.
    const Names& names = NAMES[static_cast<size_t>(type)];
    m_slotType = type;
    // Keeps the address, not a copy.
    m_craftableCategory = &entry;
    craftButton->Object().SetName(names.button);
    Util::OnTap(&craftButton->Object(), names.history, std::move(onTap));
    UpdateUI();
}

void CraftArtifactWinSlotController::UpdateUI() {
    // Nothing can be priced before Init has supplied the entry.
    if (!m_craftableCategory) return;
    const bool isMulti = m_slotType == SlotType::Multi, isVideo = m_slotType == SlotType::Video;
    const int32_t quantity = Main::gameConfig().artifactCraftingConfig->QuantityOf(m_craftableCategory->category);
    craftTitleLabel->SetText(
        MiscMessageMgr::GetWithLoc(isMulti ? "craft_artifact_multi_label" : "craft_artifact_label", quantity));
    singlePicture->SetActive(!isMulti);
    multiPicture->SetActive(isMulti);
    // Stays false for the paid slots, which hides their free label.
    const bool canWatch = isVideo && Main::pm()->CanWatchArtifactVideo();
    freeLabel->Object().SetActive(canWatch);
    if (!isVideo) {
        const TagEnum currency = m_craftableCategory->costKey;
        const int32_t cost = m_craftableCategory->GetCostWithBonus(), held = Main::pm()->GetTotalStat(currency);
        craftLabel->SetText(Util::FormatPrice(cost, currency, held));
        // Holding exactly the cost is enough: 100 held for a price of 100 enables the button.
        return Util::EnableButton(craftButton, held >= cost);
    }
    // The daily number is the configured amount plus the player's bonus, so 2 and 1 are shown as
    // 3.
    freeLabel->SetText(MiscMessageMgr::GetWithLoc(
        "video_ad_x_per_day",
        GlobalVars::VideoRewardArtifactWatchAmount + Main::pm()->GetTotalStat(TagEnum::TECH_ARTIFACT_AD_CRAFT_AMOUNT)));
    craftLabel->SetText(MiscMessageMgr::GetWithLoc("video_ad_title"));
    canWatch ? Util::BlueOutOtherButton(craftButton) : Util::GrayOutOtherButton(craftButton);
}

void CraftArtifactWinSlotController::Update(float) {
    if (m_slotType != SlotType::Video) return;
    // Remembers the previous frame to catch the end of the countdown. The change from true to
    // false calls UpdateUI once, which brings back the title and the button colour; later frames
    // do nothing.
    const bool hadCountdown = m_showsCountdown;
    m_showsCountdown = GlobalVars::EnableVideoRewardsMuseum && !Main::pm()->CanWatchArtifactVideo();
    if (m_showsCountdown)
        craftLabel->SetText(TimeToNextVideo());
    else if (hadCountdown)
        UpdateUI();
}

// --- the window

void CraftArtifactWinController::Init() {
    WindowController::Init();
    SetTitle(MiscMessageMgr::GetWithLoc("craft_artifact_title"));
    infoLabel->SetText(MiscMessageMgr::GetWithLoc("craft_artifact_info_label"));
    // This is the pattern for AddSlot, which activates its copies.
    craftSlot->SetActive(false);
    Util::OnTap(addInventoryCapButton, "craft_artifact_win_add_cap_click",
                [] { ArtifactPanels::OfferMoreRoom([] { WinMgr::RefreshArtifactWins(); }); });
    Util::OnTap(addCrownsButton, "craft_artifact_add_crowns_click", [] {
        Analytics::GetEvent<PaymentEvent>().EnterFunnel("plus", "click_plus");
        GameInputArbitrator::OnOpenWindow();
        WinMgr::ShowPurchaseCrowns({});
    });
}

void CraftArtifactWinController::Close() {
    // Emptied before the callback runs, so a callback that opens the window again can store a new
    // one, and a second Close does not repeat the old one.
    const auto onClose = std::exchange(m_onClose, nullptr);
    WindowController::Close();
    if (onClose) onClose();
}

void CraftArtifactWinController::OnDisable() {
    WindowController::OnDisable();
    // Placed here and not in Close, so it also runs when the window is disabled in another way.
    WinMgr::ShowUnseenUpgrades();
}

void CraftArtifactWinController::Show(std::function<void()> onClose) {
    m_onClose = std::move(onClose);
    // The slots must exist before UpdateUI walks through them.
    SetupCraftSlots(false);
    UpdateUI();
}

void CraftArtifactWinController::AddSlot(const char* name, SlotType type, const ArtifactCraftableCategory* entry,
                                         std::function<void()> onTap) {
    if (!entry) return;  // the configuration doesn't offer it
    engine::SceneObject* slot = engine::AddChild(*craftGrid, *craftSlot);
    slot->SetName(name);
    slot->SetActive(true);
    // Init draws the slot as well, so it is complete as soon as it has been added.
    slot->GetComponent<CraftArtifactWinSlotController>()->Init(type, *entry, std::move(onTap));
}

void CraftArtifactWinController::SetupCraftSlots(bool ignoreRails) {
    const auto* single = ArtifactCrafting::GetEntry(ArtifactCategory::ALL);
    const auto* multi = ArtifactCrafting::GetEntry(ArtifactCategory::ALL_MULTI);
    // Clears the slots of an earlier showing, which would otherwise appear twice.
    Util::DestroyChildren(*craftGrid, true);
    // Both video switches must be on. While IsArtifactInventoryFTUEActive holds, the slot is left
    // out unless ignoreRails is set.
    if (GlobalVars::EnableVideoRewardsMuseum && QuestWinController::VideosEnabled() &&
        (ignoreRails || !RailsMgr::IsArtifactInventoryFTUEActive()))
        AddSlot("btn_craft_random_video", SlotType::Video, single, [this] { OnVideoWatchButtonClicked(); });
    // Shares its entry with the video slot. The pointer may be null, but AddSlot then drops the
    // handler, so it is never dereferenced.
    AddSlot("btn_craft_random", SlotType::Single, single, [this, single] { Craft(*single); });
    // While rails are enabled the batch slot stays visible but its tap does nothing.
    AddSlot("btn_craft_random_multi", SlotType::Multi, multi, [this, multi] {
        if (!RailsMgr::IsEnabled()) Craft(*multi);
    });
    craftGrid->GetComponent<engine::Arrangement>()->Reposition();
}

void CraftArtifactWinController::UpdateUI() {
    constexpr int NEARLY_FULL = 5;
    const PlayerModel& pm = *Main::pm();
    const int32_t places = Util::GetModifiedArtifactStorageCap();
    mysteriousFragmentsLabel->SetText(Util::FormatItemCount(pm.GetTotalStat(TagEnum::MYSTERIOUS_FRAGMENT)));
    gemsLabel->SetText(NumericFormatter::ToDelimitedString(pm.GetTotalStat(TagEnum::GEMS)));
    inventoryCapLabel->SetText(
        MiscMessageMgr::GetWithLoc("artifact_inventory_capacity_label", pm.sm.GetArtifactCount(), places));
    addInventoryCapButton->SetActive(places < Util::GetMaxArtifactInventoryCap());
    // Lights up shortly before the store is full: with 50 places, from 45 artifacts on.
    addInventoryCapGlow->SetActive(pm.sm.NumArtifactsInInventory() >= places - NEARLY_FULL);
    for (engine::SceneObject* slot : craftGrid->Children())
        if (auto* row = slot->GetComponent<CraftArtifactWinSlotController>()) row->UpdateUI();
}

// The order of the checks matters: a running craft ends it silently, a craft that can be paid
// starts at once, and what remains is sorted into lack of room, lack of gems or an offer to pay
// with gems.
void CraftArtifactWinController::Craft(const ArtifactCraftableCategory& entry) {
    if (ArtifactCrafting::IsInFlight()) return;
    // Holds the entry by reference and may run much later, from the popup.
    const auto craft = [&entry] { ArtifactCrafting::TryToCraftArtifact(entry, WinMgr::ShowCrafted); };
    if (ArtifactCrafting::CanCraft(entry)) return craft();
    // Checked before the gems, so the player isn't sent to buy crowns for an artifact that would
    // not fit.
    if (SayNoRoom(entry.category)) return;
    if (Main::pm()->GetTotalStat(TagEnum::GEMS) < entry.gemCost) return WinMgr::NotEnoughCrowns(ReopenWorkshop, true);

    const std::string fragments = UIMarkup::GetResourceTextIcon(TagEnum::MYSTERIOUS_FRAGMENT);
    const std::string body =
        entry.category == ArtifactCategory::ALL_MULTI
            ? MiscMessageMgr::GetWithLoc("craft_artifact_gems_multi_confirm_body", fragments,
                                         Main::gameConfig().artifactCraftingConfig->QuantityOf(entry.category),
                                         entry.gemCost, UIMarkup::gemsIcon)
            : MiscMessageMgr::GetWithLoc("craft_artifact_gems_confirm_body", fragments, entry.gemCost,
                                         UIMarkup::gemsIcon);
    // Confirming runs the same craft as the direct path.
    WinMgr::ShowOkCancelPopup(MiscMessageMgr::GetWithLoc("craft_artifact_gems_confirm_title"), body, craft, {});
}

void CraftArtifactWinController::OnVideoWatchButtonClicked() {
    // These taps end before the click is reported, so they don't count as video clicks.
    if (ArtifactCrafting::IsInFlight() || SayNoRoom(ArtifactCategory::ALL) || AdMgr::InVideoAd) return;
    Analytics::GetEvent<FyberEvent>().VideoClick(FyberEvent::Place::Artifact);
    if (!Main::pm()->CanWatchArtifactVideo())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("video_ad_no_artifact_remaining", TimeToNextVideo()));
    // Crafting hangs on the reward callback; starting the video does not craft anything.
    const auto onRewarded = [] { ArtifactCrafting::CraftVideoArtifact(WinMgr::ShowCrafted); };
    // True means the video was accepted, and the player model is then saved at once.
    if (AdMgr::ShowVideo(GlobalVars::ArtifactIronSourcePlacement, onRewarded, [] { WinMgr::RefreshArtifactWins(); }))
        return Main::SavePlayerModel();
    // A video exists but was not shown, so neither the event nor the error message would be
    // accurate.
    if (AdMgr::IsVideoAvailable()) return;
    Analytics::GetEvent<FyberEvent>().VideoNotAvailable(FyberEvent::Place::Artifact);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("video_ad_error"));
}

REGISTER_WINDOW(CraftArtifactWinController);

}  // namespace game
