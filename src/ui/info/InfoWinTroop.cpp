/*
 * Builds the info page of a troop. SetTroopNode settles nation and level, resets the window and
 * fills in the title and picture, then takes one of two layouts: a tray for a troop that brings
 * other units, or rows of traits for the rest. The figures from DescribeTroop go into whichever
 * layout was chosen. Two smaller methods add a mercenary count and the German attack bonus.
 */
#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "progression/armory/ResearchUtils.h"
#include "ui/info/InfoWinController.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/info/TroopInfoBars.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"

// The page of a troop at one level, as one nation has it.
namespace game {
namespace {

// The key of the troop's flavour text.
std::string MakeTroopStoryKey(const TroopConfig& node, TagEnum nation, int level) {
    const TagEnum type = node.entityId;
    // These kinds share one text across levels and nations, so their key is the bare type.
    const bool hasOneStory = node.type == TagEnum::mercenary || node.type == TagEnum::general ||
                             node.type == TagEnum::bonus_troop || Util::IsEventTroop(type) ||
                             TroopConfig::HasTag(type, TagEnum::static_flavor_text);
    if (hasOneStory) return ToText(type);
    // Other troops have a text for each level, and a nation's own text where
    // TroopConfig::HasNation confirms one. A type with the text "archer" at level 4 gives
    // "archer_4", or "archer_4_greeks" for a nation whose text is "greeks". NULL_TAG and DEFAULT
    // stand for no particular nation and add nothing.
    const std::string key = ToText(type) + "_" + std::to_string(level);
    const bool isOfNation =
        nation != TagEnum::NULL_TAG && nation != TagEnum::DEFAULT && TroopConfig::HasNation(type, nation, level);
    return isOfNation ? key + "_" + ToText(nation) : key;
}

// A troop that comes with a second unit has the figures of both, each under its name.
InfoWinController::Rows DescribeTroop(const TroopConfig& node, const TroopLevelConfig& config, int levelOverride,
                                      TagEnum nationOverride) {
    // The field may hold something other than a troop, so it counts only if it is one and its
    // configuration exists.
    const auto second = Util::IsTroop(config.additionalInfoWin) ? TroopConfig::Get(config.additionalInfoWin) : nullptr;
    InfoWinController::Rows rows;
    // A heading is needed only to tell two sets of figures apart; a troop on its own gets none.
    if (second) TroopInfoBars::AddAttackName(rows, config.GetDisplayName());
    TroopInfoBars::BuildAdditionalTroopNodeInfoBars(rows, node, levelOverride, nationOverride);
    if (!second) return rows;
    const int level = TroopInfoBars::ChooseLevel(node.entityId, levelOverride);
    TroopInfoBars::AddAttackName(rows, TroopConfig::GetDisplayName(second->entityId, level));
    TroopInfoBars::BuildAdditionalTroopNodeInfoBars(rows, *second, levelOverride, nationOverride);
    return rows;
}

// Adds a tile for a unit that the troop brings. The picture is that of level 1, while the given
// level decides which page the tile opens. A tag that isn't a troop adds no tile.
void ListBroughtUnit(InfoWinController& window, TagEnum unit, int amount, int level) {
    if (Util::IsTroop(unit))
        window.BuildTroopBar(Util::GetUnitSpriteName(unit, 1), std::to_string(amount)).InitTroop(unit, level);
}

// Walks the effects of the spell that is cast when the troop dies and lists what each one summons.
void ListUnitsLeftOnDeath(InfoWinController& window, const TroopLevelConfig& config) {
    for (const SpellEffectConfig* effect :
         SpellConfig::GetEffects(config.castOnDeathSpell, config.castOnDeathSpellLevel)) {
        // Key, amount and level at the same index belong together. If the lists differ in length,
        // the shortest decides: three keys, three amounts and two levels give two tiles.
        const size_t count = std::min({effect->summonedTroopKeys.size(), effect->summonedTroopAmounts.size(),
                                       effect->summonedTroopLevels.size()});
        for (size_t i = 0; i < count; ++i)
            ListBroughtUnit(window, effect->summonedTroopKeys[i], effect->summonedTroopAmounts[i],
                            effect->summonedTroopLevels[i]);
    }
}

// Decides whether the page offers the upgrade. The level on show must be the player's own, so a
// page for level 7 has no button while the player has level 5. Coalition troops are exempt from
// that comparison, but event troops never qualify.
bool CanResearchTroop(TagEnum type, int level) {
    return !Util::IsEventTroop(type) && ResearchUtils::IsResearchAvailableForUnit(type, true, true) &&
           (level == Main::pm()->GetTroopLevel(type) || Util::IsCoalitionTroop(type));
}

}  // namespace

void InfoWinController::SetTroopNode(const TroopConfig& node, int levelOverride, TagEnum nationOverride,
                                     TagEnum troopTactic) {
    // Nation and level are settled once here, so that name, picture, traits and story key all
    // speak of the same variant.
    const TagEnum type = m_entityType = node.entityId, nation = TroopInfoBars::ChooseNation(nationOverride);
    const int level = TroopInfoBars::ChooseLevel(type, levelOverride);
    ResetInfoWindow();
    MakeTall();
    std::string title = TroopConfig::GetDisplayName(type, nation, level);
    // The tactic changes nothing but the title, which gets the tactic's level added for a
    // stronghold spell.
    if (Util::IsStrongholdSpell(troopTactic))
        title += " " + MiscMessageMgr::GetWithLoc("info_troop_spell_level", Util::GetTroopSpellLevel(troopTactic));
    SetTitle(title);
    descriptionLabel->SetText(TroopConfig::GetDescription(type, nation, level));
    const auto config = TroopConfig::GetLevelConfig(type, level);
    // Without data for this level the page ends with its title and description. The code below
    // dereferences config, so this check has to stay ahead of it.
    if (!config) return;
    iconBacking->SetActive(true);
    unitSprite->Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(unitSprite, Util::GetUnitSpriteName(type, level, ToText(nation)));
    // Takes the overrides as they were passed in, because DescribeTroop chooses the level itself.
    const Rows rows = DescribeTroop(node, *config, levelOverride, nationOverride);
    // One flag is enough for the tray. Each layout has its own grid and row template for the same
    // figures.
    if (node.infoWinShowDeployedUnits || node.infoWinShowCastOnDeathUnits) {
        ShowTroopTray(node, nation, level, *config);
        BuildInfoBars(*troopTrayTopPanel, *troopTrayInfoBarGrid, *troopTrayInfoBar, rows);
    } else {
        ShowTroopTraits(node, nation, level, *config);
        BuildInfoBars(*unitStatTopPanel, *duoInfoBarGrid, *duoInfoBar, rows);
    }
    SetMoreInfo(MakeTroopStoryKey(node, nation, level));
    // Comes last because it depends on the settled level and not on levelOverride.
    if (CanResearchTroop(type, level)) EnableUpgradeButton(type);
}

void InfoWinController::ShowTroopTraits(const TroopConfig& node, TagEnum nation, int level,
                                        const TroopLevelConfig& config) {
    Rows rows;
    // The returned row is changed at once, as a later addition to the list may move it in memory.
    const auto add = [&rows](std::string_view captionId, std::string text, const char* icon) {
        AddInfoBar(rows, MiscMessageMgr::GetWithLoc(captionId), std::move(text), icon).max = -1;
    };
    add("info_strength_title", TroopConfig::GetDamageBonusDesc(node.entityId, nation, level), "icon_action_strength");
    add("info_weakness_title", TroopConfig::GetWeaknessDesc(node.entityId, nation, level), "icon_action_weakness");
    add("info_favorite_title", TroopConfig::GetPreferredTargetDesc(node.entityId, nation, level),
        "icon_action_favorite_target_large");
    TroopInfoBars::AddTradeGoodBonus(rows, node.entityId, config);
    // Runs after AddTradeGoodBonus so that a row added there gets the same scale as the three
    // traits.
    for (InfoBarData& row : rows) row.spriteScale = 1;
    // The traits go into the solo grid. SetTroopNode then puts the figures into the duo grid, with
    // the same top panel.
    BuildInfoBars(*unitStatTopPanel, *unitSoloInfoBarGrid, *unitSoloInfoBar, rows);
}

// The page of a troop that brings other units also lists them.
void InfoWinController::ShowTroopTray(const TroopConfig& node, TagEnum nation, int level,
                                      const TroopLevelConfig& config) {
    // Shows the traits in fixed pairs of title and description, not as info bars, and uses the
    // list for the units.
    const TagEnum type = node.entityId;
    ShowTrait(*troopTrayStrengthTitle, "info_strength_title", *troopTrayStrengthDesc,
              TroopConfig::GetDamageBonusDesc(type, nation, level));
    ShowTrait(*troopTrayWeaknessTitle, "info_weakness_title", *troopTrayWeaknessDesc,
              TroopConfig::GetWeaknessDesc(type, nation, level));
    ShowTrait(*troopTrayFavoriteTitle, "info_favorite_title", *troopTrayFavoriteDesc,
              TroopConfig::GetPreferredTargetDesc(type, nation, level));
    troopTitle->SetText(MiscMessageMgr::GetWithLoc("info_troops"));
    // Must come before the tiles are added, since it destroys those in the list and turns the "no
    // units" label back on.
    ResetTroopBar();
    // The flags are independent. With both set, the units deployed in use come first and those
    // left on death follow in the same list.
    if (node.infoWinShowDeployedUnits)
        ListBroughtUnit(*this, config.deployedUnitName, config.numUnitsDeployedPerUse, config.deployedUnitLevel);
    if (node.infoWinShowCastOnDeathUnits) ListUnitsLeftOnDeath(*this, config);
}

void InfoWinController::SetMercTroopAmount(int amount) {
    // An amount below 1 leaves the label untouched, neither showing nor hiding it.
    if (amount < 1) return;
    mercCountLabel->Object().SetActive(true);
    mercCountLabel->SetText(MiscMessageMgr::GetWithLoc("info_mercenarie_army_size") + std::to_string(amount));
}

void InfoWinController::BuildTeutonicFuryInfoBar() {
    // Stays 0 if the nation or the delta isn't configured, and the row is shown all the same. If
    // several deltas carry the tag, the last one counts: 5 followed by 10 gives 10, not 15.
    int bonus = 0;
    if (const NationConfig* nation = NationConfig::Get(TagEnum::GERMANY))
        for (const DeltaConfig& delta : nation->nonPersistentPlayerDeltas)
            if (delta.tag == TagEnum::STAT_GERMAN_VICTORY_ATTACK_BONUS) bonus = delta.GetAmount();
    Rows rows;
    AddInfoBar(rows, MiscMessageMgr::GetWithLoc("action_sub_german_attack_bonus"),
               Extensions::Colorized("+" + NumericFormatter::ToPercentString(bonus), UIMarkup::bonusColor),
               "icon_action_dps");
    ShowStats(rows);
}

}  // namespace game
