/*
 * Works out what the player could buy now in a category and ranks it. GetCandidates feeds a
 * CandidateList, either with technologies or with the kinds found in the explicit advisor configs
 * and then in the market items. The list turns each kind into at most one element for building it
 * and one for each level it can be upgraded to, leaves out hidden ones and prices the rest in
 * crowns. Take sorts the result, and FindLatestItemAvailable picks the first. Nothing is kept
 * between calls: all is read from the config, the player and the simulation.
 */
#include "progression/advisor/AdvisorModel.h"

#include <algorithm>
#include <set>
#include <tuple>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "progression/research/ResearchHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game {
namespace {

// A price in crowns is stored as m_crownCost alone: 50 GEMS give m_resourceCost 0 and m_crownCost
// 50. Other resources keep their amount and are converted to crowns as well, so that the sort can
// compare prices in different resources.
void SetAdvisedPrice(AdvisorElement& element, TagEnum resource, int32_t amount) {
    const bool isCrowns = resource == TagEnum::GEMS;
    element.m_resourceCostType = resource;
    element.m_resourceCost = isCrowns ? 0 : amount;
    element.m_crownCost = isCrowns ? amount : BuyoutCalculator::ConvertResourcesToGems(amount, resource);
}

// Ignores prerequisites that are technologies; only the library's level is checked.
bool CanLearn(const LibraryHelper& library, const TechConfig& tech) {
    if (library.HasResearchedTech(tech) || library.IsBeingResearched(tech.id)) return false;
    // Capstones have a check of their own, and their list of requirements isn't looked at here.
    if (tech.isCapstone) return library.CanResearchCapstone(tech);
    const auto isReached = [&](const TechConfig::Requirement& needed) {
        // One LEVEL requirement that is met is enough: with the library at level 4, a needed level
        // of 3 passes and 5 doesn't. A technology without any LEVEL requirement is not offered.
        return needed.type == "LEVEL" && JsonValue(needed.value).ToInt() <= library.Entity().GetLevel();
    };
    return std::ranges::any_of(tech.requirements, isReached);
}

// The upgrade waits until the building has ended this work, and finished research has been collected.
bool IsBusy(const EntityController& building) {
    // Null for buildings that can't research, hence the test before its use below.
    const auto* research = ResearchHelper::Of(building);
    return building.IsUpgrading() || building.IsResearching() || building.IsOnExpedition() ||
           (research && research->IsFinishedResearching());
}

// Gathers the elements of one category. It is made for a single answer: fill it with AddKind or
// AddTechs, then call Take once.
class CandidateList {
  public:
    explicit CandidateList(EAdvisorCategory category) : m_category(category) {}

    void AddKind(TagEnum kind) {
        // A kind can be listed both in the explicit configs and in the market, so each is handled
        // only the first time. Kinds with fewer than two upgrade configs are left out altogether,
        // for building too.
        if (!m_seen.insert(kind).second || UpgradeConfigsOf(kind).size() < 2) return;
        // What the market doesn't sell can still be upgraded if the city has it.
        if (!AdvisorModel::IsItemOffMarket(kind)) AddBuild(kind);
        AddUpgrades(kind);
    }

    // Technologies don't go through Add, so they keep the default priority Normal and are ranked
    // by price alone. Without a library there are none.
    void AddTechs() {
        const auto building = TagQuery::First(TagEnum::library);
        const auto* library = building ? building->Get<LibraryHelper>() : nullptr;
        if (!library) return;
        for (const auto& [id, tech] : Main::gameConfig().techs) {
            if (!CanLearn(*library, *tech)) continue;
            AdvisorElement element{.m_category = m_category,
                                   .m_entityID = TagEnum::none,
                                   .m_stringID = id,
                                   .m_level = Util::GetLevelFromTechID(id)};
            const auto [resource, amount] = tech->GetCostWithBonus();
            SetAdvisedPrice(element, resource, amount);
            m_elements.push_back(std::move(element));
        }
    }

