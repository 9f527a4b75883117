/*
 * Decides whether an inventory item can be used now and carries out its effects. The item's key
 * leads to the effects in its config, and each effect's tag leads to a row of ITEM_EFFECT_KINDS,
 * whose functions do the work. FindRefusal runs the checks in list order with one shared
 * ItemClaim, so the needs of several effects add up. ClaimItem runs the claims in the same order
 * without asking again. An effect whose tag has no row is skipped by both. Coalitions bypass the
 * effects and have a check of their own.
 */
#include "world/items/ItemUtil.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "battle/training/TroopFactoryHelper.h"
#include "config/settings/PresentationSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "progression/collections/CoalitionData.h"
#include "progression/collections/CoalitionWarRules.h"
#include "progression/museum/UtilArtifactItems.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "ui/info/InfoBarData.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowIds.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/ItemHelperConfig.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/UtilRecipes.h"
#include "world/upgrades/UpgradeHelper.h"

// Each kind of effect has a check, a claim and an info row, which the table at the end lists. A check returns why the
// effect can't take place, so that the answer and its explanation never disagree.
namespace game {
namespace {

using Refusal = std::optional<std::string>;

// The combined requirements of one item's effects.
struct ItemClaim {
    // The key and level come from the item. The key is there so that a refusal can name the item,
    // and the level is the target of a building upgrade.
    TagEnum key;
    int level;
    // Running totals. Each check adds its own need first and then compares the sum so far, so a
    // later effect is refused if the earlier ones have used up the room.
    int animals = 0, mercenaryBlocks = 0, troopRoom = 0;
};

// Formats the text with its arguments and gives it the error colour. Some checks return plain text
// instead, so the colour is part of the refusal and not added when it is shown.
template <class... Args>
std::string ItemError(std::string_view id, const Args&... args) {
    return Extensions::Colorized(MiscMessageMgr::GetWithLoc(id, args...), UIMarkup::errorColor);
}

void AnnounceItem(std::string_view id) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(id));
}

// --- mercenaries

TradeHelper* FindItemCamp() {
    // Null means either that there is no camp or that it is still being built. A caller that must
    // tell these apart has to query the camp itself, as CanClaimRandomMercenary does.
    const auto camp = TagQuery::FirstOfKind(TagEnum::mercenary_camp);
    return camp && camp->IsConstructed() ? camp->Get<TradeHelper>() : nullptr;
}

int FreeMercenaryBlocks() {
    // The result is in blocks, the unit of ItemClaim::mercenaryBlocks, so the two can be compared
    // directly.
    return Util::ToMercenaryBlocks(Main::pm()->GetMercenaryCap()) -
           Util::ToMercenaryBlocks(TroopMgr::GetTotalMercenaryPopulation());
}

// Returns the armies that fit: those of the camp's level or, without any, those of the levels before.
std::vector<std::string> ListRandomArmies(const TradeHelper& camp) {
    // Stops at the first level with an army that passes the cap check. If a camp of level 5
    // unlocks only armies that are too large and level 4 has two that fit, those two are returned
    // and level 3 isn't looked at.
    for (int level = camp.Entity().GetLevel(); level >= 1; --level) {
        std::vector<std::string> armies = camp.GetRecipeUnlocks(level);
        std::erase_if(armies, [&](const std::string& name) { return !camp.MercenaryCapCheck(name); });
        if (!armies.empty()) return armies;
    }
    // Reached when nothing fits at any level, and also for a camp below level 1, which skips the
    // loop.
    return {};
}

// Saves the player model after each army, so a claim of three armies saves three times.
void DeliverArmy(TradeHelper& camp, const std::string& recipe) {
    camp.DeliverFreeMercenary(recipe);
    Main::pm()->InvalidateRetrainMercenaries();
    Main::SavePlayerModel();
}

