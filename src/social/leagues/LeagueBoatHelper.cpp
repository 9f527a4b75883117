/*
 * Runs the league boat through a state machine: IDLE passes straight to ARRIVING, and
 * READY_TO_TAP, RETURNING and CLEANING_UP follow. SimTick drives both the states and the voyage,
 * and stands still away from the peaceful home. A tap leads through DoHarvest to a choice of
 * reward, Claim sends that choice to the server, and HandleClaim sends the boat away once the
 * answer is good. The choice is part of the save, so an interrupted claim can be taken up again.
 */
#include "social/leagues/LeagueBoatHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/campaign/VictoryChest.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/SceneObject.h"
#include "liveops/inbox/InventoryItem.h"
#include "liveops/inbox/windows/ChooseRewardWinController.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/requests/ServerLeagues.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/LeagueEvents.h"
#include "social/leagues/LeagueDockHelper.h"
#include "social/leagues/LeagueObj.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/rules/UtilItemKeys.h"

namespace game {

// --- states

void LeagueBoatHelper::InitOnceOnCreateNew() {
    using enum StateMachine2::StateAction;
    m_stateMachine.Register(IDLE, ON_ENTER, [this] {
        constexpr float FADE_SECONDS = 3;
        GoTo(ARRIVING);
        if (ec.display) ec.display->FadeIn({}, FADE_SECONDS);
    });
    m_stateMachine.Register(ARRIVING, ON_ENTER, [this] {
        m_voyage.SailIn(GlobalVars::LeagueBoatStartingLoc, GlobalVars::LeagueBoatTargetLoc);
    });
    m_stateMachine.Register(ARRIVING, ON_TICK, [this] {
        if (!m_voyage.HasArrived()) return;
        ec.OnMoveComplete({});
        GoTo(READY_TO_TAP);
    });
    m_stateMachine.Register(READY_TO_TAP, ON_ENTER, [this] { Wait(); });
    // HandleClaim has already started the voyage out, so nothing is registered for entering this
    // state. A boat restored in it would have no voyage set up, which is why LoadObject turns it
    // into CLEANING_UP.
    m_stateMachine.Register(RETURNING, ON_TICK, [this] {
        if (m_voyage.HasArrived()) GoTo(CLEANING_UP);
    });
    m_stateMachine.Register(CLEANING_UP, ON_ENTER, [this] { DestroyMe(); });
}

void LeagueBoatHelper::GoTo(State next) {
    m_stateMachine.NextState(next);
    // Must follow NextState, because GetSaveObject writes nextState and would otherwise still give
    // the old one.
    Main::UpdateEntity(ec);
}

void LeagueBoatHelper::Reset() {
    m_voyage.Stop();
    m_stateMachine.NextState(IDLE);
    // The boat may already be in IDLE, so the re-entry is asked for explicitly: entering IDLE is
    // what starts the next voyage.
    m_stateMachine.ReenterCurrentState();
    m_finishPick = nullptr;
    m_isFading = m_isClaiming = false;
    m_leagueId = m_leagueDivision = -1;
    m_rewards = {};
    m_chosen.clear();
}

void LeagueBoatHelper::OnAddedToSimulation() {
    if (ec.display) ec.display->Object().SetActive(Main::IsAtPeacefulHome());
}

void LeagueBoatHelper::OnRemovedFromSimulation() {
    m_finishPick = nullptr;
}

void LeagueBoatHelper::SimTick() {
    if (!Main::IsAtPeacefulHome()) return;
    // A player who is no longer in a league loses the boat here, even with a reward already
    // chosen. Nothing may touch the helper after DestroyMe, hence the return.
    if (ec.pm->GetLeague().id < 0) return DestroyMe();
    m_stateMachine.Tick();
    Sail();
}

void LeagueBoatHelper::Sail() {
    constexpr float FADES_FROM = 0.2F;
    const int32_t state = m_stateMachine.currentState;
    if ((state != ARRIVING && state != RETURNING) || m_voyage.HasArrived()) return;
    // The fade begins in the last fifth of the way out: with a share of 0.25 left nothing happens,
    // with 0.19 it starts. The exchange stands after the share test, so the flag is set only when
    // the fade is due, and later ticks don't start it again.
    if (state == RETURNING && m_voyage.GetShareLeft() < FADES_FROM && !std::exchange(m_isFading, true) && ec.display)
        ec.display->FadeOut({});
    m_voyage.Step();
    ec.ChangeDisplayState(TagEnum::walk);
}

void LeagueBoatHelper::Wait() {
    ec.ChangeDisplayState(TagEnum::idle);
    ec.isobody->MarkPositionSafeForPersistence();
    ShowPick(true);
    // A choice that is already there was made earlier but not confirmed, so it is claimed at once,
    // without asking the player again.
    if (!m_chosen.empty()) Claim();
}

void LeagueBoatHelper::ShowPick(bool isShown) {
    // A pick that now belongs to another entity must not be hidden or shown from here, so the
    // reference is dropped first.
    if (m_finishPick && !m_finishPick->IsOf(ec)) m_finishPick = nullptr;
    if (!m_finishPick && isShown && ec.GetOverlayComponent()) {
        m_finishPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::League);
        // League 2 and division 1 give "League_2_1". An unset -1 is raised to 0, so the name never
        // contains a minus sign.
        if (m_finishPick)
            m_finishPick->SetLeagueIcon("League_" + std::to_string(std::max(0, m_leagueId)) + "_" +
                                        std::to_string(std::max(0, m_leagueDivision)));
    }
    if (m_finishPick) m_finishPick->Object().SetActive(isShown);
}

