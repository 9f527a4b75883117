#pragma once

namespace game {

class OmniataCall;
class PlayerModel;

void AddPlayerInfo(OmniataCall& call, const PlayerModel* player);  // "age" and "level"; nothing without a player

}  // namespace game
