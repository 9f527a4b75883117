/*
 * Holds the parliament window together: a map of law branches and the law tree of one branch, each
 * under its own parent object, with the details of a single law in a child window. ShowIfAllowed
 * and Show open it, and GoToBranchView and GoToLawsView change between the two views.
 * m_isInLawsView records which view is open, and the arrow buttons move through m_validBranches.
 */
#pragma once

#include <vector>

#include "social/laws/windows/AllianceLawDetailWinController.h"
#include "social/laws/windows/CityHallBranchSlotController.h"
#include "social/laws/windows/CityHallLawsViewController.h"
#include "ui/manager/WindowController.h"

namespace game {

namespace WinMgr {
// Only members with a parliament see it; others are told why not. NONE: the map of all branches.
void ShowAllianceLawWin(AllianceBranch branch, AllianceLaw law);
}  // namespace WinMgr

// The parliament: a map of the laws' branches, and the tree of each.
class CityHallWinController final : public WindowController {
  public:
    // Public, unlike the other bound members, so code outside the window can reach the details
    // directly.
    engine::Bound<AllianceLawDetailWinController> LawDetailWin{this, "LawDetailWin"};

    void Init() override;
    void Close() override;  // by the back key: one step back
    void OnEnable() override;
    void OnDisable() override;
    // Show takes the same arguments but promises no check, so a caller that hasn't tested
    // membership should enter here.
    void ShowIfAllowed(AllianceBranch branch, AllianceLaw law);  // else it says why not
    void Show(AllianceBranch branch, AllianceLaw law);
    void ShowDetails(AllianceLaw law, bool isCapstone);

    void GoToBranchView();
    void GoToLawsView(AllianceBranch branch);

  private:
    void InitBranchSlots();
    void InitButtons();
    void Refresh();
    void Listen();
    void StopListening();
    void ShowResource(ResourceEnum resource, int32_t amount);
    void ShowContributions(int32_t count, int32_t points);
    void ShowBranchProgress();
    void OnBranchSlotClicked(AllianceBranch branch);
    // The step is signed, so one method can serve both arrows.
    void StepBranch(int step);

    engine::Bound<engine::SceneObject> branchParent{this, "BranchParent"}, lawsParent{this, "LawsParent"};
    engine::Bound<CityHallLawsViewController> lawsView{this, "LawsView"};
    engine::BoundList<CityHallBranchSlotController> branchSlots{this, "branchSlot"};
    engine::BoundList<CityHallLawPathController> branchPaths{this, "branchPath"};
    engine::Bound<engine::Button> hubButton{this, "hubButton"}, backButton{this, "backButton"};
    engine::Bound<engine::Button> infoButton{this, "infoButton"}, chatButton{this, "Chatbutton"};
    engine::Bound<engine::Button> summaryButton{this, "summaryButton"}, leaderboardButton{this, "leaderboardButton"};
    engine::Bound<engine::Button> branchLeftButton{this, "branchLeftButton"};
    engine::Bound<engine::Button> branchRightButton{this, "branchRightButton"};
    engine::Bound<engine::Label> foodLabel{this, "foodResourceSlot"}, goldLabel{this, "goldResourceSlot"};
    engine::Bound<engine::Label> oilLabel{this, "oilResourceSlot"}, gemsLabel{this, "gemsResourceSlot"};
    // Oil alone has its counter object bound besides its label, so the whole counter can be
    // switched, not just its text.
    engine::Bound<engine::SceneObject> oilCounter{this, "oilCounter"};
    engine::Bound<engine::Image> branchViewIconSprite{this, "branchViewIconSprite"};
    engine::Bound<engine::Image> lawsViewIconSprite{this, "lawsViewIconSprite"}, hubIconSprite{this, "hubIconSprite"};
    engine::Bound<engine::Label> branchTitleLabel{this, "branchTitleLabel"}, progressLabel{this, "branchProgressLabel"};
    engine::Bound<engine::Label> dailyDonationQuantityLabel{this, "dailyDonationQuantityLabel"};
    engine::Bound<engine::Label> dailyScrollsQuantityLabel{this, "dailyScrollsQuantityLabel"};
    engine::Bound<engine::Label> rankingLabel{this, "rankingLabel"};

    // Starts false: a fresh window counts as showing the map. It must change together with the
    // visible parent.
    bool m_isInLawsView = false;
    // Empty until filled, when an index taken modulo its size would divide by zero.
    std::vector<AllianceBranch> m_validBranches;  // through which the arrows go
};

}  // namespace game
