#include "client/books/Books.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/MarketItemConfig.h"
#include "world/production/GatherableHelper.h"
#include "world/production/HarvestHelper.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilItemKinds.h"
#include "world/upgrades/DeltaConfig.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace client {
namespace {

using game::BuyoutCalculator;
namespace Main = game::Main;
using game::TagEnum;

constexpr std::array SOURCES{TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL};
constexpr double A_STEP = 0.3;  // seconds: jobs end with the step after they are due

int SourceOf(TagEnum resource) {
    const auto found = std::ranges::find(SOURCES, resource);
    return found == SOURCES.end() ? -1 : static_cast<int>(found - SOURCES.begin());
}

std::string KindName(int kind) {
    return game::Tag::GetStringFromTag(static_cast<TagEnum>(kind));
}

constexpr int ROADS = -1;  // the entry for all roads, which are upgraded together for one price

bool IsRoad(int kind) {
    return kind == static_cast<int>(TagEnum::road);
}

const game::UpgradeConfig* LevelOf(int kind, int level) {
    const auto& levels = game::UpgradeConfigsOf(static_cast<TagEnum>(kind));
    return level >= 0 && static_cast<size_t>(level) < levels.size() ? &levels[static_cast<size_t>(level)] : nullptr;
}

int ExperienceOf(int kind, int level) {
    int experience = 0;
    if (const game::UpgradeConfig* config = LevelOf(kind, level))
        for (const game::DeltaConfig& delta : config->nonPersistentPlayerDeltas)
            if (delta.tag == TagEnum::XP) experience += delta.GetAmount();
    return experience;
}

// Returns a percentage bonus of the sample's buildings as a fraction.
double ShareOf(TagEnum percent) {
    return Main::pm()->GetTotalStat(percent) / 100.0;
}

bool IsCityShown() {
    return Main::pm() && Main::IsSimulationRunning() && Main::IsAtPeacefulHome() && Main::Context().initializedWorld &&
           game::GlobalVars::isWorldFinishedPopulating && !game::GlobalVars::isInWorldInitialization;
}

}  // namespace

Books::Entry Books::Describe(const game::EntityController& entity) {
    Entry entry;
    entry.kind = static_cast<int>(entity.entityId);
    if (const auto* levels = entity.Get<game::UpgradeHelper>()) {
        entry.level = levels->GetLevel();
        if (levels->CanHarvest() || !levels->IsJobComplete()) entry.job = READY;
        if (levels->IsUpgrading()) {
            entry.job = RUNS;
            const auto [resource, amount] = levels->GetRefund();
            entry.refund = amount;
            entry.refundSource = SourceOf(resource);
            entry.timeLeft = levels->GetJobTimeLeft();
        }
    }
    if (const auto* generator = entity.Get<game::HarvestHelper>()) {
        entry.waits = generator->GetHarvestResourceAvailable();
        entry.holds = generator->GetMaxResourceAmount();
        entry.makes = generator->GetMaxResourceRate() / 3600;
        entry.source = SourceOf(generator->GetHarvestResourceType());
    } else if (const auto* place = entity.Get<game::GatherableHelper>(); place && place->IsGathering()) {
        entry.gathers = 1;
        entry.gives = place->GetHarvestCapUnBoosted();
        entry.timeLeft = place->GetJobTimeLeft();
        entry.source = SourceOf(entity.c->gatherableHelperConfig->OfAge(entity.GetAge()).resourceKey);
    } else if (place && place->IsRegenerating()) {
        entry.regrows = 1;
        entry.timeLeft = place->GetRegenTimeLeft();
    }
    return entry;
}

bool Books::IsPaying() {
    return std::ranges::any_of(BookRows::Rows(), [](const BookRow& row) { return row.isPaying && row.isPaying(); });
}

