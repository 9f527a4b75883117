#pragma once

#include <string>
#include <vector>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace engine {
class Image;
class SceneObject;
class TextureView;
}  // namespace engine

namespace game {

enum class TagEnum : uint16_t;
struct Artifact;
class EntityController;
struct UIImageConfig;

namespace Util {

// The picture of an entity, or of a kind at a level, in a window's slot. As a rule it is one picture by the kind's
// name; where the settings ask for it, it is put together from the sprites that the entity shows in the city. These are
// copies of iconSprite below iconParent, kept in iconSprites until the next call.
using IconSprites = std::vector<engine::Ref<engine::Image>>;

void SetUISprite(EntityController& ec, engine::Image& iconSprite, engine::SceneObject& iconParent,
                 IconSprites& iconSprites, const UIImageConfig* imageNode, float scalefactor = 1,
                 bool forceSimulation = false, int ageOffset = 0);  // ageOffset is added to the turret's level
void SetUISprite(TagEnum entityId, int level, engine::Image& iconSprite, engine::SceneObject& iconParent,
                 IconSprites& iconSprites, const UIImageConfig* imageNode, float size = 1);

// Brings what was drawn to the middle of its place, as big as the room allows, but no bigger than it is in the city.
void FitUISprite(engine::Image& iconSprite, engine::SceneObject& iconParent, engine::Vector2 room);

// An artifact, in the colours of its quality.
void SetArtifactTexture(engine::TextureView& texture, const Artifact& artifact, int qualityOffset = 0);

// Keys that share a picture: those of artifacts ("artifact_token_3"), and of event troops and tactics at each level.
void CheckArtifactTokenSpriteName(std::string& keyString);
std::string GetImageId(const std::string& keyString);

}  // namespace Util
}  // namespace game
