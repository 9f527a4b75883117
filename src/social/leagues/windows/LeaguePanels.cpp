/*
 * Fills three panels from the game config and the player's own standing. Each Show reads
 * everything anew and writes it into the bound widgets, so a panel shows what was true when Show
 * ran. The two panels about the player's own league start from OwnLeague::Find and share the text
 * builders and ShowRewards, while the level panel walks through the leagues of the config. A
 * missing league or division leads to a blank name and an empty reward grid.
 */
#include "social/leagues/windows/LeaguePanels.h"

#include <fmt/format.h>

#include <algorithm>

#include "app/Main.h"
#include "battle/rules/UtilLootBonuses.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "social/leagues/LeagueConfig.h"
#include "social/leagues/LeagueMgr.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

const engine::TemplateComponent<LeaguePanel> s_leaguePanel("LeaguePanel");
const engine::TemplateComponent<LeagueProgressPanel> s_leagueProgressPanel("LeagueProgressPanel");
const engine::TemplateComponent<LeagueLevelPanel> s_leagueLevelPanel("LeagueLevelPanel");

// A colour tag of the label markup. It takes the place of marketgrayColor, and the same endMarkup
// closes either.
constexpr std::string_view OWN_DIVISION = "[b06000]";

std::string ToDelimitedString(int32_t number) {
    return NumericFormatter::ToDelimitedString(number);
}

// A division is looked up only in a league that was found, so a division that isn't null implies a
// league that isn't null. That is why the callers test division alone.
struct OwnLeague {
    const LeagueConfig* league;
    const LeagueDivisionConfig* division;

    static OwnLeague Find() {
        const LeagueObj& own = Main::pm()->GetLeague();
        const LeagueConfig* league = LeagueConfig::Get(own.id);
        return {league, league ? league->GetDivision(own.division) : nullptr};
    }
    std::string GetName() const {
        return division ? league->GetDisplayName() + " " + division->GetDisplayName() : std::string();
    }
};

// A flat number, not a percentage: it is added to both the least and the most of a reward.
int32_t RewardBonus() {
    return Main::pm()->GetTotalStat(TagEnum::TECH_LEAGUE_TRADEGOOD_CROWN_REWARDS_BONUS);
}

// Equal ends give a single number: 5 and 5 read "5", while 5 and 8 read "5-8".
std::string RangeText(int32_t low, int32_t high) {
    return low == high ? ToDelimitedString(high) : ToDelimitedString(low) + "-" + ToDelimitedString(high);
}

// The least and the most that the boat may bring of a kind; both are 0 if it brings none.
struct AmountRange {
    int32_t low = 0, high = 0;

    // A high of 0 tells that nothing has been added yet. Then low takes the first minimum as it
    // is, because std::min with the initial 0 would hold it at 0. With a bonus of 1, a reward of 2
    // to 4 gives 3 to 5, and a further one of 1 to 3 widens that to 2 to 5.
    void Add(const LeagueRewardConfig& reward) {
        const int32_t bonus = RewardBonus();
        low = high > 0 ? std::min(low, reward.min + bonus) : reward.min + bonus;
        high = std::max(high, reward.max + bonus);
    }
    std::string GetText(std::string_view icon) const {
        return fmt::format("{}{}{}{}", UIMarkup::bonusColor, RangeText(low, high), UIMarkup::endMarkup, icon);
    }
};

// Those that the boat can bring to a player of this age.
std::vector<LeagueRewardConfig> RewardsNow(const LeagueDivisionConfig& division) {
    // A copy, as the config has to keep the rewards of higher ages. At age 5 a reward with minAge
    // 5 stays and one with 6 goes.
    std::vector<LeagueRewardConfig> rewards = division.rewards;
    std::erase_if(rewards, [](const LeagueRewardConfig& reward) { return reward.minAge > Main::pm()->GetAge(); });
    return rewards;
}

