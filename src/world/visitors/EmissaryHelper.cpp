/*
 * Controls visitors who walk into the city, and the emissary who brings gifts. A visitor fades in
 * while idle, walks to his destination and then stands there working; the state machine does this
 * from SimTick. The emissary adds guards, a gift box requested from the server, and the harvest
 * that drops the gifts and sends him away. Two flags join the request and the tap, which can come
 * in either order: m_hasReply says that an answer is here, m_droppingRewards that the player has
 * tapped.
 */
#include "world/visitors/EmissaryHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "server/requests/ServerItems.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/WorldGrid.h"
#include "world/visitors/EmissaryHelperConfig.h"
#include "world/visitors/UtilEmissaries.h"

namespace game {
namespace {

// One guard a cell above him and one at each side. As he walks down the grid, the first comes
// behind him.
constexpr engine::Vector3 EMISSARY_GUARD_OFFSETS[] = {{0, 1, 0}, {-1, 0, 0}, {1, 0, 0}};
constexpr int VISITOR_FADE_STEPS = 8;  // one second

// The entity stays in the simulation until the fade is over. The callback holds a reference and
// checks it, since the entity may be gone by then.
void FadeOutOfCity(EntityController& visitor) {
    if (visitor.display) visitor.display->FadeOut({});
    Util::WaitForFrames(VISITOR_FADE_STEPS, [gone = EntityController::Ref(&visitor)] {
        if (gone) Main::RemoveFromSimulation(gone.Get());
    });
}

}  // namespace

// --- walking

void VisitorHelper::InitOnceOnCreateNew() {
    // Entering idle is the arrival itself: OnArrive sets the destination before the first tick.
    // The counter starts at 8 and drops by one per tick, so the eighth tick starts the walk, when
    // the fade-in is over.
    m_stateMachine.Register(STATE_IDLE, StateMachine::ON_ENTER, [this] {
        OnArrive();
        m_fadeSteps = VISITOR_FADE_STEPS;
        ec.ChangeDisplayState(TagEnum::idle);
        if (ec.display) ec.display->FadeIn();
    });
    m_stateMachine.Register(STATE_IDLE, StateMachine::ON_TICK, [this] {
        if (--m_fadeSteps <= 0) m_stateMachine.nextState = STATE_MOVING;
    });
    m_stateMachine.Register(STATE_MOVING, StateMachine::ON_TICK, [this] {
        // The state changes on the tick after the last step: a tick either walks or notices that
        // he has arrived.
        if (m_waypointer.HasArrived()) m_stateMachine.nextState = STATE_WORKING;
        if (!m_waypointer.HasArrived()) m_waypointer.Update(ec.isobody->speed);
        ec.ChangeDisplayState(TagEnum::walk);
    });
    m_stateMachine.Register(STATE_WORKING, StateMachine::ON_ENTER, [this] {
        ec.ChangeDisplayState(TagEnum::idle);
        ec.isobody->MarkPositionSafeForPersistence();
    });
}

// Sets the state and has the machine enter it at once, instead of leaving it to the next tick.
void VisitorHelper::Enter(const char* state) {
    m_stateMachine.nextState = state;
    m_stateMachine.ReenterCurrentState();
}

void VisitorHelper::Reset() {
    m_waypointer.ClearWaypoints();
    Enter(STATE_IDLE);
}

void VisitorHelper::SimTick() {
    m_stateMachine.Tick();
}

void VisitorHelper::SetWaypointDestination(engine::Vector3 destination) {
    m_waypointer.SetAllWaypointsForPath({ec.isobody->position(), destination});
}

// --- the emissary

const EmissaryHelperConfig& EmissaryHelper::Config() const {
    return *ec.c->emissaryHelperConfig;
}

bool EmissaryHelper::IsFTUEEmissary() const {
    return ec.entityId == TagEnum::emissary_ftue1 || ec.entityId == TagEnum::emissary_ftue2;
}

void EmissaryHelper::InitOnceOnCreateNew() {
    VisitorHelper::InitOnceOnCreateNew();
    // Registered without handlers, so an emissary in either state stays put until something sets
    // another one.
    m_stateMachine.Register(STATE_WAITING);
    m_stateMachine.Register(STATE_FINISHED);
}

void EmissaryHelper::Reset() {
    VisitorHelper::Reset();
    m_finalDestination.reset();
    m_supplyDropData.reset();
    m_guards.clear();
    m_finishPick = nullptr;
    m_isRequestInFlight = m_hasReply = m_droppingRewards = false;
}

void EmissaryHelper::LeaveWaitingState() {
    // Leads to idle, and so to the arrival. In any other state this does nothing, so a second call
    // can't restart his walk.
    if (m_stateMachine.nextState == STATE_WAITING) m_stateMachine.nextState = STATE_IDLE;
}

void EmissaryHelper::OnAddedToSimulation() {
    Overlay* overlay = ec.GetOverlayComponent();
    // His info is shown only in the player's own peaceful city. When visiting he just stands idle,
    // and in any other situation he is hidden.
    if (overlay) Main::IsAtPeacefulHome() ? overlay->ShowSelectedInfoWin(ec) : overlay->HideSelectedInfoWin();
    if (Main::IsVisiting()) ec.ChangeDisplayState(TagEnum::idle);
    if (!Main::IsVisiting() && !Main::IsAtPeacefulHome()) Util::Hide(ec);
}

void EmissaryHelper::SimTick() {
    // Outside the peaceful home he stands still: neither his walk nor his pick is updated.
    if (!Main::IsAtPeacefulHome()) return;
    VisitorHelper::SimTick();
    UpdateFinishPick();
}

void EmissaryHelper::UpdateFinishPick() {
    const bool isWanted = CanHarvest() && !m_droppingRewards;
    // The pick may have passed to another entity in the meantime. It is dropped then, before
    // anything switches it on or off.
    if (m_finishPick && !m_finishPick->IsOf(ec)) m_finishPick = nullptr;
    if (!m_finishPick && isWanted && ec.GetOverlayComponent())
        m_finishPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::Emissary);
    // Once attached, the pick is kept and merely switched, so it hides during a request and comes
    // back if that fails.
    if (m_finishPick) m_finishPick->Object().SetActive(isWanted);
}

