/*
 * Fills the info window's list of units for a building. FillUnits checks the building's tags in
 * order and runs one method of UnitLister, which gathers the units, merges those with the same
 * picture where needed and adds tiles through BuildTroopBar. ResetTroopBar has to run before the
 * first tile, as it empties the list. Tiles carry the way back to this page, so that closing a
 * unit's page returns here.
 */
#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/army/TroopModel.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/collections/SmallerDictionary.h"
#include "core/text/TextLetters.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"

// The list of the units that belong to a building: what it trains, houses or has been given.
namespace game {
namespace {

// Units that look alike share a tile.
struct UnitGroup {
    // Starts at 0 because a group is created by its first unit and then added to.
    int64_t count = 0;
    TroopModel model;
};
using UnitGroups = SmallerDictionary<std::string, UnitGroup>;  // by picture

// Adds to the group's total and keeps the latest model, which is the one the tile will explain.
// Models of 3 and 4 units with one picture become a tile of 7 that opens the second model's page.
void AddToGroup(UnitGroups& groups, const std::string& picture, const TroopModel& model, int count) {
    UnitGroup& group = groups.GetOrAdd(picture);
    group.count += count;
    group.model = model;
}

// Uses the player's level for the type and not a level from a model, so units of one type always
// fall into one group.
std::string GetOwnUnitPicture(TagEnum type) {
    return Util::GetUnitSpriteName(type, Main::pm()->GetTroopLevel(type));
}

// Fills the list of one entity. Units that the configuration doesn't know are left out.
struct UnitLister {
    // These are borrowed references, so a lister must not outlive the FillUnits call that makes
    // it. The tiles take their own copy of self and don't rely on it.
    InfoWinController& window;
    const EntityController& ec;
    const InfoReturnTarget& self;  // closing a unit's page leads back here

    // Puts up the caption and an empty list; methods that add tiles directly call this first.
    void Begin(std::string_view captionId) const {
        window.troopTitle->SetText(MiscMessageMgr::GetWithLoc(captionId));
        window.ResetTroopBar();
    }

    void AddGroups(const UnitGroups& groups) const {
        for (const auto& [picture, group] : groups)
            window.BuildTroopBar(picture, std::to_string(group.count)).InitTroopModel(group.model, self);
    }

    // Shows each kind at the player's level, without a number.
    void AddKinds(const std::vector<TagEnum>& types) const {
        // Keyed by picture, so types that look the same at the player's level end up as one tile.
        SmallerDictionary<std::string, TagEnum> byPicture;
        for (const TagEnum type : types)
            if (Util::IsTroop(type)) byPicture.Set(GetOwnUnitPicture(type), type);
        // Level 0 stands for the player's level, which is also the level of the picture.
        for (const auto& [picture, type] : byPicture)
            window.BuildTroopBar(picture, {}).InitTroop(type, 0, TagEnum::DEFAULT, self);
    }

    void Produced() const {
        std::vector<TagEnum> types = ec.GetTroopTypes();
        // Mercenaries are looked at only when the building trains no ordinary troops; the two are
        // never mixed.
        if (types.empty()) types = ec.GetMercenaryTypes();
        Begin("info_win_produces");
        // Begin has already set the caption, so it is blanked again when there is nothing to list.
        // The "no units" label then stays on.
        if (types.empty()) window.troopTitle->SetText({});
        AddKinds(types);
    }

    void Army() const {
        Begin("info_window_deploy_troops");
        // Gathers the troops anew before the list is read below.
        TroopMgr::GatherTroops();
        UnitGroups groups;
        for (const TroopModel& model : TroopMgr::GetTroops()) {
            // Passes over models without units and types that aren't troops.
            if (model.numTroops < 1 || !Util::IsTroop(model.troopType)) continue;
            const TagEnum kind = TroopConfig::GetType(model.troopType);
            // Mercenaries and generals aren't counted as part of the army here; the camp and the
            // castle have lists for them.
            if (kind != TagEnum::mercenary && kind != TagEnum::general)
                AddToGroup(groups, GetOwnUnitPicture(model.troopType), model, model.numTroops);
        }
        AddGroups(groups);
    }

    void Generals() const {
        Begin("info_window_deploy_general");
        AddKinds(TroopMgr::GetActiveGenerals());
    }

    void Tactics() const {
        Begin("info_window_deploy_spells");
        for (const auto& [tactic, held] : Main::pm()->GetSpellInventory()) {
            const SpellConfig* config = Util::GetSpellConfig(tactic);
            // Skips tactics without configuration, whose flag is needed below, and those of the
            // stronghold.
            if (!config || Util::IsStrongholdSpell(tactic)) continue;
            // The count is written in any case, but the label is hidden for a tactic with
            // recursiveCast.
            window
                .BuildTroopBar(ToText(tactic), std::to_string(Main::pm()->GetSpellCount(tactic)),
                               !config->recursiveCast)
                .InitSpell(tactic, self);
        }
    }

