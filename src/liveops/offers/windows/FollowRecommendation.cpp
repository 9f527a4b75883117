/*
 * Turns a tap on a suggested thing into the next step that the player can take. The entry function
 * picks a handler from a table by the suggestion's type, and the handler goes through its
 * conditions one after another. A condition that isn't met usually ends it with a message, a visit
 * to the building in question or another window; if nothing is in the way, the window for the task
 * opens. FindUsable and FindResearcher have already reacted when they return null, so their
 * callers just stop.
 */
#include "liveops/offers/windows/FollowRecommendation.h"

#include <algorithm>
#include <array>
#include <functional>
#include <utility>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PresentationSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/RecommendationRules.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "player/nations/NationSelecterHelper.h"
#include "presentation/camera/CameraHelper.h"
#include "progression/armory/ResearchCategory.h"
#include "progression/armory/windows/ResearchWinController.h"
#include "progression/armory/windows/WinMgrResearch.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "progression/library/TechConfig.h"
#include "progression/university/MasterConfig.h"
#include "progression/university/UniversityHelper.h"
#include "progression/university/windows/MasteryWinController.h"
#include "progression/university/windows/WinMgrUniversity.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "progression/wonders/windows/WinMgrWonders.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/LiveEvents.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilUnlocks.h"
#include "world/trade/RecipeConfig.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

void Tell(const char* message, const auto&... values) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(message, values...));
}

// --- the buildings where it is done

void GoTo(EntityController& entity, std::function<void(EntityController&)> onArrival) {
    // Windows go first, as they would cover the building that the camera moves to.
    WinMgr::CloseUIs();
    CameraHelper::OrthographicSize(GlobalVars::CAMERA_DEFAULT_ZOOM);
    Util::VisitEntity(entity, std::move(onArrival));
}

// The work on it can be finished at once, for crowns.
void LeadToWork(EntityController& entity) {
    GoTo(entity, [](EntityController& arrived) {
        // Asked again on arrival, since the work may have ended while the camera was moving.
        if (arrived.IsUpgrading()) WinMgr::BuyThroughOrAskForCrowns(arrived);
    });
}

// Level 0 counts as work too, even if the building doesn't report an upgrade: it hasn't been
// completed once.
bool IsWorkedOn(const EntityController& building) {
    return building.GetLevel() < 1 || building.IsUpgrading();
}

void LeadToUpgrade(EntityController& building) {
    // Offers the upgrade window only if no work is going on; otherwise the player is taken to that
    // work.
    IsWorkedOn(building) ? LeadToWork(building) : WinMgr::ShowUpgradeWin(building, false);
}

void LeadToMarket(TagEnum building) {
    // Checked before the market opens: a building that needs age 5 gives a player in age 4 the
    // message and no market.
    const int age = Util::GetAgeRequirement(building, 0, true);
    if (age > Main::pm()->GetAge()) return Tell("global_requires_age", Age::GetAgeName(age));
    WinMgr::ShowMarketFor(building);
}

// Returns null if the building is missing or under construction; the player is then told how to get it.
EntityController* FindUsable(TagEnum kind) {
    // Looks at the first building of the kind only. If that one is being worked on, no other is
    // tried.
    const auto building = TagQuery::First(kind);
    if (building && !IsWorkedOn(*building)) return building.Get();
    building ? LeadToWork(*building) : LeadToMarket(kind);
    return nullptr;
}

// The same for those that research: a finished technology has to be collected before the next one.
EntityController* FindResearcher(TagEnum kind) {
    const auto building = TagQuery::First(kind);
    // The check for something to collect comes before the one for work in progress. A missing
    // building goes to FindUsable as well, which leads to the market.
    if (!building || !building->CanHarvest()) return FindUsable(kind);
    Tell("research_upgrade_ready_to_claim");
    return nullptr;
}

void ShowResearch(EntityController& armory, const ResearchCategory& category) {
    WinMgr::ShowResearchTroopsWin(armory);
    // The category has to be an element of ResearchCategory::All(), because its distance from the
    // first element is the index: the third category gives 2. A copy of it would give a
    // meaningless number.
    if (ResearchWinController* window = WinMgr::researchWin())
        window->SetCategory(static_cast<int32_t>(&category - ResearchCategory::All().data()));
}

