/*
 * Brings a player's stats, technologies, troops and spells up to what the bought special deals
 * contain. Main::EnsurePurchases picks the deals whose killStat is 1 and passes each with its
 * package to Deliver. Stats and technologies come first, because only a change in them lets the
 * troops, the spells, the message and the save follow. The goods go straight into the home world,
 * so nothing happens until that is loaded and populated.
 */
#include <algorithm>
#include <string_view>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainFeatureObjects.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealHelper.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/armory/ArmoryHelper.h"
#include "progression/library/TechConfig.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/BubbleText.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"

// Hands out what the packages of special deals hold beside what the server gives. It can run any number of times: the
// stats and the technologies of a package tell whether it was delivered.
namespace game {
namespace {

constexpr std::string_view LEVEL = "_level", UNLOCKED = "_unlocked";

void RecordDealItem(std::string_view category, const std::string& name, int32_t level, int32_t quantity) {
    Analytics::SpendEvent({.action = "buy",
                           .category = category,
                           .classification = "special_deal",
                           .currency = TagEnum::CASH,
                           .objectName = name,
                           .objectLevel = level,
                           .quantity = quantity});
}

// Uses the troop's present level, so it must run after the upgrade or unlock it rewards. The XP is
// given even without an armory, which only the floating text needs.
void GiveUpgradeXP(PlayerModel& player, TagEnum troop) {
    const int32_t xp = TroopConfig::GetUpgradeXP(troop, player.GetTroopLevel(troop), player.GetNation());
    if (xp < 1) return;
    player.SimAdd(TagEnum::XP, xp);
    if (const auto armory = TagQuery::First(TagEnum::armory))
        BubbleText::Fire(std::to_string(xp) + std::string(UIMarkup::xpIcon), *armory);
}

// A research that is under way counts as the first step.
bool FinishRunningResearch(TagEnum troop) {
    const auto building = TagQuery::First(TagEnum::armory);
    auto* armory = building ? building->Get<ArmoryHelper>() : nullptr;
    if (!armory || !armory->IsItemBeingResearched(troop)) return false;
    // The argument tells whether the troop is in the slot that GetSlot(true) returns, and so which
    // research to finish.
    armory->FinishResearch(armory->GetSlot(true).item == troop);
    return true;
}

// The stat's name decides what happens: "archer_level" upgrades the archer, "archer_unlocked"
// unlocks it, and a name with neither ending is simply raised by the steps.
void RaiseStat(PlayerModel& player, TagEnum stat, int32_t target, int32_t steps) {
    const std::string& name = ToText(stat);
    // A marker that isn't found gives npos, the largest size_t, so min picks the one that is
    // there. Comparing level with end later tells which it was.
    const size_t level = name.find(LEVEL), unlocked = name.find(UNLOCKED), end = std::min(level, unlocked);
    if (end == std::string::npos) {
        player.SimAdd(stat, steps);
        return;
    }
    const TagEnum troop = Tag::GetTagFromString(name.substr(0, end));
    const bool isFirstDone = FinishRunningResearch(troop);
    // With level 2 and a target of 4 there are 2 steps. If a running research has just been
    // finished, the loop starts at 1 and upgrades only once more. An unlock takes one step at
    // most.
    for (int32_t step = isFirstDone ? 1 : 0; step < (level == end ? steps : 1); ++step) {
        level == end ? player.UpgradeTroopLevel(troop) : player.UnlockTroop(troop);
        GiveUpgradeXP(player, troop);
    }
    RecordDealItem("troop_upgrade", ToText(troop), target, 1);
}

bool RaiseStats(PlayerModel& player, const SpecialDealHelperConfig& package) {
    bool isChanged = false;
    for (const auto& [stat, target] : package.stats) {
        // The target is a total, not an addition: a target of 5 with 3 present leaves 2 steps, and
        // a player at 5 or above is skipped.
        const int32_t steps = target - player.GetTotalStat(stat);
        if (steps < 1) continue;
        RaiseStat(player, stat, target, steps);
        isChanged = true;
    }
    return isChanged;
}

bool TeachTechs(const SpecialDealHelperConfig& package) {
    const auto library = TagQuery::First(TagEnum::library);
    bool isChanged = false;
    for (const std::string& id : package.techs) {
        const auto* tech = Main::gameConfig().techs.Find(id);
        // Technologies that are unknown or already researched are passed over, and without a
        // library all of them are.
        if (!library || !tech || library->HasResearchedTech(id)) continue;
        library->InstantResearch(**tech);
        RecordDealItem("tech_track", id, 1, 1);
        isChanged = true;
    }
    // isChanged can be true only if there is a library, so it can be dereferenced here.
    if (isChanged) Main::UpdateEntity(*library);
    return isChanged;
}

void GiveArmy(PlayerModel& player, const SpecialDealHelperConfig& package) {
    // Without barracks the troops are left out, but the spells are still given.
    const auto barracks = TagQuery::First(TagEnum::barracks), gate = TagQuery::First(TagEnum::emissary_spawn_point);
    for (const auto& [troop, count] : package.troops) {
        if (!barracks) break;
        for (int32_t i = 0; i < count; ++i) Util::AddTroopToSimulation(*barracks, troop, {.spawnPoint = gate.Get()});
        RecordDealItem("troop", ToText(troop), 1, count);
    }
    if (barracks && !package.troops.empty()) Main::UpdateEntity(*barracks);
    for (const auto& [spell, count] : package.spells) {
        for (int32_t i = 0; i < count; ++i) player.AddToSpellInventory(spell);
        RecordDealItem("spells", ToText(spell), 1, count);
    }
}

void Deliver(PlayerModel& player, const SpecialDealConfig& deal, const SpecialDealHelperConfig& package) {
    // Both calls must run. Joining them with || would skip the technologies as soon as a stat was
    // raised.
    const bool hasStats = RaiseStats(player, package), hasTechs = TeachTechs(package);
    // Troops and spells get used up and can't show whether they were delivered. They are handed
    // out only in a run that changed a stat or a technology, or each run would give them again.
    if (!hasStats && !hasTechs) return;
    GiveArmy(player, package);
    if (!package.ftue.empty()) RailsMgr::Go(package.ftue);
    Main::SavePlayerState();
    GlobalMessage::Add(deal.GetMessage());
}

}  // namespace

void Main::EnsurePurchases() {
    PlayerModel* player = pm();
    // Leaves without touching the pending purchases, so a later call can still deliver them once
    // the home is ready.
    if (GetCurrentPlayState() != GamePlayState::Home || !GlobalVars::isWorldFinishedPopulating ||
        !ShouldPersist(false) || GlobalVars::isResetting() || !player || !player->HasBeenLoaded())
        return;
    for (const auto& deal : gameConfig().specialDeals) {
        const SpecialDealHelperConfig* package = deal->Package();
        if (package && player->GetTotalStat(deal->killStat) == 1) Deliver(*player, *deal, *package);
    }
    SpecialDealMgr::ClearPendingPurchaseObjects();
}

}  // namespace game
