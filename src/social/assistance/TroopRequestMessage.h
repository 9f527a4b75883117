#pragma once

#include <cstdint>
#include <string>

#include "engine/Pending.h"

namespace game {

// An ally's call for troops, in the alliance's chat.
struct TroopRequestMessage {
    std::string id;
    int32_t userId = -1;  // who asks
    double time = 0;

    PENDING("alliances: the chat shows how much of a request is fulfilled");
    void ProcessFulfillments(int32_t /*donated*/, int32_t /*donatedByMe*/) {}
    void UpdateUI() {}
};

}  // namespace game
