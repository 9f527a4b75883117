/*
 * Passes the gain or loss of the road link to the town hall on to the wonder helper and then to
 * the cannon and area-damage helpers, after an optional bubble text over the entity. The
 * showMessage flag also travels on to the guns. The bonus query asks the town hall helper first
 * and a wonder otherwise, so an entity with neither reports 0.
 */
#include <string>

#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/HelperForwards.h"

// The effects of a road connection to the town hall.
namespace game {

namespace {

// The sign brings its own trailing space. Nothing is shown in the map editor or before the world
// is populated, so links made during loading raise no bubbles.
void ShowRoadBonus(EntityController& entity, std::string_view color, const char* sign) {
    if (GlobalVars::inMapEditorMode || !GlobalVars::isWorldFinishedPopulating) return;
    entity.AddBubbleText(Extensions::Colorized(sign + NumericFormatter::ToPercentString(GlobalVars::RoadNetworkBonus) +
                                                   ' ' + MiscMessageMgr::GetWithLoc("roadnetwork_connection"),
                                               color));
}

}  // namespace

void EntityController::OnRoadConnectionBuffAdd(bool showMessage) {
    if (showMessage) ShowRoadBonus(*this, UIMarkup::greenColor, "+ ");
    TellEach<WonderHelper>(*this, [](auto& wonder) { wonder.AddWonderRoadBonus(); });
    TellEach<CannonHelper, DoDamageAoEHelper>(*this, [=](auto& gun) { gun.OnRoadConnectionBuffAdd(showMessage); });
}

void EntityController::OnRoadConnectionBuffRemove(bool showMessage) {
    if (showMessage) ShowRoadBonus(*this, UIMarkup::errorColor, "- ");
    TellEach<WonderHelper>(*this, [](auto& wonder) { wonder.RemoveWonderRoadBonus(); });
    TellEach<CannonHelper, DoDamageAoEHelper>(*this, [=](auto& gun) { gun.OnRoadConnectionBuffRemove(showMessage); });
}

int EntityController::GetWonderRoadBonus(bool withTechModifier) const {
    // The town hall's answer takes no tech modifier, so withTechModifier matters for wonders only.
    if (const auto* townHall = Get<TownHallHelper>()) return townHall->GetWonderRoadBonus();
    return AskFirst<WonderHelper>(*this, 0, [=](auto& wonder) { return wonder.GetWonderRoadBonus(withTechModifier); });
}

}  // namespace game
