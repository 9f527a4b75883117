/*
 * Declares the layer of widgets over the war's map and the calls through which other code steers
 * it. The map passes its selected base to UpdateAttackWin or UpdateSwapWin, while the HUD's own
 * update methods fill labels, bars and containers from the war's data. Larger panels such as the
 * chest, the swap window and the list of combatants have controllers of their own, which this
 * class holds and forwards to. The table PARTS ties the visibility of plain parts to the war's
 * state, and the flags at the end carry what must outlast a single refresh.
 */
#pragma once

#include <string_view>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/war/WorldWarState.h"
#include "social/war/windows/WorldWarAttackWinController.h"
#include "social/war/windows/WorldWarChestHudController.h"
#include "social/war/windows/WorldWarCombatantListController.h"
#include "social/war/windows/WorldWarQuickAllianceWinController.h"
#include "social/war/windows/WorldWarSwapWinController.h"

namespace game {

class EntityController;

// Lies over the war's map. What it shows follows the war's state: each change prepares its panels once, and every
// refresh fills them.
class WorldWarHudController final : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    void Init();
    void UpdateUI();
    void Update(float seconds) override;
    void FixedUpdate() override;
    void OnDisable() override;

    // While a replay out of the war's report is watched, the report waits to open again.
    void ShowReportsScreen() { m_showReportWin = true; }
    // Like its counterpart, it changes only the flag. No window opens or closes during the call,
    // so the effect comes when the flag is next read.
    void HideReportsScreen() { m_showReportWin = false; }
    bool IsInUse() const { return m_showReportWin; }

    // --- the panels of the selected base
    void UpdateAttackWin(WorldWarDotController* dot);
    // The map hands over its current selection, which is null once a base has been deselected. A
    // null dot is therefore a normal argument here and in UpdateAttackWin.
    void UpdateSwapWin(WorldWarDotController* dot);
    // Switches the panel's object off directly, whereas the donated troops and the list of
    // combatants are closed by their own controllers.
    void HideSwapWin() { swapWin->Object().SetActive(false); }
    // Takes a reference, so the caller needs a base with data. The widget is reached through
    // swapWin, which owns the binding.
    void UpdateMyDonateTroops(const WorldWarDotData& dot) { swapWin->myDonatedTroops->UpdateUI(dot); }
    void HideMyDonatedTroopsWin() { swapWin->myDonatedTroops->Close(); }
    void ShowCombatantsList();
    void HideCombatantsList() { combatantsList->ClosePanel(); }

    void UpdateRetrainButton();
    void RunMuseumButtonFtue();
    static void OpenCoalitionsWin();

  private:
    // The visibility of a part in each state, from NOT_IN_ALLIANCE to RESULTS: 1 shows it, 0 hides it, - leaves it
    // unchanged.
    struct PartRow {
        // A pointer to a member names the part without an instance. That lets one static table
        // serve the class, with the part looked up on the controller at hand.
        Part WorldWarHudController::*part;
        // The position of a character selects the state, so "0-1" hides the part in the first
        // state, leaves it alone in the second and shows it in the third. Reordering the states
        // would shift the columns. The view does not own its characters, so they must live as long
        // as the table, as string literals do.
        std::string_view states;
    };
    // Declared without a size, so only code that sees the definition can loop over it.
    static const PartRow PARTS[];

    void BindButtons();
    void Prepare(WorldWarState state);
    void PrepareTexts(WorldWarState state);
    void Refresh(WorldWarState state);
    void UpdateNotInAlliance();
    void UpdateNoWar();
    void UpdateSearching();
    void UpdateResultsDay();
    void ShowResults();
    void UpdateMapParts();
    void UpdateChest();
    void UpdateChatNotif();
    void UpdateFinishButton();
    void UpdateBuffs();
    void UpdatePlayerInfo();
    void ShowLoot();
    void UpdateAllianceInfo();
    void ShowScore(bool isGood);
    void ShowCoalitionsNotif();
    void HideCoalitionsNotif();
    static bool ShowCoalitionsButton();
    // Static, so the answer cannot depend on the fields of this controller. UpdateChest uses it
    // both to hide the chest and to skip its figures.
    static bool IsInWorldWarMap();
    static bool ShouldShowMuseumButton();

    void GoToGate();
    void ChooseParticipants();
    static void Train();

    // Each binding from here on receives the controller and a string equal to the member's name,
    // so a renamed member needs its string checked too. The bindings are built in the order of
    // declaration, while later members do not exist yet.
    engine::Bound<WorldWarChestHudController> warChestHudController{this, "warChestHudController"};
    Part closeButton{this, "closeButton"}, warReportButton{this, "warReportButton"}, infoButton{this, "infoButton"};
    Part smokeWin{this, "smokeWin"}, museumButton{this, "museumButton"}, editButton{this, "editButton"};
    Text descriptionLabel{this, "descriptionLabel"};
    Text timeRemainingTitle{this, "timeRemainingTitle"}, timeRemainingLabel{this, "timeRemainingLabel"};