void ResearchAtArmory(TagEnum unit) {
    // Nothing is opened for a unit that belongs to no category.
    EntityController* armory = FindResearcher(TagEnum::armory);
    if (const ResearchCategory* category = armory ? ResearchCategory::Of(unit) : nullptr)
        ShowResearch(*armory, *category);
}

// --- upgrades

void FollowTroop(TagEnum troop) {
    // The armory is settled before anything about the troop, as the research itself takes place
    // there.
    EntityController* armory = FindResearcher(TagEnum::armory);
    if (!armory) return;
    const ResearchCategory* category = ResearchCategory::Of(troop);
    // A troop without a category is answered like one that has no research left.
    if (!category || !RecommendationRules::TroopResearchAvailable(troop)) return Tell("max_troop_level");
    // A category whose building is the armory has no factory of its own; the armory's level is
    // then the one that counts below.
    const bool isTrainedInBarracks = category->building == TagEnum::armory;
    EntityController* factory = isTrainedInBarracks ? nullptr : category->FindBuilding();
    // A missing factory stops the player only if the troop is still locked. If it is unlocked
    // already, the armory takes the factory's place in the level check.
    if (!factory && !isTrainedInBarracks && !Main::pm()->IsTroopUnlocked(troop))
        return WinMgr::ShowMarketCategory("army");

    EntityController& needed = factory ? *factory : *armory;
    const int32_t allowedLevel = Main::pm()->GetTotalMaxStat(Util::GetLevelKey(troop));
    // The factory is upgraded one level ahead of the limit. With allowedLevel 10, a troop at 9
    // leads to the factory and a troop at 8 to the research, unless the factory has no upgrades
    // left.
    const bool isFactoryBehind =
        factory && !factory->AtMaxUpgrades() && TroopConfig::GetUpgradeLevel(troop) >= allowedLevel - 1;
    if (isFactoryBehind || needed.GetLevel() < Util::GetBlacksmithRequirement(troop)) return LeadToUpgrade(needed);
    ShowResearch(*armory, *category);
}

void FollowTactic(TagEnum tactic) {
    const auto academy = TagQuery::First(TagEnum::war_academy);
    const bool isUnlocked = academy && academy->IsSpellUnlocked(tactic);
    // A locked tactic counts as level 0, and so does one without an academy, so that neither is
    // mistaken for a finished one.
    const int32_t level = isUnlocked ? Main::pm()->GetSpellLevel(tactic) : 0;
    if (level >= RecommendationRules::GetHighestTacticLevel(tactic)) return Tell("max_spell_level");
    // Both buildings are needed: the academy for its level and the armory for the research. After
    // this line academy can't be null.
    if (!academy || !TagQuery::First(TagEnum::armory)) return WinMgr::ShowMarketCategory("army");
    academy->GetLevel() < Util::GetTempleRequirement(tactic) ? LeadToUpgrade(*academy) : ResearchAtArmory(tactic);
}

void FollowLand() {
    const auto first = TagQuery::First(TagEnum::expansion);
    const PlayerModel& player = *Main::pm();
    // Any plot can tell the limit for the player's age. With a limit of 12 and 12 plots purchased,
    // the message appears.
    if (!first || player.GetTotalStat(TagEnum::EXPANSIONS_PURCHASED) >= first->GetAgeLimit(player.GetAge()))
        return Tell("global_object_limit");
    EntityController* next = nullptr;
    for (const auto& plot : TagQuery::All(TagEnum::expansion)) {
        // Work in progress takes precedence, even if a free plot was found earlier in the loop.
        // Otherwise the first plot that isn't blocked is kept.
        if (plot->IsBeingCleared()) return LeadToWork(*plot);
        if (!next && !plot->IsBlocked()) next = plot.Get();
    }
    // If the remaining plots are all blocked, nothing happens.
    if (next) GoTo(*next, WinMgr::ShowClearExpansionWin);
}

