/*
 * Runs the cycle of a gatherable: ready, gathering, regenerating and ready again. The ticks
 * registered in InitOnceOnCreateNew end a phase once its time has elapsed; FinishGather then pays
 * the reward and starts the regeneration, and FinishRegenerate leads back to ready. Buying through
 * calls the same two methods, so a phase ends in the same way whether waited for or paid for.
 * Amounts start from the configuration of the entity's age, and bonuses are added as percentages
 * of that base.
 */
#include "world/GatherableHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "config/Tag.h"
#include "config/TagQuery.h"
#include "config/UtilBXml.h"
#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "presentation/AudioMgr.h"
#include "presentation/Display.h"
#include "presentation/ParticleEffectsMgr.h"
#include "progression/QuestMgr.h"
#include "progression/RailsMgr.h"
#include "services/Analytics.h"
#include "ui/Overlay.h"
#include "ui/UIMarkup.h"
#include "world/BoostsInRange.h"
#include "world/CitizenManager.h"
#include "world/Collectible.h"
#include "world/EntityConfig.h"
#include "world/EntityController.h"
#include "world/UtilGrid.h"
#include "world/UtilRandomPoints.h"
#include "world/UtilResourceMessages.h"

// The cycle of what can be gathered, and what a gathering gives.
namespace game {

namespace {

// The product is formed in 64 bits, so a large amount times a percentage does not overflow before
// the division. Fractions are cut off: 50 percent of 15 is 750 / 100, which gives 7.
int PercentOf(int amount, int percent) {
    return static_cast<int>(int64_t{amount} * percent / 100);
}

}  // namespace

GatherableConfig GatherableConfig::GetByXml(const BXmlNode& node) {
    const auto number = [&node](const char* key) { return Util::BXmlInt(node, key, 0); };
    return {number("numCitizens"), Util::BXmlTagEnum(node, "resourceKey", TagEnum::NULL_TAG), number("gatherTime"),
            number("regenTime"), number("amount")};
}

// The table has a slot for each age from 1 to NUM_AGES, plus slot 0, which keeps the default
// configuration. The lower limit of 1 guarantees two slots even if NUM_AGES is not positive.
GatherableHelperConfig::GatherableHelperConfig(const BXmlNode& node)
    : configsByAge(static_cast<size_t>(std::max(GlobalVars::NUM_AGES, 1)) + 1) {
    std::vector<bool> has(configsByAge.size());
    for (const BXmlNode& entry : node.FindChildren("gatherable")) {
        const int age = Util::BXmlInt(entry, "age", 0);
        // Entries for ages outside the table are dropped, slot 0 included. If an age occurs twice,
        // the later entry wins.
        if (age < 1 || static_cast<size_t>(age) >= configsByAge.size()) continue;
        configsByAge[static_cast<size_t>(age)] = GatherableConfig::GetByXml(entry);
        has[static_cast<size_t>(age)] = true;
    }
    // Ages without an entry inherit from the age before. With entries for 1 and 4, ages 2 and 3
    // use that of 1; going upwards lets a filled gap fill the next. Ages before the first entry
    // get the default of slot 0.
    for (size_t age = 1; age < configsByAge.size(); ++age)
        if (!has[age]) configsByAge[age] = configsByAge[age - 1];
}

const GatherableConfig& GatherableHelperConfig::OfAge(int age) const {
    // An age past the table gets the last configuration and a negative one gets slot 0, so the
    // index stays in range. The reference points into this object and lives as long as it does.
    return configsByAge[static_cast<size_t>(std::clamp(age, 0, static_cast<int>(configsByAge.size()) - 1))];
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

void GatherableHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    m_stateMachine.Register(STATE_READY, SM::ON_ENTER, [this] { UpdateDisplay(false); });
    m_stateMachine.Register(STATE_GATHERING, SM::ON_ENTER, [this] { ShowBar(IsFood() ? "gather" : "mine"); });
    m_stateMachine.Register(STATE_GATHERING, SM::ON_TICK, [this] {
        if (IsGathering() && GetElapsed() >= GetGatherTime()) FinishGather(false);
    });
    m_stateMachine.Register(STATE_REGENERATING, SM::ON_ENTER, [this] { UpdateDisplay(false); });
    m_stateMachine.Register(STATE_REGENERATING, SM::ON_TICK, [this] {
        // FinishRegenerate just sets the next state, so the tick also asks WillBe before it
        // finishes the phase.
        if (WillBe(STATE_REGENERATING) && GetElapsed() >= GetRegenTime()) FinishRegenerate();
    });
}

void GatherableHelper::Reset() {
    CitizenJob::Reset();
    m_roadBuffParticle = nullptr;
}

void GatherableHelper::OnAddedToSimulation() {
    CitizenJob::OnAddedToSimulation();
    LocalNotifManager::RegisterNotifSource(*this);
    UpdateDisplay(false);
}

// Undoes what joining the simulation registered, so that the notification manager does not keep a
// helper that has left. A running road buff ends here too.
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
    // Written as a negated comparison so that NaN is turned away along with negative times. A time
    // of exactly 0 still gives a notification.
    if (!(left >= 0) || (!IsFruit() && !IsMine())) return {};
    const char* message = IsFruit() ? "notification_max_tree" : "notification_max_goldmine";
    return {{MiscMessageMgr::GetWithLoc(message), LocalNotif::Category::ResourceGeneration, left,
             Tag::GetStringFromTag(ec.entityId)}};
}

