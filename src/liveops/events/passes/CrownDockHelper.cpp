/*
 * Drives the dock through a state machine that is ticked only while the player is at the peaceful
 * home and not in the map editor. From STATE_NO_ACTIVE_PASS the passes decide where to go: wait
 * for the next claim time, let a ship arrive, or stand ready for a tap. The tap sends a claim to
 * the server, and EndClaim() compares the passes with the counts taken before it, then returns to
 * the first state, where everything is decided anew. Icon, crier, bar and picture are derived from
 * the state and the passes.
 */
#include "liveops/events/passes/CrownDockHelper.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "engine/SceneObject.h"
#include "liveops/events/passes/CrownPassBoatHelper.h"
#include "liveops/events/passes/DailyLoginBonusData.h"
#include "liveops/events/passes/WinMgrPasses.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "progression/wonders/PowerCooldown.h"
#include "server/RequestLock.h"
#include "server/requests/ServerTreasurePasses.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/OffScreenNotifMgr.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperActions.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilCosts.h"
#include "world/upgrades/JobSpeedUps.h"

namespace game {
namespace {

constexpr double SECONDS_BETWEEN_SHIPMENTS = 86400;

// Held from the tap until the reply is handled. It lives outside the helper, so Reset() can't free
// it and a rebuilt dock can't send a second claim while the first is under way.
RequestLock s_claim;  // the dock's own state is forgotten in a battle

CrownPassBoatHelper* FindRoyalShip() {
    const auto container = TagQuery::First(TagEnum::crownPassBoatContainer);
    auto* helper = container ? container->Get<CrownPassBoatContainerHelper>() : nullptr;
    EntityController* boat = helper ? helper->GetBoat() : nullptr;
    return boat ? boat->Get<CrownPassBoatHelper>() : nullptr;
}

}  // namespace

int32_t CrownDockHelper::GetLevelForArt(const EntityController& entity) {
    // The table covers ages 3 to 11. Age 6 gives index 3 and so level 2, age 11 gives index 8 and
    // level 4, and age 12 falls past the end and gets 5.
    constexpr int32_t FIRST_AGE = 3, LEVELS[] = {1, 1, 1, 2, 2, 3, 3, 4, 4}, OTHERWISE = 5;
    const auto index = static_cast<size_t>(entity.GetAge() - FIRST_AGE);
    return index < std::size(LEVELS) ? LEVELS[index] : OTHERWISE;
}

bool CrownDockHelper::IsOpen() {
    return Main::IsAtPeacefulHome() && !GlobalVars::inMapEditorMode;
}

// --- the player's passes

bool CrownDockHelper::HasPass() const {
    return ec.pm->sm.HasDailyLoginBonus();
}

bool CrownDockHelper::AnyTreasurePassActive() const {
    for (const auto& [id, pass] : ec.pm->sm.GetDailyLoginBonuses())
        if (pass->HasClaimsRemaining()) return true;
    return false;
}

// Also true for a player without passes, so ask HasPass() as well where that matters, as
// ChooseState() does.
bool CrownDockHelper::AllTreasurePassesFinished() const {
    for (const auto& [id, pass] : ec.pm->sm.GetDailyLoginBonuses())
        if (!pass->isFinished) return false;
    return true;
}

bool CrownDockHelper::TreasuresReadyToClaim() const {
    return Is(STATE_READY) && AnyTreasurePassActive();
}

// The earliest claim time among the passes that still have claims decides. Without such a pass the
// result is 0, which looks like "due now", so callers that act on it must also check
// AnyTreasurePassActive().
double CrownDockHelper::GetTimeUntilNextClaim() const {
    DateTime next = DateTime::max();
    for (const auto& [id, pass] : ec.pm->sm.GetDailyLoginBonuses())
        if (pass->HasClaimsRemaining()) next = std::min(next, pass->nextClaimTime);
    return next == DateTime::max() ? 0 : Main::ConvertToUnixEpochMilliSeconds(next) - Main::getTime();
}

// --- states

void CrownDockHelper::InitOnceOnCreateNew() {
    using enum StateMachine2::StateAction;
    // These three states redraw the dock on entry. The others keep the picture they found, and
    // STATE_WAITING_FOR_SERVER has no tick handler at all: it lasts until EndClaim() or a reset
    // moves the dock on.
    for (const State state : {STATE_NO_ACTIVE_PASS, STATE_REGENERATING, STATE_READY})
        m_stateMachine.Register(state, ON_ENTER, [this] { UpdateDisplay(false); });
    m_stateMachine.Register(STATE_NO_ACTIVE_PASS, ON_TICK, [this] { ChooseState(); });
    m_stateMachine.Register(STATE_REGENERATING, ON_TICK, [this] { AwaitClaimTime(); });
    m_stateMachine.Register(STATE_WAIT_TICK, ON_TICK, [this] {
        constexpr int32_t WAIT_TICKS = 3;
        // The first two ticks only count; the third clears the counter for the next wait and moves
        // on.
        if (++m_currTick < WAIT_TICKS) return;
        m_currTick = 0;
        m_stateMachine.NextState(STATE_ARRIVING);
    });
    m_stateMachine.Register(STATE_ARRIVING, ON_TICK, [this] { AwaitShip(); });
    m_stateMachine.Register(STATE_READY, ON_TICK, [this] { AwaitTap(); });
}

void CrownDockHelper::Reset() {
    // Both fields are set because Is() reads nextState: a requested state counts at once, before
    // the machine has ticked.
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_NO_ACTIVE_PASS;
    m_pick.Forget();
    m_level = 1;
    m_currTick = 0;
    m_isShowingTownCrier = m_townCrierIsRinging = m_needsUpdateFtue = m_isMissedFinalClaimPickShowing = false;
}

void CrownDockHelper::OnAddedToSimulation() {
    // Set before the early return, so that the level is right even where the dock is closed.
    // UpdateDisplay() below builds the name of the picture from it.
    m_level = GetLevelForArt(ec);
    if (!IsOpen()) return;
    // Someone who has a pass or has seen the introduction needs at most the guide to the update.
    // Anyone else gets the introduction itself.
    if (HasPass() || OwnerTotal(TagEnum::STAT_FTUE_CROWN_PASS_INTRO) > 0)
        m_needsUpdateFtue = OwnerTotal(TagEnum::STAT_FTUE_TREASURE_PASS_UPDATE) < 1;
    else
        ec.ReadyFTUE({}, GuitarPick::Icon::FTUE);
    UpdateDisplay(false);
    UpdateOffScreenNotifications();
    DeepLinkHandler::ProcessDeepLink();
}

void CrownDockHelper::OnRemovedFromSimulation() {
    m_pick.Forget();
    m_isShowingTownCrier = false;
    OffScreenNotifMgr::Deregister(&ec);
}

void CrownDockHelper::SimTick() {
    if (!IsOpen()) return;
    m_stateMachine.Tick();
    SetShowTownCrier(AnyTreasurePassActive(), TreasuresReadyToClaim());
    UpdateOffScreenNotifications();
}

// A shipment that was due when the world was loaded lies at the dock already. A ship without one leaves.
void CrownDockHelper::ChooseState() {
    ShowBar(false);
    // The guide goes before everything else and needs neither a pass nor a shipment;
    // CollectTreasures() consumes the flag on the tap.
    if (m_needsUpdateFtue) return m_stateMachine.NextState(STATE_READY);
    const bool isDue = AnyTreasurePassActive() && GetTimeUntilNextClaim() <= 0;
    if (!isDue) SendBoatAway();
    if (!HasPass() || AllTreasurePassesFinished()) return;
    // Here the player has passes, none has a claim left, and at least one was not marked as
    // finished: its last shipment lapsed unseen. The dock stands ready so that a tap leads to
    // HandleMissedFinalClaim(), which marks the passes and so keeps this branch from being taken
    // again.
    if (!AnyTreasurePassActive()) {
        m_isMissedFinalClaimPickShowing = true;
        return m_stateMachine.NextState(STATE_READY);
    }
    m_stateMachine.NextState(isDue ? STATE_ARRIVING : STATE_REGENERATING);
    // If no ship could be created here, AwaitShip() finds none on a later tick and spawns one at
    // the starting place.
    if (isDue && !FindRoyalShip()) SpawnBoat(GlobalVars::CrownPassBoatTargetLoc);
}

void CrownDockHelper::AwaitClaimTime() {
    ShowBar(true);
    if (!AnyTreasurePassActive()) return m_stateMachine.NextState(STATE_NO_ACTIVE_PASS);
    // The old ship has to be gone first, because AwaitShip() takes whatever ship it finds for the
    // arriving one.
    if (GetTimeUntilNextClaim() <= 0 && !FindRoyalShip()) m_stateMachine.NextState(STATE_WAIT_TICK);
}

void CrownDockHelper::AwaitShip() {
    const CrownPassBoatHelper* ship = FindRoyalShip();
    // A later tick looks for the new ship again, so a failed creation is simply retried.
    if (!ship) return SpawnBoat(GlobalVars::LeagueBoatStartingLoc);
    ShowBar(!ship->IsAtDock());
    if (ship->IsAtDock()) m_stateMachine.NextState(STATE_READY);
}

// The last shipment lapses at the end of its day, also while its ship lies here.
void CrownDockHelper::AwaitTap() {
    // The guide and the missed final claim hold the dock in this state without a claimable
    // shipment, so both flags must be clear before it may leave.
    if (!m_needsUpdateFtue && !m_isMissedFinalClaimPickShowing && !AnyTreasurePassActive())
        m_stateMachine.NextState(STATE_NO_ACTIVE_PASS);
}

void CrownDockHelper::SpawnBoat(engine::Vector3 place) {
    EntityController* container = EntityFactory::CreateEntityByConfig(TagEnum::crownPassBoatContainer, *ec.pm);
    if (!container) return;
    // Place and level are set before the container joins the simulation, since joining is what
    // makes the boat embark.
    container->ForcePosition(place);
    container->isobody->MarkPositionSafeForPersistence();
    container->ShowGroupObjects("boat");
    if (EntityController* boat = container->Get<CrownPassBoatContainerHelper>()->GetBoat())
        boat->SetLevel(GetLevelForArt(ec));
    Main::AddToSimulation(container);
}

void CrownDockHelper::SendBoatAway() {
    if (CrownPassBoatHelper* ship = FindRoyalShip()) ship->Depart();
}

// --- a shipment

bool CrownDockHelper::CanHarvest() const {
    if (!IsOpen()) return false;
    // The guide and unseen sales make the dock tappable in every state, even without a pass.
    // CollectTreasures() then sorts out what the tap means.
    if (m_needsUpdateFtue || !ec.pm->HasSeenAllTreasurePassSales()) return true;
    return HasPass() && Is(STATE_READY);
}

void CrownDockHelper::OpenWindow() const {
    WinMgr::ShowCrownPassWin(ec, {});
}

void CrownDockHelper::CollectTreasures() {
    // The order of these checks decides what a tap does: guide, missed final claim, plain window,
    // and only then a claim. The flag is cleared while it is read, so the guide starts once.
    if (std::exchange(m_needsUpdateFtue, false)) {
        m_stateMachine.NextState(STATE_NO_ACTIVE_PASS);
        return RailsMgr::Go("TreasurePass_Update");
    }
    if (m_isMissedFinalClaimPickShowing) return HandleMissedFinalClaim();
    if (!TreasuresReadyToClaim()) return OpenWindow();
    // Taken after the other exits, so none of them can return with the lock still held.
    if (!s_claim.TryHold()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));

