#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

struct Artifact;

// The picture of an artifact, in the light of its quality. Legendary ones have one picture, and a glow behind it. The
// template part `artifactPicture` (data/ui/museum/museumParts.ui) has its widgets.
class ArtifactPicture : public engine::Controller {
  public:
    engine::Bound<engine::TextureView> iconTexture{this, "iconTexture"};
    engine::Bound<engine::Image> iconSprite{this, "iconSprite"};
    engine::Bound<engine::SceneObject> legendaryGlow{this, "legendaryGlow"};

    void Show(const Artifact& artifact, int qualityOffset = 0);
};

using ArtifactStars = engine::BoundList<engine::Image>;  // star1 to star5
void ShowArtifactStars(const ArtifactStars& stars, int count);

}  // namespace game