    void TroopTactics() const {
        Begin("info_window_deploy_troop_spells");
        // Gives each tactic a single tile.
        SmallerDictionary<TagEnum, int> counts;
        for (const auto& [tactic, count] : ec.GetActiveTroopSpells()) counts.Set(tactic, count);
        for (const auto& [tactic, count] : counts) {
            InfoWinTroopController& tile = window.BuildTroopBar(ToText(tactic), std::to_string(count));
            // Some stronghold tactics are troops themselves, so their tile opens a troop page,
            // with level and nation taken from the building and its player model.
            if (Util::IsStrongholdAirMerc(tactic))
                tile.InitTroop(tactic, ec.pm->GetTroopLevel(tactic), ec.GetNation(), self);
            else
                tile.InitSpell(tactic, self);
        }
    }

    void Mercenaries() const {
        Begin("info_mercenaries");
        for (const auto& [type, count] : TroopMgr::GetActiveMercenaries())
            if (ec.GetMercenaryRecipe(type))
                window.BuildTroopBar(Util::GetUnitSpriteName(type, 1), std::to_string(count))
                    .InitTroop(type, TroopConfig::GetUpgradeLevel(type), TagEnum::DEFAULT, self);
    }

    // Each model is one unit, in the look of its donor's nation.
    void Donated() const {
        Begin("info_window_deploy_donated");
        UnitGroups groups;
        // Uses the level and nation of each model instead of the player's own. Three models with
        // the same picture make a tile of 3; one that looks different gets its own.
        for (const TroopModel& model : Main::pm()->GetDonatedTroops2()) {
            if (!Util::IsTroop(model.troopType)) continue;
            const std::string nation = ToLowerLetters(ToText(model.nation));
            AddToGroup(groups, Util::GetUnitSpriteName(model.troopType, model.level, nation), model, 1);
        }
        AddGroups(groups);
    }

    void Coalition() const {
        // Doesn't call Begin, because BuildCoalitionTroopBar sets the caption and clears the list
        // itself, and only when there are troops to show.
        if (const CoalitionHelperConfig* coalition = CoalitionHelperConfig::Get(ec.entityId))
            window.BuildCoalitionTroopBar(coalition->GetCoalitionTroops(ec.GetLevel()), self,
                                          ec.HasTag(TagEnum::coalition_offensive));
    }
};

}  // namespace

// Fills the list by the first rule that matches the building.
void InfoWinController::FillUnits(const EntityController& ec, bool simple, const InfoReturnTarget& self) {
    // The order of the rules matters for a building with several tags, as each match but the last
    // returns at once. An event building with a troop factory is tested first, but only on the
    // simple page. A town hall without donated troops falls through to the coalition rule, and a
    // building that matches nothing leaves the list untouched.
    const UnitLister list{*this, ec, self};
    if (simple && ec.HasTag(TagEnum::event_building) && ec.c->troopFactoryHelperConfig) return list.Produced();
    if (ec.HasTag(TagEnum::barracks) || ec.HasTag(TagEnum::oil_barracks) || ec.HasTag(TagEnum::air_barracks))
        return list.Army();
    if (ec.HasTag(TagEnum::castle)) return list.Generals();
    if (ec.HasTag(TagEnum::war_academy)) return list.Tactics();
    if (ec.HasTag(TagEnum::stronghold)) return list.TroopTactics();
    if (ec.HasTag(TagEnum::mercenary_camp)) return list.Mercenaries();
    if ((ec.HasTag(TagEnum::alliance_gate) || ec.HasTag(TagEnum::town_hall)) && Main::pm()->HasDonatedTroops2())
        return list.Donated();
    if (ec.HasTag(TagEnum::coalition)) list.Coalition();
}

void InfoWinController::ResetTroopBar() {
    MakeTall();
    troopsWin->SetActive(true);
    // The label is on from the start and BuildTroopBar turns it off, so a list that gets no tile
    // still says that there are no units.
    noUnitsLabel->SetActive(true);
    Util::DestroyChildren(*troopsGrid, true);
    troopScroll->ResetPosition();
}

// Appends one tile and returns it without an action, so the caller follows with an Init method.
// The amount is set even if it is hidden.
InfoWinTroopController& InfoWinController::BuildTroopBar(const std::string& spriteName, std::string_view amount,
                                                         bool shouldShowAmount) {
    noUnitsLabel->SetActive(false);
    InfoWinTroopController& tile = InfoWinTroopController::Add(*troopsGrid, *troopSlot, spriteName);
    tile.amountLabel->SetText(amount);
    tile.amountLabel->Object().SetActive(shouldShowAmount);
    return tile;
}

void InfoWinController::BuildCoalitionTroopBar(std::span<const CoalitionTroopConfig> troops,
                                               const InfoReturnTarget& previous, bool isOffensive) {
    // Leaves before the caption and the list are touched, so the page doesn't show an empty list
    // for such a coalition.
    if (troops.empty()) return;  // most coalitions bring none
    troopTitle->SetText(
        MiscMessageMgr::GetWithLoc(isOffensive ? "coalition_offensive_troops" : "coalition_defensive_troops"));
    ResetTroopBar();
    // Both picture and page use the level from the coalition's configuration, not the player's.
    for (const CoalitionTroopConfig& troop : troops)
        if (Util::IsTroop(troop.type))
            BuildTroopBar(Util::GetUnitSpriteName(troop.type, troop.level), std::to_string(troop.amount))
                .InitTroop(troop.type, troop.level, TagEnum::DEFAULT, previous);
}

}  // namespace game
