/*
 * Fills the panel of the selected base while a battle can be fought or its results are seen.
 * UpdateAttackWin is the entry for every change: it decides whether the panel shows, stores the
 * selected base, sets the parts that both sides share, and then branches into an ally's attacks or
 * an enemy's loot. The tap handlers from Init read the stored base when they run, so they need no
 * new wiring when the selection changes. Init has to come before the buttons can work.
 */
#include "social/war/windows/WorldWarAttackWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/session/windows/BattleUI.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WorldWarDotController.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

const engine::TemplateComponent<WarAttackRow> s_warAttackRow("WarAttackRow");
const engine::TemplateComponent<WorldWarAttackWinController> s_warAttackWin("WorldWarAttackWinController");

using enum WorldWarState;

std::string LootLine(TagEnum resource, int32_t amount) {
    return UIMarkup::GetResourceTextIcon(resource) + NumericFormatter::ToDelimitedString(amount);
}

}  // namespace

// The counter may be left out, which empties its label; the row of the best attack does so.
void WarAttackRow::Show(const std::string& title, int32_t damage, double seconds, int32_t starsWon,
                        const std::string& counter) {
    titleLabel->SetText(title);
    counterLabel->SetText(counter);
    damageLabel->SetText(NumericFormatter::ToPercentString(damage));
    timerLabel->SetText(UIMarkup::GetTimeString(seconds));
    WarUI::ShowStars(stars, starsWon);
}

void WorldWarAttackWinController::Init() {
    InitBase("WorldWarAttackWinController_spyButton_click");
    // Hidden until UpdateAttackWin gets a base in a fitting state of the war.
    Object().SetActive(false);
    WarUI::OnGuardedTap(attackButton, "world_war_attack_click", [this] {
        // The base is looked up at the tap and not captured, so the attack goes to the one
        // selected now; without one the tap does nothing.
        if (const WorldWarDotData* dot = Dot()) WarUI::PrepareAttack(dot->Player());
    });
    // A plain tap, unlike the attack button: watching a replay isn't bound to MayAct(). The report
    // isn't opened afterwards.
    Util::OnTap(replayButton, "world_war_replay_click", [this] {
        if (const WorldWarDotData* dot = Dot()) WarUI::PlayReplay(dot->bestAttackHistory, false);
    });
}

void WorldWarAttackWinController::UpdateAttackWin(WorldWarDotController* selected) {
    const WorldWarState state = WorldWarMgr::GetState();
    // Needs a selection with data behind it and one of two states; a null selection is thus the
    // way to close the panel.
    const bool isShown = selected && selected->GetDot() && (state == BATTLE_DAY || state == RESULTS);
    Object().SetActive(isShown);
    if (isShown) {
        // Stored before anything is filled in, as the tap handlers work on the stored base.
        SetDot(selected);
        const WorldWarDotData& dot = *selected->GetDot();
        const WorldWarWinController* map = WinMgr::worldWarWin(Load::Never);
        ShowOwner(dot);
        attackButton->SetActive(map && map->CanAttack(&dot));
        goodGuyAttackContainer->SetActive(dot.IsGoodGuy());
        rewardsContainer->SetActive(!dot.IsGoodGuy());
        // Switched off for both sides first. UpdateEnemy may switch it on again, so it has to run
        // after this line; for an ally the label stays off.
        Util::SetActive(attacksRemainingLabel, false);
        Util::SetActive(recommendedLabel, !dot.IsGoodGuy() && selected->IsRecommended());
        dot.IsGoodGuy() ? UpdateGoodGuyAttacks(dot) : UpdateEnemy(*selected);
        // In RESULTS the panel still shows the base and its best attack, but scouting and spying
        // are over.
        Util::SetActive(scoutButton, state == BATTLE_DAY);
        Util::SetActive(spyButton, state == BATTLE_DAY);
        UpdateBestAttack(dot);
        ShowBuffs(dot);
    }
    // Runs for a hidden panel too, so the spy button is also brought up to date when the selection
    // is cleared.
    UpdateSpyButton();
}

