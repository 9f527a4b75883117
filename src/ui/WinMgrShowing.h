#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/SmallerDictionary.h"
#include "engine/Ref.h"
#include "ui/WinMgr.h"

// ShowInfoWin, ShowVaultWin and so on: one operation for each way to open a window, see Showing.inc.
namespace game {

struct GlobalExpirationData;
struct MasterySkillConfig;
struct RecipeConfig;
struct TechConfig;
struct TroopConfig;
struct MasterySkillInfo;
class EntityController;
enum class TagEnum : uint16_t;

namespace WinMgr {

using Entities = std::vector<engine::Ref<EntityController>>;
using TagAction = std::function<void(TagEnum)>;
using MasterySkills = SmallerDictionary<int, MasterySkillInfo>;

#define SHOW(operation, parameters, ...) void operation parameters;
#define LATER(operation, parameters, ...) void operation parameters;
#include "ui/Showing.inc"

}  // namespace WinMgr
}  // namespace game
