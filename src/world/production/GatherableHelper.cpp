/*
 * Takes a fruit tree or mine through three states: ready, gathering and regenerating. The tick
 * handlers compare the elapsed time with the configured duration of the current phase.
 * FinishGather then pays the reward and starts the regrowth, and FinishRegenerate leads back to
 * ready. Buying through ends a phase by these same two methods, so reward, bars and saving are
 * handled in one place; cancelling goes back to ready without a reward.
 */
#include "world/production/GatherableHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/production/GatherRewards.h"
#include "world/rules/UtilResourceMessages.h"

// The cycle of what can be gathered.
namespace game {

// A missing number counts as 0 and a missing resource as NULL_TAG.
GatherableConfig GatherableConfig::GetByXml(const BXmlNode& node) {
    const auto number = [&node](const char* key) { return Util::BXmlInt(node, key, 0); };
    return {number("numCitizens"), Util::BXmlTagEnum(node, "resourceKey", TagEnum::NULL_TAG), number("gatherTime"),
            number("regenTime"), number("amount")};
}

GatherableHelperConfig::GatherableHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& entry : node.FindChildren("gatherable"))
        configsByAge.Set(Util::BXmlInt(entry, "age", 0), GatherableConfig::GetByXml(entry));
    // Has to wait until all entries are in, since only then is it known which ages have none of
    // their own.
    configsByAge.FillGaps();
}

const GatherableConfig& GatherableHelper::Config() const {
    return ec.c->gatherableHelperConfig->OfAge(ec.GetAge());
}

bool GatherableHelper::IsFruit() const {
    return ec.HasTag(TagEnum::fruit_tree);
}

bool GatherableHelper::IsMine() const {
    return ec.HasTag(TagEnum::mine);
}

// The handlers capture this, so they belong to this one helper. The two tick handlers are what
// ends a phase when its time is up.
void GatherableHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    m_stateMachine.Register(STATE_READY, SM::ON_ENTER, [this] { UpdateDisplay(false); });
    m_stateMachine.Register(STATE_GATHERING, SM::ON_ENTER, [this] { ShowBar(IsFood() ? "gather" : "mine"); });
    m_stateMachine.Register(STATE_GATHERING, SM::ON_TICK, [this] {
        if (IsGathering() && GetElapsed() >= GetGatherTime()) FinishGather(false);
    });
    m_stateMachine.Register(STATE_REGENERATING, SM::ON_ENTER, [this] { UpdateDisplay(false); });
    m_stateMachine.Register(STATE_REGENERATING, SM::ON_TICK, [this] {
        if (IsRegenerating() && GetElapsed() >= GetRegenTime()) FinishRegenerate();
    });
}

void GatherableHelper::Reset() {
    CitizenJob::Reset();
    m_roadBuffParticle = nullptr;
}

void GatherableHelper::OnAddedToSimulation() {
    CitizenJob::OnAddedToSimulation();
    // Only entities of the home player may announce themselves by notification.
    if (ec.pm == Main::pm()) LocalNotifManager::RegisterNotifSource(*this);
    UpdateDisplay(false);
}

void GatherableHelper::OnRemovedFromSimulation() {
    LocalNotifManager::UnregisterNotifSource(*this);
    EndRoadBuffMode();
}

void GatherableHelper::RenderTick() {
    if (Is(STATE_REGENERATING))
        UpdateBar(GetRegenTime(), GetRegenTimeLeft(), true);
    else if (Is(STATE_GATHERING))
        UpdateBar(GetGatherTime(), GetGatherTime() - GetElapsed(), false);
}

std::vector<LocalNotif> GatherableHelper::onRetrieveNotif() const {
    const double left = GetRegenTimeLeft();
    // Written as a negation so that NaN is turned away too; a test for left < 0 would let it pass.
    if (!(left >= 0) || (!IsFruit() && !IsMine())) return {};
    const char* message = IsFruit() ? "notification_max_tree" : "notification_max_goldmine";
    return {LocalNotifManager::CreateLocalNotif(message, LocalNotif::Category::ResourceGeneration, left,
                                                Tag::GetStringFromTag(ec.entityId))};
}

// --- the cycle

void GatherableHelper::StartGather() {
    BeginJob();
}

void GatherableHelper::CancelGather() {
    if (!Is(STATE_GATHERING) || !IsGathering()) return;
    HideBar();
    EndJob(STATE_READY);
    Main::UpdateEntity(ec);
}

