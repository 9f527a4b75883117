/*
 * Shows who is being attacked or visited, what can be looted, and on a war's battle day the best
 * attack on that player. GatherStartingInfo must run for each new defender: it resets the bonus
 * preview, fills the fixed parts and then calls FixedUpdate once so that the loot appears at once.
 * After that FixedUpdate keeps the loot current, from BattleMgr in most cases and from the
 * defender's war dot during a battle day visit.
 */
#include "battle/session/windows/DefenderWinController.h"

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

const engine::TemplateComponent<TradeGoodsPanel> s_tradeGoodsPanel("TradeGoodsPanel");
const engine::TemplateComponent<DefenderWinController> s_defenderWin("DefenderWinController");

bool IsWarBattleDay() {
    return BattleMgr::IsWorldWar() && WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY;
}

// Null when there is no defender or the defender has no dot; callers have to test it.
const WorldWarDotData* GetDefendersDot() {
    const PlayerModel* defender = BattleMgr::GetDefenderModel();
    return defender ? WorldWarMgr::GetDot(defender->id()) : nullptr;
}

}  // namespace

void TradeGoodsPanel::Show(bool withNationalGood) {
    const std::vector<TagEnum>& goods = BattleMgr::GetAvailableTradeGoods();
    // An array of one lets FillIcons treat the national good like the list of goods. The defender
    // is dereferenced here, so the caller must have checked it, as GatherStartingInfo does.
    const TagEnum national[] = {
        Collectible::GetCombatNationalTradeGoodType(BattleMgr::GetDefenderModel()->GetNation())};
    BattleUI::FillIcons(*rareItemsGrid, *rareItemsSlot, "icon_action_", goods);
    BattleUI::FillIcons(*nationalItemsGrid, *rareItemsSlot, "icon_action_", national);
    availableTradeGoodsWin->SetActive(GlobalVars::STOREHOUSE_ENABLED && !goods.empty());
    // The national window needs the caller's consent and a real good: a nation without one yields
    // NULL_TAG and hides it.
    nationalTradeGoodsWin->SetActive(GlobalVars::STOREHOUSE_ENABLED && withNationalGood &&
                                     national[0] != TagEnum::NULL_TAG);
}

void DefenderWinController::Init() {
    Util::SetOnClick(bestAttackReplayButton, engine::Bind<&DefenderWinController::WatchBestAttack>(this));
}

void DefenderWinController::GatherStartingInfo() {
    if (!BattleMgr::GetDefenderModel()) return;
    const bool isRanked = Main::IsInMultiplayerPlayerAttack() && !BattleMgr::IsWorldWar();
    tradeGoods->Show(Util::HasActiveEmbassy() && isRanked);
    // The flag and the labels are reset together. ShowBonusPreview returns early when the flag
    // does not change, so a cleared flag with old text would leave that text standing.
    m_isPreviewShown = false;
    for (const auto& row : loot) row->bonusLabel->SetText({});
    ShowBestAttack();
    UpdateUI();
    FixedUpdate();
}

void DefenderWinController::UpdateUI() {
    card->Show(*BattleMgr::GetDefenderModel());
    // This must follow the card's Show, because it replaces the player's name with the name of the
    // single player battle.
    if (Main::IsInSinglePlayerAttack()) card->nameLabel->SetText(BattleUI::SafeName(BattleMgr::GetName()));
    if (!Main::IsInMultiplayerPlayerAttack() && !Main::IsVisiting()) card->clanLabel->SetText({});
    trophiesContainer->SetActive(Main::IsInMultiplayerPlayerAttack() && !BattleMgr::IsWorldWar());
}

void DefenderWinController::FixedUpdate() {
    if (!BattleMgr::GetDefenderModel()) return;
    // The third loot row is oil, which is hidden while oil is not to be shown.
    Util::SetActive(loot[2], Util::ShouldShowOil(true));
    // A visit on battle day takes its loot from the dot; if there is no dot, the rows keep their
    // values.
    if (!IsWarBattleDay() || !Main::IsVisiting()) return UpdateResources();
    if (const WorldWarDotData* dot = GetDefendersDot()) UpdateResourcesWarVisit(*dot);
}

void DefenderWinController::ShowBonusPreview(bool isShown) {
    // The exchange stores the new state and compares the old one, so the labels are rewritten only
    // when the preview switches on or off, not on every step.
    if (std::exchange(m_isPreviewShown, isShown) == isShown) return;
    const int32_t stars = GlobalVars::MAX_VICTORY_STARS;
    for (size_t i = 0; i < loot.size(); ++i) {
        // With five stars and a bonus of 750 the label reads "(5[star] +750)"; a bonus of zero
        // leaves it blank.
        const int32_t bonus = isShown ? BattleUI::GetVictoryBonus(BattleUI::LOOT_RESOURCES[i], stars) : 0;
        loot[i]->bonusLabel->SetText(
            bonus > 0 ? TextFormat::Format("({0}[star] +{1})", stars, NumericFormatter::ToDelimitedString(bonus)) : "");
    }
}