Refusal CanClaimRandomMercenary(const ItemEffect&, ItemClaim&) {
    // Asked separately from FindItemCamp so that the player is told to build a camp in one case
    // and to finish it in the other.
    if (!TagQuery::FirstOfKind(TagEnum::mercenary_camp)) return MiscMessageMgr::GetWithLoc("goody_mercs_build");
    const TradeHelper* camp = FindItemCamp();
    if (!camp) return MiscMessageMgr::GetWithLoc("goody_mercs_finished");
    // Free room alone isn't enough: at least one unlocked army must also pass the cap check, or
    // GiveRandomMercenary would have nothing to choose from.
    if (FreeMercenaryBlocks() < 1 || ListRandomArmies(*camp).empty())
        return MiscMessageMgr::GetWithLoc("goody_mercs_no_room");
    return {};
}

// The army's name that GiveRandomMercenary returns is dropped here. If no army fits any more,
// nothing is delivered.
void ClaimRandomMercenary(const ItemEffect&, int) {
    ItemUtil::GiveRandomMercenary();
}

Refusal CanClaimSpawnMercenary(const ItemEffect& effect, ItemClaim& claim) {
    const TradeHelper* camp = FindItemCamp();
    const RecipeConfig* recipe = camp ? camp->GetMercenaryRecipe(effect.extra) : nullptr;
    // Added before the comparison below. With armies of 3 blocks, an effect of 1 army followed by
    // one of 2 makes the total 3 and then 9, so 8 free blocks pass the first effect and refuse the
    // second.
    if (recipe) claim.mercenaryBlocks += effect.amount * Util::ToMercenaryBlocks(Util::GetMercenaryPopulation(*recipe));
    // A missing camp, an unknown recipe and a lack of room all end in the same error text.
    if (recipe && claim.mercenaryBlocks <= FreeMercenaryBlocks() && camp->MercenaryCapCheck(recipe->name)) return {};
    return ItemError("item_spawn_mercenary_error");
}

void ClaimSpawnMercenary(const ItemEffect& effect, int) {
    TradeHelper* camp = FindItemCamp();
    const RecipeConfig* recipe = camp ? camp->GetMercenaryRecipe(effect.extra) : nullptr;
    int delivered = 0;
    // The cap is asked again before each army because every delivery takes up room. The loop may
    // therefore stop short of the effect's amount, and the message appears only if at least one
    // army came.
    for (; recipe && delivered < effect.amount && camp->MercenaryCapCheck(recipe->name); ++delivered)
        DeliverArmy(*camp, recipe->name);
    if (delivered > 0) AnnounceItem("item_spawn_mercenaries_message");
}

// --- a peace treaty; it may replace a hidden shield

Refusal CanClaimPeaceTreaty(const ItemEffect&, ItemClaim&) {
    // Without a status model the claim is refused. A shield whose end time equals the current time
    // counts as over.
    const PlayerStatusModel* status = Main::psm();
    if (status && (status->shieldEndTime <= Main::getTime() || status->shieldHidden)) return {};
    return ItemError("market_treaty_active");
}

void ClaimPeaceTreaty(const ItemEffect& effect, int) {
    // A temporary config that carries only the length. The amount is in hours, as in
    // DescribeEffect.
    PeaceTreatyConfig treaty;
    treaty.length = static_cast<float>(effect.amount);
    treaty.Begin(*Main::pm());
}

// --- animals; items may bring half as many again as come by themselves

Refusal CanClaimSpawnAnimal(const ItemEffect& effect, ItemClaim& claim) {
    const auto spawner = TagQuery::First(TagEnum::huntableSpawner);
    claim.animals += effect.amount;
    // The limit of one and a half times the maximum is kept in whole numbers by doubling both
    // sides. With a maximum of 5, a total of 7 animals gives 14 <= 15 and passes, while 8 gives 16
    // and is refused.
    if (spawner && 2 * (claim.animals + TagQuery::All(TagEnum::huntable).Count()) <= 3 * spawner->MaxAnimals())
        return {};
    return ItemError("item_spawn_animal_error");
}

