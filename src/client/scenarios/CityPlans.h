#pragma once

#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"

namespace game {
class EntityController;
}

// What a diligent player wants to build, by the state of the city and the configured prices.
namespace client {

struct Price {
    game::TagEnum resource{};
    int amount = 0;
    int citizens = 0;
};

// A new building, or the next level of one.
struct Plan {
    game::TagEnum kind{};
    std::string category;                      // of the market
    engine::Ref<game::EntityController> what;  // none: a new one
    int level = 0;
    Price price;

    std::string Text() const;
    bool IsForest() const;
};

// What the next age costs. The player saves for it as soon as the level allows that age.
struct Goal {
    Price price;
    bool isNear = false;
    bool needsRoom = false;  // the storages don't hold as much
    Price land;              // of the next forest, if a building found no place
};

Goal FindGoal();
std::vector<Plan> FindPlans();  // the most wanted first, also what can't be paid yet
bool CanPay(const Plan& plan, const Goal& goal);
std::string DescribeCity(const std::vector<Plan>& plans);

}  // namespace client