void WorldWarAttackWinController::UpdateEnemy(const WorldWarDotController& selected) {
    // The count of attacks left shows to a player who is on the list of participants, on battle
    // day, after the grace period. The index is negative for somebody who isn't on it.
    const bool mayFight = WorldWarMgr::GetIndexOfGoodAllianceMember(Main::pm()->id()) >= 0 &&
                          !WorldWarMgr::InGracePeriod() && WorldWarMgr::GetState() == BATTLE_DAY;
    Util::SetActive(attacksRemainingLabel, mayFight);
    attacksRemainingLabel->SetText(MiscMessageMgr::GetWithLoc("world_war_attacks", WorldWarMgr::GetAttacksLeft()));
    UpdateRewards(*selected.GetDot());
}

void WorldWarAttackWinController::UpdateGoodGuyAttacks(const WorldWarDotData& dot) {
    goodGuyNoAttacks->SetActive(dot.attacksDone.empty());
    // Goes over the rows and not the attacks. With two rows and one attack, row 0 is filled and
    // row 1 is hidden; attacks beyond the last row aren't shown. An empty entry hides its row as
    // well.
    for (size_t i = 0; i < goodGuyAttacks.size(); ++i) {
        const AttackHistoryData* attack = i < dot.attacksDone.size() ? dot.attacksDone[i].get() : nullptr;
        Util::SetActive(goodGuyAttacks[i], attack != nullptr);
        if (attack)
            goodGuyAttacks[i]->Show(BattleUI::SafeName(attack->attackee.name), attack->damage, attack->attackLength,
                                    attack->starsWon, MiscMessageMgr::GetWithLoc("world_war_attack_counter", i + 1));
    }
}

// Attackers who are ages ahead of the base get less.
void WorldWarAttackWinController::UpdateRewards(const WorldWarDotData& dot) {
    // The gap doesn't go below zero: a player of age 9 against a base of age 7 has a gap of 2, but
    // one of age 5 has 0 instead of -2, so being behind is treated like being equal.
    const int32_t ageDelta = Main::pm()->GetAge() - dot.clanMember.age, gap = std::max(0, ageDelta);
    const float share = GlobalVars::townhallDeltaCoefficient(gap);
    std::string text =
        LootLine(TagEnum::GOLD, WorldWarMgr::GetFullWarLootValue(TagEnum::GOLD, dot.goldAvailable, share)) + "\n" +
        LootLine(TagEnum::FOOD, WorldWarMgr::GetFullWarLootValue(TagEnum::FOOD, dot.foodAvailable, share));
    // Oil has a coefficient of its own for the same gap, and its line is left out when oil isn't
    // to be shown.
    if (Util::ShouldShowOil(true))
        text += "\n" + LootLine(TagEnum::OIL,
                                WorldWarMgr::GetFullWarLootValue(TagEnum::OIL, dot.oilAvailable,
                                                                 GlobalVars::GetOilTownhallDeltaCoefficient(gap)));
    // Rubies get the difference in ages as it is, so a negative one reaches GetRubiesLoot.
    if (GlobalVars::EnableAllianceCurrency) text += "\n" + LootLine(TagEnum::RUBIES, dot.GetRubiesLoot(ageDelta, true));
    rewardsLabel->SetText(text);
}

void WorldWarAttackWinController::UpdateBestAttack(const WorldWarDotData& dot) {
    // An id below 1 means that nobody has attacked yet. The record itself can be null too, and
    // both cases end in the text for no attacks.
    const AttackHistoryData* best = dot.bestAttackPlayer.id >= 1 ? dot.bestAttackHistory.get() : nullptr;
    bestAttackNoAttacks->SetActive(!best);
    bestAttackContainer->SetActive(best != nullptr);
    replayButton->SetActive(best && best->CanPlayWWReplay(true));
    // The containers and the replay button are already set here, so leaving early doesn't keep the
    // last base's attack visible.
    if (!best) return;
    bestAttack->Show(BattleUI::SafeName(dot.bestAttackPlayer.name), dot.bestAttackDamage, best->attackLength,
                     best->starsWon);
    const WorldWarDotData* attacker = WorldWarMgr::GetDot(dot.bestAttackPlayer.id);
    // The rank is 0 if the attacker has no base in this war's data.
    bestAttackRankLabel->SetText(std::to_string(attacker ? WorldWarMgr::GetRank(*attacker) : 0));
    // The attacker belongs to the other side than the base, hence the negation: an enemy's badge
    // on an ally's base.
    bestAttackRankSprite->SetColor(WarUI::LookOf(!dot.IsGoodGuy()).badge);
}

}  // namespace game