void ClaimSpawnAnimal(const ItemEffect& effect, int) {
    const auto spawner = TagQuery::First(TagEnum::huntableSpawner);
    if (!spawner) return;
    // Nothing here compares with the maximum again, so the limit holds only if CanClaimSpawnAnimal
    // was asked first.
    for (int i = 0; i < effect.amount; ++i) spawner->SpawnAnimal(effect.extra);
    AnnounceItem("item_spawn_animals_message");
}

// --- troops

EntityController* FindTroopDeliverer(TagEnum troop) {
    // Picks the building that suits the troop: the air factory for air units, the oil barracks for
    // factory units, otherwise the barracks.
    auto building = TagQuery::First(TroopConfig::IsAir(troop)           ? TagEnum::air_factory
                                    : TroopConfig::IsFactoryUnit(troop) ? TagEnum::oil_barracks
                                                                        : TagEnum::barracks);
    // The barracks stand in only when the preferred building doesn't exist. One that exists but
    // isn't constructed gives null, without a fallback.
    if (!building) building = TagQuery::First(TagEnum::barracks);
    return building && building->IsConstructed() ? building.Get() : nullptr;
}

Refusal CanClaimSpawnTroop(const ItemEffect& effect, ItemClaim& claim) {
    const bool isAir = TroopConfig::IsAir(effect.extra);
    // Needed because FindTroopDeliverer would fall back to the barracks, and an air troop must not
    // pass without an air factory.
    if (isAir && !TagQuery::First(TagEnum::air_factory)) return ItemError("item_spawn_air_factory_error");
    const TagEnum room = isAir ? TagEnum::AIR_TROOPS : TagEnum::TROOPS;
    // Troops still in a queue will need room as well, so their population counts as taken. Air and
    // ground troops are measured against separate capacities.
    int taken = TroopMgr::GetTotalTroopPopulation(room);
    for (const auto& factory : TagQuery::All(isAir ? TagEnum::air_factory : TagEnum::ground_factory))
        taken += factory->GetEnqueuedTroopPopulation();
    // Five troops that cost 2 each add 10. With 45 living and 5 queued, a capacity of 60 is just
    // reached and passes, while 59 would be refused.
    claim.troopRoom +=
        effect.amount * TroopConfig::GetQueueCost(effect.extra, TroopConfig::GetUpgradeLevel(effect.extra));
    if (FindTroopDeliverer(effect.extra) && taken + claim.troopRoom <= TroopMgr::GetTroopCapacityNoWarning(room))
        return {};
    // The message names the item and the room asked for up to this effect, not that of this effect
    // alone.
    return ItemError(isAir ? "train_airtroop_queue_cap_error" : "traintroop_queue_cap_error",
                     Util::GetItemDisplayName(claim.key, false, 0), claim.troopRoom);
}

void ClaimSpawnTroop(const ItemEffect& effect, int) {
    EntityController* building = FindTroopDeliverer(effect.extra);
    if (!building) return;
    for (int i = 0; i < effect.amount; ++i) {
        // The building is the one that delivers, but the troop appears at the emissary's spawn
        // point.
        Util::AddTroopToSimulation(*building, effect.extra,
                                   {.spawnPoint = TagQuery::First(TagEnum::emissary_spawn_point).Get()});
        Main::pm()->TryToRemoveFromRetrainArmy(effect.extra);
        // The fallback building may lack this helper, in which case no training statistics are
        // added.
        if (const auto* factory = building->Get<TroopFactoryHelper>())
            factory->AddTroopTrainLifetimeStats(effect.extra);
    }
    // The building and the player's state are saved once after the loop, not for each troop.
    Main::UpdateEntity(*building);
    Main::SavePlayerState();
    AnnounceItem("item_spawn_troops_message");
}

// --- traps

