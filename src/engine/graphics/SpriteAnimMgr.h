#pragma once

namespace engine {

class AnimatedSprite;

// Advances all animated sprites in one loop, once per frame, after the late callbacks, with the game's time. There is
// no geometry to cache: a frame's corners belong to its collection, and colour, flip and scale to each sprite.
struct SpriteAnimMgr {
    static int GetNewId(AnimatedSprite& sprite);  // it is advanced from now on
    static void ReleaseId(int id);                // one that nobody has is ignored
    static void Advance(float seconds);
};

}  // namespace engine
