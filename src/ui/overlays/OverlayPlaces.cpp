/*
 * Chooses where the bar, the panel and the icon stand on the entity, from its tags and from what
 * shows. PlaceAll runs the three steps in turn, and each step ends at once if its object is
 * missing. The panel's place depends on whether the bar is active and whether there is an icon,
 * and the icon's place on the bar and its kind, so a change to one calls for placing the others
 * again. The tables hold the exceptions by tag.
 */
#include "ui/overlays/Overlay.h"
#include "ui/overlays/SelectedInfoWinController.h"
#include "world/entity/EntityController.h"

// Where the bar, the icon and the panel stand, so that none covers another.
namespace game {
namespace {

struct OverlayPlace {
    TagEnum tag;
    engine::Vector3 place;
};

constexpr OverlayPlace BAR_PLACES[] = {
    // the last that fits counts
    {TagEnum::alliance_gate, {-150, 0, 0}},
    {TagEnum::museum, {-50, 80, 0}},
    {TagEnum::crown_dock, {-80, 20, 0}},
};
constexpr OverlayPlace PANEL_PLACES_OVER_BAR[] = {
    // the first
    {TagEnum::barracks, {0, 175, 0}},         {TagEnum::wonder, {0, 175, 0}},   {TagEnum::caravan, {0, 225, 0}},
    {TagEnum::alliance_gate, {-150, 200, 0}}, {TagEnum::museum, {-50, 270, 0}}, {TagEnum::crown_dock, {-80, 115, 0}},
};
constexpr OverlayPlace PANEL_PLACES[] = {
    // the first
    {TagEnum::war_academy, {0, 150, 0}},  {TagEnum::alliance_gate, {-150, 200, 0}},
    {TagEnum::event_villa, {0, 50, 0}},   {TagEnum::global_expiration_event_villa, {0, 50, 0}},
    {TagEnum::crown_dock, {-80, 100, 0}},
};

// Stops at the first match, so the order of a table is its priority: over the bar, an entity
// tagged both barracks and museum gets a height of 175, not 270.
template <size_t N>
engine::Vector3 FindOverlayPlace(const EntityController& entity, const OverlayPlace (&places)[N],
                                 engine::Vector3 otherwise) {
    for (const auto& [tag, place] : places)
        if (entity.HasTag(tag)) return place;
    return otherwise;
}

// Barracks, wonders and event buildings are left out, so that they reach the table. A barracks
// gets 175 there instead of the 225 of a plain building.
bool IsPlainBuilding(const EntityController& entity) {
    return entity.HasTag(TagEnum::building) && !entity.IsEventBuilding() && !entity.HasTag(TagEnum::barracks) &&
           !entity.HasTag(TagEnum::wonder);
}

}  // namespace

void Overlay::PlaceAll() {
    UpdateProgressBarPosition();
    UpdateSelectedInfoWinPosition();
    UpdateGuitarPickPosition();
}

void Overlay::UpdateProgressBarPosition() {
    if (!m_progressBar) return;
    // There is no early exit, so a later match overwrites an earlier one. With none of these tags
    // the bar stays where it was.
    for (const auto& [tag, place] : BAR_PLACES)
        if (ec->HasTag(tag)) m_progressBar->SetLocalPosition(place);
}

void Overlay::UpdateSelectedInfoWinPosition() {
    if (!selectedInfoWin) return;
    const bool isOverBar = IsProgressBarActive();
    selectedInfoWin->SetPlace(isOverBar ? SelectedInfoPlaceOverBar() : SelectedInfoPlace(), isOverBar,
                              m_guitarPick.Get());
}

engine::Vector3 Overlay::SelectedInfoPlaceOverBar() const {
    if (IsPlainBuilding(*ec) || ec->HasTag(TagEnum::road) || ec->HasTag(TagEnum::trap)) return {0, 225, 0};
    return FindOverlayPlace(*ec, PANEL_PLACES_OVER_BAR, {0, 190, 0});
}

engine::Vector3 Overlay::SelectedInfoPlace() const {
    if (ec->HasTag(TagEnum::museum)) return {-50, 270, 0};
    // These panels have a second line above the buttons of the purchase, so they are placed higher.
    const bool hasLines = ec->HasTag(TagEnum::road) || ec->HasTag(TagEnum::wall) || ec->GetLevel() > 0;
    // The icon counts here as soon as it exists, even while it is hidden.
    if ((hasLines && ec->IsPurchaseMode()) || m_guitarPick) return {0, 150, 0};
    return FindOverlayPlace(*ec, PANEL_PLACES, {0, 100, 0});
}

void Overlay::UpdateGuitarPickPosition() {
    if (!m_guitarPick) return;
    // Without an active bar the icon stands right on its parent's origin. The default bar lifts it
    // by 80, the other kinds by 60.
    m_guitarPick->SetLocalPosition(!IsProgressBarActive() ? engine::Vector3()
                                   : m_currentProgressBarType == TagEnum::progress_bar_default
                                       ? PROGRESS_BAR_DEFAULT_GP_POS
                                       : PROGRESS_BAR_SPECIALIZED_GP_POS);
}

}  // namespace game