    ClaimCounts before;
    // Must be recorded before the request goes out: EndClaim() recognizes an unloaded pass by its
    // count having grown, for example from 4 to 5.
    for (const auto& [id, pass] : ec.pm->sm.GetDailyLoginBonuses()) before.emplace_back(id, pass->CountClaimedDays());
    m_stateMachine.NextState(STATE_WAITING_FOR_SERVER);
    ShowBar(true);
    ServerHVMREST::HarvestTreasurePassTreasures(
        [before = std::move(before), crowns = OwnerTotal(TagEnum::GEMS)](const JsonValue& reply) {
            // Everything is captured by value, since the reply may have to wait until the player
            // is home again.
            JobSpeedUps::OnceHome([=] {
                // Released before the dock is looked up, so that the lock is freed even if there
                // is no dock now.
                s_claim.Release();
                const auto dock = TagQuery::FirstOfKind(TagEnum::crown_dock);  // a battle rebuilds the city
                if (dock) dock->Get<CrownDockHelper>()->EndClaim(reply, before, crowns);
            });
        });
}

void CrownDockHelper::EndClaim(const JsonValue& reply, const ClaimCounts& before, int32_t crownsBefore) {
    // Leaves the waiting state first, so that each return below, also the one after an error, lets
    // the dock choose its state again.
    m_stateMachine.NextState(STATE_NO_ACTIVE_PASS);
    if (reply.IsNull())
        return GlobalMessage::Add(std::string(UIMarkup::errorColor) + MiscMessageMgr::GetWithLoc("crown_pass_error"));
    if (const PassList unloaded = FindUnloaded(before); !unloaded.empty()) {
        if (const int32_t crowns = CountCrowns(unloaded, crownsBefore); crowns > 0) {
            ec.pm->SimAdd(TagEnum::PAID_GEMS, crowns);
            ec.pm->UpdateConditional(ConditionalID::BuyCrowns, crowns, {}, true);
        }
        // Saved after the crowns were added, so that the saved player includes them.
        Main::SavePlayerModelImmediate();
        ShowUnloading(unloaded.size() > 1);
    } else if (AnyTreasurePassActive() && GetTimeUntilNextClaim() <= 0) {
        ServerHVMREST::GetTreasurePassInfo([](const JsonValue&) {});  // what is known here is out of date
    }
    if (!IsOpen()) return;  // finished passes are shown after the layout editor is closed
    // Queue first: ShowFinishedPass() opens only what is in that queue.
    QueueFinishedPasses();
    ShowFinishedPass();
}