std::optional<Books::Page> Books::Look() {
    if (!IsCityShown() || IsPaying()) return std::nullopt;
    const game::PlayerModel& player = *Main::pm();
    Page page;
    page.time = Main::getTime();
    for (size_t i = 0; i < RESOURCES; ++i) {
        page.totals[i] = player.GetTotalStat(SOURCES[i]);
        page.room[i] = player.GetTotalMaxStat(SOURCES[i]);
    }
    page.crowns = player.GetTotalStat(TagEnum::GEMS);
    page.experience = player.GetTotalStat(TagEnum::XP);
    page.notes["player"] = Main::GetUserId();
    page.notes["upgradeBonus"] = player.GetTotalStat(TagEnum::UPGRADE_BONUS);
    for (const BookRow& row : BookRows::Rows()) row.note(page.notes);
    const auto add = [&page](const auto& entities) {
        for (const auto& entity : entities) {
            if (!entity || entity->uniqueId() < 0) continue;
            if (entity->template Has<game::UpgradeHelper>() || entity->template Has<game::GatherableHelper>())
                page.entries.emplace(entity->uniqueId(), Describe(*entity));
        }
    };
    add(Main::Context().entitiesInSimulation);
    add(Main::Context().entitiesToAddQueue);  // paid already
    Entry roads{.kind = static_cast<int>(TagEnum::road)};
    for (auto& [id, entry] : page.entries) {
        if (!IsRoad(entry.kind)) continue;
        const int level = std::max(roads.level, entry.level);
        if (entry.job == RUNS || roads.job == NONE) roads = entry;
        roads.level = level;
        entry.job = NONE;
    }
    page.entries.emplace(ROADS, roads);
    return page;
}

void Books::Pay(int kind, int level, int copies, Changes& changes) {
    const auto tag = static_cast<TagEnum>(kind);
    game::DeltaConfig price;
    if (level == 1 && game::MarketItemConfig::HasRampingCosts(tag))
        price = game::MarketItemConfig::GetRampingCost(tag, copies);
    else if (const game::UpgradeConfig* config = LevelOf(kind, level); config && !config->persistentCostDeltas.empty())
        price = config->persistentCostDeltas.front();
    const int source = SourceOf(price.tag);
    changes.paid +=
        fmt::format(" {} {} for {};", price.GetAmount(), game::Tag::GetStringFromTag(price.tag), KindName(kind));
    const game::EntityConfig* config = game::EntityConfig::Get(tag);
    const double reduced =
        config ? game::Util::GetAmountWithBonuses(price.GetAmount(), price.tag, level - 1, *config, Main::pm()) : 0;
    if (source >= 0) changes.resources[static_cast<size_t>(source)].Add(-price.GetAmount(), -reduced);
    AddRebate(price, changes);  // a job that takes no time has its rebate at once
}

void Books::AddRebate(const game::DeltaConfig& price, Changes& changes) {
    const int source = SourceOf(price.tag);
    const double most = std::ceil(price.GetAmount() * ShareOf(TagEnum::BUILDING_REBATE_AMOUNT));
    if (source >= 0) changes.resources[static_cast<size_t>(source)].Add(0, most);
}

void Books::AddNew(const Entry& entry, int copies, Changes& changes) {
    Pay(entry.kind, 1, copies, changes);
    for (int level = 1; level <= entry.level; ++level) changes.Expect(TagEnum::XP, ExperienceOf(entry.kind, level));
    const game::UpgradeConfig* first = LevelOf(entry.kind, 1);
    if (IsRoad(entry.kind)) return;  // new roads start on the level of the others
    if (game::Util::IsEventBuilding(static_cast<TagEnum>(entry.kind))) return;  // out of the inventory
    if (entry.level > 1 || (entry.level == 1 && first && first->time() > 0))
        changes.problem += KindName(entry.kind) + " stands without having been built; ";
}

void Books::AddHarvest(const Entry& before, const Entry& now, Changes& changes) {
    if (before.regrows && !now.regrows && before.timeLeft > changes.elapsed + A_STEP)
        changes.crownsSpent.Add(BuyoutCalculator::ConvertTimeToGems(before.timeLeft - changes.elapsed, false),
                                BuyoutCalculator::ConvertTimeToGems(before.timeLeft, false));
    if (before.source < 0) return;
    Span& resource = changes.resources[static_cast<size_t>(before.source)];
    if (before.gathers && !now.gathers) {
        const double share = game::GlobalVars::REWARD_VARIANCE / 100.0;
        const double most = std::ceil(before.gives * (1 + share)) * changes.mostGrowth * MostGatheringBonus();
        const bool isDue = before.timeLeft <= changes.elapsed - A_STEP;  // otherwise it may have been called off
        resource.Add(isDue ? std::floor(before.gives * (1 - share)) : 0, std::ceil(most));
        if (!isDue) changes.crownsSpent.Add(0, BuyoutCalculator::ConvertTimeToGems(before.timeLeft, false));
    } else if (now.waits < before.waits) {
        const int collected = before.waits - now.waits;
        // A raid takes its share, and a blessing that has ended takes back what it brought.
        const bool isCertain = now.makes == before.makes && !changes.wasRaided;
        const double most = collected + std::ceil(before.makes * changes.elapsed);
        const double more = WondersShareOfHarvest(SOURCES[static_cast<size_t>(before.source)]);
        resource.Add(isCertain ? collected + std::floor(collected * more) : 0, most + std::ceil(most * more));
    }
}

