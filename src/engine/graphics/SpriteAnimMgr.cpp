/*
 * Keeps a list of the enabled animated sprites, in which an id is a sprite's place, and advances
 * them in that order; a released place stays null until GetNewId hands it out again.
 */
#include "engine/graphics/SpriteAnimMgr.h"

#include <queue>
#include <utility>
#include <vector>

#include "engine/graphics/Sprite.h"

namespace engine {
namespace {

struct AnimatedSprites {
    std::vector<AnimatedSprite*> m_animData;  // by id; null where it is free
    std::queue<int> m_availableIds;
};

AnimatedSprites& RegisteredSprites() {
    static auto* sprites = new AnimatedSprites;  // outlives the last scene object
    return *sprites;
}

}  // namespace

int SpriteAnimMgr::GetNewId(AnimatedSprite& sprite) {
    auto& [sprites, freeIds] = RegisteredSprites();
    if (freeIds.empty()) {
        sprites.push_back(&sprite);
        return static_cast<int>(sprites.size()) - 1;
    }
    const int id = freeIds.front();
    freeIds.pop();
    sprites[static_cast<size_t>(id)] = &sprite;
    return id;
}

void SpriteAnimMgr::ReleaseId(int id) {
    auto& [sprites, freeIds] = RegisteredSprites();
    if (id < 0 || id >= static_cast<int>(sprites.size())) return;
    // Only the first release finds a sprite here, so an id can't be queued twice and then given to
    // two sprites.
    if (std::exchange(sprites[static_cast<size_t>(id)], nullptr)) freeIds.push(id);
}

void SpriteAnimMgr::Advance(float seconds) {
    // No sprite may register during this loop, as a growing vector would invalidate it.
    for (AnimatedSprite* sprite : RegisteredSprites().m_animData)
        if (sprite) sprite->Advance(seconds);
}

}  // namespace engine