void FollowBuilding(TagEnum kind) {
    // Building another one is preferred to an upgrade, which is considered only when no more can
    // be built.
    if (RecommendationRules::CanBuildAnother(kind)) return WinMgr::ShowMarketFor(kind);
    if (kind == TagEnum::house) return Tell("global_object_limit");
    EntityController* building = RecommendationRules::FindBuildingToUpgrade(kind);
    if (!building) return Tell("max_building_level");
    // The town hall's upgrade leads to the next age: at age 3 the player level for age 4 is
    // needed. Other buildings get 0, which holds nobody back.
    const int32_t neededLevel = kind == TagEnum::town_hall ? GlobalVars::AgeLevelReqs(building->GetAge() + 1) : 0;
    // An upgrade that already runs skips the level check, and LeadToUpgrade then goes to that
    // work.
    if (!building->IsUpgrading() && Main::pm()->GetLevel() < neededLevel)
        return Tell("global_requires_level", neededLevel);
    LeadToUpgrade(*building);
}

// One suggestion type covers several kinds of things, told apart by their tag. forest_template
// stands for land, and what matches none of the checks is treated as a building.
void FollowUpgrade(const std::string&, TagEnum kind) {
    if (Util::IsTroop(kind)) return FollowTroop(kind);
    if (Util::GetSpellConfig(kind)) return FollowTactic(kind);
    kind == TagEnum::forest_template ? FollowLand() : FollowBuilding(kind);
}

// --- everything else

void FollowBlessing(const std::string&, TagEnum blessing) {
    // An active blessing exists in the world as an entity with the blessing's own tag.
    if (TagQuery::First(blessing)) return Tell("blessing_already_active");
    if (EntityController* temple = FindUsable(TagEnum::temple)) WinMgr::ShowTradeWin(*temple);
}

void FollowTech(const std::string& techId, TagEnum) {
    EntityController* library = FindResearcher(TagEnum::library);
    if (!library) return;
    // Each level is a technology of its own: for the id "x" these are x, x_02 and so on to x_05.
    // Levels without a config count as done, so one with three levels is complete after the third.
    const bool isComplete = std::ranges::all_of(std::array{"", "_02", "_03", "_04", "_05"}, [&](const char* level) {
        return !TechConfig::TryGet(techId + level) || library->HasResearchedTech(techId + level);
    });
    isComplete ? Tell("tech_fully_researched") : WinMgr::ShowLibraryWin(*library, nullptr);
}

void FollowMercenary(const std::string&, TagEnum troop) {
    WinMgr::CloseUIs();
    EntityController* camp = FindUsable(TagEnum::mercenary_camp);
    if (!camp) return;
    const RecipeConfig* recipe = camp->GetMercenaryRecipe(troop);
    // FindUsable has ruled out work in progress, so the upgrade window can open directly. With
    // minLevel 3 a camp at level 2 gets it; a troop without a recipe leads to the camp's normal
    // window.
    recipe && camp->GetLevel() < recipe->minLevel ? WinMgr::ShowUpgradeWin(*camp, false)
                                                  : WinMgr::ShowMercWin(*camp, false);
}

void FollowTreasure(const std::string&, TagEnum item) {
    PeaceTreatyConfig::Get(item) ? WinMgr::ShowMarketFor(item) : WinMgr::ShowMarketCategory("treasure");
}

void FollowCoalition(const std::string&, TagEnum coalition) {
    const auto embassy = TagQuery::First(TagEnum::embassy);
    if (!embassy) return LeadToMarket(TagEnum::embassy);
    // The embassy's level comes before the coalition's limit, so a player who fails both is led to
    // the embassy first.
    if (embassy->GetLevel() < Util::GetEmbassyRequirement(coalition)) return LeadToUpgrade(*embassy);
    const PlayerModel& player = *Main::pm();
    if (player.GetCoalitionLevel(coalition) >= player.GetCoalitionLevelAllowed(coalition))
        return Tell("max_coalition_level");
    // The embassy only sets the conditions; the research is done at the armory, which has checks
    // of its own.
    ResearchAtArmory(coalition);
}