// An upgrade hides what waits to be collected. This reappears afterwards; if the upgrade was cancelled, together with
// what was made meanwhile.
void Books::CheckGrowth(const Entry& before, const Entry& now, Changes& changes) {
    const double made = std::ceil(now.makes * (changes.elapsed + A_STEP)) + 1;
    const bool isSameWork = before.job == NONE && now.level == before.level && now.makes == before.makes;
    if (now.waits > now.holds || (isSameWork && now.waits > before.waits + made))
        changes.problem += fmt::format("{} held {}, and now {}; ", KindName(now.kind), before.waits, now.waits);
}

void Books::AddRefund(const Entry& before, Changes& changes) {
    if (before.job == RUNS && before.refundSource >= 0)
        changes.resources[static_cast<size_t>(before.refundSource)].Add(before.refund / 2, before.refund);
}

void Books::AddLevels(const Entry& before, const Entry& now, Changes& changes) {
    if (now.level > before.level + 1) changes.problem += KindName(now.kind) + " skipped a level; ";
    if (now.level > before.level) {
        changes.Expect(TagEnum::XP, ExperienceOf(now.kind, now.level));
        const game::UpgradeConfig* level = LevelOf(now.kind, now.level);
        const double wholeTime = level ? level->time() * 60 : 0;
        double timeLeft = before.timeLeft;
        // Each copy of some kinds takes longer than the one before.
        const int longest =
            now.level == 1 ? game::MarketItemConfig::GetRampingBuildTimeMax(static_cast<TagEnum>(now.kind)) : 0;
        // A higher bonus also shortens running jobs.
        double shortest = timeLeft - std::max<double>(wholeTime, longest) * changes.shareOfTimeSaved;
        const bool hasManual =
            changes.usedManuals &&
            game::Util::GetManualUpgradeCostForLevel(static_cast<TagEnum>(now.kind), now.level).has_value();
        if (before.job == NONE && !hasManual) {
            Pay(now.kind, now.level, 1, changes);
            timeLeft = wholeTime;
            shortest = timeLeft * (1 - ShareOf(TagEnum::UPGRADE_BONUS));  // this level itself may have raised the bonus
        } else if (level && !level->persistentCostDeltas.empty()) {
            AddRebate(level->persistentCostDeltas.front(), changes);
        }
        if (timeLeft > changes.elapsed) {
            changes.paid += fmt::format(" {:.0f} seconds for {};", timeLeft - changes.elapsed, KindName(now.kind));
            if (changes.usedSpeedUps) shortest = 0;
            changes.crownsSpent.Add(BuyoutCalculator::ConvertTimeToGems(shortest - changes.elapsed, true),
                                    BuyoutCalculator::ConvertTimeToGems(timeLeft, false));
        }
        if (now.job == RUNS) Pay(now.kind, now.level + 1, 1, changes);
    } else if (now.job == RUNS && before.job != RUNS) {
        Pay(now.kind, now.level + 1, 1, changes);
    } else if (now.job == READY && before.job == RUNS) {  // a new age waits for the player's word
        changes.ExpectFinished(before.timeLeft);
    } else if (now.job == NONE && before.timeLeft > changes.elapsed) {  // one that is due can't be called off
        AddRefund(before, changes);
    }
}

void Books::Changes::Expect(TagEnum stat, double least, double most) {
    if (stat == TagEnum::GEMS) crownsSpent.Add(-most, -least);
    if (stat == TagEnum::XP) experience.Add(least, most);
    if (const int source = SourceOf(stat); source >= 0) resources[static_cast<size_t>(source)].Add(least, most);
}

void Books::Changes::ExpectFinished(double secondsLeft) {
    const double surelyLeft = std::max(secondsLeft - elapsed, 0.0);
    if (surelyLeft > 0) paid += fmt::format(" the last {:.0f} seconds of a job;", surelyLeft);
    crownsSpent.Add(usedSpeedUps ? 0 : BuyoutCalculator::ConvertTimeToGems(surelyLeft, true),
                    BuyoutCalculator::ConvertTimeToGems(secondsLeft, false));
}

