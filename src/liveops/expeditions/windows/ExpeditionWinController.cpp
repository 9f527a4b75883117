/*
 * Draws the port's window: a row of slot cards, a picker for generals that takes the row's place,
 * and the window for claimed rewards. UpdateUI runs about once a second while the window gets its
 * updates, and at once when UpdateExpeditionWin is called. Each pass reads the slots from
 * Expeditions anew and sets up the cards again, buttons included, so a card holds no state of its
 * own about the expedition. The same pass notices slots that are out of date and asks for a
 * refresh, at most once in 30 seconds. Taps go back to Expeditions, which owns the slots.
 */
#include "liveops/expeditions/windows/ExpeditionWinController.h"

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/expeditions/ExpeditionConfig.h"
#include "liveops/expeditions/ExpeditionData.h"
#include "liveops/expeditions/ExpeditionJob.h"
#include "liveops/expeditions/Expeditions.h"
#include "liveops/expeditions/windows/AddGeneralWinController.h"
#include "liveops/expeditions/windows/WinMgrExpeditions.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/market/windows/ResourceNeed.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilUnlocks.h"

namespace game {
namespace {

const engine::TemplateComponent<ExpeditionCardController> s_expeditionCard("ExpeditionCardController");

// The slot may have a new offer by itself while the question is open, and that one costs more to replace.
void AskForAnotherOffer(int slot) {
    // The price is kept as it was when the question was put, for comparison with the one at the
    // time of the answer. If HasCrowns says no, the question isn't asked.
    const int32_t price = Expeditions::GetCrownCost(slot);
    if (!HasCrowns(price)) return;
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("expedition_another_title"),
        MiscMessageMgr::GetWithLoc("expedition_another_body", price, UIMarkup::gemsIcon), [slot, price] {
            // If the price was 5 when asked and is 8 at the yes, the player is asked again with 8.
            // At 5 or less the offer is replaced without another question.
            Expeditions::GetCrownCost(slot) > price ? AskForAnotherOffer(slot) : Expeditions::OfferAnother(slot);
        });
}

void ShowLootOfMission(const ExpeditionConfig& mission) {
    // The loot is shown in the guise of a box that can only be looked at. The table is taken for
    // the current player, so it is made at the tap and not when the card is drawn.
    MysteryBox box =
        MysteryBox::GetSimple(mission.GetDisplayName(), mission.image,
                              {"box_wood_base", "box_wood_closed", "box_wood_open"}, mission.GetLootTable(*Main::pm()));
    box.description = MiscMessageMgr::GetWithLoc("expedition_general_hint");
    WinMgr::ShowMysteryBoxWinInfoOnly(box);
}

void ShowGeneralOn(engine::Image* picture, TagEnum general) {
    Extensions::SetUISpriteNameUsingXmlId(picture, WinMgr::GetInventoryIcon(ToText(general), 0));
}

}  // namespace

void WinMgr::ShowExpeditionWin() {
    CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    // The window is filled only if Show reports success.
    if (Show(WindowId::expeditionWin)) expeditionWin()->Show();
}

void WinMgr::ShowExpeditionRewardWin(int32_t expeditionId, std::vector<LootItem> items) {
    if (Show(WindowId::expeditionRewardWin))
        expeditionRewardWin()->Show(ExpeditionConfig::Get(expeditionId), std::move(items));
}

// --- a slot

void ExpeditionCardController::SetAction(const std::string& label, std::function<void()> action) {
    m_action->SetText(label);
    m_actionButton->SetOnClick(engine::Callback<>([action = std::move(action)] {
        // RailsMgr is asked at each tap and not when the button is set up, so a change in what it
        // allows takes effect without redrawing the card.
        if (RailsMgr::ShouldAllowExpeditionWinAction()) action();
    }));
}