void DefenderWinController::UpdateResources() {
    ShowBonusPreview(GlobalVars::EnableOstranceBonus && Main::IsInMultiplayerPlayerAttack() &&
                     !GlobalVars::isInBattle());
    for (size_t i = 0; i < loot.size(); ++i) loot[i]->GlideTo(BattleMgr::GetResource(BattleUI::LOOT_RESOURCES[i]));
    Util::SetActive(rubiesContainer, false);
}

void DefenderWinController::UpdateResourcesWarVisit(const WorldWarDotData& dot) {
    ShowBonusPreview(GlobalVars::EnableOstranceBonus);
    // The gap is positive when the visitor's age is higher. At ages 8 and 6 it is 2 for both uses
    // below; at 5 and 7 the coefficient is taken for 0, while the rubies get the signed -2.
    const int32_t ageGap = Main::pm()->GetAge() - dot.clanMember.age;
    const float coefficient = GlobalVars::townhallDeltaCoefficient(std::max(0, ageGap));
    // These values are paired with LOOT_RESOURCES by index, so both must keep the same order.
    const int32_t available[] = {dot.goldAvailable, dot.foodAvailable, dot.oilAvailable};
    for (size_t i = 0; i < loot.size(); ++i)
        loot[i]->GlideTo(WorldWarMgr::GetFullWarLootValue(BattleUI::LOOT_RESOURCES[i], available[i], coefficient));
    Util::SetActive(rubiesContainer, GlobalVars::EnableAllianceCurrency);
    rubiesContainer->GlideTo(dot.GetRubiesLoot(ageGap, true));
}

// Only while visiting: an attacker who left for the replay would never settle the battle.
void DefenderWinController::ShowBestAttack() {
    const PlayerModel* visitor = BattleMgr::GetAttackerModel();
    const WorldWarDotData* dot = WorldWarMgr::GetBadGuyDot(BattleMgr::GetDefenderModel()->id());
    // Both players need a dot, the defender among the enemies and the visitor among the allies.
    // The pointer test also guards every use of the dot below.
    const bool isShown = BattleMgr::GetGameState() == GamePlayState::Visit && IsWarBattleDay() && dot && visitor &&
                         WorldWarMgr::GetGoodGuyDot(visitor->id());
    bestAttackContainer->SetActive(isShown);
    if (!isShown) return;
    // An id below 1 means that nobody has attacked yet, and the note for that case replaces the
    // details and the replay button.
    const bool wasAttacked = dot->bestAttackPlayer.id >= 1;
    bestAttackNoAttacks->SetActive(!wasAttacked);
    bestAttackDetails->SetActive(wasAttacked);
    bestAttackReplayButton->SetActive(wasAttacked);
    bestAttackPlayer->SetText(BattleUI::SafeName(dot->bestAttackPlayer.name));
    bestAttackDamage->SetText(NumericFormatter::ToPercentString(dot->bestAttackDamage));
    // The best attacker belongs to the side opposite the dot, so the rank is looked up in the
    // other alliance and coloured for it.
    const int32_t position = dot->IsGoodGuy() ? WorldWarMgr::GetIndexOfBadAllianceMember(dot->bestAttackPlayer.id)
                                              : WorldWarMgr::GetIndexOfGoodAllianceMember(dot->bestAttackPlayer.id);
    bestAttackRankLabel->SetText(std::to_string(position + 1));
    bestAttackRankSprite->SetColor(dot->IsGoodGuy() ? engine::Color{1, 0, 0} : engine::Color{0.25f, 0.5f, 1});
    // Without a history no star lights up; with two stars, indexes 0 and 1 do. The loop compares
    // through cmp_less because the index is unsigned and the star count signed.
    const int32_t stars = dot->bestAttackHistory ? dot->bestAttackHistory->starsWon : 0;
    for (size_t i = 0; i < bestAttackStars.size(); ++i) bestAttackStars[i]->SetActive(std::cmp_less(i, stars));
}

void DefenderWinController::WatchBestAttack() {
    // The dot is looked up at the click, so the replay is that of the current defender.
    if (const WorldWarDotData* dot = GetDefendersDot()) WarUI::PlayReplay(dot->bestAttackHistory, false);
}

}  // namespace game
