/*
 * Turns a screen position into the entity that a tap there selects. The position is projected onto
 * the ground grid and tested against a touch square for each candidate, and IsBetterHit ranks the
 * squares that are hit. Pictures are tested only afterwards, in screen-aligned world coordinates:
 * they catch taps that hit no square, and let a wonder take a tap from a building behind it.
 * pickObject runs both stages and then resolves groups. The caller passes in the current
 * selection, and nothing is remembered between calls.
 */
#include "presentation/input/InputHandlerHelper.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/PresentationSettings.h"
#include "core/log/DBG.h"
#include "engine/Camera.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Sprite.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/input/InputHandler.h"
#include "presentation/input/InputRecords.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

constexpr float SMALLEST_HALF_SIZE = 0.15f, TINY_BOX = 1.5f;

// The values shared by all touch squares of one query.
struct TouchQuery {
    engine::Vector2 point, up;
    float pad = GlobalVars::TouchPadding;
    float cornerRadius = std::max(0.0f, GlobalVars::TouchCornerRadius);

    // The direction that looks upward on the screen is diagonal on the grid, so it is derived by
    // projecting a second point one pixel higher and normalizing the difference.
    explicit TouchQuery(engine::Vector2 screenPos) : point(InputHandlerHelper::GetIsoPos(screenPos).XY()) {
        const engine::Vector3 above = InputHandlerHelper::GetIsoPos(screenPos + engine::Vector2{0, 1});
        up = (above - engine::Vector3(point)).Normalized().XY();
    }
    bool Hits(const EntityController& ec, InputHandlerHelper::Intersection& result) const {
        return ec.isobody && ec.display && !ec.display->IsHidden() &&
               InputHandlerHelper::DoesIntersect(point, ec, pad, cornerRadius, up, result);
    }
};

struct BestHit {
    EntityController* entity = nullptr;
    InputHandlerHelper::Intersection at;
};

// The order of the tests is the ranking. The current selection wins only if nothing else is hit,
// then moving entities beat still ones, a trap beats the road it shares a place with, tiny ones
// beat larger ones, and only among equals does the depth inside the square decide.
bool IsBetterHit(const EntityController& ec, const InputHandlerHelper::Intersection& at, const BestHit& best,
                 const EntityController* selection) {
    if (!best.entity || (best.entity == selection && &ec != selection)) return true;
    if (&ec == selection) return false;
    if (at.isMoving && !best.at.isMoving) return true;
    if (best.entity->HasTag(TagEnum::road) && ec.HasTag(TagEnum::trap)) return true;
    if (!at.isMoving && best.at.isMoving) return false;
    if (at.isTiny != best.at.isTiny) return at.isTiny;
    return at.penetrationDist > best.at.penetrationDist;
}

// Whether the point lies on the part of the picture that rises above the footprint, such as a roof or a tree's crown.
// That part is taken to be half an ellipse, a little narrower than the footprint.
bool CoversWithPicture(const EntityController& ec, engine::Vector2 point) {
    constexpr float WIDTH_SHARE = 0.8f;
    if (!ec.isobody || !ec.display || !ec.display->display || ec.display->IsHidden() || ec.HasTag(TagEnum::road))
        return false;
    const engine::Vector2 foot = IsoTransform::iso2Screen(ec.isobody->position()).XY();
    const float halfWidth = IsoTransform::iso2Screen({ec.isobody->box().x, 0, 0}).x * WIDTH_SHARE;
    if (point.y < foot.y || std::abs(point.x - foot.x) > halfWidth) return false;
    std::vector<engine::Sprite*> sprites;
    ec.display->display->GetComponentsInChildren(sprites);
    // The largest picture is the body; smoke and flags are smaller.
    engine::Rect body;
    for (const engine::Sprite* sprite : sprites)
        if (const engine::Rect area = sprite->WorldArea(); area.width * area.height > body.width * body.height)
            body = area;
    // The height is measured from the foot to the top edge of the largest picture. With the point
    // at 0.6 of the half width and 0.8 of the height, the length is exactly 1 and the point still
    // counts as covered. The checks for positive heights come first, so nothing is divided by
    // zero.
    const float height = body.y + body.height - foot.y;
    return body.height > 0 && height > 0 &&
           engine::Vector2{(point.x - foot.x) / halfWidth, (point.y - foot.y) / height}.Length() <= 1;
}

// A smaller sum of the grid coordinates is nearer to the viewer: an entity at (3, 4) with the sum
// 7 stands before one at (5, 4) with 9.
bool StandsBefore(const EntityController& ec, const EntityController& other) {
    const auto distanceOf = [](const EntityController& entity) {
        return entity.isobody->position().x + entity.isobody->position().y;
    };
    return distanceOf(ec) < distanceOf(other);
}

// The nearest entity of that tag whose picture covers the screen position.
EntityController* GetPictureHit(engine::Vector2 screenPos, TagEnum tag) {
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera || !TagQuery::simulation) return nullptr;
    // Pictures are compared in world coordinates, without the conversion to the grid that the
    // touch squares need.
    const engine::Vector2 point = camera->ScreenToWorld(screenPos).XY();
    EntityController* nearest = nullptr;
    for (const auto& ec : TagQuery::All(tag))
        if (ec && CoversWithPicture(*ec, point) && ec->CanBeSelected() && (!nearest || StandsBefore(*ec, *nearest)))
            nearest = ec.Get();
    return nearest;
}

