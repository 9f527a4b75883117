#pragma once

#include <memory>
#include <set>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"
#include "presentation/camera/CameraHelper.h"
#include "presentation/camera/PerspectiveCameraHelper.h"
#include "presentation/input/InputRecords.h"

namespace game {

class EntityController;

// The state of GameInputArbitrator.
struct GameInputState {
    using EntityRef = engine::Ref<EntityController>;

    // Selection. At home all three name the same entity; unlocking leaves only the last one.
    EntityRef SelectedObject, currentlySelectedObject, m_lastSelectedObject;
    double m_lastSelectedTime = 0;  // game time
    bool m_isSelectionLocked = false, IsFTUESelectionLocked = false;
    EntityRef m_touchDownObject;  // below the finger when it was placed

    // The move of a building.
    bool m_moveHappened = false, m_validMoveLocation = false, m_nudge = false;
    bool m_useOriginalPosition = false;  // the entity was on the grid before, at m_originalPositionBeforeMove
    engine::Vector3 m_originalPositionBeforeMove;

    // Fingers.
    IInput m_onTapFinger;
    engine::Vector3 m_onTapIsoPos;
    std::set<int32_t> m_swipingFingers;
    std::set<int32_t> m_fingersOnTemplates;  // ids of fingers placed on widgets that are attached to entities
    bool m_enableRepeatHoldTap = false;
    float m_repeatHoldTapCooldown = 0;

    // Cameras.
    std::unique_ptr<CameraHelper> m_cameraHelper;
    std::unique_ptr<PerspectiveCameraHelper> m_wwCameraHelper, m_lawsCameraHelper;
    bool m_isLocked = false;

    // Modes.
    bool m_createSelectedMode = false;
    TagEnum m_objectToCreate{};
    int32_t m_objectToCreateLevel = 0;
    bool m_selectedDonatedTroops = false, m_selectedMercenaryArmy = false, m_spellSelectedMode = false;

    bool m_isKeyboardOpen = false;
};

}  // namespace game
