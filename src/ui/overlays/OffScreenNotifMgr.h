#pragma once

#include <cstdint>

namespace game {

enum class TagEnum : uint16_t;
class EntityController;

// Markers for the few buildings that ask for the player while they are out of view. Each stands at the edge of an area
// of the screen and points to its building. There is at most one for each kind, and only for those kinds that
// GlobalVars::OffScreenNotifSwitches turns on. They show at home, while no window or guide is open.
struct OffScreenNotifMgr {
    static void Init();
    static void Reset();     // all markers go
    static void OnUpdate();  // once per frame

    static void Register(EntityController* target);
    static void Deregister(const EntityController* target);
    static void Deregister(TagEnum kind);
    static bool ShouldNotifsBeVisible();
};

}  // namespace game
