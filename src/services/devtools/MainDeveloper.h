#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "app/Main.h"

namespace game {
class PlayerModel;
}  // namespace game

namespace game::Main {

// Developer loads (MainDeveloper.cpp).
void LoadEntireGameStateByFile(const std::string& file);
void LoadEntireGameStateByFile(const std::string& file, bool reassignIds, const std::string& path);
// OnComplete learns whether there is such a state. Without one, nothing else has changed.
void LoadEntireGameStateByFile(const std::string& file, bool reassignIds, std::function<void(bool isLoaded)> OnComplete,
                               const std::string& path);
void LoadJustWorldByFile(std::shared_ptr<PlayerModel> model, const std::string& map);
void PreparePlayerAtSpecificAge(int32_t age, const std::string& nation);
void ToggleGodMode();
bool CheckWorldCode(int32_t x, int32_t y, int32_t z, int32_t mask);
void InstantiateUIWin(engine::Ref<engine::SceneObject>& window);
void CheatResetLibrary();

}  // namespace game::Main