void ExpeditionCardController::Show(int slot, std::function<void()> pickGeneral) {
    const ExpeditionInfo* info = Expeditions::Slot(slot);
    // Zero means that there is no level to wait for. A slot without a record is shown as locked if
    // it has such a level and hidden otherwise; a slot with a record is shown in either case.
    const int dockLevel = info ? 0 : Util::GetPortRequirement(slot);
    Object().SetActive(info || dockLevel > 0);
    m_actionButton->Object().SetActive(info != nullptr);
    if (!info) return ShowLocked(dockLevel);
    // A record without a known mission is a slot that waits for its next offer. The code below
    // relies on this: null hides the details and leaves the function early, before the mission is
    // read.
    const ExpeditionConfig* mission = ExpeditionConfig::Get(info->id);
    m_details->SetActive(mission != nullptr);
    // Only an offer that hasn't started can be swapped from here; startTime is 0 until the ship
    // leaves.
    Util::SetActive(m_cycleButton.Get(), mission && info->startTime == 0);
    m_cycleButton->SetOnClick(engine::Callback<>([slot] { AskForAnotherOffer(slot); }));
    Extensions::SetUISpriteNameUsingXmlId(m_picture, mission ? mission->image : "expedition_waiting");
    m_name->SetText(mission ? mission->GetDisplayName() : MiscMessageMgr::GetWithLoc("expedition_next"));
    if (!mission) {
        // The wait can run out before the new offer has come. With refreshTime 1000 and the clock
        // at 1003 this shows 0 and not -3.
        m_time->SetText(UIMarkup::GetTimeString(std::max(0.0, info->refreshTime - Main::getTime())));
        return SetAction(std::to_string(Expeditions::GetCrownCost(slot)) + std::string(UIMarkup::gemsIcon),
                         [slot] { AskForAnotherOffer(slot); });
    }
    const PlayerModel& player = *Main::pm();
    // A ship that has left shows the crew recorded at its start. An offer shows what it would take
    // with the bonuses of this moment, so the number can still change.
    m_crew->SetText(std::to_string(info->startTime > 0 ? info->citizens : mission->GetCitizensWithBonus(player)));
    // The mission is copied into the callback, so the tap shows the loot that belongs to the card
    // as it was drawn.
    Util::SetOnClick(m_infoButton, engine::Callback<>([mission = *mission] { ShowLootOfMission(mission); }));
    ShowGeneral(*info, std::move(pickGeneral));
    // Claimable is tested before away, so a ship that is back gets the claim button whatever
    // IsAway says.
    if (info->IsClaimable()) {
        m_time->SetText(MiscMessageMgr::GetWithLoc("expedition_back"));
        SetAction(MiscMessageMgr::GetWithLoc("inventory_claim"), [slot] { Expeditions::Claim(slot); });
    } else if (info->IsAway()) {
        m_time->SetText(UIMarkup::GetTimeString(info->GetTimeLeft()));
        SetAction(MiscMessageMgr::GetWithLoc("expedition_speed_up"), [mission = *mission] {
            WinMgr::ShowSpeedUpUseWin(SpeedableTarget::Make<ExpeditionJob>(mission), {}, {});
        });
    } else {
        m_time->SetText(UIMarkup::GetTimeStringSansSeconds(mission->GetTimeWithBonus(player)));
        SetAction(MiscMessageMgr::GetWithLoc("expedition_start"), [slot] { Expeditions::Start(slot); });
    }
}

// The caller has already hidden the action button. The time is cleared because the same card may
// have shown another state before.
void ExpeditionCardController::ShowLocked(int dockLevel) {
    m_details->SetActive(false);
    Util::SetActive(m_cycleButton.Get(), false);
    m_name->SetText(MiscMessageMgr::GetWithLoc("expedition_locked", dockLevel));
    m_time->SetText("");
}

