/*
 * Keeps whether an entity is selected and tells its overlay to show or hide the panel. The flag is
 * set first and holds even if the entity has no overlay. The lists are passed through from the
 * entity.
 */
#include "ui/overlays/SelectedInfoHelper.h"

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/visitors/SupplyDropEventConfig.h"

namespace game {

std::string SelectedInfoHelper::GetName(const EntityController& entity) {
    // Without an event config, a supply drop falls back to its display name like other entities.
    const auto* event = entity.HasTag(TagEnum::supplydrop) ? Main::gameConfig().supplyDropEventConfig.get() : nullptr;
    return event ? UIMarkup::Escape(event->title) : entity.GetDisplayName();
}

void SelectedInfoHelper::Select() {
    m_selected = true;
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->ShowSelectedInfoWin(ec);
}

void SelectedInfoHelper::Unselect() {
    m_selected = false;
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->HideSelectedInfoWin();
}

void SelectedInfoHelper::Reset() {
    // An entity that isn't selected leaves its overlay untouched.
    if (m_selected) Unselect();
}

std::vector<InfoBarData> SelectedInfoHelper::GetInfoBarDataList(bool includeBonuses, bool simple) const {
    return ec.GetInfoBarDataList(includeBonuses, simple);
}

std::vector<InfoBarData> SelectedInfoHelper::GetNextLevelDataList() const {
    return ec.GetNextLevelDataList();
}

REGISTER_HELPER(SelectedInfoHelper);

}  // namespace game
