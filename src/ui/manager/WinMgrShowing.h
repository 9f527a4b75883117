#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"
#include "ui/manager/WinMgr.h"

// ShowInfoWin, ShowVaultWin and so on: one operation for each way to open a window, see Showing.inc.
namespace game {

struct GlobalExpirationData;
struct MasterySkillConfig;
struct RecipeConfig;
struct TechConfig;
struct TroopConfig;
struct MasterySkillInfo;
class EntityController;
class SpeedableTarget;
enum class TagEnum : uint16_t;

namespace WinMgr {

using Entities = std::vector<engine::Ref<EntityController>>;
using FlagAction = std::function<void(bool)>;
using TagAction = std::function<void(TagEnum)>;
using MasterySkills = SmallerDictionary<int, MasterySkillInfo>;

#define SHOW(operation, parameters, ...) void operation parameters;
#include "ui/manager/Showing.inc"

void ShowTOSWin(const Action& onAccept);  // without that window there is nothing to accept: the action runs at once
bool ShowVipStore();                      // false: it can't be shown now

}  // namespace WinMgr
}  // namespace game