void Books::CompareTotals(const Page& before, const Page& now, Changes& changes) {
    std::string bought;
    for (size_t i = 0; i < RESOURCES; ++i) {
        const auto change = static_cast<double>(now.totals[i] - before.totals[i]);
        const Span& known = changes.resources[i];
        if (change > 0 && now.totals[i] > now.room[i])
            changes.problem += fmt::format("{} grew to {}, with room for {}; ", game::Tag::GetStringFromTag(SOURCES[i]),
                                           now.totals[i], now.room[i]);
        if (change > known.least) {  // a part may have been bought, and the unexplained part certainly was
            const int surely = static_cast<int>(std::max(change - known.most, 0.0));
            const int most = static_cast<int>(change - known.least);
            changes.crownsSpent.Add(BuyoutCalculator::ConvertResourcesToGems(surely, SOURCES[i]),
                                    BuyoutCalculator::ConvertResourcesToGems(most, SOURCES[i]));
            if (surely > 0)
                bought += fmt::format("{} grew by {}, but {} to {} are accounted for; ",
                                      game::Tag::GetStringFromTag(SOURCES[i]), change, known.least, known.most);
        } else if (change < known.least && now.totals[i] < now.room[i]) {
            changes.problem += fmt::format("{} changed by {}, but {} to {} are accounted for; ",
                                           game::Tag::GetStringFromTag(SOURCES[i]), change, known.least, known.most);
        }
    }
    const auto spent = static_cast<double>(before.crowns - now.crowns);
    if (spent < changes.crownsSpent.least || spent > changes.crownsSpent.most)
        changes.problem += bought + fmt::format("{} crowns were spent, but {} to {} are accounted for; ", spent,
                                                changes.crownsSpent.least, changes.crownsSpent.most);
    const auto gained = static_cast<double>(now.experience - before.experience);
    if (gained < changes.experience.least || gained > changes.experience.most)
        changes.problem += fmt::format("experience grew by {}, but {} to {} is accounted for; ", gained,
                                       changes.experience.least, changes.experience.most);
}

// A look takes longer than a frame, so not every frame has one.
bool Books::IsTooEarly() const {
    constexpr double SECONDS_BETWEEN_LOOKS = 0.12;
    const double elapsed = m_last && IsCityShown() ? Main::getTime() - m_last->time : SECONDS_BETWEEN_LOOKS;
    return elapsed >= 0 && elapsed < SECONDS_BETWEEN_LOOKS;
}

std::optional<std::string> Books::Check() {
    if (IsTooEarly()) return std::nullopt;
    // The news of raids come after the city.
    m_hasNews |= game::ServerHVMREST::GetQueueSize() == 0 && IsCityShown();
    std::optional<Page> now = m_hasNews ? Look() : std::nullopt;
    if (!now) {
        for (const BookRow& row : BookRows::Rows())
            if (row.noteWhileAway && m_last && Main::pm()) row.noteWhileAway(m_last->notes);
        return std::nullopt;
    }
    std::optional<Page> before = std::exchange(m_last, std::nullopt);
    // After a logout another city is shown, which can't be compared.
    if (before && before->notes.Get("player") != now->notes.Get("player")) before.reset();
    Changes changes;
    if (before) {
        changes.elapsed = now->time - before->time;
        if (changes.elapsed < -1) changes.problem += fmt::format("time ran back by {:.0f} seconds; ", -changes.elapsed);
        changes.wasRaided = now->notes.Get("raids") > before->notes.Get("raids");
        changes.usedManuals = now->notes.Get("manuals") < before->notes.Get("manuals");
        changes.usedSpeedUps = now->notes.Get("speedUps") < before->notes.Get("speedUps");
        changes.mostGrowth = MostGrowth(before->notes, now->notes);
        const double risen = now->notes.Get("upgradeBonus") - before->notes.Get("upgradeBonus");
        changes.shareOfTimeSaved = std::max(risen / 100, 0.0);
        std::map<int, int> copies;
        for (const auto& [id, entry] : before->entries) {
            if (id != ROADS) ++copies[entry.kind];
            if (!now->entries.contains(id)) AddRefund(entry, changes);
        }
        for (auto& [id, entry] : now->entries) {
            const auto known = before->entries.find(id);
            if (known == before->entries.end()) {
                AddNew(entry, ++copies[entry.kind], changes);
            } else {
                AddHarvest(known->second, entry, changes);
                CheckGrowth(known->second, entry, changes);
                if (!IsRoad(entry.kind) || id == ROADS) AddLevels(known->second, entry, changes);
            }
        }
        for (const BookRow& row : BookRows::Rows()) row.account(before->notes, now->notes, changes);
        CompareTotals(*before, *now, changes);
    }
    m_last = std::move(now);
    if (changes.problem.empty()) return std::nullopt;
    m_disputed = before;
    return changes.problem + (changes.paid.empty() ? "nothing was to be paid" : "to be paid:" + changes.paid);
}

}  // namespace client