    // The sort is stable: equally good elements keep their order.
    std::vector<AdvisorElement> Take() {
        // The priority is negated so that the highest comes first in an ascending sort: High is -4
        // and Normal -3, so a High element for 900 crowns precedes a Normal one for 10. The crowns
        // decide only between equal priorities.
        std::ranges::stable_sort(m_elements, {}, [](const AdvisorElement& element) {
            return std::pair(-static_cast<int32_t>(element.m_priority), element.m_crownCost);
        });
        // A member isn't moved on return by itself; without the move the whole list would be
        // copied. The list must not be used afterwards.
        return std::move(m_elements);
    }

  private:
    // Returns null if the level is hidden. Otherwise the pointer leads into m_elements and holds
    // only until the next element is added, so callers set the price at once.
    AdvisorElement* Add(TagEnum kind, int32_t level, bool isUpgrade) {
        const EAdvisorPriority priority = AdvisorModel::GetPriority(kind, level);
        if (priority == EAdvisorPriority::Hidden) return nullptr;
        return &m_elements.emplace_back(AdvisorElement{.m_category = m_category,
                                                       .m_priority = priority,
                                                       .m_entityID = kind,
                                                       .m_level = level,
                                                       .m_bIsUpgrade = isUpgrade});
    }

    // Whether the market offers the building now: age, required buildings and technologies, and the limit are checked.
    static bool MayBuild(TagEnum kind) {
        // A kind without a market item is refused before any field is read. GoldMine2 needs the
        // stat TECH_PURCHASE_GOLDMINE on top of what its item demands.
        const MarketItemConfig* item = MarketItemConfig::GetByName(kind);
        return item && item->displaySlotAgeReq <= Main::pm()->GetAge() && item->IsBuildingRequirementMet() &&
               (item->techPreReq == TagEnum::NULL_TAG || Main::pm()->GetTotalStat(item->techPreReq) >= 1) &&
               (kind != TagEnum::GoldMine2 || Main::pm()->GetTotalStat(TagEnum::TECH_PURCHASE_GOLDMINE) >= 1) &&
               Util::GetNumAvailableToBuild(kind) > 0;
    }

    void AddBuild(TagEnum kind) {
        if (!MayBuild(kind)) return;
        const EntityConfig& config = *EntityConfig::Get(kind);
        TagEnum resource = config.GetCostType();
        int32_t amount = config.GetMarketCostAmount();
        if (MarketItemConfig::HasRampingCosts(kind)) {
            const auto built = TagQuery::AllAlive(kind);
            const DeltaConfig price =
                MarketItemConfig::GetRampingCost(kind, static_cast<int>(built.size()) + Util::GetNumStandIns(kind) + 1);
            resource = price.tag;
            amount = price.GetAmount();
        }
        if (amount < 1) return;  // what costs nothing needs no advice
        // A building in the inventory is advised at an amount of 0. The test for free kinds comes
        // earlier and uses the market's price, so it doesn't drop this one.
        if (AdvisorElement* element = Add(kind, 1, false))
            SetAdvisedPrice(*element, resource, Util::IsBuildingInInventory(kind) ? 0 : amount);
    }

    // Raising the town hall leads to the next age, so the player's level is compared with what
    // that age demands: in age 4, with the requirement for age 5.
    static bool MayEnterNextAge(const UpgradeHelper& townHall) {
        const PlayerModel& player = *Main::pm();
        return !townHall.IsPlayerAtMaxAllowedAge() &&
               player.GetLevel() >= GlobalVars::AgeLevelReqs(player.GetAge() + 1);
    }

    // One for each level that a building can rise to now.
    void AddUpgrades(TagEnum kind) {
        // Levels already dealt with: three buildings at level 2 give a single element for level 3.
        std::set<int32_t> levels;
        for (const auto& building : Main::GetSimulationObjectsUsingTag(kind)) {
            // The search by tag can also yield null or entities of another id; only those whose
            // own id is the kind count.
            const auto* upgrade = building && building->entityId == kind ? building->Get<UpgradeHelper>() : nullptr;
            // The level is noted last, after all other tests. Otherwise a busy building at level 2
            // would use up level 3 and hide an idle one that could rise to it.
            if (!upgrade || building->GetLevel() < 1 || IsBusy(*building) || upgrade->CanHarvest() ||
                upgrade->AtMaxUpgrades() || !upgrade->HasNextUpgradeLevel() ||
                (kind == TagEnum::town_hall && !MayEnterNextAge(*upgrade)) || upgrade->GetUpgradeAmount() < 1 ||
                !levels.insert(building->GetLevel() + 1).second)
                continue;
            if (AdvisorElement* element = Add(kind, building->GetLevel() + 1, true))
                SetAdvisedPrice(*element, upgrade->GetUpgradeType(), upgrade->GetUpgradeAmount());
        }
    }

