/*
 * Slides four arrows out from an entity's footprint while fading them in, and later fades them out
 * into queues that outlive the entity. Show fills each empty slot from the queue of that
 * direction, or with a new arrow, and hangs it under the entity's display. Hide gives an arrow
 * back only when its fade has ended and no new Show came in between. Slots and queues are indexed
 * by the numeric value of Direction, so those values must stay within 0 to 3.
 */
#include "ui/overlays/MovableArrows.h"

#include <deque>

#include "engine/Tween.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/sprites/UtilSprites.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

using Direction = MovableArrows::Direction;

struct ArrowWay {
    Direction direction;
    engine::Vector3 way;  // in cells
};
// The order here differs from that of the enum, so slots are found by the direction's value and
// not by the position in this table.
constexpr ArrowWay ARROW_WAYS[] = {
    {Direction::NW, {1, 0, 0}},
    {Direction::NE, {0, 1, 0}},
    {Direction::SE, {-1, 0, 0}},
    {Direction::SW, {0, -1, 0}},
};

engine::Vector3 WayOfArrow(Direction direction) {
    for (const auto& [known, way] : ARROW_WAYS)
        if (known == direction) return way;
    return {};
}

using ArrowQueues = std::array<std::deque<MovableArrows::Arrow>, 4>;
ArrowQueues& IdleArrows() {
    static ArrowQueues queues;
    return queues;
}

}  // namespace

// --- one arrow

MovableArrows::MovableArrow::MovableArrow(Direction dir) : direction(dir) {
    const bool isUp = dir == Direction::NE || dir == Direction::NW;
    arrow = EntityFactory::createSpriteByConfig(isUp ? "arrowUp" : "arrowDown");
}

void MovableArrows::MovableArrow::Init(Direction dir, EntityController& entity) {
    direction = dir;
    parent = &entity;
    if (!arrow) return;
    // A tween left over from the last use would go on changing the arrow after it is placed here.
    engine::Tween::StopAll(arrow.Get());
    arrow->SetActive(true);
    Util::Parent(arrow.Get(), entity.display ? entity.display->display.Get() : &entity.Object());
    arrow->SetLocalPosition({0, 0, LAYER});
    // Two pictures serve four directions: NE is arrowUp mirrored, and SE is arrowDown mirrored.
    const bool isMirrored = dir == Direction::NE || dir == Direction::SE;
    arrow->SetLocalScale({isMirrored ? -1.0f : 1.0f, 1, 1});
}

void MovableArrows::MovableArrow::Reset() {
    parent = nullptr;
    if (arrow) arrow->Destroy();
    arrow = nullptr;
}

void MovableArrows::MovableArrow::OnArrowClick() {
    if (parent && parent->isobody)
        GameInputArbitrator::DoMove(parent->isobody->position() + WayOfArrow(direction), true, true);
}

engine::Task MovableArrows::MovableArrow::FinishMove() {
    co_await engine::NextFixedStep();
    GameInputArbitrator::DoUnselect(false);
}

// --- the four of an entity

void MovableArrows::ShowArrows(EntityController& entity) {
    entity.Object().GetOrAddComponent<MovableArrows>()->Show(entity);
}

void MovableArrows::HideArrows(const EntityController& entity) {
    if (auto* arrows = entity.GetComponent<MovableArrows>()) arrows->Hide();
}

void MovableArrows::Show(EntityController& entity) {
    m_showing = true;
    const engine::Vector3 half = entity.isobody ? entity.isobody->GetBaseBounds().extents : engine::Vector3();
    for (const auto& [direction, way] : ARROW_WAYS) {
        Arrow& arrow = m_arrows[static_cast<size_t>(direction)];
        // An arrow that is still fading out is kept and used again. Since m_showing is already
        // true, the end of that fade will not return it.
        if (!arrow) arrow = GetArrowFromPool(direction, entity);
        engine::SceneObject* sprite = arrow->GetArrow();
        if (!sprite) continue;
        constexpr float HALF_CELL = 0.5f;
        // With half.x = 1.5, the NW arrow gets a distance of 2 and ends at (2, 0, 0), half a cell
        // beyond the footprint.
        const float distance = (way.x != 0 ? half.x : half.y) + HALF_CELL;
        engine::Tween::Move(sprite, {IsoTransform::iso2Screen(way * distance).XY(), LAYER}, speed);
        Util::FadeIn(*sprite, speed, {});
    }
}

void MovableArrows::Hide() {
    m_showing = false;
    for (const auto& [direction, way] : ARROW_WAYS) {
        const Arrow& arrow = m_arrows[static_cast<size_t>(direction)];
        if (!arrow || !arrow->GetArrow()) continue;
        // When the fade ends, the component may be gone or may be showing again; in both cases the
        // arrow must not be returned from here.
        Util::FadeOut(*arrow->GetArrow(), speed, [self = engine::Ref(this), direction = direction] {
            if (self && !self->m_showing) self->Return(direction);
        });
    }
}

void MovableArrows::Return(Direction dir) {
    AddArrowToPool(std::move(m_arrows[static_cast<size_t>(dir)]));
}

// Destroys the sprites instead of pooling them, which is what sets it apart from Hide.
void MovableArrows::Reset() {
    for (Arrow& arrow : m_arrows) {
        if (arrow) arrow->Reset();
        arrow.reset();
    }
}

// --- the pool

MovableArrows::Arrow MovableArrows::GetArrowFromPool(Direction dir, EntityController& entity) {
    auto& queue = IdleArrows()[static_cast<size_t>(dir)];
    Arrow arrow;
    // Entries without a sprite are dropped on the way, so the loop ends with a usable arrow or an
    // empty queue.
    while (!queue.empty() && !arrow) {
        if (queue.front()->GetArrow()) arrow = std::move(queue.front());  // the scene may have been cleared
        queue.pop_front();
    }
    if (!arrow) arrow = std::make_unique<MovableArrow>(dir);
    arrow->Init(dir, entity);
    return arrow;
}

void MovableArrows::AddArrowToPool(Arrow arrow) {
    if (!arrow) return;
    if (engine::SceneObject* sprite = arrow->GetArrow()) {
        sprite->SetParent(nullptr);
        sprite->SetActive(false);
    }
    // The direction is read before the arrow changes hands, because std::move is only a cast and
    // push_back does the moving.
    IdleArrows()[static_cast<size_t>(arrow->GetDirection())].push_back(std::move(arrow));
}

void MovableArrows::FlushPool() {
    for (auto& queue : IdleArrows()) {
        for (const Arrow& arrow : queue) arrow->Reset();
        queue.clear();
    }
}

}  // namespace game