// Wonders are so tall that they hide the buildings behind them. A second tap reaches these.
EntityController* GetWonderBefore(const EntityController& hit, engine::Vector2 screenPos,
                                  const EntityController* selection) {
    // A moving entity keeps the tap even behind a wonder. A wonder that is already selected is
    // passed over below, which is how the second tap gets through. A wonder hit in its own square
    // does not stand before itself, so it stays the hit.
    if (hit.isobody->speed > 0) return nullptr;
    EntityController* wonder = GetPictureHit(screenPos, TagEnum::wonder);
    return wonder && wonder != selection && StandsBefore(*wonder, hit) ? wonder : nullptr;
}

}  // namespace

engine::Vector3 InputHandlerHelper::GetIsoPos(engine::Vector2 screenPos) {
    const engine::Camera* camera = engine::Camera::Main();
    return camera ? IsoTransform::screen2Iso(camera->ScreenToWorld(screenPos)) : engine::Vector3();
}

// The entity must have an isobody, which is dereferenced unchecked; TouchQuery::Hits tests this
// first. The result is reset on entry, so one object can be reused for many entities.
bool InputHandlerHelper::DoesIntersect(engine::Vector2 q, const EntityController& ec, float pad, float cornerRadius,
                                       engine::Vector2 up, Intersection& result) {
    result = {};
    const IsoBody& body = *ec.isobody;
    const engine::Vector2 center = body.position().XY() + up * body.touchUpOffset();
    float half = body.box().x * 0.5f;
    // Padding may be negative, but half never ends below the smallest half size. For a box of 1,
    // half is 0.5; a padding of -0.4 loses against 0.15 - 0.5 = -0.35, which gives 0.15.
    half += std::max(SMALLEST_HALF_SIZE - half, body.touchExtraPadding() + pad);
    if (q.x < center.x - half || q.x > center.x + half || q.y < center.y - half || q.y > center.y + half) return false;
    if (body.box().x != body.box().y)
        DBG::Assert(false, TextFormat::Format("body.box.x != body.box.y ({0} !={1})", body.box().x, body.box().y));
    result.isTiny = body.box().x <= TINY_BOX;
    result.isMoving = body.speed > 0;
    const float radius = std::min(half, std::max(0.0f, body.touchExtraCornerRadius() + cornerRadius));
    // Distances past an inner square that is smaller by the radius. With half 1 and radius 0.4, an
    // offset of (0.9, 0) gives (0.3, -0.6) and a penetration of 0.1. An offset of (0.9, 0.9) gives
    // (0.3, 0.3) with a length of about 0.42, which exceeds the radius, so the rounded corner is
    // missed.
    const engine::Vector2 beyond{std::abs(q.x - center.x) - (half - radius),
                                 std::abs(q.y - center.y) - (half - radius)};
    const bool isInCorner = beyond.x > 0 && beyond.y > 0;
    result.penetrationDist = radius - (isInCorner ? beyond.Length() : std::max(beyond.x, beyond.y));
    return !isInCorner || result.penetrationDist >= 0;
}

EntityController* InputHandlerHelper::GetBestHit(engine::Vector2 screenPos, EntityController* currentSelection) {
    if (!TagQuery::simulation) return nullptr;
    const TouchQuery query(screenPos);
    BestHit best;
    const auto consider = [&](EntityController* ec) {
        Intersection at;
        if (ec && query.Hits(*ec, at) && ec->CanBeSelected() && IsBetterHit(*ec, at, best, currentSelection))
            best = {ec, at};
    };
    if (Main::GodMode()) {
        for (const auto& ec : Main::GetObjectsInSimulation()) consider(ec.Get());
    } else {
        for (const auto& ec : TagQuery::All(TagEnum::selectable)) consider(ec.Get());
    }
    return best.entity;
}

std::vector<engine::Ref<EntityController>> InputHandlerHelper::GetCitizens(engine::Vector2 screenPos) {
    std::vector<engine::Ref<EntityController>> citizens;
    if (!TagQuery::simulation) return citizens;
    const TouchQuery query(screenPos);
    Intersection at;
    for (const auto& ec : TagQuery::All(TagEnum::citizen))
        if (ec && query.Hits(*ec, at)) citizens.push_back(ec);
    return citizens;
}

EntityController* InputHandlerHelper::pickObject(const IInput& finger, EntityController* currentSelection) {
    return pickObject(finger.Position, currentSelection);
}

EntityController* InputHandlerHelper::pickObject(engine::Vector2 screenPos, EntityController* currentSelection) {
    EntityController* ec = GetBestHit(screenPos, currentSelection);
    if (!ec)
        ec = GetPictureHit(screenPos, TagEnum::selectable);
    else if (EntityController* wonder = GetWonderBefore(*ec, screenPos, currentSelection))
        ec = wonder;
    // The handler is looked up on the entity that was hit, before its group is resolved, so a
    // child with its own handler yields null and not its parent.
    if (!ec || ec->GetComponent<InputHandler>()) return nullptr;
    const GroupChild& group = ec->GetGroupChild();
    return group.isChild ? group.parent.Get() : ec;
}

}  // namespace game
