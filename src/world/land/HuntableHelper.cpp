/*
 * Runs a hunted animal through its states: idle, hunting, harvesting and cleaning up. StartHunt
 * begins the job, the citizens' shots lower m_health, and Die moves the hunt on to the harvest.
 * When the harvest time is over, or the hunting time runs out first, FinishHunt pays the reward,
 * ends the job and deletes the animal. The body then lies for a while and fades before it leaves
 * the simulation. m_startTime is set anew at the death and at the clean-up, so each phase measures
 * its own time.
 */
#include "world/land/HuntableHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GuideSettings.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/Analytics.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/production/GatherRewards.h"
#include "world/rules/UtilResourceMessages.h"

// The hunt, from the first shot to the reward.
namespace game {

namespace {

// The body lies for 2 seconds, then FadeAway starts and removes it 3 seconds later, about 5
// seconds after the clean-up began.
constexpr double SECONDS_BEFORE_FADE = 2;
constexpr float SECONDS_TO_FADE = 3, GUIDED_HARVEST_SECONDS = 3;

struct KillStat {
    TagEnum animal, stat;
};
// CountKill takes the first row whose animal tag the entity has. An animal without a row, such as
// a wolf, counts just as a killed animal.
constexpr KillStat KILL_STATS[] = {
    {TagEnum::deer, TagEnum::kill_deer}, {TagEnum::boar, TagEnum::kill_boar}, {TagEnum::rabbit, TagEnum::kill_rabbit},
    {TagEnum::fox, TagEnum::kill_fox},   {TagEnum::bear, TagEnum::kill_bear}, {TagEnum::stag, TagEnum::kill_stag},
};

}  // namespace

// Attributes that the XML leaves out become 0 or NULL_TAG.
HuntableConfig HuntableConfig::GetByXml(const BXmlNode& node) {
    HuntableConfig config;
    config.numCitizensConsumed = Util::BXmlInt(node, "numCitizens", 0);
    config.totalHuntTime = Util::BXmlFloat(node, "totalTime", 0);
    config.totalHarvestTime = Util::BXmlFloat(node, "harvestTime", 0);
    config.resourceKey = Util::BXmlTagEnum(node, "resourceKey", TagEnum::NULL_TAG);
    config.rewardAmount = Util::BXmlInt(node, "amount", 0);
    config.maxHealth = Util::BXmlInt(node, "health", 0);
    return config;
}

HuntableHelperConfig::HuntableHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& entry : node.FindChildren("huntable"))
        configsByAge.Set(Util::BXmlInt(entry, "age", 0), HuntableConfig::GetByXml(entry));
    // Has to come after the loop, when all ages from the XML are in the table.
    configsByAge.FillGaps();
}

const HuntableConfig& HuntableHelper::Config() const {
    return ec.c->huntableHelperConfig->configsByAge[ec.GetAge()];
}

// --- life

void HuntableHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    m_stateMachine.Register(STATE_IDLE, SM::ON_ENTER, [] {});
    // A hunt that runs out of time goes straight to the reward and skips the harvest. WillBe keeps
    // this from happening when Die has already asked for the harvest in the same step.
    m_stateMachine.Register(STATE_HUNTING, SM::ON_TICK, [this] {
        if (WillBe(STATE_HUNTING) && GetElapsed() >= GetTotalHuntTime()) FinishHunt();
    });
    m_stateMachine.Register(STATE_HARVESTING, SM::ON_ENTER, [this] { BeginHarvest(); });
    m_stateMachine.Register(STATE_HARVESTING, SM::ON_TICK, [this] {
        if (GetElapsed() >= GetTotalHarvestTime()) FinishHunt();
    });
    m_stateMachine.Register(STATE_CLEANING_UP, SM::ON_ENTER, [this] { BeginCleanUp(); });
    // m_dieing stops the later ticks from starting the fade again.
    m_stateMachine.Register(STATE_CLEANING_UP, SM::ON_TICK, [this] {
        if (!m_dieing && GetElapsed() >= SECONDS_BEFORE_FADE) FadeAway();
    });
}

void HuntableHelper::Reset() {
    // Clearing m_dieing also disarms a removal that FadeAway has still waiting.
    CitizenJob::Reset();
    m_dieing = false;
    numCitizensReadyToAttack = 0;
}

void HuntableHelper::OnAddedToSimulation() {
    CitizenJob::OnAddedToSimulation();
    // Health is not kept from earlier: the animal enters the simulation with full health.
    m_health = GetMaxHealth();
}