// The first cell further down without a building, or the edge of the grid.
engine::Vector3 EmissaryHelper::FindDestination() const {
    engine::Vector3 place = ec.isobody->position() - engine::Vector3{0, EMISSARY_PREFERRED_OFFSET, 0};
    for (;;) {
        // The step comes before the test, so the first cell tried lies one below the preferred
        // offset. The edge test comes first in the condition below, which keeps negative rows away
        // from the grid lookup.
        place.y -= 1;
        const engine::Vector3 cell = Util::GetWorldCoordinatesOfPosition(place);
        const auto x = engine::RoundTowardZero<int32_t>(cell.x), y = engine::RoundTowardZero<int32_t>(cell.y);
        if (cell.y < 0 || World::GetBuildsOfType(x, y, TagEnum::building)->List.empty()) return place;
    }
}

void EmissaryHelper::OnArrive() {
    ++GlobalVars::emissaryCounter;
    m_finalDestination = FindDestination();
    // The position is marked and the entity updated before he starts to walk.
    ec.isobody->MarkPositionSafeForPersistence();
    Main::UpdateEntity(ec);
    SetWaypointDestination(*m_finalDestination);
    for (const engine::Vector3 offset : EMISSARY_GUARD_OFFSETS) {
        EntityController* guard = EntityFactory::CreateEntityByConfig(TagEnum::emissary_guard, *Main::pm());
        if (!guard) continue;
        guard->ForcePosition(ec.isobody->position() + offset);
        // The same offset is used at the start and at the end, so the group keeps its shape. For a
        // destination of (5, 3) the guards go to (5, 4), (4, 3) and (6, 3).
        guard->SetEmissaryGuardWaypointDestination(*m_finalDestination + offset);
        Main::AddToSimulation(guard);
        m_guards.emplace_back(guard);
    }
    if (Config().FindSupplyDropReward() && !IsFTUEEmissary()) RequestBox();  // so that it is at hand at the tap
}

