/*
 * Builds what the interface lists for an entity: action icons, info rows, rows for the next level
 * and a debug text. The fill methods append to a list owned by the caller and ask the helpers in a
 * set order, which becomes the order of the entries. The matching getters start with an empty list
 * and return it. In map editor mode the icons come from a separate method with a smaller choice.
 * Helpers that an entity lacks are skipped, so the same sequence serves all kinds of entity.
 */
#include <iterator>

#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextFormat.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "world/buildings/Delete.h"
#include "world/entity/HelperCalls.h"
#include "world/grid/UtilGrid.h"
#include "world/layout/LayoutEditor.h"
#include "world/market/windows/ConfirmationOverlay.h"
#include "world/upgrades/ExpandSelectionHelper.h"
#include "world/upgrades/UpgradeHelper.h"

// An entity's action icons and info rows.
namespace game {

void EntityController::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (GlobalVars::inMapEditorMode) return FillMapEditorActionIconDataList(list);
    const auto fill = [this, &list](HelperKind kind) {
        if (EntityHelper* helper = Find(kind)) helper->FillActionIconDataList(list);
    };
    fill(HelperKind::DescriptionHelper);
    fill(HelperKind::ExpandSelectionHelper);
    // If the entity belongs to a run and is no road, the secondary icons of the run replace those
    // for toll, upgrade and the remaining helpers. A road keeps its own icons even then.
    if (auto* run = ExpandSelectionHelper::OfRun(*this); run && !HasTag(TagEnum::road)) {
        run->FillSecondaryActionIconDataList(list);
    } else {
        fill(HelperKind::TollHelper);
        // Just one of these branches supplies upgrade icons: a town hall has its own variant, a
        // road uses the RoadHelper, and an event building that is neither gets none.
        if (HasTag(TagEnum::town_hall)) {
            if (auto* upgrade = Get<UpgradeHelper>()) upgrade->FillActionIconDataListTownHall(list);
        } else if (Find(HelperKind::RoadHelper)) {
            fill(HelperKind::RoadHelper);
        } else if (!IsEventBuilding()) {
            fill(HelperKind::UpgradeHelper);
        }
        for (HelperKind kind : HelperAnswers::ACTION_ICONS) fill(kind);
    }
    if (auto* deletion = GetComponent<Delete>()) deletion->FillActionIconDataList(list);
    // Runs last so that icons from every source above are covered. It also marks icons that were
    // in the list before the call.
    for (ActionIconData& icon : list) icon.ent = this;
}

std::vector<ActionIconData> EntityController::GetActionIconDataList() {
    std::vector<ActionIconData> list;
    FillActionIconDataList(list);
    return list;
}

void EntityController::FillMapEditorActionIconDataList(std::vector<ActionIconData>& list) {
    if (GetComponent<SimpleConfirmationOverlay>()) return;  // a placement waits for its answer
    if (EntityHelper* selection = Find(HelperKind::ExpandSelectionHelper)) selection->FillActionIconDataList(list);
    if (IsMovable()) {
        ActionIconData icon;
        icon.id = icon.icon = "remove";
        icon.title = MiscMessageMgr::GetInterned("map_editor_remove");
        icon.showOnMove = true;
        icon.canDo = [] { return true; };
        // The icon can be tapped long after this list was built, so the action keeps a Ref and
        // tests it instead of relying on a bare this.
        icon.action = [self = Ref(this)] {
            if (self) self->RemoveInMapEditor();
        };
        list.push_back(std::move(icon));
    }
    if (EntityHelper* rotatable = Find(HelperKind::RotatableHelper)) rotatable->FillActionIconDataList(list);
    for (ActionIconData& icon : list) icon.ent = this;
}

// Back into the layout editor's inventory, with all that is selected together.
void EntityController::RemoveInMapEditor() {
    // Held by value, so the unselecting below cannot change the list while it is still needed for
    // the layout editor.
    const Entities removed = IsSelectionExpanded() ? GetExpandedSelection() : Entities{this};
    // Unselects once per removed entity: three selected together lead to three calls.
    for (size_t i = 0; i < removed.size(); ++i) GameInputArbitrator::DoUnselect(false);
    LayoutEditor::AddObjectToMapEditorListAndUpdate(removed);
}

void EntityController::FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) {
    const auto fill = [&](HelperKind kind) {
        if (EntityHelper* helper = Find(kind)) helper->FillInfoBarDataList(list, includeBonuses, simple);
    };
    for (HelperKind kind : HelperAnswers::INFO_ROWS_FIRST) fill(kind);
    // A generator shows its harvest rows in place of the storage rows, never both.
    // FillNextLevelDataList follows the same rule.
    if (Find(HelperKind::HarvestHelper))
        fill(HelperKind::HarvestHelper);
    else
        for (HelperKind kind : HelperAnswers::STORAGE_ROWS) fill(kind);
    for (HelperKind kind : HelperAnswers::INFO_ROWS) fill(kind);
}

void EntityController::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const auto fill = [&](HelperKind kind) {
        if (EntityHelper* helper = Find(kind)) helper->FillNextLevelDataList(list);
    };
    fill(HelperKind::BuildingHelper);
    // A wonder ends the list here, after the building's rows. Its ordinary info rows, with bonuses
    // and in full form, take the place of next level rows.
    if (EntityHelper* wonder = Find(HelperKind::WonderHelper)) return wonder->FillInfoBarDataList(list, true, false);
    for (HelperKind kind : HelperAnswers::NEXT_LEVEL_ROWS_FIRST) fill(kind);
    if (Find(HelperKind::HarvestHelper))
        fill(HelperKind::HarvestHelper);
    else
        for (HelperKind kind : HelperAnswers::STORAGE_ROWS) fill(kind);
    for (HelperKind kind : HelperAnswers::NEXT_LEVEL_ROWS) fill(kind);
}

std::vector<InfoBarData> EntityController::GetInfoBarDataList(bool includeBonuses, bool simple) {
    std::vector<InfoBarData> list;
    FillInfoBarDataList(list, includeBonuses, simple);
    return list;
}

std::vector<InfoBarData> EntityController::GetNextLevelDataList() {
    std::vector<InfoBarData> list;
    FillNextLevelDataList(list);
    return list;
}

std::string EntityController::GetDebugTooltip() const {
    // An entity without a body is reported at the default position instead of failing.
    const engine::Vector3 place = isobody ? isobody->position() : engine::Vector3();
    std::string text = TextFormat::Format(
        "Name : {0}\nPosition : ({1:F1}, {2:F1}, {3:F1})\nLevel : {4}\nTags : {5}\nHealth: {6} / {7}\n", Name(),
        place.x, place.y, place.z, GetLevel(), ToText(*m_tag), GetHealth(), GetMaxHealth());
    if (HasTag(TagEnum::wall)) text += TextFormat::Format("Type : {0}\n", ToText(GetWallType()));
    // The cast is there because this method is const, while the count takes an entity it could
    // modify.
    if (HasTag(TagEnum::road) || HasTag(TagEnum::building))
        text += "Connected by road: " +
                std::to_string(Util::GetNumberOfBuildingsConnectedByRoad(const_cast<EntityController&>(*this)));
    return text;
}

}  // namespace game
