/*
 * Builds the bonus rows of the result window and drives its two star bars. ShowBonuses rebuilds
 * the rows, resets the star counters, notes the chest's progress and draws both bars in their
 * starting state. After that OnStarPopped raises the counters as the stars appear and redraws the
 * bars from them. The amounts come from the battle's data and from BattleUI, and nothing here
 * changes the player's stock.
 */
#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/windows/BattleResultWinController.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

// The result window's bonuses. Its bars only preview them: the player gets the chest's stars on the way home.
namespace game {
namespace {

struct ClassicBonus {
    TagEnum resource;
    const char* titleId;
    bool (*isEarned)();
};
// The lambdas capture nothing, so they convert to plain function pointers and the table can be
// constexpr. Oil counts as earned only where the player is shown oil at all.
constexpr ClassicBonus CLASSIC_BONUSES[] = {
    {TagEnum::FOOD, "battle_results_food", [] { return BattleMgr::GetFoodBonus(); }},
    {TagEnum::GOLD, "battle_results_gold", [] { return BattleMgr::GetGoldBonus(); }},
    {TagEnum::OIL, "battle_results_oil", [] { return BattleMgr::GetOilBonus() && Util::ShouldShowOil(true); }},
};

bool HasStarLootBonus() {
    return GlobalVars::EnableOstranceBonus && Main::IsInMultiplayerPlayerAttack();
}

std::string GetVictoryBonusText(TagEnum resource, int32_t stars) {
    return "+" + BattleUI::AmountWithIcon(BattleUI::GetVictoryBonus(resource, stars), resource);
}

std::string GetStarLootBonusText(int32_t stars) {
    std::string text = GetVictoryBonusText(TagEnum::GOLD, stars) + "  " + GetVictoryBonusText(TagEnum::FOOD, stars);
    return Util::ShouldShowOil(true) ? text + "  " + GetVictoryBonusText(TagEnum::OIL, stars) : text;
}

// Merges the single bonus good with the national goods. A coalition or embassy bonus that doesn't
// apply is passed as an empty Good, so the call keeps its form.
TagCounts GetBonusTradeGoods() {
    TagCounts goods;
    if (const auto [good, amount] = BattleMgr::GetBonusCollectible(); good != TagEnum::NULL_TAG)
        goods.Set(good, amount);
    const bool hasCoalitionBonus = BattleUI::HasCoalitionBonus(*BattleMgr::GetAttackerModel());
    BattleUI::AddNationalGoods(
        goods, BattleMgr::GetNationCollectibles(),
        hasCoalitionBonus ? BattleMgr::GetBonusCoalitionCollectible() : BattleUI::Good{},
        Util::HasActiveEmbassy() ? BattleMgr::GetOrvaneBonusNationCollectible() : BattleUI::Good{});
    return goods;
}

// Loot and bonus are stored before the searches are paid.
std::string GetLootWithoutRoom(int32_t stars) {
    const PlayerModel& player = *Main::pm();
    std::string text;
    for (const TagEnum resource : BattleUI::LOOT_RESOURCES) {
        if (resource == TagEnum::OIL && !Util::ShouldShowOil(true)) continue;
        const int32_t searches =
            resource == GlobalVars::nextMatchCostKey ? player.battleConsumptionHistory.findNextMatchCost : 0;
        // A defeat adds no star bonus to the sum, even when the star loot bonus is in force.
        const int32_t bonus = HasStarLootBonus() && stars > 0 ? BattleUI::GetVictoryBonus(resource, stars) : 0;
        // What the stock exceeded the maximum by before the searches were taken off. With 9,500 in
        // stock, 200 spent on searches, a bonus of 1,000 and a maximum of 10,000, the excess is
        // 700. The sum is done in 64 bits so that it can't overflow.
        const int64_t excess =
            int64_t{player.GetTotalStat(resource)} + searches + bonus - player.GetTotalMaxStat(resource);
        // No more can be lost than this battle brought: with 300 looted and no bonus, an excess of
        // 700 counts as 300 lost. With room to spare the excess is negative and the resource is
        // left out.
        const int64_t lost = std::min<int64_t>(excess, int64_t{player.GetResourceLooted(resource)} + bonus);
        if (lost > 0)
            text += (text.empty() ? "" : "  ") + BattleUI::AmountWithIcon(static_cast<int32_t>(lost), resource);
    }
    return text;
}

constexpr engine::Color LOST{1, 0.56f, 0.5f};

// Without a positive maximum the bar counts as full, which also avoids dividing by zero. Otherwise
// 3 of 5 gives 0.6, and anything above the maximum is held at 1.
float GetShareOfStars(int32_t stars, int32_t most) {
    return most > 0 ? engine::Clamp01(static_cast<float>(stars) / static_cast<float>(most)) : 1;
}

}  // namespace

bool BattleResultWinController::HasBonuses() {
    return BattleMgr::GetDefensiveBonus() ||
           std::ranges::any_of(CLASSIC_BONUSES, [](const ClassicBonus& bonus) { return bonus.isEarned(); });
}

void BattleResultWinController::ShowBonuses(int32_t stars) {
    // The old rows must be gone before the new ones are added, because the child count decides
    // further down whether the "none" row is needed.
    Util::DestroyChildren(*bonusRows, true);
    if (HasStarLootBonus()) AddBonusRow("battle_results_bonus_ostrance_title", GetStarLootBonusText(stars));
    for (const ClassicBonus& bonus : CLASSIC_BONUSES) {
        // The switch alone suppresses these rows, even in battles where HasStarLootBonus is false.
        // Their amounts are asked for with 0 stars, so they don't depend on the result.
        if (!GlobalVars::EnableOstranceBonus && bonus.isEarned())
            AddBonusRow(bonus.titleId, GetVictoryBonusText(bonus.resource, 0));
    }
    if (BattleMgr::GetDefensiveBonus())
        AddBonusRow("battle_results_defensive", "+" + MiscMessageMgr::GetWithLoc("battle_results_surviving"));
    if (const TagCounts goods = GetBonusTradeGoods(); goods.Count() > 0)
        AddBonusRow("battle_results_bonus_trade_goods", BattleUI::GoodsLine(goods));
    if (const std::string lost = GetLootWithoutRoom(stars); !lost.empty())
        AddBonusRow("battle_loot_no_room", lost).SetColor(LOST);
    if (bonusRows->ChildCount() == 0) AddBonusRow("battle_results_none", {});

    // Both counters go back to zero before the bars are drawn, since the two update methods read
    // them.
    bonusStars = ostBonusStars = 0;
    Util::SetActive(ostBonusProgressBar, HasStarLootBonus());
    victoryStarContainer->SetActive(!Main::pm()->IsStarBonusOnCooldown() && !Main::IsInSinglePlayerAttack() &&
                                    !BattleMgr::IsWorldWar());
    // Kept as a snapshot, so that the old bar stands still while the new one grows from it with
    // each star.
    m_chestStarsBefore = Main::pm()->GetStarBonusProgress();
    UpdateBonusStarProgressBar();
    UpdateOstBonusProgressBar();
}

// Returns the reward label so that a caller can recolour it, as the row for lost loot does.
engine::Label& BattleResultWinController::AddBonusRow(std::string_view titleId, const std::string& reward) {
    engine::SceneObject& row = *engine::AddChild(*bonusRows, *bonusRow);
    row.SetActive(true);
    row.FindChild("bonusTitle")->GetComponent<engine::Label>()->SetText(MiscMessageMgr::GetWithLoc(titleId));
    auto& label = *row.FindChild("bonusReward")->GetComponent<engine::Label>();
    label.SetText(reward);
    return label;
}

void BattleResultWinController::OnStarPopped(int32_t stars) {
    // Here `stars` is the battle's total, not the number of this star, so each pop has the same
    // delay and the second bar keeps the rhythm of the first. With 3 stars each step comes 0.3 * 4
    // = 1.2 seconds after its pop.
    constexpr float SECONDS_PER_STAR = 0.3f;
    ++bonusStars;
    UpdateBonusStarProgressBar();
    if (!HasStarLootBonus()) return;
    // The second bar fills once all the stars stand.
    After(SECONDS_PER_STAR * static_cast<float>(stars + 1), [this] {
        ++ostBonusStars;
        UpdateOstBonusProgressBar();
        AudioMgr::Play(TagEnum::battle_ostbonus_glow);
    });
}

void BattleResultWinController::UpdateBonusStarProgressBar() {
    const int32_t most = Main::pm()->GetStarBonusMax();
    // With 8 stars in the chest, a maximum of 10 and 3 popped, the sum of 11 is cut to 10: the
    // label reads 10/10, the old bar stands at 0.8, the new one at 1, and the completion animation
    // starts.
    const int32_t stars = std::min(std::min(m_chestStarsBefore, most) + bonusStars, most);
    victoryStarProgress->SetText(std::to_string(stars) + "/" + std::to_string(most));
    oldStarsProgressBar->SetValue(GetShareOfStars(m_chestStarsBefore, most));
    newStarsProgressBar->SetValue(GetShareOfStars(stars, most));
    progressBarCompleteAnim->SetActive(stars == most);
    // The first drawing from ShowBonuses has no popped stars yet and so stays still.
    if (bonusStars > 0) BattleUI::Pop(victoryStarProgress->Object());
}

void BattleResultWinController::UpdateOstBonusProgressBar() {
    ostBonusProgressBar->SetValue(GetShareOfStars(ostBonusStars, GlobalVars::MAX_VICTORY_STARS));
}

}  // namespace game
