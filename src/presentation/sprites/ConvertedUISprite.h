#pragma once

#include "engine/Component.h"
#include "engine/Ref.h"
#include "engine/ui/Image.h"

namespace engine {
class Label;
}

namespace game {

// A widget that can show a sprite as in the world: in its original size, with its origin at the widget's position. So
// the sprites of an entity also fit together in a window. Otherwise it is a picture like any other.
class ConvertedUISprite final : public engine::Image {
  public:
    bool UsesKitMesh() const { return m_useKitMesh; }
    void UsesKitMesh(bool on);
    void ScaleVertsToTransform(float scale);  // only while it is drawn as in the world
    void SetUIZPosition(float z);

    engine::Rect LocalRect() const override;

  protected:
    void Build(engine::Quads& quads) override;

  private:
    const engine::SpriteFrame* KitFrame() const;

    bool m_useKitMesh = false;
};

// Keeps a background as high as the text that stands on it.
class SpriteMatchTextLength final : public engine::Component {
  public:
    engine::Ref<engine::Label> textToMatch;
    engine::Ref<engine::Image> slicedTexture;
    float yOffset = 0;  // added to the text's height

    void LateUpdate(float seconds) override;
};

}  // namespace game