// --- the cycle

void GatherableHelper::StartGather() {
    BeginJob();
}

void GatherableHelper::CancelGather() {
    // A job that is not running is left alone, so a repeated cancel has no effect. Cancelling pays
    // nothing and goes back to ready without regenerating.
    if (!Is(STATE_GATHERING) || !IsGathering()) return;
    HideBar();
    EndJob(STATE_READY);
    Main::UpdateEntity(ec);
}

// The guard keeps a gathering from being paid twice. Time past the due moment counts towards
// regeneration: with a gather time of 60 and 100 elapsed, m_startTime is put 40 before now, so
// regeneration begins with 40 already done. The player state is saved last, after reward, roll and
// new start time are in place.
void GatherableHelper::FinishGather(bool debugCall) {
    if (!Is(STATE_GATHERING) || !IsGathering()) return;
    const int total = GiveReward();
    RollTradeGood(debugCall);
    EndJob(STATE_REGENERATING);
    RailsMgr::OnFinishGather(total);
    // It has grown since the job was due, also while the player was away.
    m_startTime = Main::getTime() - std::max(0.0, GetElapsed() - GetGatherTime());
    Overlay* overlay = ec.GetOverlayComponent();
    // A selected entity keeps its bar on screen, which turns into the cooldown bar; otherwise the
    // bar is hidden.
    if (overlay && ec.IsSelected())
        overlay->ChangeProgressBars(TagEnum::progress_bar_cooldown);
    else
        HideBar();
    Main::SavePlayerState();
    Main::UpdateEntity(ec);
}

