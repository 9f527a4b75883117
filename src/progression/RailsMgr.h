#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// Guided sequences that lead a new player through the game.
struct RailsMgr {
    PENDING("guided sequences");
    static const std::string& RailId() { return m_railId; }  // of the one that runs; empty without one
    static bool IsEnabled() { return !m_railId.empty(); }
    static void Go(std::string_view, bool startNextStep = true, EntityController* = nullptr) { (void)startNextStep; }
    static void GoOrQueue(std::string_view) {}
    static void Reset() {}
    static void LoadObject() {}                      // goes on with the saved one
    static bool IsCameraPlaced() { return false; }  // the running step has a place for the camera
    static void OnPurchase(TagEnum, int) {}
    static void OnPlayerWentHome() {}
    static void OnSummonTroops(TagEnum, int) {}
    static inline bool persistenceEnabledThisStep = false;

  private:
    static inline std::string m_railId;
};

}  // namespace game
