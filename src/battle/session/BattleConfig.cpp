/*
 * Clears the players and data of a battle's configuration and describes it as text for logs. Both
 * texts name the players by id and can be made before the players are loaded or after Reset,
 * because a missing model is written as "null".
 */
#include "battle/session/BattleConfig.h"

#include "core/text/TextFormat.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

std::string IdTextOf(const std::shared_ptr<PlayerModel>& model) {
    return model ? std::to_string(model->id()) : "null";
}

}  // namespace

// Dropping the shared pointers frees a model only if nobody else holds it. Of the flags,
// isWorldWar alone is cleared; the rest must be set anew by whoever reuses the configuration.
void BattleConfig::Reset() {
    entitiesArray = worldObjectData = serverModelData = {};
    replay.reset();
    attackerModel.reset();
    defenderModel.reset();
    defenderStatusModel.reset();
    defenderWorldObjects.clear();
    isWorldWar = false;
}

std::string BattleConfig::GetDebugString() const {
    return " am: " + IdTextOf(attackerModel) + " dm: " + IdTextOf(defenderModel);
}

std::string BattleConfig::GetFullDebugString() const {
    std::string text = "attacker=" + IdTextOf(attackerModel) + ",defender=" + IdTextOf(defenderModel);
// The macro writes the field's own name as the label, so renaming a field also changes the text,
// as in ",isReplay={0}".
#define ADD_FIELD(field) text += TextFormat::Format("," #field "={0}", field)
    ADD_FIELD(isFakeMultiplayerAttack);
    ADD_FIELD(isReplay);
    ADD_FIELD(isSinglePlayerAttack);
    ADD_FIELD(isMultiplayerAttack);
    ADD_FIELD(isVisiting);
    ADD_FIELD(isWorldWar);
    ADD_FIELD(isAttackingRealPerson);
    ADD_FIELD(gatherHomeTroops);
    ADD_FIELD(saveReplay);
    ADD_FIELD(timedDecision);
    ADD_FIELD(loss_rating_delta);
    ADD_FIELD(startingRandomSeed);
    ADD_FIELD(isRevenge);
    ADD_FIELD(isCTWEvent);
    ADD_FIELD(baseLayout);
#undef ADD_FIELD
    return text;
}

}  // namespace game
