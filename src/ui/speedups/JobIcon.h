#pragma once

#include <string>

#include "engine/ui/Bound.h"
#include "ui/toolkit/UtilEntityIcons.h"

namespace game {

// The picture of a job or a recommendation, in the speed-up window and in the show-me rows. Each call replaces the
// last.
class JobIcon : public engine::Controller {
  public:
    engine::Bound<engine::Image> iconSprite{this, "iconSprite"};
    engine::Bound<engine::SceneObject> iconParent{this, "iconParent"};  // of a picture that is put together
    engine::Bound<engine::TextureView> iconTexture{this, "iconTexture"};
    engine::Bound<engine::Image> bookSprite{this, "bookSprite"}, libraryTechSprite{this, "libraryTechSprite"};
    engine::BoundList<engine::Image> artifactStars{this, "artifactStar"};

    void ShowImage(const std::string& imageId);
    void ShowEntity(EntityController& entity);
    void ShowKind(TagEnum kind, int level);
    void ShowTech(const std::string& imageId, bool isCapstone);  // on the cover of a book
    void ShowArtifact(const Artifact& artifact);
    void ShowStars(int count);  // below the picture that shows
    void Clear();

  private:
    engine::Vector2 Room() const;

    Util::IconSprites m_iconSprites;
};

}  // namespace game
