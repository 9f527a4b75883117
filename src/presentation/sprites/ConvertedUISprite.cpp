/*
 * Draws an image by its frame's own area or leaves it to Image; KitFrame decides for both
 * LocalRect and Build, so the bounds fit the picture.
 */
#include "presentation/sprites/ConvertedUISprite.h"

#include "engine/SceneObject.h"
#include "engine/ui/Label.h"

namespace game {

void ConvertedUISprite::UsesKitMesh(bool on) {
    m_useKitMesh = on;
    Invalidate();
}

void ConvertedUISprite::ScaleVertsToTransform(float scale) {
    if (m_useKitMesh) Object().SetLocalScale({scale, scale, 1});
}

void ConvertedUISprite::SetUIZPosition(float z) {
    Object().SetLocalPosition({Object().LocalPosition().XY(), z});
}

const engine::SpriteFrame* ConvertedUISprite::KitFrame() const {
    // Without an atlas the widget falls back to Image, even with the kit mesh on.
    return m_useKitMesh && GetAtlas() ? Frame() : nullptr;
}

engine::Rect ConvertedUISprite::LocalRect() const {
    const engine::SpriteFrame* frame = KitFrame();
    return frame ? frame->area : Image::LocalRect();
}

void ConvertedUISprite::Build(engine::Quads& quads) {
    if (const engine::SpriteFrame* frame = KitFrame())
        quads.Add(GetAtlas()->sprites->TextureOf(*frame), frame->area, frame->uv, GetColor());
    else
        Image::Build(quads);
}

void SpriteMatchTextLength::LateUpdate(float) {
    // A printed height of 20 at scale 0.5 with an offset of 4 gives 14.
    if (textToMatch && slicedTexture)
        slicedTexture->SetHeight(textToMatch->PrintedSize().y * textToMatch->Object().LocalScale().y + yOffset);
}

}  // namespace game