void CrownDockHelper::ShowUnloading(bool areSeveral) {
    const engine::Vector3 place = IsoTransform::iso2Screen(ec.isobody->position());
    ParticleEffectsMgr::Play(TagEnum::cratepop, place, ec.GetFootprintSize());
    BubbleText::Fire(UIMarkup::GetResourceTextIcon(TagEnum::TREASURE) +
                         MiscMessageMgr::GetWithLoc(areSeveral ? "treasure_pass_all_shipments_claimed"
                                                               : "treasure_pass_shipment_claimed"),
                     place);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("reward_wait_message"));
}

CrownDockHelper::PassList CrownDockHelper::FindUnloaded(const ClaimCounts& before) const {
    PassList unloaded;
    for (const auto& [id, claimed] : before) {
        // A pass that is no longer held is skipped.
        const auto* held = ec.pm->sm.GetDailyLoginBonuses().Find(id);
        if (held && (*held)->CountClaimedDays() > claimed) unloaded.push_back(held->get());
    }
    return unloaded;
}

// Counts the crowns of these shipments as paid crowns. The server has credited them already.
int32_t CrownDockHelper::CountCrowns(const PassList& unloaded, int32_t crownsBefore) const {
    int32_t crowns = 0;
    for (const DailyLoginBonusData* pass : unloaded) {
        Analytics::GetEvent<TreasurePassEvent>().Claim(pass->passId, pass->GetCurrentDay());
        // A pass without crowns among its rewards is still reported as claimed above, but adds
        // nothing. Passes with 50, 20 and no crowns give 70.
        const SaleItem* item = Util::GetCrownsSaleItem(pass->dailyRewards);
        if (!item) continue;
        crowns += item->amount;
        Analytics::EarnEvent({.action = "harvest",
                              .category = "building",
                              .classification = "economy",
                              .currency = TagEnum::GEMS,
                              .objectName = pass->id,
                              .objectLevel = 1,
                              .paid_amount = item->amount,
                              .wallet_size = crownsBefore,
                              .cap = ec.pm->GetTotalMaxStat(TagEnum::GEMS)});
    }
    return crowns;
}