// An animal that nobody hunts is somewhere else each time; a killed one still lies there.
void HuntableHelper::OnNewWorldWakeup() {
    CitizenJob::OnNewWorldWakeup();
    if (!Main::IsAtPeacefulHome()) return;
    // A body that was being harvested has to be marked as dead again.
    if (WillBe(STATE_HARVESTING)) ec.OnDeath();
    if (!WillBe(STATE_IDLE)) return;
    // The deer of the tutorial goes to the origin instead of a random point, so it is found in a
    // known place.
    ec.ForcePosition(ec.HasTag(TagEnum::FTUE_deer) ? engine::Vector3() : Util::GetRandomPointInExpansionArea());
}

void HuntableHelper::RenderTick() {
    if (Is(STATE_HARVESTING)) UpdateBar(GetTotalHarvestTime(), GetHarvestTimeLeft(), false);
    if (Is(STATE_HUNTING)) ec.UpdateHealth(0);
}

// --- times

float HuntableHelper::GetTotalHuntTime() const {
    // While the rails guide the player, fixed times replace those of the config, here and for the
    // harvest.
    return RailsMgr::IsEnabled() ? GlobalVars::FTUEHuntTime : Config().totalHuntTime;
}

float HuntableHelper::GetTotalHarvestTime() const {
    if (RailsMgr::IsEnabled()) return GUIDED_HARVEST_SECONDS;
    // Blessing and technology add up before they shorten the time: 20 and 10 leave 70 percent, so
    // 60 seconds become 42. The lower bound of 1 second also covers sums of 100 or more.
    const int percent = 100 - BlessingPercent() - OwnerTotal(TagEnum::TECH_HUNTING_TIME_BONUS);
    return std::max(1.0f, Config().totalHarvestTime * static_cast<float>(percent) / 100);
}

// --- the hunt

void HuntableHelper::StartHunt() {
    // If the job can't begin, health and the count of ready citizens stay as they are.
    if (!BeginJob()) return;
    numCitizensReadyToAttack = 0;
    m_health = GetMaxHealth();
    ec.UpdateHealth(0);
}

// Takes the damage of one shot and tells whether the hunt is over. It does not call Die itself; a
// dead animal answers true at once, so late shots do no harm.
bool HuntableHelper::HasCitizenAttackFinishedHunt(int damage) {
    if (ec.IsDead()) return true;
    if (ec.IsFleeing()) return false;
    // Stops at 0, so the health bar gets no negative value. The sound of pain is for survivors;
    // the death has its own in Die.
    m_health = std::max(m_health - static_cast<float>(damage), 0.0f);
    if (m_health > 0) AudioMgr::Play(ec.entityId, AudioClipAction::Hurt);
    ec.UpdateHealth(0);
    return m_health <= 0;
}

void HuntableHelper::Die() {
    if (ec.IsDead()) return;
    AudioMgr::Play(ec.entityId, AudioClipAction::Die);
    m_health = 0;
    ec.UpdateHealth(0);
    ec.OnDeath();
    ec.ChangeDisplayState(TagEnum::die);
    // BeginCleanUp calls Die too, after the reward. The check keeps that call from sending the
    // animal back into the harvest, which would pay again.
    if (!WillBe(STATE_HUNTING)) return;
    // The harvest time counts from the death, not from the start of the hunt.
    m_startTime = Main::getTime();
    m_stateMachine.nextState = STATE_HARVESTING;
}

void HuntableHelper::BeginHarvest() {
    // Die has set this display state already when the animal was shot, but a harvest can also be
    // entered without it.
    ec.ChangeDisplayState(TagEnum::die);
    ShowBar(RewardIcon());
    Main::UpdateEntity(ec);
}

void HuntableHelper::OnEnterJobState() {
    constexpr int FEW = 3;
    if (!Is(STATE_HARVESTING) || !Main::IsAtPeacefulHome()) return;
    // A small burst for show as the citizens get to work. The reward itself is paid by GiveReward.
    if (Config().resourceKey == TagEnum::GOLD)
        Util::fireGoldParticles(ec, FEW);
    else
        Util::fireFoodParticles(ec, FEW);
}

void HuntableHelper::FinishHunt() {
    // Guards against a second reward: once EndJob has asked for the clean-up, the animal no longer
    // counts as hunted, and a buy-through or a late tick ends here.
    if (!IsBeingHunted() || !ec.pm) return;
    HideBar();
    // Must come before EndJob and the deletion, while the animal and its config are still in use
    // for the hunt.
    GiveReward();
    m_health = 0;
    ec.UpdateHealth(0);
    EndJob(STATE_CLEANING_UP);
    GatherRewards::RollTradeGood(
        ec, false, {.action = "hunt", .category = "animal", .classification = "economy", .objectLevel = ec.GetAge()});
    if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    RailsMgr::OnFinishHunt(1);
    // The wait for the next stag starts at the kill, with a delay drawn anew.
    if (ec.HasTag(TagEnum::stag)) {
        if (const auto spawner = TagQuery::First(TagEnum::huntableSpawner))
            spawner->SetStagTime();
        else
            DBG::Log("Trying to set Stag time, but Huntable Spawner not found", DBG::SEVERE);
    }
    Main::DeleteGameObject(ec);  // in one batch with the reward, so that no reward is given twice
    Main::SavePlayerState();
}