Refusal CanClaimRearmTrap(const ItemEffect& effect, ItemClaim&) {
    // One spent trap is enough, even if the item could rearm more. The rest of its amount is then
    // lost.
    for (const auto& trap : TagQuery::All(effect.extra))
        if (trap->IsTrapSpent()) return {};
    return ItemError("item_rearm_trap_error");
}

void ClaimRearmTrap(const ItemEffect& effect, int) {
    int left = effect.amount;
    for (const auto& trap : TagQuery::AllAlive(effect.extra)) {
        // The counter goes down only for spent traps, as the first condition ends the test for the
        // others. With an amount of 2 and the traps spent, intact, spent, spent, the first and
        // third are rearmed and the fourth is left.
        if (!trap->IsTrapSpent() || left-- < 1) continue;
        trap->FreeRearmTrap();
        trap->UpdateDisplay();
    }
    // Covers every trap, not just the kind that was rearmed.
    for (const auto& trap : TagQuery::All(TagEnum::trap)) trap->RecalculateRearmCost();
    AnnounceItem("item_rearm_traps_message");
}

// --- a building's level

Refusal CanClaimUpgradeBuilding(const ItemEffect& effect, ItemClaim& claim) {
    const auto building = TagQuery::First(effect.extra);
    if (!building || !building->IsUpgradable()) return ItemError("inventory_missing_upgrade_building");
    // The item raises the building to its own level, capped by the building's maximum. An item of
    // level 10 with a maximum of 8 is accepted at level 7 and refused at level 8.
    if (building->GetLevel() < std::min(claim.level, building->GetMaxUpgradeLevel())) return {};
    return ItemError("inventory_upgrade_building_max_level", building->GetDisplayName());
}

// The item is already used up, so the upgrade doesn't wait for the camera: a touch may interrupt its movement.
void ClaimUpgradeBuilding(const ItemEffect& effect, int level) {
    const auto building = TagQuery::First(effect.extra);
    auto* upgrade = building ? building->Get<UpgradeHelper>() : nullptr;
    if (!upgrade) return;
    WinMgr::Hide(WindowId::attackHistoryWin);
    if (building->isobody) Util::LookAtAndZoom(*building, GlobalVars::CAMERA_DEFAULT_ZOOM);
    // A running upgrade must be finished before the steps are counted, since it raises the level
    // itself.
    if (building->IsUpgrading()) upgrade->DoFreeBuyThrough(false);
    // With an item of level 10, a maximum of 8 and a building that has just gone from 6 to 7, one
    // step remains. A building at or above the target gives zero or less, and the loop doesn't
    // run.
    const int steps = std::min(level, upgrade->GetMaxUpgradeLevel()) - building->GetLevel();
    for (int i = 0; i < steps; ++i) building->LevelUp({.instantUpgrade = true, .doRebate = false});
    building->UpdateDisplay();
    Main::UpdateEntity(*building);
    Main::SavePlayerState();
}

// --- an artifact, which the museum has the server make

Refusal CanClaimRandomArtifact(const ItemEffect&, ItemClaim&) {
    if (!Util::HasActiveMuseum()) return MiscMessageMgr::GetWithLoc("artifact_needs_museum");
    // The museum's introduction, which a larger one no longer has, comes before the first artifact.
    if (Util::GetMuseumCapOffset() > 0) return MiscMessageMgr::GetWithLoc("artifact_needs_visit");
    // The reason is the ID of a text, or null if nothing stands in the way.
    if (const char* reason = Util::GetArtifactTokenRefusal()) return MiscMessageMgr::GetWithLoc(reason);
    return {};
}

void ClaimRandomArtifact(const ItemEffect& effect, int) {
    Util::CraftArtifactOfItem(effect);
}

// --- the table

