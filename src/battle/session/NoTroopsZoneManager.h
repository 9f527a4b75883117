#pragma once

#include "engine/Component.h"
#include "engine/Ref.h"

namespace game {

// Tints the cells in which an attacker may not deploy: steadily while scouting, and as a fading pulse later.
// The overlay is made on first use.
struct NoTroopsZoneManager {
    static constexpr const char* OBJECT_NAME = "NoTroopZoneRender";
    static inline bool ENABLED = true;  // pulses are allowed

    static void RebuildMesh();  // from the grid's cells
    static void Reset();        // removes all cells from the overlay
    static void Show();
    static void Hide();
    static void Pulse();  // ignored while it shows steadily
    static void DelayedPulse(float seconds);
    static bool IsMarked(float x, float y);
    static bool IsShown();
};

// One forbidden cell drawn with border sprites, for where the overlay isn't used.
class NoTroopsZoneCell : public engine::Component {
  public:
    void Awake() override;
    void Reset();
    void Activate(engine::SceneObject* piece);
    void UpdateImage(bool ne, bool nw, bool sw, bool se);  // which diagonal neighbours are forbidden too

    engine::Ref<engine::SceneObject> display, current;

  private:
    engine::Ref<engine::SceneObject> m_interior, m_edge, m_cornerV, m_cornerH;
};

}  // namespace game