    EAdvisorCategory m_category;
    std::vector<AdvisorElement> m_elements;
    // Kinds already handled, whether or not they led to an element.
    std::set<TagEnum> m_seen;
};

}  // namespace

// Uses the level passed in, not m_level. A negative one gives the name without a level, and for
// technologies it is ignored. If the config isn't found, the name is empty.
std::string AdvisorElement::GetDisplayName(int32_t level) const {
    if (m_entityID == TagEnum::none || m_entityID == TagEnum::NULL_TAG) {
        const TechConfig* tech = TechConfig::TryGet(m_stringID);
        return tech ? tech->GetDisplayName() : std::string();
    }
    const EntityConfig* config = EntityConfig::Get(m_entityID);
    return !config ? std::string() : level >= 0 ? config->GetDisplayName(level) : config->GetDisplayName();
}

std::vector<AdvisorElement> AdvisorModel::GetCandidates(EAdvisorCategory category) {
    CandidateList list(category);
    if (category == EAdvisorCategory::Techs) {
        list.AddTechs();
        return list.Take();
    }
    // These go first, so they stay ahead of market items with the same priority and price.
    for (const auto& config : Main::gameConfig().advisorConfigsExplicit)
        if (config->m_category == category) list.AddKind(config->m_tag);
    for (const auto& item : Main::gameConfig().marketItems)
        if (AdvisorConfig::ParseStringToCategory(item->category) == category) list.AddKind(item->tag);
    return list.Take();
}

AdvisorElement AdvisorModel::FindLatestItemAvailable(EAdvisorCategory category) {
    std::vector<AdvisorElement> candidates = GetCandidates(category);
    // With no candidates, the result has only its category set, so callers get an element in any
    // case and must check whether it recommends something.
    return candidates.empty() ? AdvisorElement{.m_category = category} : std::move(candidates.front());
}

std::vector<AdvisorElement> AdvisorModel::GetElementsToBeShown() {
    std::vector<AdvisorElement> elements;
    for (const EAdvisorCategory category :
         {EAdvisorCategory::Economy, EAdvisorCategory::Army, EAdvisorCategory::Defenses, EAdvisorCategory::Techs})
        elements.push_back(FindLatestItemAvailable(category));
    return elements;
}

bool AdvisorModel::IsItemOffMarket(TagEnum kind) {
    return std::ranges::count(Main::gameConfig().advisorOffMarketItems, kind) > 0;
}

// An entry for the level in advisorConfigs wins, then the first one in the explicit configs, and
// without either the priority is Normal.
EAdvisorPriority AdvisorModel::GetPriority(TagEnum kind, int32_t level) {
    const GameConfig& gc = Main::gameConfig();
    const auto* config = gc.advisorConfigs.Find(kind);
    if (const EAdvisorPriority* priority = config ? (*config)->m_levelPriorities.Find(level) : nullptr)
        return *priority;
    // The search doesn't stop at the first config of the kind: if that has no entry for the level,
    // a later one with the same tag may.
    for (const auto& item : gc.advisorConfigsExplicit)
        if (item->m_tag == kind)
            if (const EAdvisorPriority* priority = item->m_levelPriorities.Find(level)) return *priority;
    return EAdvisorPriority::Normal;
}

std::string AdvisorModel::GetAdvisorCategoryLocString(EAdvisorCategory category) {
    return MiscMessageMgr::GetWithLoc(category == EAdvisorCategory::Defenses ? "advisor_category_defense"
                                      : category == EAdvisorCategory::Army   ? "advisor_category_army"
                                                                             : "advisor_category_economy");
}

}  // namespace game