// Answers how much it was, also what found no room.
int GatherableHelper::GiveReward() {
    if (!ec.pm) return 0;
    const TagEnum resource = Config().resourceKey;
    // The base is fetched once and handed to the other three, so that all parts rest on the same
    // varied amount. Each part is rounded down on its own: a base of 15 with 10 percent tech and
    // 10 percent artifact gives 15 + 1 + 1 = 17, not 18.
    const int base = GetBaseAmount(), tech = GetTechAmount(base), artifact = GetArtifactAmount(base);
    const int boost = GetBoostAmount(base), total = base + tech + artifact + boost;
    // Has to run before SimAdd, since afterwards the owner's total would already contain the gain.
    // The sum is widened to 64 bits against overflow. Reaching the limit just shows a message; the
    // reward is still granted below.
    if (int64_t{total} + OwnerTotal(resource) >= ec.pm->GetTotalMaxStat(resource))
        Util::ResourceCapacityErrorMessage(resource);
    const bool isGold = resource == TagEnum::GOLD;
    ParticleEffectsMgr::PlayResourceStolen(isGold ? TagEnum::GOLD : TagEnum::FOOD, static_cast<float>(total), ec);
    if (isGold) {
        QuestMgr::AddLifetimeStat(TagEnum::explore_gold, total);
        AudioMgr::Play(TagEnum::item_explored);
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
    // What SimAdd returns is taken as the part that found no room: of 100 with 30 returned, 70
    // count as stored. Event progress uses the stored part, while the bubble text, the analytics
    // and the return value use the full total.
    const int stored = total - ec.pm->SimAdd(resource, total);
    Util::UpdateResourceEventProgress(resource, stored);
    // The resource went to the entity's owner, but event progress belongs to the home player, who
    // may be absent. The finish events count one for each gathering, whatever its size.
    if (PlayerModel* home = Main::pm()) {
        home->UpdateEventProgress(isGold ? TagEnum::event_gather_gold_mine : TagEnum::event_gather_fruit_tree, stored);
        home->UpdateEventProgress(
            isGold ? TagEnum::event_finish_gather_gold_mine : TagEnum::event_finish_gather_fruit_tree, 1);
    }
    ec.AddBubbleText(std::string(HasBonus() ? UIMarkup::bonusColor : "") + NumericFormatter::ToDelimitedString(total) +
                     std::string(UIMarkup::endMarkup) + UIMarkup::GetResourceTextIcon(resource));
    return total;
}

void GatherableHelper::RollTradeGood(bool ignoreCap) const {
    const auto [good, count] = Collectible::CollectibleRoll(ec, ignoreCap, false);
    // A count below 1 means that the roll won nothing, so no event is sent.
    if (count < 1 || !ec.pm) return;
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "gather",
                                                .category = "gatherable",
                                                .currency = good,
                                                .free_amount = count,
                                                .base_amount = count,
                                                .objectLevel = ec.GetAge(),
                                                .cap = ec.pm->GetTotalMaxStat(TagEnum::COLLECTIBLE)}));
}

void GatherableHelper::FinishRegenerate() {
    m_stateMachine.nextState = STATE_READY;
    ShowCooldownBar(false);
    Main::SavePlayerState();
    Main::UpdateEntity(ec);
}

// A running gathering is paid out first; in another state FinishGather returns at once.
// m_inSimulation is carried across Reset so that the entity does not lose its place in the
// simulation, and the display is updated after that.
void GatherableHelper::ForceToBeReady() {
    const bool wasInSimulation = m_inSimulation;
    FinishGather(false);
    Reset();
    m_inSimulation = wasInSimulation;
    UpdateDisplay(false);
    HideBar();
}

double GatherableHelper::GetJobTimeTotal(int) const {
    return Is(STATE_GATHERING) ? GetGatherTime() : GetRegenTime();
}

