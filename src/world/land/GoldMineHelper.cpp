/*
 * Runs a resource spot, such as a mine, that citizens can work a limited number of times.
 * m_numUses counts the finished uses and is also the index of the next reward, so amounts, collect
 * time, info rows and appearance depend on it. A use starts in TryToMine and ends in
 * FinishCollect, either from the tick when the time is up or after a buy-through; CancelMine ends
 * it without a reward. After the last use the state becomes STATE_CLEANING_UP, and the entity
 * fades out and is removed.
 */
#include "world/land/GoldMineHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/Analytics.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilResourceEffects.h"
#include "world/boosts/BoostsInRange.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperActions.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/production/GatherRewards.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {

GoldMineHelperConfig::GoldMineHelperConfig(const BXmlNode& node)
    : numCitizens(Util::BXmlInt(node, "numCitizens", 0)),
      maxUses(Util::BXmlInt(node, "uses", 0)),
      level1until(Util::BXmlInt(node, "level1until", 0)),
      level2until(Util::BXmlInt(node, "level2until", 0)),
      rampingRewards(RampingReward::GetManyByXml(node)) {
    // Each use needs a reward of its own, so the rewards cap the uses: 10 uses with 6 rewards
    // become 6. While uses are left, Current() then finds an entry.
    maxUses = std::min(maxUses, static_cast<int>(rampingRewards.size()));
}

const GoldMineHelperConfig& GoldMineHelper::Config() const {
    return *ec.c->goldMineHelperConfig;
}

// The reward of the coming use, or null when the list has run out, so callers must check it. The
// pointer refers into the config.
const RampingReward* GoldMineHelper::Current() const {
    const auto& rewards = Config().rampingRewards;
    return static_cast<size_t>(m_numUses) < rewards.size() ? &rewards[static_cast<size_t>(m_numUses)] : nullptr;
}

bool GoldMineHelper::IsMine() const {
    return ec.HasTag(TagEnum::mine);
}

// --- life

void GoldMineHelper::InitOnceOnCreateNew() {
    using SM = StateMachine;
    const auto show = [this] { UpdateDisplay(false); };
    m_stateMachine.Register(STATE_IDLE, SM::ON_ENTER, show);
    m_stateMachine.Register(STATE_COLLECTING, SM::ON_ENTER, [this] {
        UpdateDisplay(false);
        ShowBar("collectcoin");
    });
    m_stateMachine.Register(STATE_COLLECTING, SM::ON_TICK, [this] {
        // Checking the coming state as well keeps a job that has already been ended, by a cancel
        // for instance, from paying out.
        if (WillBe(STATE_COLLECTING) && GetJobTimeLeft() <= 0) FinishCollect(false);
    });
    m_stateMachine.Register(STATE_COOLDOWN, SM::ON_ENTER, show);
    m_stateMachine.Register(STATE_COOLDOWN, SM::ON_TICK, [this] {
        if (GetElapsed() < COOLDOWN_SECONDS) return;
        HideBar(TagEnum::progress_bar_cooldown);
        m_stateMachine.nextState = STATE_IDLE;
    });
    m_stateMachine.Register(STATE_CLEANING_UP, SM::ON_ENTER, [this] { CleanUp(); });
}

void GoldMineHelper::Reset() {
    CitizenJob::Reset();
    m_numUses = 0;
}

void GoldMineHelper::OnAddedToSimulation() {
    CitizenJob::OnAddedToSimulation();
    // UpdateDisplay ignores m_numUses while m_inSimulation is false, so the appearance must be
    // refreshed once the mine has joined.
    UpdateDisplay(false);
}

void GoldMineHelper::RenderTick() {
    if (Is(STATE_COLLECTING)) UpdateBar(GetCollectTime(), GetJobTimeLeft(), false);
    if (Is(STATE_COOLDOWN) && ec.IsSelected()) UpdateBar(COOLDOWN_SECONDS, COOLDOWN_SECONDS - GetElapsed(), false);
}

JsonValue GoldMineHelper::GetSaveObject() {
    JsonValue save = CitizenJob::GetSaveObject();
    save.Set("m_numUses", std::to_string(m_numUses));
    return save;
}