void LeagueBoatHelper::DestroyMe() {
    Main::DeleteGameObject(ec);
    Main::RemoveFromSimulation(&ec);
}

// --- rewards

void LeagueBoatHelper::GenerateLeagueRewards(const JsonValue& rewards) {
    m_rewards = rewards;
    m_leagueId = ec.pm->GetLeague().id;
    m_leagueDivision = ec.pm->GetLeague().division;
}

bool LeagueBoatHelper::CanHarvest() const {
    return IsWaiting() && !GlobalVars::inMapEditorMode;
}

void LeagueBoatHelper::DoHarvest(HarvestOptions) {
    // Relies on the order of the states: RETURNING and CLEANING_UP both pass the comparison. It
    // looks at nextState so that a departure already requested counts too.
    if (m_stateMachine.nextState >= RETURNING || m_isClaiming) return;
    if (!m_chosen.empty()) return Claim();
    // The callback keeps its own copy of this list, so the index it receives refers to the same
    // order that the window was given.
    const std::vector<VictoryReward> rewards = VictoryReward::ListFrom(m_rewards);
    WinMgr::ShowLeagueBonusWin(
        [rewards, boat = EntityController::Ref(&ec)](size_t index) {
            // The window can outlast the boat, so the boat is held by a Ref and looked up again. A
            // second choice is ignored, since m_chosen is already set.
            LeagueBoatHelper* self = boat ? boat->Get<LeagueBoatHelper>() : nullptr;
            if (!self || !self->m_chosen.empty()) return;
            self->m_chosen = rewards[index].key;
            // Comes before the claim, so that the choice is recorded by the time the server is
            // asked for the reward.
            Main::UpdateEntity(*boat);
            self->Claim();
        },
        rewards);
}

void LeagueBoatHelper::Claim() {
    // Wait, DoHarvest and the window's callback can all lead here. The flag lets one request run
    // at a time, until HandleClaim clears it.
    if (std::exchange(m_isClaiming, true)) return;
    ServerHVMREST::FlushAllBatches();  // the choice is saved first
    ServerHVMREST::ClaimLeagueBonusReward(m_chosen, [boat = EntityController::Ref(&ec)](const JsonValue& data) {
        if (boat) boat->Get<LeagueBoatHelper>()->HandleClaim(data);
    });
}

