#pragma once

#include <string>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "social/war/WorldWarDotData.h"
#include "social/war/WorldWarState.h"
#include "ui/manager/WindowController.h"

namespace game {

class WorldWarDotController;

// The map of a war between alliances. Each participant has a territory, with a dot that shows their base. It lies in
// the scene, before a camera of its own: moving the camera changes none of it.
//
// The map follows the war's state. After a change it is built anew, behind the loading screen.
class WorldWarWinController final : public WindowController {
  public:
    static constexpr int LAYER = 7;  // of all that the war's camera shows

    engine::Bound<engine::SceneObject> background{this, "background"};  // a tap on the sea selects nothing
    engine::Bound<engine::SceneObject> dotInfo{this, "dotInfo"};        // the sign of a territory, to be copied
    engine::Bound<engine::SceneObject> recommendedContainer{this, "recommendedContainer"};  // the crossed swords
    static inline std::vector<engine::Ref<engine::SceneObject>> dotInfoPool;                // idle copies
    static void FillDotInfoPool();
    static void EmptyDotInfoPool();  // when memory is needed

    void Init() override;
    void Close() override;
    void OnEnable() override;
    void OnDisable() override;
    void Update(float seconds) override;

    void UpdateUI();
    void RebuildMap() { m_rebuildMap = true; }  // at the next UpdateUI
    void UpdateAttackWin();
    void UpdateSwapWin();
    void UpdateSlot(const std::string& territoryName);
    void UpdateZoomVisibility();

    // --- dots; null when there is none
    WorldWarDotController* GetDotController(const WorldWarDotData& participant) const;
    WorldWarDotController* GetDotController(int32_t playerId) const;
    WorldWarDotController* GetDotController(const std::string& territoryName) const;
    WorldWarDotController* GetSelectedDotController() const;
    WorldWarDotController* recommendedDotController() const;
    WorldWarDotController* GetSelf() const;

    // --- selection
    void OnDotTapped(WorldWarDotController& dot);
    void ZoomToDot(const WorldWarDotData& participant);  // and selects it, or no longer
    void ZoomToSelectedDot();
    void ClearSelection();

    // --- the side that the map favours
    bool ShouldShowGoodGuys() const { return m_showGoodGuys; }
    void SetShouldShowGoodGuys(bool shouldShow) { m_showGoodGuys = shouldShow; }
    float GetAlpha() const { return m_alpha; }  // of details, by the camera's distance

    bool CanAttack(const WorldWarDotData* target) const;  // null: the selected one
    WorldWarDotController* GetRecommendedAttack() const;
    void ConquerTerritory(WorldWarDotController& target, const WorldWarDot& victor, WorldWarDotData& vanquished);

  private:
    using DotRef = engine::Ref<WorldWarDotController>;

    void DoTransition();
    void InitUI();
    void PreparePlanningDay();
    void PrepareBattleDay();
    void PrepareResultsDay();
    void StartPlanningGuides();
    void StartBattleGuides();
    void InitMap();
    void PopulateMap();
    void ClearMap();
    void UpdateSlots();
    void UpdateBattleDay();
    void Recommend(WorldWarDotController* dot);
    void Select(WorldWarDotController& dot);
    void FollowWithDonations(const WorldWarDotController& dot);
    void OnBackgroundTapped();

    engine::Ref<engine::SceneObject> dotContainer;  // the map that shows
    SmallerDictionary<std::string, DotRef> m_dotControllers;
    DotRef selectedDotController, m_recommendedDotController, m_self;
    WorldWarState m_cachedWorldState = WorldWarState::NONE;
    float m_alpha = -1;
    bool m_UIisInit = false, m_mapInit = false, m_rebuildMap = false, m_isTransitionDue = false;
    bool m_showDonate = false;  // the donation window was closed for the player's own base; reopen it for the next ally
    bool m_showGoodGuys = false;
};

// The dot against which an attack promises most; null for an empty list.
WorldWarDotController* FindRecommendedTarget(const std::vector<WorldWarDotController*>& dots, int32_t offensiveLevel);

}  // namespace game
