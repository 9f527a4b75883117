#pragma once

#include <cstdint>
#include <string_view>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace game {

class CameraHelper;
class EntityController;
class PerspectiveCameraHelper;
class TroopModel;
struct Finger;
struct GameInputState;
struct Gesture;
struct IInput;
struct Mouse;

// Decides what touches of the world mean: a tap, a drag of a building, a hold, or a move of the camera. It owns the
// selection of the city. Deselecting a building ends its move: it stays at a valid place, and otherwise returns to its
// old one.
struct GameInputArbitrator {
    static void Init();
    static GameInputState& State();
    static void EnableInput();  // each handler listens once, however often this is called
    static void DisableInput();
    static void EndOfFrameUpdate(float deltaTime);
    static void Tick() {}
    static bool HasBeenIdle();
    static void ResetEverything();
    static void Reset();
    static void OnStartAttack();
    static void OnEndAttack();
    static void OnOpenWindow();  // a window is about to cover the city

    // --- what the observers report
    static void OnFingerPlaced(Finger& input);
    static void OnFingerActive(Finger& input);
    static void OnFingerLifted(Finger& input);
    static void OnSwipe(Gesture& gesture);
    static void OnPinch(Gesture& gesture);
    static void OnMouseScrolled(Mouse& mouse);
    static void OnTap(const IInput& input);

    // --- selection (GameInputSelection.cpp). With reselect, the entity's info panel stays as it is.
    static EntityController* SelectedObject();
    static void SelectedObject(EntityController* entity);
    static EntityController* currentlySelectedObject();  // at home
    static bool isSelected(const EntityController& entity) { return SelectedObject() == &entity; }
    static void DoSelect(EntityController& entity, bool reselect);
    static void DoUnselect(bool reselect);
    static void ChangeSelection(EntityController* entity, bool reselect);
    // While something is bought or placed, taps change nothing.
    static void LockSelection(EntityController& entity);
    static void UnlockSelection(bool forgetLastSelectedObject);
    static bool IsSelectionLocked();
    // Guided sequences keep an entity selected; it can still be moved.
    static void FTUELockSelection(EntityController& entity);
    static void FTUEUnlockSelection();
    static bool IsFTUESelectionLocked();
    static void IsFTUESelectionLocked(bool locked);

    // --- the camera
    static void LockCamera();  // against swipes; pinching stays possible
    static void UnlockCamera();
    static void LockCameraPan() { LockCamera(); }
    static void UnlockCameraPan() { UnlockCamera(); }
    static void EnableCameraDampening();
    static void DisableCameraDampening();
    static CameraHelper& GetCameraHelper();
    static PerspectiveCameraHelper& GetWWCameraHelper();
    static PerspectiveCameraHelper& GetLawsCameraHelper();

    // --- taps and moves at home (GameInputHome.cpp, GameInputMove.cpp)
    static void OnHomeTap();
    static void OnHomeObjectTap(EntityController& picked);
    static void OnHomeObjectDoubleTap(EntityController& picked);
    static void OnHomeTerrainTap();
    // One step of a move. A nudge isn't completed by the next lift of a finger.
    static void DoMove(engine::Vector3 newPosition, bool nudge, bool useOriginalPosition);
    static void DoMove2(engine::Vector2 screenPosition);
    static engine::Vector3 getFirstIsoTouchPoint(engine::Vector2 screenPosition);
    static void MoveSelected(engine::Vector3 position);
    static void SetMoveHappened(bool happened);
    static bool GetMoveHappened();
    static void SetValidMoveLocation(bool valid);
    // For developers: every tap makes another.
    static void CreateSelectedObject(std::string_view name);
    static void ToggleCreateSelectedMode(bool on);
    static void SetObjectLevel(int32_t level);

    // --- taps in battles (GameInputBattle.cpp)
    static bool ShouldAllowAwayTap();
    static void OnAwayTap();
    static void OnAwayTerrainTap();
    static void DoBattleAction(engine::Vector3 isoPosition);  // casts the chosen tactic, or drops the chosen troop
    static void SummonTroop(const TroopModel& troopModel, engine::Vector3 isoPosition);
    static void SetDonatedTroopsSelected(bool on);
    static void SetMercenaryArmySelected(bool on);
    static void SpellSelected();
    static void UnselectSpell();

    // Returns false if the swipe doesn't drag the selected entity. Then it moves the camera.
    static bool DragSelected(Gesture& gesture);
    static void CreateObjectAtTap();

    static bool CanInteractWithObjectsInSim();
    static bool IsFingerTouchingSelected(engine::Vector2 screenPosition);
    static EntityController* PickObject(engine::Vector2 screenPosition, EntityController* currentSelection);
    static int32_t DragTreshold();  // pixels
    static void ShowKeyboard();
    static void ExecuteKeyboardCommand();
};

}  // namespace game
