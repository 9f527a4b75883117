#pragma once

namespace game {

// While one lives, requests to save the player's state are counted; at its end they become a single save. Scopes don't
// nest.
struct DeferSavePlayerStateObject {
    DeferSavePlayerStateObject();
    ~DeferSavePlayerStateObject();
    DeferSavePlayerStateObject(const DeferSavePlayerStateObject&) = delete;
    DeferSavePlayerStateObject& operator=(const DeferSavePlayerStateObject&) = delete;
};

}  // namespace game