// A mine that was saved has a use left.
void GoldMineHelper::LoadObject(const JsonValue& save) {
    CitizenJob::LoadObject(save);
    // With 6 uses, a saved 9 is loaded as 5. The inner max keeps the upper bound from falling to
    // -1, since std::clamp requires that it isn't below the lower one.
    m_numUses = std::clamp(save["m_numUses"].ToInt(), 0, std::max(GetMaxUses() - 1, 0));
}

void GoldMineHelper::OnMoveComplete(const MoveEnd& end) {
    if (end.saveEntity) Main::UpdateEntity(ec);
}

// --- amounts and times

int GoldMineHelper::TechPercent(bool isMine) const {
    // These two bonuses count for mines alone; the ones below count for other spots too. The
    // caller passes isMine, so the info rows can ask for the mine's figure directly.
    const int forMines = OwnerTotal(TagEnum::TECH_GOLD_MINE_BONUS) + OwnerTotal(TagEnum::TECH_GATHERING_RESOURCE_BONUS);
    return OwnerTotal(TagEnum::HUNTING_AND_GATHERING_BONUS) + GatherRewards::GetEconomicProsperityBonus(ec) +
           (isMine ? forMines : 0);
}

int GoldMineHelper::ArtifactPercent(bool isMine) const {
    return isMine ? OwnerTotal(TagEnum::artifactMod_IncreasedResources_GoldMine) : 0;
}

int GoldMineHelper::BlessingPercent() const {
    return OwnerTotal(TagEnum::boost_hunting_gathering);
}

TagEnum GoldMineHelper::GetRewardType() const {
    return Current() ? Current()->type : TagEnum::NULL_TAG;
}

int GoldMineHelper::GetRewardAmount() const {
    if (!Current()) return 0;
    // The percentages are added up, not applied one after another: bonuses of 20, 10, 5 and 15
    // make 150 percent, so 200 becomes 300.
    return GatherRewards::PercentOf(Util::AddRewardVariance(Current()->amount),
                                    100 + TechPercent(IsMine()) + ArtifactPercent(IsMine()) + BlessingPercent() +
                                        BoostsInRange::GetAmount(ec, TagEnum::boost_gather_amount));
}

float GoldMineHelper::GetCollectTime() const {
    constexpr float SHORTEST = 10;
    if (!Current()) return SHORTEST;
    const int tech = IsMine() ? OwnerTotal(TagEnum::TECH_GATHERING_TIME_BONUS) : 0;
    // Here the bonuses shorten the time: 20, 10 and 20 leave 50 percent, so 120 becomes 60.
    // Bonuses of 100 or more would leave nothing or less, which the lower bound of 10 catches.
    const int percent =
        100 - tech - BlessingPercent() - BoostsInRange::GetAmount(ec, TagEnum::boost_gather_collect_time);
    return std::max(SHORTEST, static_cast<float>(percent) * Current()->time / 100);
}

// --- a use

void GoldMineHelper::FinishCollect(bool debugCall) {
    // Without a player model nothing is paid and no use is counted; the job stays open and the
    // next tick tries again.
    if (!WillBe(STATE_COLLECTING) || !ec.pm) return;
    // Must come before m_numUses is raised, because Current() looks up the reward by it.
    if (const RampingReward* reward = Current()) GiveReward(*reward);
    GatherRewards::RollTradeGood(ec, debugCall, {.action = "gather", .category = "expansion_item"});
    HideBar();
    // With 6 uses, the finish that raises the count from 5 to 6 is the last.
    const bool isLast = ++m_numUses >= GetMaxUses();
    EndJob(isLast ? STATE_CLEANING_UP : STATE_IDLE);
    if (isLast) {
        RailsMgr::OnFinishClear(1);
        if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
        // RemoveFromSimulation isn't called here: CleanUp does that once the fade-out is over.
        Main::DeleteGameObject(ec);
    } else {
        Main::UpdateEntity(ec);
    }
    Main::SavePlayerState();
}

