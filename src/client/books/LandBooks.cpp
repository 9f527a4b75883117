/*
 * Notes the jobs on the land as plain named numbers at each look, then compares two looks and
 * tells the ledger how far each total may have moved. NoteLand gathers plots, debris, mines,
 * animals and ruins, and NoteLandJob stores each job under its own key. AccountForLand finds the
 * keys again with ForEachLandJob, rebuilds the jobs with ReadLandJob and asks HasEnded which of
 * them are over. What is certain is expected exactly, and what could have gone several ways
 * becomes a range.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <tuple>

#include "app/Main.h"
#include "app/MainContext.h"
#include "client/books/BookRows.h"
#include "config/settings/BattleSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/land/DebrisHelper.h"
#include "world/land/DebrisHelperConfig.h"
#include "world/land/ExpansionHelper.h"
#include "world/land/ExpansionsConfig.h"
#include "world/land/GoldMineHelper.h"
#include "world/land/GoodyHutHelper.h"
#include "world/land/HuntableHelper.h"
#include "world/rules/BuyoutCalculator.h"

// Clearings, hunts, mines and finds.
namespace client {
namespace {

using game::TagEnum;
using game::TagQuery;

// A job on the land as the books see it. One that has ended since the last check must have paid its reward.
struct LandJob {
    double left = 0;  // seconds
    TagEnum paid{};   // for it
    // For a plot this is the refund, for debris the cost. It is both what a new job takes and what
    // a cancelled one may give back.
    double price = 0;
    TagEnum brings{};
    double least = 0, most = 0;
    double experience = 0, crowns = 0;  // crowns: at most
    bool mayEndEarly = false;           // by a shot
    // 0 while the job is under way. Otherwise 1 plus the number of jobs done here, because the next one may begin and
    // end before the next look.
    double idle = 0;
};

// Same order and length as the values in NoteLandJob. ReadLandJob asks for these names, and "left"
// also marks that a job exists.
constexpr const char* LAND_FIELDS[] = {"left", "paid", "price",  "brings", "least",
                                       "most", "xp",   "crowns", "early",  "idle"};

// A job that brings one of several rewards gets a note for each of them.
void NoteLandJob(BookNotes& notes, const game::EntityController& entity, const LandJob& job, size_t reward = 0) {
    // Notes hold only numbers, so tags and the flag are stored as doubles. Entity 57 with reward 0
    // gets "land_57.0_left", "land_57.0_paid" and so on.
    const double values[] = {job.left,
                             static_cast<double>(job.paid),
                             job.price,
                             static_cast<double>(job.brings),
                             job.least,
                             job.most,
                             job.experience,
                             job.crowns,
                             job.mayEndEarly ? 1.0 : 0.0,
                             job.idle};
    for (size_t i = 0; i < std::size(values); ++i)
        notes[fmt::format("land_{}.{}_{}", entity.uniqueId(), reward, LAND_FIELDS[i])] = values[i];
}

// The key ends with the underscore, as in "land_57.0_". The values fill LandJob by position, so
// they must follow the order of its members.
LandJob ReadLandJob(const BookNotes& notes, const std::string& key) {
    const auto get = [&](const char* field) { return notes.Get(key + field); };
    return {get("left"),      static_cast<TagEnum>(static_cast<int>(get("paid"))),
            get("price"),     static_cast<TagEnum>(static_cast<int>(get("brings"))),
            get("least"),     get("most"),
            get("xp"),        get("crowns"),
            get("early") > 0, get("idle")};
}

// Whether the job of an earlier look is over.
bool HasEnded(const LandJob& job, const BookNotes& now, const std::string& key) {
    // Finished plots, debris and mines are no longer noted, so a missing note means that the job
    // is over.
    if (!now.numbers.contains(key + "left")) return true;
    // A ruin explored twice notes 3 while idle. If it still notes 3 nothing happened, and if it
    // notes 4 another job came and went. A job under way notes 0, which is never an end.
    const double idle = now.Get(key + "idle");
    return idle > 0 && idle != job.idle;
}

// With the variance of rewards, and with bonuses.
void SetReward(LandJob& job, TagEnum resource, double amount) {
    // With a variance of 10 and a bonus of 1.2, an amount of 105 gives at least 94 (from 94.5) and
    // at most 140: 115.5 is rounded up to 116, and 139.2 to 140. Crowns have neither variance nor
    // bonus.
    const double share = resource == TagEnum::GEMS ? 0 : game::GlobalVars::REWARD_VARIANCE / 100.0;
    job.brings = resource;
    job.least = std::floor(amount * (1 - share));
    job.most = std::ceil(std::ceil(amount * (1 + share)) * (resource == TagEnum::GEMS ? 1 : MostGatheringBonus()));
}

void NoteLand(BookNotes& notes) {
    notes["age"] = game::Main::pm()->GetAge();
    notes["plots"] = game::Main::pm()->GetTotalStat(TagEnum::EXPANSIONS_PURCHASED);
    notes["kills"] = game::Main::pm()->GetLifetimeQuestStat(TagEnum::kill_animal);
    const auto each = [](TagEnum tag, const auto& note) {
        for (const auto& entity : TagQuery::All(tag))
            if (entity) note(*entity);
    };
    each(TagEnum::expansion, [&](const game::EntityController& entity) {
        const auto* plot = entity.Get<game::ExpansionHelper>();
        if (!plot) return;
        notes["plotsAtWork"] += plot->IsBeingCleared();
        if (!plot->IsUpgrading()) return;
        // The refund stands in for the price, since it is what the plot itself can tell.
        const auto [resource, refund] = plot->GetRefund();
        NoteLandJob(notes, entity, {.left = plot->GetJobTimeLeft(), .paid = resource, .price = double(refund)});
    });
    each(TagEnum::debris, [&](const game::EntityController& entity) {
        const auto* debris = entity.Get<game::DebrisHelper>();
        if (!debris || !debris->IsBeingCleared()) return;
        const auto& config = *entity.c->debrisHelperConfig;
        const auto& crowns = config.crownRewardWeights;
        // The largest weight is the most crowns that can turn up. An empty list has no largest
        // element, so it has to be caught first.
        NoteLandJob(notes, entity,
                    {.left = debris->GetJobTimeLeft(),
                     .paid = debris->GetCostType(),
                     .price = double(debris->GetCostAmount()),
                     .experience = double(config.xp),
                     .crowns = crowns.empty() ? 0.0 : double(*std::ranges::max_element(crowns))});
    });
    each(TagEnum::mine, [&](const game::EntityController& entity) {
        const auto* mine = entity.Get<game::GoldMineHelper>();
        if (!mine || !mine->IsCollecting()) return;
        LandJob job{.left = mine->GetJobTimeLeft()};
        SetReward(job, mine->GetRewardType(), mine->GetCurrentAmount());
        NoteLandJob(notes, entity, job);
    });
    each(TagEnum::huntable, [&](const game::EntityController& entity) {
        const auto* animal = entity.Get<game::HuntableHelper>();
        if (!animal) return;
        const bool isIdle = animal->IsJobComplete();
        // Animals are noted even when nobody hunts them. Without that, an animal shot between two
        // looks would leave a reward that nothing explains.
        LandJob job{.left = isIdle ? 0 : animal->GetJobTimeLeft(), .mayEndEarly = true, .idle = isIdle ? 1.0 : 0.0};
        SetReward(job, animal->GetRewardType(), animal->GetHarvestCapUnBoosted());
        NoteLandJob(notes, entity, job);
    });
    for (const auto& entity : game::Main::Context().entitiesInSimulation) {  // there is no index of ruins
        if (!entity || (!entity->HasTag(TagEnum::ruins) && !entity->HasTag(TagEnum::spawn_goody))) continue;
        const auto* hut = entity->Get<game::GoodyHutHelper>();
        if (!hut) continue;
        const bool isCollecting = hut->IsCollecting();
        // An idle ruin is noted too while it still has a reward, because a whole exploration may
        // fit between two looks.
        if (!isCollecting && hut->GetRewardAmount() <= 0) continue;
        LandJob job{.left = isCollecting ? hut->GetJobTimeLeft() : 0,
                    .idle = isCollecting ? 0 : 1.0 + hut->GetNumExplorations()};
        const game::GoodyHutHelperConfig& config = *entity->c->goodyHutHelperConfig;
        // Only one of these rewards may come, so each gets its own note, numbered by i, with a
        // least of 0. That has to follow SetReward, which sets the least itself.
        for (size_t i = 0; config.isMystery && i < config.rampingRewards.size(); ++i) {
            SetReward(job, config.rampingRewards[i].type, config.rampingRewards[i].amount);
            job.least = 0;
            NoteLandJob(notes, *entity, job, i);
        }
        if (config.isMystery) continue;
        std::tie(job.least, job.most) = hut->GetRewardRange();
        job.brings = hut->GetRewardType();
        NoteLandJob(notes, *entity, job);
    }
}

void AccountForPlots(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const auto& land = game::Main::gameConfig().expansions;
    // Goes through each tier passed since the earlier look: from 3 plots to 5, tiers 3 and 4 pay
    // their rewards. Tiers beyond the last one use the group of the last.
    for (auto tier = static_cast<int>(before.Get("plots")); land && tier < now.Get("plots"); ++tier) {
        const auto* group = land->GetExpansionClear(std::min(tier, game::ExpansionHelper::LAST_TIER));
        if (!group) continue;
        for (const game::DeltaConfig& reward : group->rewards) ledger.Expect(reward.tag, reward.GetAmount());
    }
}

// Plots that were cleared at once, with crowns and without citizens.
void AccountForPlotsAtOnce(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const double more = now.Get("plots") - before.Get("plots"), atWork = now.Get("plotsAtWork");
    // A plot that citizens finished adds one to the plots and takes one from those at work, which
    // leaves 0. With two more plots and one less at work, one was cleared at once.
    const double atOnce = std::min(more, more + atWork - before.Get("plotsAtWork"));
    // Counts from 0, so the newest plot is the total minus one. Its cost is taken for each plot
    // cleared at once.
    const auto cost = game::ExpansionsConfig::GetRampingCost(static_cast<int>(now.Get("plots") + atWork) - 1);
    const int crowns = game::BuyoutCalculator::ConvertTimeToGems(cost.time * 60, false) +
                       game::BuyoutCalculator::ConvertResourcesToGems(cost.amount, cost.resource);
    for (int i = 0; i < atOnce; ++i) {
        // Either the resource was paid or crowns replaced it, so both are allowed and neither is
        // required.
        ledger.Expect(cost.resource, -cost.amount, 0);
        ledger.Expect(TagEnum::GEMS, -crowns, 0);
    }
}

template <class Act>
void ForEachLandJob(const BookNotes& notes, const Act& act) {
    constexpr std::string_view MARK = "_left";
    // Each job has one "left" note, so it is visited once. The + 1 keeps the underscore:
    // "land_57.0_left" becomes "land_57.0_".
    for (const auto& [name, value] : notes.numbers)
        if (name.starts_with("land_") && name.ends_with(MARK)) act(name.substr(0, name.size() - MARK.size() + 1));
}

// Animals that nobody hunted at the earlier look and that are gone: hunted since, or wandered off.
struct GoneAnimals {
    double hunted = 0, all = 0;
};

GoneAnimals CountGoneAnimals(const BookNotes& before, const BookNotes& now) {
    // Starts with all kills between the looks. Hunts that were already under way and ended use up
    // one each, and the rest belongs to animals that were idle. With 3 kills, one such hunt and 4
    // idle animals gone, hunted is 2 and all is 4.
    GoneAnimals gone{.hunted = now.Get("kills") - before.Get("kills")};
    ForEachLandJob(before, [&](const std::string& key) {
        const LandJob job = ReadLandJob(before, key);
        if (!job.mayEndEarly || !HasEnded(job, now, key)) return;
        if (job.idle > 0)
            ++gone.all;
        else
            --gone.hunted;
    });
    return gone;
}

void AccountForLand(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    AccountForPlots(before, now, ledger);
    AccountForPlotsAtOnce(before, now, ledger);
    // A job that wasn't there at the earlier look must have been paid for in full.
    ForEachLandJob(now, [&](const std::string& key) {
        const LandJob job = ReadLandJob(now, key);
        if (!before.numbers.contains(key + "left") && job.price > 0) ledger.Expect(job.paid, -job.price);
    });
    const bool hasMorePlots = now.Get("plots") > before.Get("plots");
    const GoneAnimals gone = CountGoneAnimals(before, now);
    ForEachLandJob(before, [&](const std::string& key) {
        const LandJob job = ReadLandJob(before, key);
        const double most = job.most * MostGrowth(before, now);
        const bool isGoneAnimal = job.mayEndEarly && job.idle > 0;
        // With no kill left to explain it, the idle animal wandered off and brings nothing.
        if (!HasEnded(job, now, key) || (isGoneAnimal && gone.hunted < 1)) return;
        // Done, bought, or called off: the books can't tell which while it wasn't due.
        const bool isDue = job.left <= 1;
        // If there are at least as many kills as idle animals gone, each of them was hunted. With
        // fewer, nobody knows which, so each reward may also be 0. A hunt under way may end early
        // by a shot and still pays.
        const bool isCertain = isGoneAnimal ? gone.hunted >= gone.all : isDue || job.mayEndEarly;
        // The remaining time may have been bought off with crowns.
        ledger.Expect(TagEnum::GEMS, -game::BuyoutCalculator::ConvertTimeToGems(job.left, false), 0);
        // A refund is possible only for a job that was called off, so not for one that was due,
        // nor when plots were gained.
        if (job.price > 0 && !isDue && !hasMorePlots) ledger.Expect(job.paid, 0, job.price);
        if (most > 0) ledger.Expect(job.brings, isCertain ? job.least : 0, most);
        if (job.experience > 0) ledger.Expect(TagEnum::XP, isDue ? job.experience : 0, job.experience);
        if (job.crowns > 0) ledger.Expect(TagEnum::GEMS, 0, job.crowns);
    });
}

const BookRows LAND_ROWS = {{NoteLand, AccountForLand}};

}  // namespace

// The percentages are added, not multiplied: 10 and 15 make 1.25. All of them count for any
// resource, because the result only serves as an upper limit.
double MostGatheringBonus() {
    double percent = 0;
    for (const TagEnum stat :
         {TagEnum::HUNTING_AND_GATHERING_BONUS, TagEnum::HUNTING_BONUS, TagEnum::TECH_GATHERING_RESOURCE_BONUS,
          TagEnum::TECH_FRUIT_TREE_BONUS, TagEnum::TECH_GOLD_MINE_BONUS, TagEnum::TECH_FRUIT_TREE_MILL_BONUS,
          TagEnum::TECH_GOLD_MINE_MARKET_BONUS, TagEnum::artifactMod_IncreasedResources_FoodTree,
          TagEnum::artifactMod_IncreasedResources_GoldMine, TagEnum::boost_hunting_gathering})
        percent += game::Main::pm()->GetTotalStat(stat);
    return 1 + percent / 100;
}

}  // namespace client
