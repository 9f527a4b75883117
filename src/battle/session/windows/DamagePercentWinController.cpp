/*
 * Polls the running battle on each fixed step and shows the damage percentage, the stars won so
 * far and the bonus messages. OnOpen clears the display together with the star counter and the
 * bonus bits, and these two remember what has been announced, so repeated polling announces
 * nothing twice.
 */
#include "battle/session/windows/DamagePercentWinController.h"

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/windows/BattleUI.h"
#include "config/settings/BattleSettings.h"
#include "config/tags/Tag.h"
#include "engine/ui/Templates.h"
#include "ui/popups/GlobalMessage.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

const engine::TemplateComponent<DamagePercentWinController> s_damagePercentWin("DamagePercentWinController");

}  // namespace

void DamagePercentWinController::OnOpen() {
    damageLabel->SetText("0");
    for (const auto& star : victoryAnimSprites) star->Object().SetActive(false);
    m_starsShown = 0;
    m_bonusMessageShown.reset();
}

void DamagePercentWinController::FixedUpdate() {
    // Updates go on while the victory screen is due, so a star won at the very end still appears.
    if (!BattleMgr::IsBattleRaging() && !BattleMgr::ShouldGoToBattleVictoryScreen()) return;
    const std::vector<TagEnum>& stars = BattleMgr::GetVictoryMessages();
    // The counter resumes where the last step stopped: with two stars shown and three messages,
    // only index 2 is new. The minimum keeps surplus messages from indexing past the sprites.
    for (; m_starsShown < std::min(stars.size(), victoryAnimSprites.size()); ++m_starsShown)
        ShowStar(*victoryAnimSprites[m_starsShown], stars[m_starsShown]);
    damageLabel->SetText(std::to_string(BattleMgr::GetDamagePercent()));
    if (!Main::IsInReplay()) AnnounceBonuses();
}

// A star drops into its place from above.
void DamagePercentWinController::ShowStar(engine::Image& star, TagEnum kind) {
    GlobalMessage::Add(Tag::GetTagDescription(kind));
    // A kind without a known look keeps the sprite it has.
    if (const BattleUI::StarKind* look = BattleUI::FindStarKind(kind)) star.SetSpriteName(look->sprite);
    star.Object().SetActive(true);
    star.Object().SetLocalScale(4);
    engine::Tween::Scale(&star.Object(), {1, 1, 1}, 0.6f).With(engine::Ease::BounceOut);
}

void DamagePercentWinController::AnnounceBonuses() {
    // With EnableOstranceBonus on, the food, gold and oil bonuses are not announced; the defensive
    // bonus is announced in either mode.
    const bool isClassic = !GlobalVars::EnableOstranceBonus;
    const std::pair<bool, TagEnum> bonuses[] = {
        {isClassic && BattleMgr::GetFoodBonus(), TagEnum::foodBonusMessage},
        {isClassic && BattleMgr::GetGoldBonus(), TagEnum::goldBonusMessage},
        {isClassic && BattleMgr::GetOilBonus() && Util::ShouldShowOil(true), TagEnum::oilBonusMessage},
        {BattleMgr::GetDefensiveBonus(), TagEnum::defensiveBonusMessage},
    };
    for (size_t i = 0; i < std::size(bonuses); ++i) {
        // The position in the array is also the bit, so a fifth entry needs a wider bitset. A
        // bonus not yet earned leaves its bit clear and can be announced later.
        if (!bonuses[i].first || m_bonusMessageShown[i]) continue;
        m_bonusMessageShown.set(i);
        GlobalMessage::Add(Tag::GetTagDescription(bonuses[i].second));
    }
}

}  // namespace game