void GoldMineHelper::GiveReward(const RampingReward& reward) {
    const TagEnum resource = reward.type;
    // Variance is applied once and every share is taken from this base, so the reported parts add
    // up to the total: 200 with 20, 10 and 25 percent is 200 + 40 + 20 + 50 = 310.
    const int base = Util::AddRewardVariance(reward.amount);
    const int tech = GatherRewards::PercentOf(base, TechPercent(IsMine()));
    const int artifact = GatherRewards::PercentOf(base, ArtifactPercent(IsMine()));
    const int boost =
        GatherRewards::PercentOf(base, BlessingPercent() + BoostsInRange::GetAmount(ec, TagEnum::boost_gather_amount));
    const int total = base + tech + artifact + boost;
    // Counts only the blessing's part, although boost also holds the amount from boosts in range.
    if (BlessingPercent() > 0)
        QuestMgr::AddLifetimeStat(TagEnum::hunter_gather_boost_collected,
                                  GatherRewards::PercentOf(base, BlessingPercent()));
    if (resource == TagEnum::GOLD) Util::fireGoldParticles(ec, total);
    if (resource == TagEnum::FOOD) Util::fireFoodParticles(ec, total);
    if (resource == TagEnum::OIL) Util::fireOilParticles(ec, total);
    Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "gather",
                                                .category = "expansion_item",
                                                .currency = resource,
                                                .free_amount = total,
                                                .base_amount = base,
                                                .tech_amount = tech,
                                                .artifact_amount = artifact,
                                                .boost_amount = boost}));
    // The shown amount and the event progress use what AddOrWarn returns, while analytics, rails
    // and the explore_gold stat take the full total.
    const int stored = Util::AddOrWarn(*ec.pm, resource, total);
    const bool hasBonus = TechPercent(IsMine()) + ArtifactPercent(IsMine()) + BlessingPercent() > 0;
    GatherRewards::ShowAmount(ec, resource, stored, hasBonus);
    RailsMgr::OnFinishGather(total);
    if (resource != TagEnum::GOLD) return;
    QuestMgr::AddLifetimeStat(TagEnum::explore_gold, total);
    Util::UpdateResourceEventProgress(resource, stored);
}

void GoldMineHelper::CancelMine() {
    if (!WillBe(STATE_COLLECTING)) return;
    HideBar();
    // m_numUses isn't touched, so a cancelled trip costs no use and the next one is for the same
    // reward.
    EndJob(STATE_IDLE);
    Main::UpdateEntity(ec);
}

void GoldMineHelper::CleanUp() {
    UpdateDisplay(false);
    // With a display this runs later, when the fade ends. self is tested first, since the entity
    // may be gone by then; the state test spares an entity that has since left the clean-up.
    const auto remove = [this, self = engine::Ref(&ec)] {
        if (!self || !Is(STATE_CLEANING_UP)) return;
        Main::DeleteGameObject(ec);
        Main::RemoveFromSimulation(&ec);
    };
    ec.display ? ec.display->FadeOut(remove) : remove();
}