// The boat's leaving and the wait for the next one are saved together with the reward.
void LeagueBoatHelper::HandleClaim(const JsonValue& data) {
    m_isClaiming = false;
    // A null answer is a failure. m_chosen stays set and the boat stays at the dock, so the next
    // tap repeats the claim for the same reward and doesn't open the window.
    if (data.IsNull()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("league_boat_try_again"));
    ShowPick(false);
    m_voyage.SailOut(GlobalVars::LeagueBoatTargetLoc, GlobalVars::LeagueBoatEndingLoc);
    // The wait for the next boat counts from the confirmed claim, not from this boat's arrival.
    ec.pm->SetLeagueBoatLastSpawnTime(Main::getTime());
    GoTo(RETURNING);
    Receive({m_chosen, m_rewards[m_chosen].ToInt()}, data["mailbox"]);
    // The dock's name and buttons go with the boat.
    const EntityController* selected = GameInputArbitrator::currentlySelectedObject();
    if (selected && selected->Has<LeagueDockHelper>()) GameInputArbitrator::DoUnselect(false);
    Main::SavePlayerModelImmediate();
    ServerHVMREST::FlushAllBatches();
}

void LeagueBoatHelper::Receive(const VictoryReward& reward, const JsonValue& mailbox) {
    if (!Util::IsArchiveItem(reward.key))
        Analytics::GetEvent<LeagueEvent>().ClaimReward(Tag::GetTagFromString(reward.key, true), reward.amount);
    VictoryChest::WarnIfArchiveIsFull(reward);
    // May take in less than the full amount. Of 500 with 300 received, 300 are shown over the boat
    // and the other 200 are passed on to SayWhereItWaits.
    const int32_t received = InventoryItem::Receive(reward.key, reward.amount, mailbox);
    if (received > 0) ShowResource(Tag::GetTagFromString(reward.key), received);
    InventoryItem::SayWhereItWaits(reward.key, reward.amount - received);
}

void LeagueBoatHelper::ShowResource(TagEnum resource, int32_t received) {
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "harvest",
                                                .category = "boat",
                                                .classification = "league",
                                                .currency = resource,
                                                .free_amount = received,
                                                .base_amount = received,
                                                .wallet_size = ec.pm->GetTotalStat(resource),
                                                .cap = ec.pm->GetTotalMaxStat(resource)}));
    if (resource != TagEnum::GEMS) ec.pm->UpdateEventProgress(TagEnum::event_trade_good_collected, received, true);
    if (resource == TagEnum::GOLD) Util::fireGoldParticles(ec, received);
    if (resource == TagEnum::FOOD) Util::fireFruitParticles(ec, received);
    if (resource == TagEnum::OIL) Util::fireOilParticles(ec, received);
    ec.AddBubbleText(NumericFormatter::ToDelimitedString(received) + UIMarkup::GetResourceTextIcon(resource));
}

// --- saving

JsonValue LeagueBoatHelper::GetSaveObject() {
    constexpr int32_t SAVE_VERSION = 2;
    // m_isClaiming isn't stored: a request doesn't survive a restart, and the chosen key alone is
    // enough for Wait to send a new one.
    return JsonValue::MakeMap({{"saveVersion", SAVE_VERSION},
                               {"nextState", m_stateMachine.nextState},
                               {"m_rewards", m_rewards},
                               {"chosen", m_chosen},
                               {"id", m_leagueId},
                               {"div", m_leagueDivision}});
}

// A boat that was leaving when the game was saved isn't restored.
void LeagueBoatHelper::LoadObject(const JsonValue& save) {
    if (!save.IsMap()) return;
    // Keeps a bad number within the known states: 9 becomes CLEANING_UP and -3 becomes IDLE.
    const int32_t state = std::clamp<int32_t>(save["nextState"].ToInt(), IDLE, CLEANING_UP);
    m_stateMachine.NextState(state == RETURNING ? CLEANING_UP : state);
    m_stateMachine.ReenterCurrentState();
    m_rewards = save["m_rewards"];
    m_chosen = save["chosen"].ToText();
    // A save without these fields takes the player's present league and division.
    m_leagueId = save["id"].ToInt(ec.pm->GetLeague().id);
    m_leagueDivision = save["div"].ToInt(ec.pm->GetLeague().division);
    // A waiting boat has no voyage to bring it in, so it is put at the dock directly. One saved in
    // ARRIVING sails in again from the start.
    if (state == READY_TO_TAP) ec.isobody->ForcePosition2(GlobalVars::LeagueBoatTargetLoc);
}

REGISTER_HELPER(LeagueBoatHelper, LeagueBoatHelperConfig);

}  // namespace game