void HuntableHelper::GiveReward() {
    const TagEnum resource = Config().resourceKey;
    // The variance is rolled once, and the shares are taken from the rolled base, so that the
    // parts add up to the total. With a base of 200, technology 10 and blessing 25, the shares are
    // 20 and 50 and the total is 270. Crowns are paid exactly as configured, with no variance and
    // no bonus.
    const int base = PaysCrowns() ? Config().rewardAmount : Util::AddRewardVariance(Config().rewardAmount);
    const auto share = [&](int percent) { return PaysCrowns() ? 0 : GatherRewards::PercentOf(base, percent); };
    const int tech = share(TechPercent()), boost = share(BlessingPercent()), artifact = share(ArtifactPercent());
    const int total = base + tech + boost + artifact;
    if (boost > 0) QuestMgr::AddLifetimeStat(TagEnum::hunter_gather_boost_collected, boost);
    if (resource == TagEnum::GOLD) Util::fireGoldParticles(ec, total);
    if (resource == TagEnum::FOOD) Util::fireFoodParticles(ec, total);
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "hunt",
                                                .category = "animal",
                                                .classification = "economy",
                                                .currency = resource,
                                                .free_amount = total,
                                                .base_amount = base,
                                                .tech_amount = tech,
                                                .artifact_amount = artifact,
                                                .boost_amount = boost,
                                                .objectLevel = ec.GetAge()}));
    // What is stored can be less than the total if room lacks. The floating number shows the
    // stored amount; analytics and the lifetime stats use the total.
    const int stored = Util::AddOrWarn(*ec.pm, resource, total);
    GatherRewards::ShowAmount(ec, resource, stored, tech + boost + artifact > 0);
    if (PaysCrowns()) {
        ParticleEffectsMgr::Play(TagEnum::crown_burst, ec);
        Util::PlayParticleResourceAudio(TagEnum::crown_burst, -1);
    }
    CountKill(stored, total);
}

void HuntableHelper::CountKill(int stored, int total) const {
    // Hunts before the end of the first tutorial count for no quest or event.
    if (OwnerTotal(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return;
    const TagEnum resource = Config().resourceKey;
    Util::UpdateResourceEventProgress(resource, stored);
    QuestMgr::AddLifetimeStat(resource == TagEnum::FOOD ? TagEnum::hunt_food : TagEnum::hunt_gold, total);
    QuestMgr::AddLifetimeStat(TagEnum::kill_animal, 1);
    if (PlayerModel* home = Main::pm()) home->UpdateEventProgress(TagEnum::event_kill_animal, 1);
    const auto kind = std::ranges::find_if(KILL_STATS, [this](const KillStat& kill) { return ec.HasTag(kill.animal); });
    if (kind != std::end(KILL_STATS)) QuestMgr::AddLifetimeStat(kind->stat, 1);
}

// --- its end

void HuntableHelper::BeginCleanUp() {
    // After a hunt that ran out of time the animal may still stand, so its death is played here.
    // For one that is already dead, Die returns at once.
    Die();
    Main::DeleteGameObject(ec);
    // Restarts the clock for the seconds that the body lies.
    m_startTime = Main::getTime();
}

void HuntableHelper::FadeAway() {
    m_dieing = true;
    // With nothing to fade, the animal is removed at once.
    if (!ec.display) return Main::RemoveFromSimulation(&ec);
    ec.display->HideShadow();
    ec.display->FadeOut({});
    Util::WaitSeconds(&ec, SECONDS_TO_FADE, [this] {
        // Checked again after the wait: the entity may have been reset, or the player may have
        // left the city.
        if (m_dieing && Main::IsAtPeacefulHome()) Main::RemoveFromSimulation(&ec);
    });
}

// --- at once

bool HuntableHelper::CanBuyThrough() const {
    return IsBeingHunted() && OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void HuntableHelper::DoJobBuyThrough() {
    // The payment comes last in the condition, so nothing is charged when the hunt is over or the
    // crowns don't suffice.
    if (CanBuyThrough() && PayBuyThrough("huntable")) DoFreeBuyThrough(false);
}

void HuntableHelper::DoFreeBuyThrough(bool) {
    // Works in both phases; during the hunt it skips the harvest altogether. The rebate flag is
    // ignored.
    FinishHunt();
    ParticleEffectsMgr::Play(TagEnum::ageUp, ec);
}

REGISTER_HELPER(HuntableHelper, HuntableHelperConfig);

}  // namespace game
