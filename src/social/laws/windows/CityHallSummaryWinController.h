/*
 * Shows an alliance's laws as rows that can be sorted by level, branch, name or progress. The
 * window keeps its own copy of the models, and its LawComparer points into that copy while the law
 * ids are sorted. Each row is then given the law at its place and reports a click back through the
 * ClickAction it received once from Init.
 */
#pragma once

#include <functional>
#include <vector>

#include "social/laws/windows/BaseAllianceLawWinController.h"
#include "ui/manager/WindowController.h"

namespace game {

struct Clan2;

namespace WinMgr {
void ShowAllianceLawSummaryWin(const Clan2& alliance);  // any alliance's
}

// The numbers are indexes of the sort columns and of the header buttons, so a new value needs both
// at the same place.
enum class SortBy : int16_t { LEVEL, BRANCH, LAW_NAME, PROGRESS };

// Compares laws of one alliance for the summary.
class LawComparer {
  public:
    // Must be called before Compare, which throws without models. It returns the comparer itself,
    // so that Compare can follow directly.
    LawComparer& WithSortAndModels(SortBy sortBy, bool descendingSort, AllianceLaw highlighted,
                                   const AllianceLawModels& models);
    int Compare(AllianceLaw x, AllianceLaw y) const;  // below 0: x comes first

  private:
    int CompareHighlight(AllianceLaw x, AllianceLaw y) const;

    // Not owned: whoever passes the models keeps them alive.
    const AllianceLawModels* m_lawModels = nullptr;
    SortBy m_sortBy = SortBy::LEVEL;
    AllianceLaw m_highlighted = AllianceLaw::NONE;  // of the player's own alliance: first in every order
    bool m_descendingSort = false;
};

// A law in the summary.
class CityHallSummarySlotController final : public BaseAllianceLawWinController {
  public:
    using ClickAction = std::function<void(AllianceBranch branch, AllianceLaw law)>;

    CityHallSummarySlotController() : BaseAllianceLawWinController({}) {}
    void Init(ClickAction onClick) { m_onClick = std::move(onClick); }
    // Called again for the same row at each sort; a null model means the alliance has none for
    // this law.
    void PopulateUiForLaw(AllianceLaw law, const AllianceLawModel* model, bool isUserAlliance);

  protected:
    bool IsUserAlliance() const override { return m_isUserAlliance; }
    void OneTimeInit() override;
    void InitPerLawLoc() override;
    void UpdateLevelText() override { lawLevelLabel->SetText(std::to_string(m_currentLevel)); }
    void Step() override;

  private:
    engine::Bound<engine::Label> lawNameLabel{this, "lawNameLabel"}, branchNameLabel{this, "branchNameLabel"};
    engine::Bound<engine::Label> lawLevelLabel{this, "lawLevelLabel"};
    engine::Bound<engine::Button> infoButton{this, "infoButton"};
    // Must be set through Init before the row can be clicked, as the click calls it without a
    // test.
    ClickAction m_onClick;
    bool m_isUserAlliance = false;
};

// All laws of an alliance, in a list that can be sorted.
class CityHallSummaryWinController final : public WindowController {
  public:
    void Init() override;
    void Show(const Clan2& alliance);
    void ApplySort(SortBy sortBy);

  private:
    void OnLawsReceived(const AllianceLawModels& laws);
    void OnSlotClicked(AllianceBranch branch, AllianceLaw law);

    engine::Bound<engine::SceneObject> slotGrid{this, "slotGrid"}, rowTemplate{this, "lawRow"};
    engine::Bound<engine::ScrollView> scrollView{this, "scrollView"};
    engine::BoundList<engine::Button> sortHeaders{this, "sortHeader"};
    engine::Bound<engine::SceneObject> donationGroup{this, "donationGroup"}, loadSnake{this, "loadSnake"};
    engine::Bound<engine::Label> donationQuantityLabel{this, "donationQuantityLabel"};
    engine::Bound<engine::Image> titleIconSprite{this, "titleIconSprite"};

    // The comparer points here, so the models are replaced in place and live as long as the
    // window.
    AllianceLawModels m_lawModels;
    // Holds each active law once, in the order shown, and is as long as m_slotControllers.
    std::vector<AllianceLaw> m_sortedLawIds;
    std::vector<engine::Ref<CityHallSummarySlotController>> m_slotControllers;
    LawComparer m_lawComparer;
    SortBy m_currentSortBy = SortBy::LEVEL;
    // m_descendingSort belongs to m_currentSortBy: together they decide whether a tap turns the
    // order round or starts a new one.
    bool m_descendingSort = false, m_isUserAlliance = false;
    int32_t m_shownAlliance = -1;  // whose laws are awaited or listed
};

}  // namespace game