std::string NameOfItemKinds(const ItemEffect& effect) {
    const EntityConfig* kind = EntityConfig::Get(effect.extra);
    if (!kind) return Tag::GetTagDescription(effect.extra);  // any trap, for example
    // The plural starts at 2, so amounts of 0 and 1 use the singular.
    return effect.amount < 2 ? kind->GetDisplayName() : kind->GetDisplayNamePlural();
}

std::string NameOfItemBuilding(const ItemEffect& effect) {
    return Util::GetDisplayName(effect.extra);
}

std::string NameOfItemTroop(const ItemEffect& effect) {
    return TroopConfig::GetDisplayName(effect.extra);
}

// One row of the table. The check may add to the shared claim but must not change the game,
// because it also runs when only the explanation is wanted. Rows without a subject pass an empty
// name to their text.
struct ItemEffectKind {
    TagEnum tag;
    Refusal (*check)(const ItemEffect& effect, ItemClaim& claim);
    void (*claim)(const ItemEffect& effect, int level);
    const char *rowTextId, *rowSprite;
    std::string (*subject)(const ItemEffect& effect) = nullptr;  // what the row's text names
};

// clang-format off
constexpr ItemEffectKind ITEM_EFFECT_KINDS[] = {
    {TagEnum::random_mercenary, CanClaimRandomMercenary, ClaimRandomMercenary, "action_sub_random_mercenary_army", "icon_action_merc_army_cap"},
    {TagEnum::peace_treaty,     CanClaimPeaceTreaty,     ClaimPeaceTreaty,     "info_treaty_length",          "icon_action_duration"},
    {TagEnum::spawn_animal,     CanClaimSpawnAnimal,     ClaimSpawnAnimal,     "info_spawn_animals",          "icon_action_hunt",      NameOfItemKinds},
    {TagEnum::spawn_troop,      CanClaimSpawnTroop,      ClaimSpawnTroop,      "info_spawn_troops",           "icon_action_wave_size", NameOfItemTroop},
    {TagEnum::spawn_mercenary,  CanClaimSpawnMercenary,  ClaimSpawnMercenary,  "info_spawn_mercenaries",      "icon_action_wave_size", NameOfItemTroop},
    {TagEnum::rearm_trap,       CanClaimRearmTrap,       ClaimRearmTrap,       "info_rearm_traps",            "icon_wonder_stages",    NameOfItemKinds},
    {TagEnum::upgrade_building, CanClaimUpgradeBuilding, ClaimUpgradeBuilding, "coalition_troop_level_title", "icon_wonder_stages",    NameOfItemBuilding},
    {TagEnum::random_artifact,  CanClaimRandomArtifact,  ClaimRandomArtifact,  "museum_random_artifact",      "icon_action_duration"},
};
// clang-format on

const ItemEffectKind* KindOfEffect(const ItemEffect& effect) {
    // The pointer refers to the static table, so it stays valid. Null stands for a tag without a
    // row, and callers must test for it.
    const auto kind = std::ranges::find(ITEM_EFFECT_KINDS, effect.tag, &ItemEffectKind::tag);
    return kind == std::end(ITEM_EFFECT_KINDS) ? nullptr : kind;
}

const std::vector<ItemEffect>& EffectsOfItem(TagEnum key) {
    // Static so that a reference can be returned even for a key without a config or without item
    // effects.
    static const std::vector<ItemEffect> none;
    const EntityConfig* item = EntityConfig::Get(key);
    return item && item->itemHelperConfig ? item->itemHelperConfig->effects : none;
}

Refusal FindRefusal(TagEnum key, int level) {
    // A fresh claim for each call, so the totals cover one item and start from zero whenever the
    // question is asked.
    ItemClaim claim{key, level};
    for (const ItemEffect& effect : EffectsOfItem(key))
        if (const ItemEffectKind* kind = KindOfEffect(effect))
            if (Refusal refusal = kind->check(effect, claim)) return refusal;
    return {};
}

}  // namespace

