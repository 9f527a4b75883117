/*
 * Draws one picture at a time out of several parts that lie in the same icon. Each Show method for
 * a picture first calls Clear, which turns the parts and stars off, and then sets up the parts it
 * needs. ShowStars only adds to the picture, so it has to come after it.
 */
#include "ui/speedups/JobIcon.h"

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widget.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIImageConfig.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

const engine::TemplateComponent<JobIcon> s_jobIcon("JobIcon");

}  // namespace

// The size of the icon's own widget, into which the pictures are fitted.
engine::Vector2 JobIcon::Room() const {
    return GetComponent<engine::Widget>()->Size();
}

void JobIcon::Clear() {
    for (engine::SceneObject* part :
         {&iconSprite->Object(), iconParent.Get(), &iconTexture->Object(), &bookSprite->Object()})
        part->SetActive(false);
    ShowStars(0);
}

void JobIcon::ShowImage(const std::string& imageId) {
    Clear();
    iconSprite->Object().SetActive(true);
    // Type and size are set each time, because the entity pictures use the same sprite.
    iconSprite->SetType(engine::Image::Type::Fitted);
    iconSprite->SetSize(Room());
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, imageId);
}

void JobIcon::ShowEntity(EntityController& entity) {
    Clear();
    Util::SetUISprite(entity, *iconSprite, *iconParent, m_iconSprites, UIImageConfig::Get(entity.entityId).get());
    Util::FitUISprite(*iconSprite, *iconParent, Room());
}

void JobIcon::ShowKind(TagEnum kind, int level) {
    Clear();
    Util::SetUISprite(kind, level, *iconSprite, *iconParent, m_iconSprites, UIImageConfig::Get(kind).get());
    Util::FitUISprite(*iconSprite, *iconParent, Room());
}

void JobIcon::ShowTech(const std::string& imageId, bool isCapstone) {
    Clear();
    bookSprite->Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(bookSprite,
                                          isCapstone ? "library_book_closed_capstone" : "library_book_closed_regular");
    Extensions::SetUISpriteNameUsingXmlId(libraryTechSprite, imageId);
}

void JobIcon::ShowArtifact(const Artifact& artifact) {
    // Comes before Clear because ShowImage clears by itself. An artifact that isn't legendary, or
    // has no display, uses the texture.
    if (artifact.IsLegendary() && artifact.Display()) return ShowImage(artifact.Display()->spriteName);
    Clear();
    iconTexture->Object().SetActive(true);
    Util::SetArtifactTexture(*iconTexture, artifact);
}

void JobIcon::ShowStars(int count) {
    // With a count of 2 and five stars, the first two go on and three go off. A count above the
    // number of stars lights them all, and 0 none.
    for (const auto& star : artifactStars) star->Object().SetActive(count-- > 0);
}

}  // namespace game
