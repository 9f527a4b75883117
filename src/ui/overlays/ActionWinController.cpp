/*
 * Keeps the row of action icons in step with what the selected entity offers. SetEntity stores the
 * entity and shows the bar, and FixedUpdate then asks the entity for its list. Refresh either
 * feeds that list to the icons in place or destroys them and leaves the list in m_waiting, from
 * which LateUpdate builds the new row. LateUpdate also fades the title. Init registers the
 * instance, so the static calls have no effect before it.
 */
#include "ui/overlays/ActionWinController.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/Camera.h"
#include "engine/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "ui/overlays/ActionIconController.h"
#include "ui/overlays/SelectedInfoHelper.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {
namespace {

const engine::TemplateComponent<ActionWinController> s_actionWin("ActionWinController");

// A static inside a function is made at its first use, so it doesn't depend on the order in which
// other globals are initialised.
engine::Ref<ActionWinController>& TheActionWin() {
    static engine::Ref<ActionWinController> instance;
    return instance;
}

// A town hall shows its age from the second one on. Another upgradable entity shows its level, but
// only if it has an UpgradeHelper with a maximum above 1. At level 3 of 5 the suffix holds the
// word for level and a 3, while a maximum of 1 leaves the bare name.
std::string MakeActionTitle(const EntityController& entity) {
    const std::string name = SelectedInfoHelper::GetName(entity);
    if (!entity.IsUpgradable()) return name;
    if (entity.HasTag(TagEnum::town_hall))
        return entity.GetAge() > 1 ? name + " (" + Age::GetAgeName(entity.GetAge()) + ")" : name;
    const auto* upgrade = entity.Get<UpgradeHelper>();
    if (entity.GetLevel() < 1 || !upgrade || upgrade->GetMaxLevel() <= 1) return name;
    return name + " (" + MiscMessageMgr::GetWithLoc("action_sub_level") + " " + std::to_string(entity.GetLevel()) + ")";
}

// Returns the rectangle on the canvas that covers the entity from its footprint to its top.
engine::Rect FindPlaceOnCanvas(const IsoBody& body, const engine::Camera& camera) {
    const engine::Vector3 foot = IsoTransform::iso2Screen(body.position()), box = body.box();
    // The corners of the footprint that lie farthest apart sideways are along {x, -y}, and those
    // farthest apart vertically along {x, y}. These two diagonals therefore give its width and
    // depth on the screen.
    const float width = std::abs(IsoTransform::iso2Screen({box.x, -box.y, 0}).x);
    const float depth = std::abs(IsoTransform::iso2Screen({box.x, box.y, 0}).y);
    const float height = std::abs(IsoTransform::iso2Screen({0, 0, box.z}).y);
    const auto onCanvas = [&](float x, float y) {
        return engine::Canvas::PixelToPoint(camera.WorldToScreen(foot + engine::Vector3{x, y, 0}));
    };
    // The footprint is centred on the foot and only the upper edge is raised by the height. A
    // width of 200, a depth of 100 and a height of 80 give -100 to 100 across and -50 to 130
    // upward, relative to the foot.
    const engine::Vector2 from = onCanvas(-width / 2, -depth / 2), to = onCanvas(width / 2, depth / 2 + height);
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

}  // namespace

ActionWinController* ActionWinController::GetInstance() {
    return TheActionWin().Get();
}

void ActionWinController::SetEntity(EntityController& entity) {
    ActionWinController* bar = GetInstance();
    if (!bar) return;
    bar->m_entity = &entity;
    // The new entity may have the same level and age as the last one. Without this, UpdateTitle
    // would take the old title for current.
    bar->m_titled.reset();
    bar->Object().SetActive(true);
}

void ActionWinController::HideActionWin() {
    if (ActionWinController* bar = GetInstance()) bar->Hide();
}

void ActionWinController::SetOnMove(bool onMove) {
    if (ActionWinController* bar = GetInstance()) bar->m_onMove = onMove;
}

void ActionWinController::Init() {
    TheActionWin() = this;
    // The template stays inactive. BuildIcon copies it and switches on the copy.
    actionIcon->SetActive(false);
    // There is no entity yet, so this hides the title in spite of the argument.
    UpdateTitle(true);
}

void ActionWinController::FixedUpdate() {
    EntityController* entity = m_entity.Get();
    if (!entity) {
        if (!m_currentChildren.empty()) Hide();  // it is gone
        return;
    }
    m_asked.clear();
    entity->FillActionIconDataList(m_asked);
    // During a move, an action that can't be done is dropped from the list. One without a canDo
    // function counts as possible.
    if (m_onMove)
        std::erase_if(m_asked,
                      [](const ActionIconData& icon) { return !icon.showOnMove || (icon.canDo && !icon.canDo()); });
    Refresh(m_asked);
}

void ActionWinController::Refresh(const Icons& icons) {
    // Equal sizes and an icon for each id mean that the row fits, whatever the order of the list.
    // After UpdateUI the row is empty until LateUpdate, so another fixed step in the same frame
    // with a list that isn't empty just replaces the waiting one.
    if (icons.size() != m_currentChildren.size() || !RefreshInPlace(icons)) {
        // Hide also lets go of the entity, so the bar asks for nothing more until the next
        // SetEntity.
        if (icons.empty()) return Hide();
        UpdateUI(icons);
    }
    UpdateTitle(!icons.empty());
}

// False when one of them has no icon yet.
bool ActionWinController::RefreshInPlace(const Icons& icons) const {
    for (const ActionIconData& data : icons) {
        ActionIconController* icon = FindIcon(data.id);
        if (!icon) return false;
        icon->SetData(data);
    }
    return true;
}

ActionIconController* ActionWinController::FindIcon(InternedText id) const {
    // An icon that is fading out or inactive doesn't count as found, which makes Refresh build the
    // row anew.
    for (const auto& icon : m_currentChildren)
        if (icon && icon->GetId() == id && !icon->IsHiding() && icon->Object().IsActiveSelf()) return icon.Get();
    return nullptr;
}

// However often this is asked for in a frame, the row is built once, from the last list.
void ActionWinController::UpdateUI(Icons icons) {
    UpdateTitle(true);
    Reset();
    // Reset drops any waiting list, so the new one must be stored after it.
    m_waiting = std::move(icons);
}

void ActionWinController::LateUpdate(float seconds) {
    if (m_waiting) BuildRow();
    if (m_entity) FadeTitle(*m_entity, seconds);
}

// While the entity is in view, its own panel names it.
void ActionWinController::FadeTitle(const EntityController& entity, float seconds) {
    constexpr float FADE_SECONDS = 0.15f;
    const engine::Camera* camera = engine::Camera::Main();
    // Without a camera or a body the entity counts as out of view, and the title fades in.
    const bool isSeen =
        camera && entity.isobody && FindPlaceOnCanvas(*entity.isobody, *camera).Overlaps(engine::Canvas::View());
    // The fade takes the same time at any frame rate. A frame of 0.03 s changes alpha by 0.03 /
    // 0.15 = 0.2, and the clamp stops it at 0 and 1.
    const float change = (isSeen ? -seconds : seconds) / FADE_SECONDS;
    titleLabelBacking->SetAlpha(std::clamp(titleLabelBacking->GetAlpha() + change, 0.0f, 1.0f));
}

void ActionWinController::BuildRow() {
    // Taking the list out empties m_waiting, so the next frame doesn't build the row again. The
    // optional is read unchecked, so the caller must have made sure that it holds a list.
    const Icons icons = *std::exchange(m_waiting, std::nullopt);
    if (!m_entity) return;
    for (size_t i = 0; i < icons.size(); ++i) BuildIcon(icons[i], i, icons.size());
}

void ActionWinController::BuildIcon(const ActionIconData& data, size_t index, size_t count) {
    constexpr float GAP = 10, SECONDS = 0.16f, STAGGER = 0.02f, RISE = 24;
    engine::SceneObject* object = engine::AddChild(*grid, *actionIcon);
    auto* icon = object->GetComponent<ActionIconController>();
    auto* widget = object->GetComponent<engine::Widget>();
    const float step = widget->Width() + GAP;
    // Centres the row on the middle of the grid. With a step of 110, three icons stand at -110, 0
    // and 110, and two at -55 and 55. The count becomes a float before the subtraction, because 1
    // - count would wrap around as a size_t.
    const engine::Vector3 place{((1 - static_cast<float>(count)) / 2 + static_cast<float>(index)) * step, 0, -1};
    icon->SetData(data);
    if (data.id == "action_ageup") widget->SetDepth(1);
    widget->SetAlpha(0);
    // The icon starts transparent and RISE below its place, and the tweens bring it up. The third
    // one waits 0.04 s and arrives after 0.2 s.
    object->SetLocalPosition(place - engine::Vector3{0, RISE, 0});
    object->SetActive(true);
    const float delay = STAGGER * static_cast<float>(index);
    engine::Tween::Move(object, place, SECONDS).With(engine::Ease::QuadOut).Delay(delay);
    engine::Tween::Fade(object, 1, SECONDS).Delay(delay);
    m_currentChildren.emplace_back(icon);
}

void ActionWinController::UpdateTitle(bool show) {
    const EntityController* entity = m_entity.Get();
    titleLabelBacking->Object().SetActive(entity && show);
    if (!entity || !show) return titleLabelBacking->SetAlpha(0);  // the next one fades in
    const std::pair levelAndAge{entity->GetLevel(), entity->GetAge()};
    // Stores the new pair and compares the old one. An empty m_titled equals no pair, so the title
    // is written after each SetEntity.
    if (std::exchange(m_titled, levelAndAge) == levelAndAge) return;
    constexpr float MARGIN = 22;
    titleLabel->SetText(MakeActionTitle(*entity));
    titleLabelBacking->SetWidth(titleLabel->PrintedSize().x + 2 * MARGIN);
}

void ActionWinController::Hide() {
    m_entity = nullptr;
    m_waiting.reset();
    // Leave lets the icons fade, whereas Reset destroys them without that. Both then clear the
    // list, so that FindIcon can't return an icon of the old row.
    for (const auto& icon : m_currentChildren)
        if (icon) icon->Leave();
    m_currentChildren.clear();
    UpdateTitle(false);
}

void ActionWinController::Reset() {
    m_waiting.reset();
    for (const auto& icon : m_currentChildren)
        if (icon) icon->Object().Destroy();
    m_currentChildren.clear();
}

}  // namespace game