bool ItemUtil::CanClaimItem(TagEnum key, int level) {
    if (Util::IsCoalition(key)) return CanClaimCoalition(key);
    // The test for no effects is needed because FindRefusal finds no objection in an empty list,
    // which would make any unknown key claimable.
    return !EffectsOfItem(key).empty() && !FindRefusal(key, level);
}

void ItemUtil::ClaimItem(TagEnum key, int level) {
    // All claims receive the item's level, though only the building upgrade uses it.
    for (const ItemEffect& effect : EffectsOfItem(key))
        if (const ItemEffectKind* kind = KindOfEffect(effect)) kind->claim(effect, level);
}

void ItemUtil::ShowCannotClaimMessage(TagEnum key, int level) {
    // The checks run again here, so the message gives the reason at this moment. If none refuses,
    // as for an item without effects, nothing is shown.
    if (const Refusal refusal = FindRefusal(key, level)) GlobalMessage::Add(*refusal);
}

void ItemUtil::ShowClaimMessage(TagEnum key) {
    if (const EntityConfig* kind = EntityConfig::Get(key))
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("event_present_boost", kind->GetDisplayName()));
}

// Uses the same list as GiveRandomMercenary, so true means that an army would come if that were
// called right away.
bool ItemUtil::HasRandomMercenary() {
    const TradeHelper* camp = FindItemCamp();
    return camp && !ListRandomArmies(*camp).empty();
}

std::string ItemUtil::GiveRandomMercenary() {
    TradeHelper* camp = FindItemCamp();
    const std::vector<std::string> armies = camp ? ListRandomArmies(*camp) : std::vector<std::string>();
    // Also covers the missing camp, whose list is empty, so the camp can be dereferenced below.
    if (armies.empty()) return {};
    // The size is passed as an exclusive upper bound: three armies give an index from 0 to 2.
    const std::string& army = armies[static_cast<size_t>(Util::RandomRange(0, static_cast<int>(armies.size())))];
    DeliverArmy(*camp, army);
    return camp->GetRecipeDisplayName(army);
}

bool ItemUtil::CanClaimCoalition(TagEnum coalition) {
    const auto embassy = TagQuery::First(TagEnum::embassy);
    // A request in flight blocks another claim until it is over, as the number of active
    // coalitions may be about to change.
    if (!embassy || !Util::HasActiveEmbassy() || embassy->IsUpgrading() || CoalitionData::deviceOwnerRequestInFlight)
        return false;
    if (embassy->HasCoalition(coalition) || CoalitionWarRules::IsWarClosed()) return false;
    // Defensive coalitions are barred only while the fighting lasts. Others stay claimable then,
    // provided the war isn't closed.
    if (Util::IsDefensiveCoalition(coalition) && CoalitionWarRules::IsFighting()) return false;
    // The embassy must still have a free slot: with a maximum of 2, one active coalition passes
    // and two don't.
    return embassy->GetNumActiveCoalitions() < embassy->GetMaxStats().Get(TagEnum::COALITIONS);
}

void ItemUtil::DescribeEffect(const ItemEffect& effect, int level, std::vector<InfoBarData>& rows) {
    const ItemEffectKind* kind = KindOfEffect(effect);
    if (!kind) return;
    constexpr double SECONDS_PER_HOUR = 3600;
    // The row's title is the plain amount, except for two kinds. A building upgrade shows the
    // level it leads to, and a treaty shows its duration: 8 hours become 28800 seconds, which are
    // then formatted as a time.
    std::string amount = std::to_string(effect.amount);
    if (effect.tag == TagEnum::upgrade_building) amount = std::to_string(level);
    if (effect.tag == TagEnum::peace_treaty) amount = UIMarkup::GetTimeString(effect.amount * SECONDS_PER_HOUR);
    rows.push_back({.title = std::move(amount),
                    .subtitle = MiscMessageMgr::GetWithLoc(kind->rowTextId, kind->subject ? kind->subject(effect) : ""),
                    .spriteId = kind->rowSprite});
}

}  // namespace game