void ExpeditionCardController::ShowGeneral(const ExpeditionInfo& info, std::function<void()> pickGeneral) {
    const bool hasGeneral = info.general != TagEnum::NULL_TAG, isOffer = info.startTime == 0;
    // A chosen general stays visible while the ship is away. An empty place is shown only on an
    // offer, and only if some general is free to fill it.
    m_generalButton->SetActive(hasGeneral || (isOffer && !Expeditions::GetFreeGenerals().empty()));
    m_general->SetText(hasGeneral ? Util::GetDisplayName(info.general)
                                  : MiscMessageMgr::GetWithLoc("expedition_add_general"));
    hasGeneral ? ShowGeneralOn(m_portrait, info.general)
               : void(Extensions::SetUISpriteNameUsingXmlId(m_portrait, "expedition_no_general"));
    // Cards are reused, so once the ship has left, the empty callback has to replace the one from
    // the offer; otherwise a tap would still open the picker.
    Util::SetOnClick(m_generalButton, isOffer ? engine::Callback<>(std::move(pickGeneral)) : engine::Callback<>());
}

// --- the port

void ExpeditionWinController::Init() {
    WindowController::Init();
    m_picker->Object().SetActive(false);
}

void ExpeditionWinController::Close() {
    // With the picker open, closing only goes back to the cards; the next close shuts the window.
    m_picker->Object().IsActiveSelf() ? ShowGenerals(-1) : WindowController::Close();
}

void ExpeditionWinController::Show() {
    // Lifts the limit left from an earlier opening, so the first UpdateUI may ask for a refresh at
    // once if a slot is out of date.
    m_nextRefresh = 0;
    ShowGenerals(-1);
    UpdateUI();
    if (!Expeditions::GetFreeGenerals().empty())
        RailsMgr::GoOnceIfIdle(Tag::GetTagFromString("STAT_FTUE_EXPEDITION_GENERALS"), "expedition_generals");
}

void ExpeditionWinController::Update(float) {
    if (Main::getTime() >= m_nextUpdate) UpdateUI();
}

// Setting m_nextUpdate first means that a call from outside also puts off the next timed pass by a
// second.
void ExpeditionWinController::UpdateUI() {
    constexpr double SECONDS_BETWEEN_REQUESTS = 30;
    const double now = Main::getTime();
    m_nextUpdate = now + 1;
    // No record for slot 0 is taken as having no data yet. Otherwise the data is stale when a slot
    // that hasn't started has reached its refreshTime; ships that are away don't count.
    bool isStale = !Expeditions::Slot(0);
    for (int slot = 0; slot < std::ssize(m_cards); ++slot) {
        m_cards[static_cast<size_t>(slot)]->Show(slot, [this, slot] { ShowGenerals(slot); });
        const ExpeditionInfo* info = Expeditions::Slot(slot);
        isStale |= info && info->startTime == 0 && info->refreshTime <= now;
    }
    if (!isStale || now < m_nextRefresh) return;
    // Set before the request goes out, so a redraw that Refresh causes can't send another. After a
    // request at 100 the next may go at 130, even if the slots are still stale.
    m_nextRefresh = now + SECONDS_BETWEEN_REQUESTS;
    Expeditions::Refresh();
}

// Without a valid slot it shows the cards again.
void ExpeditionWinController::ShowGenerals(int slot) {
    m_picker->Object().SetActive(slot >= 0);
    m_cardRow->SetActive(slot < 0);
    // The picker calls back when a choice is made, which hides it and brings the cards back.
    if (slot >= 0) m_picker->Show(slot, [this] { ShowGenerals(-1); });
}

// --- what a ship has brought

void ExpeditionClaimWinController::Show(const ExpeditionConfig* mission, std::vector<LootItem> items) {
    constexpr float POP_DELAY = 0.2f;
    // The mission may be null when its id has no config; the rewards are then shown under a
    // general title.
    ShowRewards(mission ? mission->GetDisplayName() : MiscMessageMgr::GetWithLoc("expedition_title"), std::move(items),
                {}, POP_DELAY);
    AudioMgr::Play(TagEnum::ui_claim_quest);
}

void WinMgr::UpdateExpeditionWin() {
    // Load::Never keeps this call from creating the window just to update it.
    if (ExpeditionWinController* window = IfOpen(expeditionWin(Load::Never))) window->UpdateUI();
}

REGISTER_WINDOW(ExpeditionWinController);
REGISTER_WINDOW(ExpeditionClaimWinController);

}  // namespace game
