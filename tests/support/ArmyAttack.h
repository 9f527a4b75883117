#pragma once

#include <fmt/format.h>

#include <fstream>
#include <iterator>
#include <stdexcept>

#include "battle/rules/UtilTroopDrop.h"
#include "config/tags/Tag.h"
#include "core/io/UtilJson.h"
#include "engine/Trig.h"
#include "support/BattleStage.h"

// Attacks by the army of a generated city (tools/cities/print_armies.py), without generals, tactics or a second sortie.
namespace tests {

struct AttackOutcome {
    int stars, percent;
};
// Massed: all at once, along one side. Careless: one by one for 100 seconds, anywhere around.
enum class AttackManner { Massed, Careless };

// A rival whom the server offers in that age (data/opponents/rivals.json): "weak", "middling" or "strong".
inline game::JsonValue ReadRival(int age, const char* strength) {
    std::ifstream file(fmt::format("{}/data/rivals/age{}_{}.json", BUILD_DIR, age, strength));
    if (!file) throw std::runtime_error(fmt::format("age {} has no {} rival", age, strength));
    return game::Util::JsonDeserialize(std::string(std::istreambuf_iterator<char>(file), {}));
}

// The free spot nearest to the city in this direction.
inline engine::Vector3 FindOutskirts(float angle) {
    const auto isFree = [](engine::Vector3 place) {
        return game::Util::CanPlaceTroops(place) == game::Util::TroopDropResult::CanPlace;
    };
    const engine::Vector3 direction{engine::Cos(angle), engine::Sin(angle)};
    float distance = 40;
    while (!isFree(direction * distance) && distance > 3) --distance;
    while (isFree(direction * (distance - 1))) --distance;
    return direction * distance;
}

// Fights to the end. The side is an angle.
inline AttackOutcome Attack(BattleStage& stage, const game::JsonValue& city, const game::JsonValue& army, float side,
                            AttackManner manner = AttackManner::Massed) {
    const auto isOver = game::BattleMgr::IsFinishingBattle;
    stage.map = city;
    if (!stage.Begin()) throw std::runtime_error("the city was refused");
    int units = 0, dropped = 0;
    for (const game::JsonValue& entry : army.Items()) units += entry[2].ToInt();
    for (const game::JsonValue& entry : army.Items())
        for (int i = 0; i < entry[2].ToInt() && !isOver(); ++i, ++dropped) {
            const float angle = manner == AttackManner::Massed ? 0.1f * float(dropped % 11) : 2.4f * float(dropped);
            stage.Drop(game::Tag::GetTagFromString(entry[0].ToText()), FindOutskirts(side + angle), entry[1].ToInt());
            if (manner == AttackManner::Careless) stage.Run(100.0 / units);
        }
    stage.RunUntil(isOver, 181);
    return {game::BattleMgr::GetVictoryCount(), game::BattleMgr::GetDamagePercent()};
}

}  // namespace tests
