/*
 * Fills the information window for an entity that stands in the city, or for a kind of which there
 * may be no example. SetGameObject does the work for both; SetGameObjectSimple first creates an
 * entity from its configuration, gives it a level, shows it and dismisses it again.
 */
#include "app/Main.h"
#include "content/MiscMessageMgr.h"
#include "engine/Pending.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "presentation/EntityFactory.h"
#include "ui/InfoBarData.h"
#include "ui/InfoWinController.h"
#include "ui/UIImageConfig.h"
#include "world/Age.h"
#include "world/EntityController.h"

// The page of an entity, or of a kind.
namespace game {
namespace {

constexpr engine::Vector2 ICON_ROOM{260, 210};

std::string MakeEntityTitle(const EntityController& ec) {
    const std::string name = ec.GetDisplayName();
    // The town hall shows its age in place of a level. Other entities show a level if they can be
    // upgraded, and a coalition shows one even if it can't.
    if (ec.HasTag(TagEnum::town_hall)) return name + " (" + Age::GetAgeName(ec.GetAge()) + ")";
    if (!ec.IsUpgradable() && !ec.HasTag(TagEnum::coalition)) return name;
    return name + " (" + MiscMessageMgr::GetWithLoc("action_sub_level") + " " + std::to_string(ec.GetLevel()) + ")";
}

}  // namespace

void InfoWinController::SetGameObject(EntityController& ec, bool simple) {
    m_entityType = ec.entityId;
    ResetInfoWindow();
    descriptionLabel->SetText(ec.GetDescription());
    SetTitle(MakeEntityTitle(ec));
    iconBacking->SetActive(true);
    Util::SetUISprite(ec, *iconSprite, *iconParent, iconSprites, UIImageConfig::Get(ec.entityId).get(), 1, simple);
    Util::FitUISprite(*iconSprite, *iconParent, ICON_ROOM);
    FillUnits(ec, simple);
    ResetInfoBars();
    PENDING("wonders: as a kind they show a summary of their own");
    BuildInfoBars(*statTopPanel, *soloInfoBarGrid, *soloInfoBar, ec.GetInfoBarDataList(false, simple));
    // This has to follow ResetInfoWindow, which hides the button and clears its key.
    if (ec.HasTag(TagEnum::wonder) || ec.HasTag(TagEnum::coalition)) SetMoreInfo(ec.entityId);
}

void InfoWinController::FillUnits(EntityController&, bool) {
    PENDING("army: what barracks, castles, academies, strongholds, mercenary camps and gates hold");
}

void InfoWinController::SetGameObjectSimple(TagEnum tag, int level, double secondsLeft) {
    EntityController* ec = Main::pm() ? EntityFactory::CreateEntityByConfig(tag, *Main::pm()) : nullptr;
    if (!ec) return;
    // An event building never shows less than the player's scaled level: asked for 3 with a scaled
    // level of 5, it shows 5.
    if (ec->IsEventBuilding()) level = std::max(level, Main::pm()->GetScaledEntityLevel());
    ec->SetLevel(level);
    ec->SetNonPersistentItemStats(level);
    PENDING("event buildings: how long they stay, and their boosts; coalitions in a war");
    // Negative seconds ask for the simple page; zero or more ask for the full one.
    SetGameObject(*ec, secondsLeft < 0);
    EntityFactory::DismissObject(*ec);
}

}  // namespace game
