/*
 * Puts a tappable arrow beside an entity being placed. The constructor takes a sprite for the
 * direction and hangs a touch square on it, ShowBeside moves both to an entity, and a tap is
 * handed to the purchaser. Without a sprite the arrow stays inert.
 */
#include "world/market/windows/MultidropArrow.h"

#include "engine/Tween.h"
#include "engine/ui/Widget.h"
#include "engine/ui/WorldWidgets.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/input/InputHandler.h"
#include "ui/overlays/MovableArrows.h"
#include "world/entity/EntityController.h"
#include "world/market/ItemPurchaser.h"

namespace game {
namespace {

struct MultidropLook {
    const char* sprite;
    float scaleX;
    engine::Vector3 way;  // in cells
};
// By direction.
constexpr MultidropLook MULTIDROP_LOOKS[] = {
    {"multidropArrowUp", -1, {0, 1, 0}},
    {"multidropArrowUp", 1, {1, 0, 0}},
    {"multidropArrowDown", -1, {-1, 0, 0}},
    {"multidropArrowDown", 1, {0, -1, 0}},
};
constexpr float MULTIDROP_TOUCH_SIZE = 75;

const MultidropLook& LookOf(MultidropArrow::Direction direction) {
    // The enum's value is the index, so the rows must stay in the order of Direction, and a new
    // direction needs a row.
    return MULTIDROP_LOOKS[static_cast<size_t>(direction)];
}

}  // namespace

MultidropArrow::MultidropArrow(Direction dir, ItemPurchaser& purchaser)
    : direction(dir), arrow(EntityFactory::createSpriteByConfig(LookOf(dir).sprite)), m_purchaser(purchaser) {
    if (!arrow) return;
    engine::Tween::StopAll(arrow.Get());
    arrow->SetLocalScale({LookOf(dir).scaleX, 1, 1});
    // A child of the sprite, so the touch square follows it wherever ShowBeside puts it.
    m_touch = engine::SceneObject::Create("multidropArrow", arrow.Get());
    m_touch->AddComponent<engine::Widget>()->SetSize({MULTIDROP_TOUCH_SIZE, MULTIDROP_TOUCH_SIZE});
    m_touch->AddComponent<engine::TouchArea>();
    m_touch->AddComponent<engine::WorldWidgets>();
    m_touch->AddComponent<InputHandler>()->OnClickAction = engine::Bind<&MultidropArrow::OnClickHandler>(this);
}

MultidropArrow::~MultidropArrow() {
    // Destroyed before the sprite goes back to the pool; otherwise the sprite's next user would
    // inherit a touch area bound to this dead object.
    if (m_touch) m_touch->Destroy();
    if (arrow) EntityFactory::DismissSprite(*arrow);
}

void MultidropArrow::ShowBeside(EntityController& entity) {
    if (!arrow || !entity.isobody) return;
    constexpr float HALF_CELL = 0.5f;
    // From the centre to half a cell beyond the edge: an extent of 1.5 gives 2 cells, which for NE
    // makes the offset {0, 2, 0}.
    const float distance = entity.isobody->GetBaseBounds().extents.x + HALF_CELL;
    arrow->SetParent(&entity.Object(), false);
    arrow->SetLocalPosition({IsoTransform::iso2Screen(LookOf(direction).way * distance).XY(), MovableArrows::LAYER});
    arrow->SetActive(true);
}

void MultidropArrow::OnClickHandler() {
    m_purchaser.OnArrowClicked(*this);
}

}  // namespace game
