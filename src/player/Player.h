/*
 * Holds the logged-in player's id, taken at construction, and a status model that is null until
 * SetStatusModel hands one over and that stays shared with whoever else keeps the pointer.
 */
#pragma once

#include <memory>
#include <utility>

#include "engine/Pending.h"
#include "server/PlayerID.h"

namespace game {

class PlayerStatusModel;

// The player who is logged in.
class Player {
  public:
    PENDING("the player's heartbeat and sync");
    static constexpr const char* NO_PLAYER_NAME = " ";
    explicit Player(PlayerID id) : m_id(std::move(id)) {}
    const PlayerID& GetPlayerID() const { return m_id; }
    void SetStatusModel(std::shared_ptr<PlayerStatusModel> model) { m_status = std::move(model); }
    void StartPlayerStatusModelHeartbeat() {}

  private:
    PlayerID m_id;
    std::shared_ptr<PlayerStatusModel> m_status;
};

}  // namespace game
