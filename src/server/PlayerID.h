#pragma once

#include <cstdint>
#include <string>

namespace game {

// A player's identity: the server's number and the name that others see.
class PlayerID {
  public:
    int32_t id = -1;  // -1: none yet
    std::string name;

    bool operator==(const PlayerID&) const = default;
};

}  // namespace game