void CrownDockHelper::QueueFinishedPasses() {
    // The exchange runs only for passes without claims left and yields the old mark, so a pass is
    // marked and queued the first time and passed over afterwards.
    for (const auto& [id, pass] : ec.pm->sm.GetDailyLoginBonuses())
        if (!pass->HasClaimsRemaining() && !std::exchange(pass->isFinished, true))
            ec.pm->sm.AddFinishedDailyLoginBonus(id);
}

void CrownDockHelper::ShowFinishedPass() const {
    if (const auto id = ec.pm->sm.GetNextFinishedDailyLoginBonus())
        WinMgr::ShowCrownPassWin(ec, {.id = *id, .isFinalClaim = true});
}

void CrownDockHelper::HandleMissedFinalClaim() {
    m_isMissedFinalClaimPickShowing = false;
    m_stateMachine.NextState(STATE_NO_ACTIVE_PASS);
    // Marks the passes before the state machine ticks again; otherwise ChooseState() would find
    // the same missed claim once more.
    QueueFinishedPasses();
    ShowFinishedPass();
}

void CrownDockHelper::DisableFTUE() {
    // The state changes only if the guide was pending, so that a call at another time doesn't
    // interrupt a shipment.
    if (std::exchange(m_needsUpdateFtue, false)) m_stateMachine.NextState(STATE_NO_ACTIVE_PASS);
}

// --- what the player sees