// Merges the rewards of a kind into one range. Gems and collectible_type3 are tested before the
// general check for collectibles, so that they can't end up among the goods. Other kinds don't
// appear in this text, though ShowRewards gives them a slot.
std::string GetCrownAndChestText(const LeagueDivisionConfig& division) {
    AmountRange goods, diamonds, crowns;
    for (const LeagueRewardConfig& reward : RewardsNow(division)) {
        if (reward.rewardKey == TagEnum::GEMS)
            crowns.Add(reward);
        else if (reward.rewardKey == TagEnum::collectible_type3)
            diamonds.Add(reward);
        else if (Util::IsCollectible(reward.rewardKey))
            goods.Add(reward);
    }
    std::string text;
    const auto add = [&text](const AmountRange& range, const char* icon) {
        // A kind with nothing to bring is left out, and the word for "or" stands only between two
        // that are shown. Goods of 2 to 4 and crowns of 1, without diamonds, read "2-4[chest] or
        // 1[crown]", apart from the colours.
        if (range.high < 1) return;
        if (!text.empty()) text += " " + MiscMessageMgr::GetWithLoc("message_or") + " ";
        text += range.GetText(icon);
    };
    add(goods, "[chest]");
    add(diamonds, "[diamond]");
    add(crowns, "[crown]");
    return text;
}

// Every entry begins with a space, so the callers put none between their title and this text.
std::string GetResourcesText(const LeagueDivisionConfig& division) {
    std::string text;
    for (const auto& [resource, amount] : division.battleRewards) {
        if (resource == TagEnum::OIL && !Util::ShouldShowOil(true)) continue;
        text +=
            fmt::format(" {}{}{}{}", UIMarkup::GetResourceTextIcon(resource), UIMarkup::bonusColor,
                        ToDelimitedString(Util::GetLeagueBattleRewardWithBonus(resource, amount)), UIMarkup::endMarkup);
    }
    return text;
}

// maxRating is the first rating beyond the division, hence the minus 1: 400 and 600 read "400 -
// 599[trophy]". Equal limits show the minimum alone, since the subtraction would give a range that
// ends below its start.
std::string GetMedalsText(const LeagueDivisionConfig& division) {
    const std::string low = ToDelimitedString(division.minRating);
    return (division.minRating == division.maxRating ? low : low + " - " + ToDelimitedString(division.maxRating - 1)) +
           "[trophy]";
}

// The key alone settles the icon of a resource; for other rewards the level counts as well.
std::string GetRewardIcon(const LeagueRewardConfig& reward) {
    return Util::IsResource(reward.rewardKey) ? UIMarkup::GetResourceXmlId(reward.rewardKey)
                                              : WinMgr::GetInventoryIcon(ToText(reward.rewardKey), reward.level);
}

// Empties the grid before the test for null, so that without a division no former rewards stay on
// view. Each reward gets its own copy of the pattern, which is switched on separately because the
// pattern itself is left as it is. The bonus is added to both ends of the range.
void ShowRewards(const LeagueDivisionConfig* division, engine::SceneObject& grid, const engine::SceneObject& pattern,
                 int32_t bonus) {
    Util::DestroyChildren(grid, true);
    if (!division) return;
    for (const LeagueRewardConfig& reward : RewardsNow(*division)) {
        engine::SceneObject& slot = *engine::AddChild(grid, pattern);
        slot.SetActive(true);
        Extensions::SetUISpriteNameUsingXmlId(slot.FindChild("Sprite")->GetComponent<engine::Image>(),
                                              GetRewardIcon(reward));
        slot.FindChild("Amount")->GetComponent<engine::Label>()->SetText(
            RangeText(reward.min + bonus, reward.max + bonus));
    }
}

}  // namespace