void EmissaryHelper::DoHarvest(HarvestOptions) {
    // The exchange makes further taps do nothing while one is being handled. HandleReply clears
    // the flag if the gifts can't be dropped.
    if (std::exchange(m_droppingRewards, true)) return;
    // Nothing to wait for if the answer is already here or no box is among his rewards.
    if (m_hasReply || !Config().FindSupplyDropReward()) return DropRewards();
    // The first emissaries get their box data from the player model, through the same handler. For
    // the others, RequestBox returns at once if the early request is still under way, and its
    // reply then finishes this tap.
    IsFTUEEmissary() ? HandleReply(ec.pm->sm.GetAvailableFTUEEmissaryRewardData()) : RequestBox();
}

void EmissaryHelper::RequestBox() {
    constexpr int LATE_BY_AGES = 3;
    // One request at a time; the flag is cleared when the reply is handled.
    if (std::exchange(m_isRequestInFlight, true)) return;
    // Save first: the server only gives the boxes of ages that the saved player has begun.
    Main::SavePlayerModelImmediate();
    // The flush sends the save ahead of the request below, so it must stay between the two.
    ServerHVMREST::FlushAllBatches();
    const auto onReply = [emissary = EntityController::Ref(&ec)](const JsonValue& reply) {
        if (emissary) emissary->Get<EmissaryHelper>()->HandleReply(reply);
    };
    const int age = Util::GetAgeForEmissary(ec.entityId);
    // For an emissary of age 5, the box is asked for by age while his entity's age is 7, but from
    // age 8 on, three ages later, the unclaimed rewards are fetched instead.
    ec.GetAge() - age >= LATE_BY_AGES ? ServerHVMREST::GetUnclaimedAgeUpRewards(onReply)
                                      : ServerHVMREST::GetAgeUpRewards(age, onReply);
}

// After a failure he can be tapped again.
void EmissaryHelper::HandleReply(const JsonValue& reply) {
    m_isRequestInFlight = false;
    // Any list counts as an answer, even an empty one or one without his age. He then gives his
    // other rewards without a box.
    m_hasReply = reply["drops"].IsList();
    for (const JsonValue& drop : reply["drops"].Items()) {
        // The reply may hold drops of several ages; the first that matches his own is taken.
        if (!IsFTUEEmissary() && drop["age"].ToInt() != Util::GetAgeForEmissary(ec.entityId)) continue;
        m_supplyDropData = SupplyDropLoot::LoadFromEmissaryServer(drop);
        m_supplyDropData->isFtueEmissary = IsFTUEEmissary();
        break;
    }
    // This was the early request: the data is kept for the tap, and a failure stays silent.
    if (!m_droppingRewards) return;
    if (m_hasReply && Main::IsAtPeacefulHome() && !GlobalVars::inMapEditorMode) return DropRewards();
    // Reached after a failure, or if the reply came while the player was elsewhere. In the second
    // case m_hasReply stays set, so the next tap drops the gifts without a new request.
    m_droppingRewards = false;
    if (!m_hasReply) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("emissary_try_again"));
}

// The gift joins the simulation at once, so that the next gift finds its cell taken.
EntityController* EmissaryHelper::Drop(TagEnum kind) const {
    constexpr int SEARCH_RADIUS = 20;
    EntityController* gift = EntityFactory::CreateEntityByConfig(kind, *ec.pm);
    if (!gift) return nullptr;
    const engine::Vector3 here = ec.isobody->position();
    // Searches from the cell below him. If there is no room within the radius, the gift lands
    // where he stands, so it is never lost for want of space.
    gift->ForcePosition(Util::FindCanPlaceSpot(*gift, here - engine::Vector3{0, 1, 0}, SEARCH_RADIUS).value_or(here));
    Main::AddToSimulation(gift);
    Main::ProcessAddToSimulationQueueNow();
    return gift;
}

