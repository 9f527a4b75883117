#pragma once

namespace game {

struct ActionIconData;
class EntityController;
class PlayerModel;

// Asking the alliance for troops, from the town hall, the alliance gate and the chat.
namespace AllianceTroops {

bool CanAsk(const PlayerModel& player);  // there is room for some
void Ask(const PlayerModel& player);     // or says why not
ActionIconData MakeDonateIcon(EntityController& building);

}  // namespace AllianceTroops
}  // namespace game
