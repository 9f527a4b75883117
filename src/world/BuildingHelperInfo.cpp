#include "app/Main.h"
#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "engine/Pending.h"
#include "ui/InfoBarData.h"
#include "ui/UIMarkup.h"
#include "world/BuildingHelper.h"
#include "world/EntityController.h"
#include "world/UpgradeHelper.h"

// The health rows of a building's windows.
namespace game {

namespace {

InfoBarData HitPointsRow(const EntityController& building, float max) {
    InfoBarData row;
    row.max = max;
    row.current = building.GetHealth();
    row.subtitle = MiscMessageMgr::GetWithLoc("action_sub_hitpoints");
    row.title = NumericFormatter::ToDelimitedString(engine::RoundTowardZero(row.current));
    row.spriteId = "icon_action_hitpoints";
    return row;
}

bool ShowsHealth(const EntityController& building) {
    return !building.HasTag(TagEnum::road) && !building.HasTag(TagEnum::trap);
}

}  // namespace

void BuildingHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    FindHealthBonus();
    if (Main::IsAtPeacefulHome() && !IsAtFullHealth()) ec.FillHealth();
    if (ShowsHealth(ec)) {
        list.push_back(HitPointsRow(ec, ec.GetMaxHealth()));
        if (isBoosted) list.back().title.insert(0, UIMarkup::bonusColor).append(UIMarkup::endMarkup);
    }
    PENDING("what a factory or an airstrip gives its troops, by the upgrade's amounts and the wonder's bonus");
}

void BuildingHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    if (!ShowsHealth(ec)) return;
    const auto* upgrade = ec.Get<UpgradeHelper>();
    const int highest = upgrade ? upgrade->GetMaxLevelAmount(TagEnum::HEALTH) : 0;
    list.push_back(HitPointsRow(ec, highest > 0 ? static_cast<float>(highest) : ec.GetMaxHealth()));
    const int next = upgrade ? upgrade->GetNextLevelAmount(TagEnum::HEALTH) : 0;
    if (next > 0) list.back().changedAmount = NumericFormatter::ToDelimitedString(next);
}

}  // namespace game
