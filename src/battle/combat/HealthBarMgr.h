#pragma once

namespace game {

class EntityController;
class HealthBar;

// Lends health bars to damaged entities. Once all bars are in use, they are taken from their holders in turn.
struct HealthBarMgr {
    static constexpr int MaximumDisplayedHealthBars = 100;

    static void ShowHealthBar(EntityController& entity);
    static void HideHealthBar(EntityController& entity);
    static const HealthBar* FindHealthBar(const EntityController& entity);  // the one that it holds, or null
    static void FixedUpdate();
    static void FlushPool();
};

}  // namespace game