void LeaguePanel::Show() {
    constexpr int64_t MILLISECONDS = 1000;
    const OwnLeague own = OwnLeague::Find();
    // The reset time is in milliseconds, the clock in seconds. Once the season is over the
    // difference is negative, and the text below then counts from 0.
    const double left = static_cast<double>(LeagueMgr::leagueResetTime / MILLISECONDS) - Main::getTime();
    myLeagueName->SetText(own.GetName());
    myLeagueMedals->SetText(own.division ? GetMedalsText(*own.division) : std::string());
    myLeagueSeasonTime->SetText(MiscMessageMgr::GetWithLoc("leaderboard_leagues_season") + " " +
                                UIMarkup::GetTimeStringSansSeconds(std::max(0.0, left)));
    myLeagueBonusTitle->SetText(MiscMessageMgr::GetWithLoc("leaderboard_leagues_bonuses_title") + " " +
                                (own.division ? GetCrownAndChestText(*own.division) : std::string()));
    myLeagueBattleTitle->SetText(MiscMessageMgr::GetWithLoc("leaderboard_leagues_battle_title") +
                                 (own.division ? GetResourcesText(*own.division) : std::string()));
    ShowRewards(own.division, *leagueBonusGrid, *leagueBonusSlot, 0);
    Extensions::SetUISpriteNameUsingXmlId(myLeagueSprite, Main::pm()->GetLeagueSprite());
}

void LeagueProgressPanel::Show() {
    const OwnLeague own = OwnLeague::Find();
    progressLeague->SetText(own.GetName());
    Extensions::SetUISpriteNameUsingXmlId(medalSprite, Main::pm()->GetLeagueSprite());
    ShowRewards(own.division, *rewardGrid, *rewardSlot, RewardBonus());
    // The two labels below are written only for a known division; the name and the grid have been
    // emptied by now.
    if (!own.division) return;
    enterLeagueBonusLabel->SetText(MiscMessageMgr::GetWithLoc("leaderboard_leagues_bonuses_title") + " " +
                                   GetCrownAndChestText(*own.division));
    enterLeagueBattleLabel->SetText(MiscMessageMgr::GetWithLoc("leaderboard_leagues_battle_title") +
                                    GetResourcesText(*own.division));
}

// The popup about demotion is closed at every Show, so one left open doesn't cover the list. Its
// button here only closes it; opening it is up to the user of the panel.
void LeagueLevelPanel::Show(bool hasBackButton) {
    levelsBackButton->Object().SetActive(hasBackButton);
    demotionPopupPanel->SetActive(false);
    Util::OnTap(&demotionPopupButton->Object(), "leagues_hide_demo_pressed",
                [this] { demotionPopupPanel->SetActive(false); });
    Util::DestroyChildren(*leagueGrid, true);
    for (const auto& league : Main::gameConfig().leagues) {
        engine::SceneObject& slot = *engine::AddChild(*leagueGrid, *leagueSlot);
        slot.SetActive(true);
        slot.FindDescendant("ownMark")->SetActive(league->id == Main::pm()->GetLeague().id);
        Extensions::SetUISpriteNameUsingXmlId(slot.FindDescendant("leagueSprite")->GetComponent<engine::Image>(),
                                              fmt::format("League_{}_2", league->id));
        slot.FindDescendant("leagueTitle")->GetComponent<engine::Label>()->SetText(league->GetDisplayName());
        std::string medals;
        const LeagueObj& own = Main::pm()->GetLeague();
        for (const LeagueDivisionConfig& division : league->divisions) {
            // The league has to match as well, since a division's id is looked up within its
            // league. League 3 with division 2 from 400 medals reads "[L3_2] 400+", and the colour
            // sets the player's own division apart.
            const bool isOwn = league->id == own.id && division.id == own.division;
            medals += fmt::format("[L{}_{}] {}{}+{}   ", league->id, division.id,
                                  isOwn ? OWN_DIVISION : UIMarkup::marketgrayColor,
                                  ToDelimitedString(division.minRating), UIMarkup::endMarkup);
        }
        slot.FindDescendant("leagueRating")->GetComponent<engine::Label>()->SetText(medals);
    }
}

}  // namespace game