GuitarPick::Icon CrownDockHelper::ChoosePick() const {
    // Follows the order of the checks in CollectTreasures(), so that the icon matches what the tap
    // will do.
    if (m_needsUpdateFtue || m_isMissedFinalClaimPickShowing) return GuitarPick::Icon::FTUE;
    return TreasuresReadyToClaim() ? GuitarPick::Icon::Treasure_Pass : GuitarPick::Icon::New_Treasure_Pass;
}

// The tutorial's icon comes from its own helper.
void CrownDockHelper::UpdateOffScreenNotifications() {
    if (!IsOpen() || !ec.InSimulation) return m_pick.Hide();
    const bool hasNews = m_needsUpdateFtue || m_isMissedFinalClaimPickShowing || TreasuresReadyToClaim() ||
                         !ec.pm->HasSeenAllTreasurePassSales();
    // The tutorial alone is reason enough for the arrow, but then the function stops before
    // touching the dock's own icon.
    hasNews || ec.IsFTUEReady() ? OffScreenNotifMgr::Register(&ec) : OffScreenNotifMgr::Deregister(&ec);
    if (ec.IsFTUEReady()) return;
    // While a claim is under way the icon stays hidden even if there are unseen sales, and with it
    // ShouldHarvestOnTap() is false.
    if (!hasNews || Is(STATE_WAITING_FOR_SERVER)) return m_pick.Hide();
    m_pick.Show(ChoosePick());
    // Asked through IsShown() because Show() returns null for an icon it reuses, and because there
    // may be no overlay to hold one.
    if (m_pick.IsShown()) m_pick.Get()->Object().SetLocalPosition(GlobalVars::CrownDockGuitarPickPosition);
}

void CrownDockHelper::UpdateDisplay(bool) {
    if (!ec.ShowDisplayState("level_" + std::to_string(m_level))) return;
    const bool isFilled = IsOpen() && TreasuresReadyToClaim();
    ec.display->ChangeCrownDockDisplayState(isFilled ? TagEnum::filled : TagEnum::empty);
    // Clearing the flag also gets the call below past its early return, so that a crier who should
    // be there is put into the new picture.
    m_isShowingTownCrier = false;  // the new picture comes without him
    SetShowTownCrier(IsOpen() && ec.InSimulation && AnyTreasurePassActive(), isFilled);
}

void CrownDockHelper::SetShowTownCrier(bool show, bool isRinging) {
    // Ringing matters only while he is shown: a change of it for a hidden crier does nothing.
    if (show == m_isShowingTownCrier && (!show || isRinging == m_townCrierIsRinging)) return;
    m_isShowingTownCrier = show;
    m_townCrierIsRinging = isRinging;
    // Both groups are hidden before one is shown, so he can't appear twice.
    ec.HideGroupObjects("ringing");
    ec.HideGroupObjects("idle");
    if (show) ec.ShowGroupObjects(isRinging ? "ringing" : "idle");
}

// Not while the icon of a new offer is shown, as it has the same place.
void CrownDockHelper::ShowBar(bool isShown) const {
    const bool hasRoom = !m_pick.IsShown() || ChoosePick() != GuitarPick::Icon::New_Treasure_Pass;
    PowerCooldown::ShowBar(ec, isShown && hasRoom);
}

void CrownDockHelper::RenderTick() {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay || !overlay->IsProgressBarActive() || !IsOpen()) return;
    // The bar shows the part of the day that has passed: with 21600 left, it stands at 64800 of
    // 86400, three quarters. During STATE_WAIT_TICK it is left as it was, and the other states
    // replace the time with a text.
    if (Is(STATE_REGENERATING))
        PowerCooldown::UpdateBar(ec, SECONDS_BETWEEN_SHIPMENTS - GetTimeUntilNextClaim(), SECONDS_BETWEEN_SHIPMENTS);
    else if (!Is(STATE_WAIT_TICK))
        overlay->UpdateProgressBarText(
            MiscMessageMgr::GetInterned(Is(STATE_ARRIVING) ? "royal_ship_arriving" : "royal_ship_processing").Text());
}

void CrownDockHelper::Select() {
    Analytics::GetEvent<PopupEvent>(&ec).Click(ToText(ec.entityId));
}

void CrownDockHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    ActionIconData& icon = list.emplace_back(ActionIconData::Make("action_crown_pass", "crown_pass_action"));
    icon.action = ActLater<CrownDockHelper>(ec, [](auto& dock) { dock.OpenWindow(); });
}

REGISTER_HELPER(CrownDockHelper, CrownDockHelperConfig);

}  // namespace game
