/*
 * Fills the info window for one entity, either a given one or one created from its config for the
 * length of the call. Both ways end in ShowEntity, which resets the window before it sets the
 * texts, the picture, the units and the figures. They differ in the return target handed to the
 * units' list: the address of a given entity, or a tag with a level where the page stands for a
 * kind.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/GlobalExpirationData.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "progression/wonders/UtilWonders.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/InfoWinController.h"
#include "ui/toolkit/UIImageConfig.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"

// The page of an entity, or of a kind.
namespace game {
namespace {

constexpr engine::Vector2 ICON_ROOM{260, 210};

std::string MakeEntityTitle(const EntityController& ec) {
    const std::string name = ec.GetDisplayName();
    if (ec.HasTag(TagEnum::town_hall)) return name + " (" + Age::GetAgeName(ec.GetAge()) + ")";
    // Coalitions get a level in their title even when they can't be upgraded; at level 4 the title
    // is the name, then the word for level and 4 in brackets.
    if (!ec.IsUpgradable() && !ec.HasTag(TagEnum::coalition)) return name;
    return name + " (" + MiscMessageMgr::GetWithLoc("action_sub_level") + " " + std::to_string(ec.GetLevel()) + ")";
}

InfoReturnTarget ReturnToKind(TagEnum kind, int level) {
    return {.overrideTag = kind, .simple = true, .overrideLevel = level};
}

}  // namespace

void InfoWinController::SetGameObject(EntityController& ec, bool simple) {
    const bool isAsKind = simple && ec.HasTag(TagEnum::event_building);  // these pages also list the products
    // The second target holds the entity's address, so it is of use only as long as the entity
    // exists.
    ShowEntity(ec, simple, isAsKind ? ReturnToKind(ec.entityId, ec.GetLevel()) : InfoReturnTarget{.overrideEC = &ec});
}

void InfoWinController::ShowEntity(EntityController& ec, bool simple, const InfoReturnTarget& self) {
    m_entityType = ec.entityId;
    ResetInfoWindow();
    descriptionLabel->SetText(ec.GetDescription());
    SetTitle(MakeEntityTitle(ec));
    iconBacking->SetActive(true);
    Util::SetUISprite(ec, *iconSprite, *iconParent, iconSprites, UIImageConfig::Get(ec.entityId).get(), 1, simple);
    Util::FitUISprite(*iconSprite, *iconParent, ICON_ROOM);
    const bool isWonder = ec.HasTag(TagEnum::wonder);
    // This has to follow FitUISprite, whose result it replaces with the size from the template.
    if ((ec.HasTag(TagEnum::boost) && !isWonder) || ec.HasTag(TagEnum::shipment) || ec.HasTag(TagEnum::coalition))
        iconSprite->SetSize(m_iconSize);  // small emblems
    FillUnits(ec, simple, self);
    ShowStats(isWonder && simple ? Util::FillWonderInfo(*ec.pm, ec.entityId, false)
                                 : ec.GetInfoBarDataList(false, simple));
    if (isWonder || ec.HasTag(TagEnum::coalition)) SetMoreInfo(ToText(ec.entityId));
}

// The entity exists only during this call, so the pages of its units return to the kind, not to the entity.
void InfoWinController::SetGameObjectSimple(TagEnum tag, int level, const GlobalExpirationData* expirationData,
                                            bool hasParliament, bool isWWEnemy) {
    constexpr double AS_CONFIGURED = -1;
    EntityController* ec = Main::pm() ? EntityFactory::CreateEntityByConfig(tag, *Main::pm()) : nullptr;
    if (!ec) return Close();
    // An event building is shown at least at the player's scaled level: 3 becomes 7 if that is 7,
    // while 9 stays 9.
    if (ec->IsEventBuilding()) level = std::max(level, Main::pm()->GetScaledEntityLevel());
    ec->SetLevel(level);
    ec->SetNonPersistentItemStats(level);
    ec->SetWWDotCoalitionData(hasParliament, isWWEnemy);
    ec->SetDuration(expirationData ? expirationData->GetDurationAsMinutes() : AS_CONFIGURED, expirationData != nullptr);
    ShowEntity(*ec, !expirationData, ReturnToKind(tag, level));
    ec->SetEventStats(0, AS_CONFIGURED);
    // ShowEntity reads the entity until it returns, so the entity can go only now.
    EntityFactory::DismissObject(*ec);
}

}  // namespace game