// An age allows one wonder: another one of the same age would be replaced.
void FollowWonder(const std::string&, TagEnum kind) {
    const int age = Util::GetAgeRequirement(kind, 0, true);
    auto wonder = TagQuery::First(kind);
    // Has to be fixed before the search, as the loop may put another wonder into the same
    // variable.
    const bool isReplaced = !wonder;
    if (isReplaced)
        for (const auto& other : TagQuery::All(TagEnum::wonder))
            if (!wonder && Util::GetAgeRequirement(other->entityId, 0, true) == age) wonder = other;
    if (!wonder) return WinMgr::ShowMarketFor(kind);
    // The states are tried in order: constructed, being worked on, waiting to be collected. What
    // is left after them is a wonder whose next piece of work can begin or which can be replaced.
    if (wonder->IsConstructed())
        return isReplaced ? WinMgr::ShowWonderReplaceUpgradeWin(*wonder, kind) : Tell("wonder_already_constructed");
    if (wonder->IsUpgrading()) return LeadToWork(*wonder);
    if (wonder->CanHarvest()) return WinMgr::ShowWonderComplete(*wonder);
    isReplaced ? WinMgr::ShowWonderReplaceWin(*wonder) : WinMgr::ShowWorkWin(*wonder);
}

void FollowNation(const std::string&, TagEnum nation) {
    if (Main::pm()->GetNation() == nation) return Tell("nation_already_selected", NationConfig::GetDisplayName(nation));
    const auto townHall = TagQuery::First(TagEnum::town_hall);
    // The helper belongs to the town hall; without either of them nothing happens.
    if (auto* selecter = townHall ? townHall->Get<NationSelecterHelper>() : nullptr) selecter->OfferRevolution(nation);
}

// Closing the university leads back to the promotion.
void FollowMaster(const std::string& name, TagEnum) {
    const MasterConfig* master = MasterConfig::Get(name);
    if (!master) return;
    const auto university = TagQuery::First(TagEnum::university);
    const auto* helper = university ? university->Get<UniversityHelper>() : nullptr;
    if (helper && helper->HasCompletedSkillTree(master->id)) return Tell("leader_fully_researched");
    // Asks for the same kind of building as above. Getting past it means that university isn't
    // null, so it can be dereferenced below.
    if (!FindResearcher(TagEnum::university)) return;
    // Load::Never avoids creating the promotion window just to read from it. Its hash is copied
    // now, because the callback runs later, when the window may be gone; without a window the hash
    // is empty.
    const PromoWinController* offers = WinMgr::promoWin(Load::Never);
    WinMgr::ShowMasteryWin(*university, [hash = offers ? offers->OpenEntry().hash : std::string()] {
        WinMgr::ShowPromoWin({.displayPromoHash = hash, .shouldSendAnalytics = true});
    });
    // The tree can be chosen only after the window exists.
    if (MasteryWinController* window = WinMgr::masteryWin()) window->ShowMasteryTree(master->id);
}

// The handlers share one signature so that they fit the table. They get the key both as text and
// as a tag, and leave unnamed what they don't use.
struct Follower {
    SuggestedType type;
    const char* name;  // in the history of what the player did
    void (*follow)(const std::string& key, TagEnum tag);
};
// A new SuggestedType needs a row here, or taps on it are ignored.
constexpr Follower FOLLOWERS[] = {
    {SuggestedType::Upgrade, "upgrade", FollowUpgrade},
    {SuggestedType::Blessing, "blessing", FollowBlessing},
    {SuggestedType::Tech, "tech", FollowTech},
    {SuggestedType::Merc, "merc", FollowMercenary},
    {SuggestedType::Treasure, "treasure", FollowTreasure},
    {SuggestedType::Coalition, "coalition", FollowCoalition},
    {SuggestedType::Wonder, "wonder", FollowWonder},
    {SuggestedType::Nation, "nation", FollowNation},
    {SuggestedType::Mastery, "mastery", FollowMaster},
};

}  // namespace

void FollowRecommendation(const std::string& key, SuggestedType type) {
    const auto* follower = std::ranges::find(FOLLOWERS, type, &Follower::type);
    // The handlers dereference Main::pm() without asking, so none may run before there is a
    // player.
    if (follower == std::end(FOLLOWERS) || !Main::pm()) return;
    // Written before the handler runs, so that the history shows the tap even if the handler
    // fails.
    DBG::AddEventHistory(std::string("recommendation_click_") + follower->name + "_" + key);
    follower->follow(key, Tag::GetTagFromString(key, true));
    // Counts the tap itself, whether it led somewhere or only to a message.
    Analytics::GetEvent<EventEvent>().RecommendedGearClick(key, false);
}

}  // namespace game