    Part chatContainer{this, "chatContainer"}, chatButton{this, "chatButton"};
    Part chatNotifSprite{this, "chatNotifSprite"};
    Text chatNotifLabel{this, "chatNotifLabel"};

    Part notInAlliancePanel{this, "notInAlliancePanel"}, alliancesButton{this, "alliancesButton"};
    Text reqLabel{this, "reqLabel"}, alliancesLabel{this, "alliancesLabel"};
    Part noWarPanel{this, "noWarPanel"};
    Text noWarLeaderInstructions{this, "noWarLeaderInstructions"};
    engine::Bound<engine::Button> searchButton{this, "searchButton"};
    Part searchingPanel{this, "searchingPanel"}, allianceListButton{this, "allianceListButton"};
    engine::Bound<engine::Button> cancelSearchButton{this, "cancelSearchButton"};
    engine::Bound<WorldWarCombatantListController> combatantsList{this, "combatantsList"};
    Part planningDayPanel{this, "planningDayPanel"};

    // UpdatePlayerInfo keeps the outer container active only while the attacks label or the reward
    // container is.
    Part playerInfoContainer{this, "playerInfoContainer"}, rewardContainer{this, "rewardContainer"};
    Text myAttacksLabel{this, "myAttacksLabel"};
    // The coin label shows the resource that the loot calls GOLD.
    Text worldWarCoinReward{this, "worldWarCoinReward"}, worldWarFoodReward{this, "worldWarFoodReward"};
    Text worldWarOilReward{this, "worldWarOilReward"}, worldWarRubyReward{this, "worldWarRubyReward"};
    Part allianceXPContainer{this, "allianceXPContainer"}, allianceXPEvent{this, "allianceXPEvent"};
    Text allianceXPAmount{this, "allianceXPAmount"};

    Part allianceInfoContainer{this, "allianceInfoContainer"}, scoreboardWin{this, "scoreboardWin"};
    // Throughout these names, good means the player's own alliance and bad the opposing one.
    Part goodAllianceButton{this, "goodAllianceButton"}, badAllianceButton{this, "badAllianceButton"};
    engine::Bound<engine::Image> scoreboardGoodGuys{this, "scoreboardGoodGuys"};
    engine::Bound<engine::Image> scoreboardBadGuys{this, "scoreboardBadGuys"};
    Text goodAllianceTitle{this, "goodAllianceTitle"}, badAllianceTitle{this, "badAllianceTitle"};
    Text goodAllianceLevel{this, "goodAllianceLevel"}, badAllianceLevel{this, "badAllianceLevel"};
    Text goodStars{this, "goodStars"}, badStars{this, "badStars"};
    // The bars take a share from 0 to 1, not a number of stars.
    engine::Bound<engine::ProgressBar> goodProgress{this, "goodProgress"}, badProgress{this, "badProgress"};
    Text goodAttackCount{this, "goodAttackCount"}, badAttackCount{this, "badAttackCount"};
    Part gloryContainer{this, "gloryContainer"};
    // Both outcomes are filled together: what a victory would add and what a defeat would cost.
    Text gloryDeltaPos{this, "gloryDeltaPos"}, gloryDeltaNeg{this, "gloryDeltaNeg"};

    Part trainButton{this, "trainButton"}, retrainButton{this, "retrainButton"};
    Part finishTrainingButton{this, "finishTrainingButton"}, coalitionsButton{this, "coalitionsButton"};
    Text finishTrainingLabel{this, "finishTrainingLabel"}, coalitionsNotifLabel{this, "coalitionsNotifLabel"};
    Part coalitionsNotifPanel{this, "coalitionsNotifPanel"}, coalitionsStrip{this, "coalitionsStrip"};
    Part activeCoalitions{this, "activeCoalitions"}, activeCoalitionsSlot{this, "activeCoalitionsSlot"};
    engine::Bound<WorldWarAttackWinController> attackWin{this, "attackWin"};
    engine::Bound<WorldWarSwapWinController> swapWin{this, "swapWin"};
    engine::Bound<WorldWarQuickAllianceWinController> quickAllianceWin{this, "quickAllianceWin"};
    Part quickAllianceButton{this, "quickAllianceButton"}, postWarButton{this, "postWarButton"};

    // Starts as NONE, so the first real state differs from it and counts as a change.
    WorldWarState m_cachedWorldState = WorldWarState::NONE;
    bool m_showReportWin = false, m_didHideCoalitionsNotif = false;
    bool m_wasInMap = false;            // the value at the last UpdateMapParts
    bool m_isResultsScreenDue = false;  // it opens once both alliances are known
};

}  // namespace game