bool GoldMineHelper::CanBuyThrough() const {
    return Is(STATE_COLLECTING) && WillBe(STATE_COLLECTING) && OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

void GoldMineHelper::DoJobBuyThrough() {
    // The order matters: payment is tried only while the collect can be bought, and the trip is
    // finished only if the payment went through.
    if (CanBuyThrough() && PayBuyThrough("expansion_item")) DoFreeBuyThrough(false);
}

void GoldMineHelper::DoFreeBuyThrough(bool) {
    ParticleEffectsMgr::Play(TagEnum::ageUp, ec);
    FinishCollect(false);
}

// --- what the player sees

void GoldMineHelper::UpdateDisplay(bool) {
    if (!ec.display) return;
    const bool isWorked = Is(STATE_COLLECTING) || WillBe(STATE_COLLECTING);
    if (isWorked && ec.display->HasSecondaryState("harvesting")) {
        ec.display->ChangeSecondaryState("harvesting");
        ParticleEffectsMgr::Play(TagEnum::gold_mine, ec);
    } else {
        ec.display->RemoveCurrentState("secondary");
    }
    const auto& [level1, level2] = std::pair(Config().level1until, Config().level2until);
    const int uses = m_inSimulation ? m_numUses : 0;
    // With level1until 3 and level2until 6, uses 0 to 2 show level 1, 3 to 5 level 2, and 6 or
    // more level 3. The higher bound must be tested first, or level 3 would never appear.
    const int level = uses >= level2 ? 3 : uses >= level1 ? 2 : 1;
    ec.display->changeState("level_" + std::to_string(level), {.forceRebuild = true});
}

void GoldMineHelper::Select() {
    if (Is(STATE_COOLDOWN)) ShowBar(nullptr, TagEnum::progress_bar_cooldown);
}

void GoldMineHelper::Unselect() {
    if (Is(STATE_COOLDOWN)) HideBar(TagEnum::progress_bar_cooldown);
}

void GoldMineHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (WillBe(STATE_IDLE))
        AddIcon(list, "action_mine", "mine",
                ActLater<GoldMineHelper>(ec, [](GoldMineHelper& mine) { mine.TryToMine(); }))
            .citizensConsumed = NumCitizensConsumed();
    if (WillBe(STATE_COOLDOWN))
        AddIcon(list, "action_mine", "collectcoin",
                [] { GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_cant_do_that")); });
    if (!WillBe(STATE_COLLECTING)) return;
    AddFinishIcon(list);
    // While RailsMgr is enabled, no cancel icon is offered.
    if (!RailsMgr::IsEnabled())
        AddIcon(list, "action_cancel", "cancel", ActLater<GoldMineHelper>(ec, [](GoldMineHelper& mine) {
                    mine.AskToCancel(MiscMessageMgr::GetWithLoc("popup_gather_mine", mine.ec.GetDisplayName()));
                }));
}

void GoldMineHelper::TryToMine() {
    // Checked again because the tap comes after the icon was made, when the mine may already be
    // busy.
    if (!IsResting()) return;
    HasFreeCitizens() ? StartCollect() : TellThatCitizensLack({});
}

void GoldMineHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    // Null once the uses are spent; the list then holds just the trip count.
    const RampingReward* reward = m_numUses < GetMaxUses() ? Current() : nullptr;
    InfoBarData uses =
        GatherRewards::Row("action_sub_mining_trips", std::to_string(m_numUses) + " / " + std::to_string(GetMaxUses()),
                           reward ? GatherRewards::SpriteOf(reward->type) : "");
    uses.current = static_cast<float>(m_numUses);
    uses.max = static_cast<float>(GetMaxUses());
    list.push_back(std::move(uses));
    if (!reward) return;
    list.push_back(GatherRewards::Row("gold_mine_reward_label",
                                      "~" + NumericFormatter::ToDelimitedString(reward->amount),
                                      GatherRewards::SpriteOf(reward->type)));
    if (reward->type != TagEnum::GEMS) {
        // The event pass is part of the blessing total, so it is taken out there and gets its own
        // row: a total of 25 with 10 from the pass shows 15 and 10.
        const int eventPass = Util::GetFunkyBoostAmount(TagEnum::boost_hunting_gathering);
        const auto add = [&](const char* subtitle, int percent, const char* sprite) {
            GatherRewards::AddBonusRow(list, subtitle, reward->amount, percent, sprite);
        };
        add("tech_bonus", TechPercent(true), "icon_action_tech_bonus");
        add("blessing_bonus", BlessingPercent() - eventPass, "icon_action_reward_coin");
        add("event_pass_bonus", eventPass, "icon_action_reward_coin");
        add("wonder_bonus", BoostsInRange::GetAmount(ec, TagEnum::boost_gather_amount), "icon_action_wonder_bonus");
        add("artifact_bonus", ArtifactPercent(true), "icon_action_tech_bonus");
    }
    // GetCollectTime already includes the bonuses and the lower bound, so this is the time a trip
    // started now would take.
    list.push_back(GatherRewards::Row("gold_mine_time_label", UIMarkup::GetTimeString(GetCollectTime()),
                                      "icon_action_time_bonus"));
    GatherRewards::AddTradeGoodRow(list, ec, TagEnum::GoldMine);
}

REGISTER_HELPER(GoldMineHelper, GoldMineHelperConfig);

}  // namespace game
