/*
 * Turns taps and jumps on the war's map into a selection, and separately works out which enemy
 * base to recommend. OnDotTapped, OnBackgroundTapped and ZoomToDot change the selection through
 * ClearSelection and Select, then tell the HUD: the swap panel on planning day, the attack panel
 * on battle day and in the results. The panels must be updated last, because they are given
 * whatever is selected at that moment. GetRecommendedAttack only computes a target from the dots,
 * and Recommend moves the mark to the dot it is given.
 */
#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/camera/PerspectiveCameraHelper.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarDonateTroopsWinController.h"
#include "social/war/windows/WorldWarDotController.h"
#include "social/war/windows/WorldWarHudController.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/manager/WinMgrHiding.h"

// Which dot of the war's map is selected, which one is recommended, and what the camera looks at.
namespace game {
namespace {

using enum WorldWarState;

// Tests each dot in the dictionary's order and returns the first that fits. Dots that are gone or
// have no data yet are skipped, so the test may rely on the data, and so may callers on the
// result.
template <class Fits>
WorldWarDotController* FindDot(const SmallerDictionary<std::string, engine::Ref<WorldWarDotController>>& dots,
                               const Fits& fits) {
    for (const auto& [name, dot] : dots)
        if (dot && dot->GetDot() && fits(*dot->GetDot())) return dot.Get();
    return nullptr;
}

WorldWarHudController* WarHud() {
    // Asks for the HUD without loading it. The result can be null, which is why each use checks
    // it.
    return WinMgr::worldWarHud(Load::Never);
}

// Closes the donation window and the HUD's list of donated troops together. It does not touch
// m_showDonate, so a pending reopening survives.
void CloseDonations() {
    WinMgr::HideWorldWarDonateTroopsWin();
    if (WorldWarHudController* hud = WarHud()) hud->HideMyDonatedTroopsWin();
}

void CenterWarCamera(const WorldWarDotController& dot) {
    constexpr engine::Vector3 BESIDE{1, 0, 0};  // the panel of the base takes room at one side
    GameInputArbitrator::GetWWCameraHelper().CenterOnPosition(dot.Object().LocalPosition() + BESIDE, {});
}

// The scoreboard would cover the name of a selected base at the top.
void MakeRoomAbove(const WorldWarDotController& dot) {
    constexpr float HIGHEST = 0.2f;  // above the middle of the view, as a share of the camera's distance
    PerspectiveCameraHelper& camera = GameInputArbitrator::GetWWCameraHelper();
    engine::Vector3 place = camera.GetPosition();
    // The lowest camera height that keeps the dot within the limit. With the camera 10 away and
    // the dot at height 5, this is 5 - 0.2 * 10 = 3: a camera at 1 rises to 3, and one at 4 stays
    // where it is.
    const float least = dot.Object().LocalPosition().y - HIGHEST * std::abs(place.z);
    if (place.y >= least) return;
    place.y = least;
    camera.CenterOnPosition(place, {});
}

}  // namespace

// --- finding dots

WorldWarDotController* WorldWarWinController::GetDotController(const WorldWarDotData& participant) const {
    // Compares addresses, not contents, so a copy of the participant's data finds nothing.
    return FindDot(m_dotControllers, [&](const WorldWarDotData& dot) { return &dot == &participant; });
}

WorldWarDotController* WorldWarWinController::GetDotController(int32_t playerId) const {
    return FindDot(m_dotControllers, [&](const WorldWarDotData& dot) { return dot.Player().id == playerId; });
}

WorldWarDotController* WorldWarWinController::GetDotController(const std::string& territoryName) const {
    // Looks up the key directly and does not check for data, unlike the two searches above. Both
    // an unknown name and a dot that is gone yield null.
    const DotRef* dot = m_dotControllers.Find(territoryName);
    return dot ? dot->Get() : nullptr;
}

WorldWarDotController* WorldWarWinController::GetSelectedDotController() const {
    return selectedDotController.Get();
}
WorldWarDotController* WorldWarWinController::recommendedDotController() const {
    return m_recommendedDotController.Get();
}
WorldWarDotController* WorldWarWinController::GetSelf() const {
    return m_self.Get();
}

// --- the panels of the selected base

void WorldWarWinController::UpdateAttackWin() {
    if (WorldWarHudController* hud = WarHud()) hud->UpdateAttackWin(selectedDotController.Get());
}

void WorldWarWinController::UpdateSwapWin() {
    if (WorldWarHudController* hud = WarHud()) hud->UpdateSwapWin(selectedDotController.Get());
}

// --- selecting

void WorldWarWinController::ClearSelection() {
    // The field is emptied before Unselect runs, so code reached from there already sees no
    // selection. Without a selection nothing happens.
    if (const DotRef selected = std::exchange(selectedDotController, {})) selected->Unselect();
}

// Does not unselect an earlier dot. Call ClearSelection first, or two dots stay highlighted.
void WorldWarWinController::Select(WorldWarDotController& dot) {
    selectedDotController = &dot;
    dot.Select();
}

void WorldWarWinController::OnDotTapped(WorldWarDotController& dot) {
    const WorldWarState state = WorldWarMgr::GetState();
    if (state != PLANNING_DAY && state != BATTLE_DAY && state != RESULTS) return;
    // Must be read before the selection is cleared. It makes a second tap on the same dot deselect
    // it.
    const bool wasSelected = selectedDotController == &dot;
    // Donations belong to the base selected before, so they close even if the tap goes to another
    // one.
    if (state == PLANNING_DAY && selectedDotController) CloseDonations();
    ClearSelection();
    if (!wasSelected) {
        Select(dot);
        MakeRoomAbove(dot);
    }
    // After a deselection this passes a null dot on to the HUD.
    state == PLANNING_DAY ? UpdateSwapWin() : UpdateAttackWin();
}

void WorldWarWinController::OnBackgroundTapped() {
    const WorldWarState state = WorldWarMgr::GetState();
    const bool isUnderWay = state == PLANNING_DAY || state == BATTLE_DAY || state == RESULTS;
    // A tap beside the dots does nothing without a selection, or while the guide holds back
    // actions on the map.
    if (!isUnderWay || !selectedDotController || !RailsMgr::ShouldAllowWorldWarAction()) return;
    ClearSelection();
    if (state != PLANNING_DAY) return UpdateAttackWin();
    CloseDonations();
    UpdateSwapWin();
}

void WorldWarWinController::ZoomToDot(const WorldWarDotData& participant) {
    WorldWarDotController* dot = GetDotController(participant);
    if (!dot) return;
    // The camera moves in any state, even when no selection is possible. A participant without a
    // dot has already ended the call.
    CenterWarCamera(*dot);
    const WorldWarState state = WorldWarMgr::GetState();
    if (state != PLANNING_DAY && state != BATTLE_DAY && state != RESULTS) return;
    const bool wasSelected = selectedDotController == dot;
    ClearSelection();
    if (!wasSelected) Select(*dot);
    if (state != PLANNING_DAY) return UpdateAttackWin();
    // Jumping to the selected base again deselects it, and also drops the wish to reopen the
    // donations.
    if (wasSelected) {
        m_showDonate = false;
        WinMgr::HideWorldWarDonateTroopsWin();
    } else {
        FollowWithDonations(*dot);
    }
    UpdateSwapWin();
}

// The window that donates troops stays open from one ally to the next.
void WorldWarWinController::FollowWithDonations(const WorldWarDotController& dot) {
    // Safe to dereference because ZoomToDot got the dot from a search that skips dots without
    // data.
    const WorldWarDotData& participant = *dot.GetDot();
    if (WinMgr::IsWorldWarDonateTroopsWinActive()) {
        if (!participant.IsPlayer()) return WinMgr::worldWarDonateTroopsWin()->UpdateTerritory(dot.Object().Name());
        WinMgr::HideWorldWarDonateTroopsWin();
        // The player's own base cannot receive a donation from the player, so the window closes
        // but is remembered. Going from ally A to the own base and on to ally B closes it and then
        // opens it for B.
        m_showDonate = true;
    } else if (m_showDonate && participant.IsGoodGuy() && !participant.IsPlayer()) {
        // Cleared before opening, so one remembered window is reopened once. Any other base leaves
        // the flag waiting.
        m_showDonate = false;
        WinMgr::ShowWorldWarDonateTroopsWin(dot.Object().Name());
    }
}

void WorldWarWinController::ZoomToSelectedDot() {
    if (selectedDotController) CenterWarCamera(*selectedDotController);
}

// --- the recommended target

bool WorldWarWinController::CanAttack(const WorldWarDotData* target) const {
    // Null stands for the selected base. If nothing is selected either, the answer is false.
    if (!target) target = selectedDotController ? selectedDotController->GetDot() : nullptr;
    // Besides the state and the target, the player must be listed in the own alliance of this war.
    // A negative index means that they are not.
    if (!target || WorldWarMgr::GetState() != BATTLE_DAY || !target->CanAttack() || !WorldWarMgr::CanAttack() ||
        WorldWarMgr::GetIndexOfGoodAllianceMember(Main::pm()->id()) < 0)
        return false;
    const WorldWarDotData* own = WorldWarMgr::GetMyDotData();
    // Each target can be attacked once by the same player, so an earlier attack on this id rules
    // it out. Empty entries are skipped, and a player without data of their own has no attacks to
    // compare.
    return !own || std::ranges::none_of(own->attacksDone, [target](const auto& attack) {
        return attack && attack->attackee.id == target->Player().id;
    });
}

void WorldWarWinController::Recommend(WorldWarDotController* dot) {
    // The old mark is removed only if the dot changes, which avoids switching it off and on again.
    // Null just clears the mark.
    if (const DotRef old = std::exchange(m_recommendedDotController, DotRef(dot)); old && old != dot)
        old->RecommendedOff();
    if (dot) dot->RecommendedOn();
}

// First among enemies who are about as strong, then among those who are a little stronger or weaker, then among all.
WorldWarDotController* WorldWarWinController::GetRecommendedAttack() const {
    if (!WorldWarMgr::CanAttack() || !m_self || !m_self->GetDot()) return nullptr;
    const WorldWarConfig& config = WorldWarMgr::GetConfig();
    const int32_t offence = m_self->GetDot()->offensiveLevel;
    // Both limits are strict. With up 3 and down 5, a defence of 50 is near for an offence from 48
    // to 54. A threshold of 0 excludes even an equal level on its side.
    const auto isNear = [offence](int32_t defence, int32_t up, int32_t down) {
        return defence - up < offence && offence < defence + down;
    };
    std::vector<WorldWarDotController*> close, similar, others;
    for (const auto& [name, dot] : m_dotControllers) {
        if (!dot || !dot->GetDot() || !CanAttack(dot->GetDot())) continue;
        const int32_t defence = dot->GetDot()->defensiveLevel;
        // The narrow range is tested first and each dot enters one list only, so the second list
        // holds just those outside the narrow range.
        if (isNear(defence, config.RecommendedThresholdSmall_Up, config.RecommendedThresholdSmall_Down))
            close.push_back(dot.Get());
        else if (isNear(defence, config.RecommendedThresholdMedium_Up, config.RecommendedThresholdMedium_Down))
            similar.push_back(dot.Get());
        else
            others.push_back(dot.Get());
    }
    // A later group counts only if all earlier ones are empty. A damaged base in the close group
    // therefore wins over an untouched one in the next.
    for (const auto* dots : {&close, &similar, &others})
        if (WorldWarDotController* target = FindRecommendedTarget(*dots, offence)) return target;
    return nullptr;
}

// An untouched base is better than a damaged one, and of untouched ones the nearest in strength is best. A damaged base
// replaces another only if it has fewer stars and is nearer in strength.
WorldWarDotController* FindRecommendedTarget(const std::vector<WorldWarDotController*>& dots, int32_t offensiveLevel) {
    WorldWarDotController* best = nullptr;
    const auto gapOf = [offensiveLevel](const WorldWarDotController& dot) {
        // Subtracts in 64 bits, so extreme levels cannot overflow.
        return std::abs(int64_t{offensiveLevel} - dot.GetDot()->defensiveLevel);
    };
    for (WorldWarDotController* dot : dots) {
        if (!best) {
            best = dot;
            continue;
        }
        const int32_t stars = dot->GetDot()->stars, bestStars = best->GetDot()->stars;
        const bool isNearer = gapOf(*dot) < gapOf(*best);
        // For an offence of 50, take a base with 2 stars and defence 49. One with 1 star and 52
        // does not replace it, being farther off, but an untouched one at 60 does, and an
        // untouched one at 55 then replaces that. On equal terms the earlier base stays.
        if (stars <= 0 ? bestStars >= 1 || isNearer : stars < bestStars && isNearer) best = dot;
    }
    return best;
}

}  // namespace game
