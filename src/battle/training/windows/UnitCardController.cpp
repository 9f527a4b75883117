/*
 * Draws the parts that the cards of the training windows have in common, and finds the right
 * picture, level and info page for troops, tactics and generals. SetKind comes first, because the
 * clicks and ShowUnit work from the kind it stores. The helpers ask for narrow groups of kinds
 * before the broad split into tactics and troops, so their order matters.
 */
#include "battle/training/windows/UnitCardController.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/ArmySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/armory/ResearchUtils.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {
namespace {

int32_t LevelOnCard(TagEnum kind) {
    if (Util::IsTroopSpell(kind)) return Util::GetTroopSpellLevel(kind);
    // While this general is locked, the card shows the starting level from the settings, and at
    // least 1 if that is set lower.
    if (kind == TagEnum::general_sarrik && !Main::pm()->IsTroopUnlocked(kind))
        return std::max(GlobalVars::TarvosStartingLevel, 1);
    return Util::IsSpell(kind) ? Main::pm()->GetSpellLevel(kind) : TroopConfig::GetUpgradeLevel(kind);
}

const char* InfoEventOfCard(TagEnum kind) {
    if (Util::IsSpell(kind) || Util::IsStrongholdAirMerc(kind)) return "train_spells_info";
    return Util::IsGeneral(kind) ? "general_win_info" : "spell_win_info";
}

}  // namespace

void UnitCardController::ShowInfo(TagEnum kind) {
    // A kind with a troop config opens the troop page. Troop spells are kept out of the next
    // branch and so end up on the army marker page, as does any kind that neither test accepts.
    if (const auto troop = TroopConfig::Get(kind))
        WinMgr::ShowTroopInfoWin(*troop, -1, TagEnum::NULL_TAG, TagEnum::NULL_TAG);
    else if (Util::IsSpell(kind) && !Util::IsTroopSpell(kind))
        WinMgr::ShowSpellInfoWin(kind, Main::pm()->GetSpellLevel(kind));
    else
        WinMgr::ShowArmyMarkerInfoWin(kind);
}

std::string UnitCardController::GetPicture(TagEnum kind) {
    if (!Util::IsSpell(kind)) return Util::GetUnitSpriteName(kind, TroopConfig::GetUpgradeLevel(kind));
    const SpellEffectConfig* summon =
        Util::ShouldShowTroopFlagContainer(kind) ? SpellConfig::GetSummonTroopEffect(kind) : nullptr;
    // The troop's picture needs both a key and a level. If either list is empty, the tactic's own
    // picture is used.
    if (!summon || summon->summonedTroopKeys.empty() || summon->summonedTroopLevels.empty())
        return Util::GetSpellSpriteName(kind, Main::pm()->GetSpellLevel(kind));
    const auto& nations = summon->summonedTroopNations;
    // Only the first summoned troop is pictured, and a missing nation is passed on as an empty
    // text.
    return Util::GetUnitSpriteName(summon->summonedTroopKeys[0], summon->summonedTroopLevels[0],
                                   nations.empty() ? std::string() : ToText(nations[0]));
}

std::string UnitCardController::GetPriceText(Cost<TagEnum> price) {
    return Util::GetCostButtonText({&price, 1}, true);
}

void UnitCardController::SetKind(TagEnum kind) {
    m_type = kind;
    // The clicks read m_type when they happen, not when they are set up, so they follow the card
    // to its current kind.
    Util::SetOnClick(infoButton, engine::Callback<>(this, [this] {
                         DBG::AddEventHistory(InfoEventOfCard(m_type));
                         ShowInfo(m_type);
                     }));
    Util::SetOnClick(upgradeAvailableButton,
                     engine::Callback<>(this, [this] { ResearchUtils::OpenResearchWinForUnit(m_type); }));
}

void UnitCardController::ShowUnit(bool isBright) {
    // Grey also lowers the opacity to 0.65, so a card that can't be used looks both darker and
    // fainter.
    constexpr engine::Color BRIGHT{1, 1, 1, 1}, GREY{0.5f, 0.5f, 0.5f, 0.65f};
    Extensions::SetUISpriteNameUsingXmlId(itemSprite, GetPicture(m_type));
    itemSprite->SetColor(isBright ? BRIGHT : GREY);
    backSprite->SetSpriteName(isBright ? "buildingBackground" : "buildingBackgroundDEAD");
    nameLabel->SetText(Util::IsSpell(m_type) ? SpellMgr::GetDisplayName(m_type) : TroopConfig::GetDisplayName(m_type));
    const char* levelId = Util::IsGeneral(m_type) ? "train_generals_level" : "action_sub_level";
    levelLabel->SetText(MiscMessageMgr::GetWithLoc(levelId) + " " + std::to_string(LevelOnCard(m_type)));
    // Asked again at each redraw, so the button comes and goes with the state of the research.
    upgradeAvailableButton->SetActive(ResearchUtils::IsResearchAvailableForUnit(m_type, true, true));
}

void UnitCardController::ShowRequirement(const std::string& text) {
    reqLabel->SetText(text);
    Util::SetActive(reqLabel, !text.empty());
}

}  // namespace game
