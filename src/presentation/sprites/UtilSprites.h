#pragma once

#include <functional>
#include <string>

#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/graphics/SpriteCollection.h"

namespace engine {
class SceneObject;
}

namespace game {

// Marks a sprite object that may go back to a pool.
class SpritePoolable : public engine::Component {};

// The colours of a sprite, each of which has its own owner: whoever blinks it doesn't undo its tint.
class SpriteLook : public engine::Component {
  public:
    SpriteLook() = default;
    SpriteLook(const SpriteLook& other) : Component(other) {}

    void Apply() const;  // after a change
    void Reset();

    engine::Color tint, overlay;
    float brightness = 1;  // above 1 the sprite glows
};

namespace Util {

// The collection of sprites at a path of the configuration: an atlas, "buildings_05", or the clips of a unit,
// "Units/1m_citizen/animation", which the image table of the same name finds in an atlas. Null for a path that leads
// nowhere.
engine::SpriteCollectionPtr FindSprites(const std::string& path);
bool IsUnitPath(const std::string& path);
void UnloadUnusedSprites();
void ForgetFigures();  // units that are made from now on take their clips from the atlases as they are

// Always an object; what is missing is logged and leaves it without a sprite.
engine::SceneObject* CreateSprite(const std::string& path, const std::string& frame);
engine::SceneObject* CreateAnimatedSprite(const std::string& path, const std::string& clip);

// Attaches the child. Its position and rotation keep their values, which are now relative to the parent. Its scale
// becomes 1, and each further sibling is a little nearer.
void Parent(engine::SceneObject* child, engine::SceneObject* parent);

void ChangeBrightness(engine::SceneObject* object, float brightness);
void ChangeColor(engine::SceneObject* object, engine::Color color);
void ChangeAlpha(engine::SceneObject* object, float alpha);
// For an object without a sprite these do nothing, and don't call the completion.
void FadeIn(engine::SceneObject& object, float seconds, std::function<void()> completion);
void FadeOut(engine::SceneObject& object, float seconds, std::function<void()> completion);

}  // namespace Util
}  // namespace game
