/*
 * Fills the panel of an entity and keeps it within the view. SetEntity hangs it on the entity's
 * overlay, writes name and level, and hands the panel to a line that is being dragged. SetPlace
 * stores the wanted place, and LateUpdate works out its shift from that place each time, so shifts
 * don't add up. FadeIn and FadeOut switch m_isShown, which SetLevelLabel reads before it shows the
 * level's backing. What an entity holds and what it costs share costLabel, so the later text
 * replaces the earlier.
 */
#include "ui/overlays/SelectedInfoWinController.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Camera.h"
#include "engine/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/Overlay.h"
#include "ui/overlays/SelectedInfoHelper.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/market/DraggablePurchaseHelper.h"
#include "world/market/MarketItemConfig.h"

namespace game {
namespace {

const engine::TemplateComponent<SelectedInfoWinController> s_selectedInfo("SelectedInfoWinController");

constexpr float FADE_SECONDS = 0.1f;

std::string WithLevelColor(const std::string& text) {
    return std::string(UIMarkup::levelColor) + text;
}

// The order of the tests decides: a town hall shows its age whatever its level, and a draggable
// purchase gets its prompt before the level is looked at.
std::string DescribeUpgradable(const EntityController& ec) {
    if (ec.HasTag(TagEnum::town_hall)) return WithLevelColor(Age::GetAgeName(Main::pm() ? Main::pm()->GetAge() : 1));
    if (ec.IsPurchaseMode() && ec.IsDraggablePurchase())
        return WithLevelColor(MiscMessageMgr::GetWithLoc(ec.IsDragging() ? "selected_drag" : "selected_pick"));
    // The buttons of a purchase stand where its level would.
    if (ec.GetLevel() < 1 || GlobalVars::isPurchasingBuilding || ec.HasTag(TagEnum::citizen_home)) return {};
    return WithLevelColor(MiscMessageMgr::GetWithLoc("action_sub_level") + " " + std::to_string(ec.GetLevel()));
}

std::string DescribeLevel(const EntityController& ec) {
    if (ec.IsUpgradable()) return DescribeUpgradable(ec);
    if (ec.HasTag(TagEnum::shipment_delivery)) return ec.GetShipmentName();
    if (!ec.HasTag(TagEnum::emissary)) return {};
    return MiscMessageMgr::GetWithLoc(ec.HasTag(TagEnum::emissary_special_deal_trade_goods) ? "being_delivered"
                                                                                            : "selected_tribute");
}

// A capacity below 1 means there is nothing to count, and the label is then left empty.
struct HeldAmount {
    int64_t current = 0, capacity = 0;
    bool hasBonus = false;
};

// Mercenaries are counted in blocks.
HeldAmount CountMercenaries(const EntityController& camp) {
    const int block = GlobalVars::MercArmyBlockSize;
    // Keeps the divisions below from dividing by zero. They drop a block that isn't full: with
    // blocks of 50, a population of 175 counts as 3.
    if (block < 1) return {};
    return {TroopMgr::GetTotalMercenaryPopulation() / block, camp.GetMercenaryCap() / block};
}

// The one count that passes hasBonus on, for the colour of the capacity; the others leave it
// false.
HeldAmount CountTroopTactics(const EntityController& stronghold) {
    HeldAmount held{stronghold.GetActiveTroopSpellCount()};
    held.capacity = stronghold.GetTroopSpellCapacity(true, held.hasBonus);
    return held;
}

// With those that are being trained in any camp of its sort.
HeldAmount CountTroops(const EntityController& camp) {
    // The stat also picks the camps whose queues are added: TROOPS means ground camps, anything
    // else air camps. With a population of 40 and queues of 5 and 10, the label starts with 55.
    const TagEnum stat = camp.CapStat();
    HeldAmount held{TroopMgr::GetTotalTroopPopulation(stat), TroopMgr::GetTroopCapacity(stat)};
    for (const auto& other :
         TagQuery::AllAlive(stat == TagEnum::TROOPS ? TagEnum::troop_camp_ground : TagEnum::troop_camp_air))
        held.current += other->GetEnqueuedTroopPopulation();
    return held;
}

HeldAmount FindHeldAmount(const EntityController& ec) {
    // Mercenary camps, castles and strongholds are told apart only within troop_camp, and a troop
    // camp with none of these tags counts its troops.
    if (ec.HasTag(TagEnum::troop_camp)) {
        if (ec.HasTag(TagEnum::mercenary_camp)) return CountMercenaries(ec);
        if (ec.HasTag(TagEnum::castle))
            return {std::ssize(ec.GetActiveGenerals()), ec.pm->GetTotalMaxStat(TagEnum::GENERALS)};
        return ec.HasTag(TagEnum::stronghold) ? CountTroopTactics(ec) : CountTroops(ec);
    }
    if (ec.HasTag(TagEnum::spell_factory))
        return {int64_t{ec.GetEnqueuedSpellCount()} + ec.pm->GetTotalSpellCount(),
                int64_t{ec.OwnerTotal(TagEnum::SPELLS)} + ec.OwnerTotal(TagEnum::BONUS_SPELLS)};
    if (ec.HasTag(TagEnum::embassy)) return {ec.GetNumActiveCoalitions(), ec.GetMaxStats().Get(TagEnum::COALITIONS)};
    return {};
}

size_t CountListed(TagEnum tag) {
    return static_cast<size_t>(TagQuery::All(tag).Count());
}

int CountExisting(TagEnum kind) {
    size_t count = CountListed(kind);
    // Gates and bastions are taken off the number of walls: 50 walls, 3 gates and 2 bastions leave
    // 45. The count is unsigned, so the minimum keeps it from wrapping around when there are more
    // to take off than walls.
    if (kind == TagEnum::wall)
        count -= std::min(count, CountListed(TagEnum::gate_base) + CountListed(TagEnum::bastion));
    return static_cast<int>(count);
}

std::string InErrorColorIf(bool isTooMuch, const std::string& text) {
    return isTooMuch ? Extensions::Colorized(text, UIMarkup::errorColor) : text;
}

// How far the panel has to move to be read in full, between the counters above and the action bar below.
engine::Vector3 FindWayIntoView(const engine::Rect& panel, const engine::Rect& view) {
    // These are in canvas units, and `unit` turns them into units of the view. A panel that starts
    // within 290 of the left edge has to keep 140 free above it, elsewhere 80.
    constexpr float COUNTERS = 80, PLAYER = 140, PLAYER_WIDTH = 290, ACTIONS = 184;
    const float unit = view.height / engine::Canvas::HEIGHT;
    const float covered = panel.x < view.x + PLAYER_WIDTH * unit ? PLAYER : COUNTERS;
    // Positive is right and up. With a unit of 1 and a view that starts at 0, a panel at x = -30,
    // y = 100 moves by 30 and by 184 - 100 = 84. If it sticks out on both sides, the two amounts
    // work against each other.
    return {
        std::max(0.0f, view.x - panel.x) - std::max(0.0f, panel.XMax() - view.XMax()),
        std::max(0.0f, view.y + ACTIONS * unit - panel.y) - std::max(0.0f, panel.YMax() + covered * unit - view.YMax()),
        0};
}

}  // namespace

void SelectedInfoWinController::SetPlace(engine::Vector3 place, bool isOverBar, engine::SceneObject* icon) {
    // Kept apart from the local position, which LateUpdate overwrites with the shifted one.
    m_place = place;
    m_isOverBar = isOverBar;
    m_icon = icon;
    Object().SetLocalPosition(place);
}

void SelectedInfoWinController::LateUpdate(float) {
    const engine::Camera* camera = engine::Camera::Main();
    if (!camera || !titleBacking->Object().IsActive()) return;
    // The centre the panel would have without a shift: its position less the local one is the
    // anchor, and m_place leads on from there. Measured from where it is drawn, a shifted panel
    // would seem to fit and would jump back in the next frame.
    const engine::Vector3 centre = Object().Position() - Object().LocalPosition() + m_place;
    const float width = std::max(titleBacking->Width(), levelBacking->Width());
    const float height = GetComponent<engine::Widget>()->Height();
    const engine::Rect panel{centre.x - width / 2, centre.y - height / 2, width, height};
    engine::Vector3 way = FindWayIntoView(panel, camera->View());
    // Heights from the anchor. A panel that doesn't fit above the bar or the icon goes below it.
    constexpr float WORKERS_TOP = 78, BAR_BOTTOM = -32, ICON_TOP = 112, ICON_BOTTOM = 0;
    // The bar goes first: while the panel is over a bar, the icon isn't considered.
    const bool isOverIcon = !m_isOverBar && m_icon && m_icon->IsActive();
    const float top = isOverIcon ? ICON_TOP : WORKERS_TOP, bottom = isOverIcon ? ICON_BOTTOM : BAR_BOTTOM;
    // Only a push downwards can bring the panel onto the bar or the icon. Over a bar, with a place
    // of 225, a height of 60 and a push of -130, its lower edge would come to 65, under the 78 of
    // the workers. The push becomes -32 - 30 - 225 = -287, which puts its upper edge at -32, just
    // below the bar.
    if ((m_isOverBar || isOverIcon) && way.y < 0 && m_place.y - height / 2 + way.y < top)
        way.y = std::min(way.y, bottom - height / 2 - m_place.y);
    // It doesn't leave its entity: that one is out of view itself.
    constexpr float FARTHEST = 300;
    const engine::Vector3 place = m_place + way;
    // The limit is for the distance from the anchor, not for the shift: a place of 225 pushed up
    // by 84 comes to 309, so the panel goes back to 225.
    const bool isNear = std::max(std::abs(place.x), std::abs(place.y)) <= FARTHEST;
    Object().SetLocalPosition(isNear ? place : m_place);
}

void SelectedInfoWinController::FadeIn() {
    constexpr float BACKING_ALPHA = 0.8f;  // nearly opaque, as there may be another label behind it
    // Set at the start, so that a level written during the fade can already show its backing.
    m_isShown = true;
    for (engine::Label* label : {titleLabel.Get(), levelLabel.Get(), costLabel.Get(), limitLabel.Get()})
        Util::FadeIn(*label, FADE_SECONDS);
    for (engine::Image* backing : {titleBacking.Get(), levelBacking.Get()}) {
        backing->Object().SetActive(true);
        Util::FadeInSpecific(*backing, BACKING_ALPHA, FADE_SECONDS);
    }
}

void SelectedInfoWinController::FadeOut() {
    m_isShown = false;
    for (engine::Label* label : {titleLabel.Get(), levelLabel.Get(), costLabel.Get(), limitLabel.Get()})
        Util::FadeOut(*label, FADE_SECONDS);
    Util::FadeOut(*titleBacking, FADE_SECONDS);
    // Both backings stay active until this fade is over, or they would vanish at once instead of
    // fading.
    Util::FadeOut(*levelBacking, FADE_SECONDS, [this] { HideBackings(); });  // the last to end
}

void SelectedInfoWinController::HideBackings() {
    // LateUpdate looks at this backing and does no work while it is inactive.
    titleBacking->Object().SetActive(false);
    levelBacking->Object().SetActive(false);
}

void SelectedInfoWinController::SetEntity(EntityController& ec) {
    Object().SetActive(true);
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->addSelectedInfoWin(&Object());
    // Troops are named by their kind in the config, other entities by the helper, which knows the
    // titles of supply drops.
    const std::string name =
        ec.HasTag(TagEnum::troop) ? TroopConfig::GetDisplayName(ec.entityId) : SelectedInfoHelper::GetName(ec);
    SetLevelLabel(ec);
    titleLabel->SetText(name.empty() ? name : Extensions::Colorized(name, UIMarkup::selectedItemNameColor));
    titleBacking->Object().SetActive(!name.empty());
    FitBacking(*titleBacking, *titleLabel);
    WinMgr::SetActiveAnimated(&ec.Object(), true);
    if (auto* line = ec.Get<DraggablePurchaseHelper>(); line && ec.IsDragging()) line->SetSelectedInfoWin(*this);
}

// Measures the text that the label has now, so the text must be set first. A width of 100 gives a
// backing of 100 + 2 * 28 = 156.
void SelectedInfoWinController::FitBacking(engine::Image& backing, engine::Label& label) {
    constexpr float MARGIN = 28;
    backing.SetWidth(label.PrintedSize().x + 2 * MARGIN);
}

void SelectedInfoWinController::SetLevelLabel(EntityController& ec) {
    const std::string text = DescribeLevel(ec);
    levelLabel->SetText(text);
    FitBacking(*levelBacking, *levelLabel);
    // Needs both a text and a panel that is shown, so that filling a hidden panel doesn't leave an
    // empty backing on the map.
    levelBacking->Object().SetActive(!text.empty() && m_isShown);
    // During a drag the cost and the limit stay as SetCostLabel wrote them.
    if (ec.IsDragging()) return;
    costLabel->SetText({});
    limitLabel->SetText({});
    // Only an entity with a level that isn't being upgraded shows what it holds.
    if (ec.GetLevel() >= 1 && !ec.IsUpgrading()) UpdateCapacityLabel(ec);
}

void SelectedInfoWinController::UpdateCapacityLabel(const EntityController& ec) {
    const HeldAmount held = FindHeldAmount(ec);
    if (held.capacity < 1) return costLabel->SetText({});
    const std::string capacity = NumericFormatter::ToDelimitedString(held.capacity);
    costLabel->SetText(NumericFormatter::ToDelimitedString(held.current) + "/" +
                       (held.hasBonus ? Extensions::Colorized(capacity, UIMarkup::bonusColor) : capacity));
}

void SelectedInfoWinController::SetCostLabel(const EntityController& ec, int count, int modifier) {
    const PlayerModel* player = Main::pm();
    if (!player) return;
    const TagEnum kind = ec.entityId;
    TagEnum resource = ec.GetCostType();
    // The flat price, in 64 bits so that the product doesn't overflow an int. A negative count
    // costs nothing.
    int64_t cost = int64_t{ec.GetCostAmount()} * std::max(count, 0);
    if (MarketItemConfig::HasRampingCosts(kind)) {  // the price rises with each one
        cost = 0;
        // With 10 existing, a modifier of -1 and a count of 3, the loop adds the prices of the
        // 10th, 11th and 12th. The resource is that of the next one after those existing, so it is
        // known even for a count of 0.
        const int existing = CountExisting(kind);
        resource = MarketItemConfig::GetRampingCost(kind, existing + 1).tag;
        for (int i = 1; i <= count; ++i) cost += MarketItemConfig::GetRampingCost(kind, existing + modifier + i).amount;
    }
    costLabel->SetText(
        InErrorColorIf(cost > player->GetTotalStat(resource), NumericFormatter::ToDelimitedString(cost)) +
        UIMarkup::GetResourceTextIcon(resource));
    // The number there would be after the purchase, in the example 10 + 3 - 1 = 12. Reaching the
    // limit is still fine; only going over it brings the error colour.
    const int limit = player->GetTotalMaxStat(kind), total = CountExisting(kind) + count + modifier;
    limitLabel->SetText(std::string(total > limit ? UIMarkup::errorColor : std::string_view()) +
                        NumericFormatter::ToDelimitedString(total) + "\\" + NumericFormatter::ToDelimitedString(limit));
}

}  // namespace game