// A phase that is already about to become ready cannot be bought, so no gems are spent on a wait
// that is over.
bool GatherableHelper::CanBuyThrough() const {
    return (Is(STATE_GATHERING) || Is(STATE_REGENERATING)) && !WillBe(STATE_READY) &&
           OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void GatherableHelper::DoJobBuyThrough() {
    // The order matters: the check comes before the payment, and the phase is skipped just if the
    // payment succeeds.
    if (CanBuyThrough() && PayBuyThrough("gatherable")) DoFreeBuyThrough(false);
}

// Skips one phase per call. Buying through a gathering starts the regeneration, which takes
// another call to skip.
void GatherableHelper::DoFreeBuyThrough(bool) {
    if (IsGathering())
        FinishGather(false);
    else if (WillBe(STATE_REGENERATING))
        FinishRegenerate();
}

// --- amounts and times

int GatherableHelper::GetTechPercent() const {
    return OwnerTotal(TagEnum::HUNTING_AND_GATHERING_BONUS) + StatOf(IsFruit(), TagEnum::TECH_FRUIT_TREE_BONUS) +
           StatOf(IsMine(), TagEnum::TECH_GOLD_MINE_BONUS) +
           StatOf(IsFruit() || IsMine(), TagEnum::TECH_GATHERING_RESOURCE_BONUS);
}

int GatherableHelper::GetArtifactPercent() const {
    return StatOf(IsFruit(), TagEnum::artifactMod_IncreasedResources_FoodTree) +
           StatOf(IsMine(), TagEnum::artifactMod_IncreasedResources_GoldMine);
}

int GatherableHelper::GetBlessingPercent() const {
    return StatOf(ec.UsesBlessingBonus(), TagEnum::boost_hunting_gathering);
}

int GatherableHelper::GetWonderPercent(TagEnum boost) const {
    return ec.HasTag(TagEnum::ignore_wonder_bonus) ? 0 : BoostsInRange::GetAmount(ec, boost);
}

int GatherableHelper::GetEconomicProsperityBonus() const {
    const bool isTree = ec.IsFruitTree();
    if ((!isTree && !ec.IsGoldMine()) || !Main::pm()) return 0;
    const int bonus =
        Main::pm()->GetTotalStat(isTree ? TagEnum::TECH_FRUIT_TREE_MILL_BONUS : TagEnum::TECH_GOLD_MINE_MARKET_BONUS);
    // Without a bonus the walk over the stores is spared.
    if (bonus <= 0) return 0;
    // One store whose range reaches this entity is enough, and further stores in range do not add
    // to the bonus.
    for (const auto& store : TagQuery::All(isTree ? TagEnum::food_store : TagEnum::gold_mine))
        if (store && store->GetRange() >= Util::GetDistanceFromObjectBoundry(ec, *store)) return bonus;
    return 0;
}

// Reductions are added up before they are applied: 20 percent from a blessing and 10 from a wonder
// leave 70 percent, so 60 becomes 42. The minimum of 1 keeps the time positive when they reach 100
// percent or more.
float GatherableHelper::GetGatherTime() const {
    const int percent = 100 - GetBlessingPercent() - GetWonderPercent(TagEnum::boost_gather_collect_time) -
                        StatOf(IsFruit() || IsMine(), TagEnum::TECH_GATHERING_TIME_BONUS);
    return std::max(1.0f, static_cast<float>(percent) * static_cast<float>(Config().gatherTime) / 100);
}

double GatherableHelper::GetRegenTime() const {
    const int percent = 100 - GetWonderPercent(TagEnum::boost_gather_regen_time);
    return std::max(10.0f, static_cast<float>(percent) / 100 * static_cast<float>(Config().regenTime));
}

// The variance is applied anew at each call, so code that needs matching parts must keep one
// result and pass it on.
int GatherableHelper::GetBaseAmount() const {
    return Util::AddRewardVariance(Config().amount);
}

int GatherableHelper::GetTechAmount(int baseAmount) const {
    return PercentOf(baseAmount, GetTechPercent() + GetEconomicProsperityBonus());
}

int GatherableHelper::GetArtifactAmount(int baseAmount) const {
    return PercentOf(baseAmount, GetArtifactPercent());
}

// Despite being const, this adds the blessing's share to a lifetime stat, so it should run once
// per gathering, as in GiveReward. GetRewardAmount works out an amount without touching that stat.
int GatherableHelper::GetBoostAmount(int baseAmount) const {
    const int blessing = GetBlessingPercent();
    if (blessing > 0)
        QuestMgr::AddLifetimeStat(TagEnum::hunter_gather_boost_collected, PercentOf(baseAmount, blessing));
    return PercentOf(baseAmount, blessing + GetWonderPercent(TagEnum::boost_gather_amount));
}

int GatherableHelper::GetRewardAmount() const {
    return PercentOf(GetBaseAmount(), 100 + GetTechPercent() + GetArtifactPercent() + GetBlessingPercent() +
                                          GetWonderPercent(TagEnum::boost_gather_amount));
}

bool GatherableHelper::HasBonus() const {
    return GetTechPercent() + GetArtifactPercent() + GetBlessingPercent() > 0;
}

}  // namespace game