// Does nothing unless a gathering is under way, so ForceToBeReady can call it in any state.
// Regrowth is dated back by the time overrun: with a gather time of 60 and 100 elapsed, it starts
// 40 in the past. A job that was bought through early has no overrun and starts its regrowth now.
// debugCall lets the trade good roll ignore the cap.
void GatherableHelper::FinishGather(bool debugCall) {
    if (!Is(STATE_GATHERING) || !IsGathering()) return;
    const int total = GiveReward();
    GatherRewards::RollTradeGood(ec, debugCall,
                                 {.action = "gather", .category = "gatherable", .objectLevel = ec.GetAge()});
    EndJob(STATE_REGENERATING);
    RailsMgr::OnFinishGather(total);
    // Regrowth counts from the moment when the job was due, even if the player was away.
    m_startTime = Main::getTime() - std::max(0.0, GetElapsed() - GetGatherTime());
    Overlay* overlay = ec.GetOverlayComponent();
    if (overlay && ec.IsSelected())
        overlay->ChangeProgressBars(TagEnum::progress_bar_cooldown);
    else
        HideBar();
    Main::SavePlayerState();
    Main::UpdateEntity(ec);
}

// Returns the whole reward, including what the storages couldn't hold.
int GatherableHelper::GiveReward() {
    if (!ec.pm) return 0;
    const TagEnum resource = Config().resourceKey;
    // Each bonus is worked out from the base, so bonuses add up and don't multiply: a base of 100
    // with 10, 20 and 5 on top makes 135.
    const int base = GetBaseAmount(), tech = GetTechAmount(base), artifact = GetArtifactAmount(base);
    const int boost = GetBoostAmount(base), total = base + tech + artifact + boost;
    // Checked before SimAdd, because afterwards the owner's total would already contain the
    // reward. The message also comes when the reward fills the storage exactly.
    if (int64_t{total} + OwnerTotal(resource) >= ec.pm->GetTotalMaxStat(resource))
        Util::ResourceCapacityErrorMessage(resource);
    const bool isGold = resource == TagEnum::GOLD;
    if (isGold) {
        Util::fireGoldParticles(ec, total);
        QuestMgr::AddLifetimeStat(TagEnum::explore_gold, total);
        AudioMgr::Play(TagEnum::item_explored);
    } else {
        Util::fireFruitParticles(ec, total);
    }
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "gather",
                                                .category = "gatherable",
                                                .currency = resource,
                                                .free_amount = total,
                                                .base_amount = base,
                                                .tech_amount = tech,
                                                .artifact_amount = artifact,
                                                .boost_amount = boost,
                                                .objectLevel = ec.GetAge()}));
    // SimAdd returns what didn't fit: of 135 with 35 left over, 100 were stored. Event progress
    // and the number above the entity use the stored part, while particles, the lifetime gold and
    // the earn event use the whole reward.
    const int stored = total - ec.pm->SimAdd(resource, total);
    Util::UpdateResourceEventProgress(resource, stored);
    if (PlayerModel* home = Main::pm()) {
        home->UpdateEventProgress(isGold ? TagEnum::event_gather_gold_mine : TagEnum::event_gather_fruit_tree, stored);
        home->UpdateEventProgress(
            isGold ? TagEnum::event_finish_gather_gold_mine : TagEnum::event_finish_gather_fruit_tree, 1);
    }
    GatherRewards::ShowAmount(ec, resource, stored, HasBonus());
    return total;
}

void GatherableHelper::FinishRegenerate() {
    // The switch is only requested here; until the state machine carries it out, the entity is
    // still in the regenerating state.
    m_stateMachine.nextState = STATE_READY;
    ShowCooldownBar(false);
    Main::SavePlayerState();
    Main::UpdateEntity(ec);
}

// A job in the gathering state is paid out first. One that has begun but hasn't entered that state
// yet is turned away by FinishGather and ends without a reward.
void GatherableHelper::ForceToBeReady() {
    const bool wasInSimulation = m_inSimulation;
    FinishGather(false);
    if (IsGathering()) EndJob(STATE_READY);  // a job that had only just begun: free its citizens
    Reset();
    // Put back by hand, so that Reset doesn't change whether the entity takes part in the
    // simulation.
    m_inSimulation = wasInSimulation;
    UpdateDisplay(false);
    HideBar();
}

// Whatever isn't gathering gets the regrowth time, even when it is ready.
double GatherableHelper::GetJobTimeTotal(int) const {
    return IsGathering() ? GetGatherTime() : GetRegenTime();
}

bool GatherableHelper::CanBuyThrough() const {
    // WillBe covers the gap after FinishRegenerate has requested the ready state: the old state
    // still holds then, and without this test the player could pay for a regrowth that is over.
    return (Is(STATE_GATHERING) || Is(STATE_REGENERATING)) && !WillBe(STATE_READY) &&
           OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void GatherableHelper::DoJobBuyThrough() {
    // The order matters: payment is tried only if there is something to finish, and the phase ends
    // only if the payment succeeded.
    if (CanBuyThrough() && PayBuyThrough("gatherable")) DoFreeBuyThrough(false);
}

// Ends just the current phase. Buying through a gathering leads to regrowth, not straight to
// ready.
void GatherableHelper::DoFreeBuyThrough(bool) {
    if (IsGathering())
        FinishGather(false);
    else if (IsRegenerating())
        FinishRegenerate();
}

REGISTER_HELPER(GatherableHelper, GatherableHelperConfig);

}  // namespace game
