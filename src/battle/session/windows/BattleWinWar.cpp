/*
 * Fills the war and visit parts of the battle window: the defender's buff icons, the two coalition
 * banners and a carousel over the members of an alliance at war. PrepVisit sets a visit up: the
 * defender panel gathers its data, then either the war loot caption or the buffs appear, and in a
 * war the carousel follows. Players come from BattleMgr and their war standing from the dots of
 * WorldWarMgr, which may be null. Stepping the carousel does not redraw it but starts a visit to
 * the neighbouring member.
 */
#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleWinController.h"
#include "battle/session/windows/DefenderWinController.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

// The battle window's visits, the defender's buffs, and the coalitions and members of a war between alliances.
namespace game {
namespace {

// The look of one side in the war; ShowCarousel picks one of the two constants by the alliance in
// which it finds the visited player.
struct CarouselLook {
    engine::Color title, gradient, rank;
    const char* arrow;
};
constexpr CarouselLook ENEMY_CAROUSEL{{1, 0.37f, 0.25f}, {0.75f, 0.12f, 0.12f, 0.5f}, {1, 0.5f, 0.5f}, "ww_nav_red"};
constexpr CarouselLook ALLY_CAROUSEL{{0.5f, 0.73f, 1}, {0.12f, 0.5f, 1, 0.5f}, {0.5f, 0.75f, 1}, "ww_nav_blue"};

// A banner has a "nameLabel" and the icons "coalition1", "coalition2" and so on, each with a "levelLabel".
void ClearAndAssignCoalitionInfo(const PlayerID& player, engine::SceneObject& banner, bool isDefensive) {
    // The name is set before the dot is checked, so a player without a dot still gets a name while
    // the icons stay as they were.
    banner.FindDescendant("nameLabel")->GetComponent<engine::Label>()->SetText(BattleUI::SafeName(player.name));
    const WorldWarDotData* dot = WorldWarMgr::GetDot(player.id);
    if (!dot) return;
    const std::vector<TagEnum> coalitions = isDefensive ? dot->GetDefensiveCoalitions() : dot->GetOffensiveCoalitions();
    const char* const empty = isDefensive ? "buff_coalition_empty_defense" : "buff_coalition_empty_attack";
    // The banner's layout sets the number of icons: the loop ends at the first number that has no
    // object. With three icons and two coalitions, coalition1 and coalition2 are filled and
    // coalition3 gets the empty sprite and a blank level. Coalitions beyond the last icon are not
    // shown.
    for (size_t i = 0; engine::SceneObject* icon = banner.FindDescendant("coalition" + std::to_string(i + 1)); ++i) {
        const bool isFilled = i < coalitions.size();
        Extensions::SetUISpriteNameUsingXmlId(icon->GetComponent<engine::Image>(),
                                              isFilled ? "buff_" + ToText(coalitions[i]) : empty);
        icon->FindChild("levelLabel")
            ->GetComponent<engine::Label>()
            ->SetText(isFilled ? std::to_string(dot->GetActiveCoalitionLevel(coalitions[i])) : "");
    }
}

}  // namespace

void BattleWinController::ShowBuffs() {
    std::vector<TagEnum> buffs = BattleUI::GetDefenseBlessings();
    // Coalitions join the blessings only on battle day; without a dot the blessings stand alone,
    // and an empty list hides the whole row below.
    if (Main::ShouldApplyCoalitions() && WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY) {
        if (const WorldWarDotData* dot = WorldWarMgr::GetDot(BattleMgr::GetDefenderModel()->id()))
            std::ranges::copy(dot->GetDefensiveCoalitions(), std::back_inserter(buffs));
    }
    BattleUI::FillIcons(*defensiveBuffs, *defensiveBuffSlot, "buff_", buffs);
    defensiveBuffs->SetActive(!buffs.empty());
}

void BattleWinController::ShowCoalitionBanners() {
    constexpr float SECONDS_SHOWN = 4;
    // The attacker's banner lists offensive coalitions and the defender's lists defensive ones,
    // which is what the last argument selects.
    ClearAndAssignCoalitionInfo(BattleMgr::GetAttackerModel()->GetPlayerID(), *goodGuyBanner, false);
    ClearAndAssignCoalitionInfo(BattleMgr::GetDefenderModel()->GetPlayerID(), *badGuyBanner, true);
    coalitionAnimationWin->SetActive(true);
    BattleUI::Pop(*coalitionAnimationWin);
    After(SECONDS_SHOWN, [this] { coalitionAnimationWin->SetActive(false); });
}

void BattleWinController::PrepVisit() {
    defenderWin->SetActive(true);
    DefenderPanel().GatherStartingInfo();
    const bool isWar = BattleMgr::IsWorldWar();
    // On battle day the loot caption takes the place of the buffs; every other visit, including
    // one on a war's planning day, shows the buffs.
    const bool showsLoot = isWar && WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY;
    defenderLootWin->SetActive(showsLoot);
    if (showsLoot)
        DefenderPanel().availableLootLabel->SetText(MiscMessageMgr::GetWithLoc("world_war_war_loot_reward"));
    else
        ShowBuffs();
    returnHomeButton->SetActive(true);
    returnHomeLabel->SetText(
        MiscMessageMgr::GetWithLoc(isWar ? "worldwar_battlewin_war_map" : "battle_end_button_go_home_label"));
    if (isWar) ShowCarousel();
}

void BattleWinController::InitCarousel() {
    Util::SetOnClick(&playerCarouselNext->Object(), engine::Callback<>(this, [this] { StepCarousel(true); }));
    Util::SetOnClick(&playerCarouselBack->Object(), engine::Callback<>(this, [this] { StepCarousel(false); }));
}

void BattleWinController::ShowCarousel() {
    const PlayerID& visited = BattleMgr::GetDefenderModel()->GetPlayerID();
    // A negative index means that the player is not in that alliance. The allied list is searched
    // first, and its result also decides the colours below.
    const int32_t amongAllies = WorldWarMgr::GetIndexOfGoodAllianceMember(visited.id);
    const int32_t position = amongAllies >= 0 ? amongAllies : WorldWarMgr::GetIndexOfBadAllianceMember(visited.id);
    const WorldWarDotData* dot = WorldWarMgr::GetDot(visited.id);
    // Both parts are needed: the position gives the rank, and the dot is dereferenced further down
    // for the coalitions.
    playerCarousel->SetActive(position >= 0 && dot);
    if (!playerCarousel->IsActiveSelf()) return;

    const CarouselLook& look = amongAllies >= 0 ? ALLY_CAROUSEL : ENEMY_CAROUSEL;
    const bool isOwn = visited.id == Main::pm()->id();
    const std::string name = BattleUI::SafeName(visited.name);
    // The player's own name carries its colour as markup, so the label goes back to the default
    // colour instead of the side's tint.
    playerCarouselTitle->SetText(isOwn ? Extensions::Colorized(name, UIMarkup::playerColor) : name);
    playerCarouselTitle->SetColor(isOwn ? engine::Color{} : look.title);
    playerCarouselGradientSprite->SetColor(look.gradient);
    rankSprite->SetColor(look.rank);
    // Indexes start at zero and ranks at one, so index 0 is shown as "1".
    rankLabel->SetText(std::to_string(position + 1));
    // A player who is their own neighbour has nobody to step to, so both arrows are hidden.
    const bool hasNeighbour = WorldWarMgr::GetNeighbouringMember(visited.id, true).id != visited.id;
    for (engine::Image* arrow : {playerCarouselNext.Get(), playerCarouselBack.Get()}) {
        arrow->SetSpriteName(look.arrow);
        arrow->Object().SetActive(hasNeighbour);
    }
    const auto showCoalitions = [this, dot](engine::SceneObject& table, const std::vector<TagEnum>& coalitions) {
        WinMgr::ShowBuffs(table, *playerCarouselBuffSlot, coalitions, dot->GetActiveCoalitionLevels(), true, false);
    };
    showCoalitions(*playerCarouselOffensiveBuffs, dot->GetOffensiveCoalitions());
    showCoalitions(*playerCarouselDefensiveBuffs, dot->GetDefensiveCoalitions());
}

void BattleWinController::StepCarousel(bool isForward) {
    constexpr float SECONDS_OF_TRAVEL = 2;
    const WorldWarState state = WorldWarMgr::GetState();
    // Members can be visited only on planning day or battle day and not while the war changes
    // state; otherwise the window closes.
    if (WorldWarMgr::InTransition() || (state != WorldWarState::PLANNING_DAY && state != WorldWarState::BATTLE_DAY))
        return Close();
    WinMgr::SetLoadingWinActive(true);
    // The visited id is copied at the click, so the step starts from that city even if the
    // defender model changes during the wait. The neighbour itself is looked up only after the
    // wait.
    Util::WaitSeconds(SECONDS_OF_TRAVEL, [isForward, visited = BattleMgr::GetDefenderModel()->id()] {
        Main::StartPlayerVisit(WorldWarMgr::GetNeighbouringMember(visited, isForward), true);
    });
}

}  // namespace game