// The gifts and his leaving are saved in one batch, so that no restart gives them twice. Only their display is
// staggered.
void EmissaryHelper::DropRewards() {
    EntityController::Entities gifts;
    for (const EmissaryHelperConfig::Reward& reward : Config().rewards) {
        if (reward.tag != TagEnum::supplydrop) {
            for (int i = 0; i < reward.amount; ++i) gifts.emplace_back(Drop(reward.tag));
        } else if (EntityController* box = m_supplyDropData ? Drop(Tag::GetTagFromString(reward.name)) : nullptr) {
            // The box data is moved out, so it serves a single box; a further supply drop among
            // the rewards would find it empty and be skipped.
            box->SetSupplyDropDetails(*std::exchange(m_supplyDropData, {}), "chest_expeditions");
            gifts.emplace_back(box);
        }
    }
    // Drop returns null if a gift can't be created. Those entries must go before the loop below
    // dereferences them.
    std::erase(gifts, nullptr);
    int steps = 0;
    for (const EntityController::Ref& gift : gifts) {
        Main::InsertEntity(*gift);
        if (!gift->display) continue;
        gift->display->Hide();
        // The delay grows by two frames per visible gift: the first appears after 2, the second
        // after 4, the third after 6. By then a gift may be gone, hence the check.
        Util::WaitForFrames(steps += 2, [gift] {
            if (gift && gift->display) gift->display->Show();
        });
    }
    Leave();
}

void EmissaryHelper::Leave() {
    --GlobalVars::emissaryCounter;
    RailsMgr::OnReplaced(ec.entityId, 1);
    if (IsFTUEEmissary()) {
        const int32_t number = ec.entityId == TagEnum::emissary_ftue1 ? 1 : 2;
        // Adds the difference, so the total ends at 1 or 2 whatever it was: with a total of 0, the
        // second emissary adds 2.
        ec.pm->SimAdd(TagEnum::FTUE_STAT_EMISSARY, number - OwnerTotal(TagEnum::FTUE_STAT_EMISSARY));
    }
    Enter(STATE_FINISHED);
    // He is deleted from the saved data first, then the state is saved and sent. The fades come
    // last, since they are display only and he needn't outlast them in the save.
    Main::DeleteGameObject(ec);
    Main::SavePlayerState();
    ServerHVMREST::FlushAllBatches();
    for (const EntityController::Ref& guard : std::exchange(m_guards, {}))
        if (guard) FadeOutOfCity(*guard);
    FadeOutOfCity(ec);
}

// The coordinates are left out until he has a destination, and LoadObject decides by their
// presence alone.
JsonValue EmissaryHelper::GetSaveObject() {
    JsonValue save = JsonValue::MakeMap({{"nextState", m_stateMachine.nextState}});
    if (!m_finalDestination) return save;
    save.Set("m_finalDestinationX", m_finalDestination->x);
    save.Set("m_finalDestinationY", m_finalDestination->y);
    return save;
}

// An emissary saved on his way loads at his destination, without guards. One who hadn't set out arrives now.
void EmissaryHelper::LoadObject(const JsonValue& save) {
    if (!save.Has("m_finalDestinationX")) return Enter(STATE_IDLE);
    m_finalDestination = {save["m_finalDestinationX"].ToFloat(), save["m_finalDestinationY"].ToFloat(), 0};
    ec.ForcePosition(Util::EntityClamp(ec, *m_finalDestination));
    // Goes straight to working and so skips OnArrive: no new walk, no guards and no early request.
    // His box is then requested at the tap.
    Enter(STATE_WORKING);
}

REGISTER_HELPER(EmissaryHelper, EmissaryHelperConfig);
REGISTER_HELPER(EmissaryGuardHelper, EmissaryGuardHelperConfig);

}  // namespace game
