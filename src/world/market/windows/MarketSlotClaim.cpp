#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/ActionWinController.h"
#include "ui/popups/GlobalMessage.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/windows/ConfirmationOverlay.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/rules/UtilItemKinds.h"
#include "world/upgrades/UpgradeHelper.h"

// Buildings that the player owns already are placed instead of being bought.
namespace game {

void MarketSlotController::BeginInventoryClaim() {
    const TagEnum house = m_type == TagEnum::house ? Util::GetHouseInInventory() : TagEnum::NULL_TAG;
    const TagEnum kind = house == TagEnum::NULL_TAG ? m_type : house;
    int32_t level = 1;
    const JsonValue* mail = Main::player()->GetInventoryMail(Tag::GetStringFromTag(kind), level);
    if (!mail) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    const std::string mailId = (*mail)["id"].ToText();
    const std::string key = PlayerInventory::ItemKeyOf(*mail);

    EntityController* building = nullptr;
    m_confirmationOverlay = Util::StartClaimBuilding(kind, level, building, false);
    m_inventoryBuilding = building;
    if (!m_confirmationOverlay) return;
    m_confirmationOverlay->SetConfirmationAction(
        Later(&MarketSlotController::ConfirmInventoryClaim, level, mailId, key));
    m_confirmationOverlay->SetCancelAction(Later(&MarketSlotController::EndInventoryClaim, true));
}

void MarketSlotController::ConfirmInventoryClaim(int level, const std::string& mailId, const std::string& key) {
    if (!m_inventoryBuilding) return;
    EntityController& building = *m_inventoryBuilding;
    if (!Util::BuildingPlacementAllowed(building))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_cant_place"));
    const bool isBlessing = building.HasTag(TagEnum::blessing);
    if (isBlessing && building.HasTag(TagEnum::expedition_blessing)) building.SetLevel(level);
    if (!isBlessing && !building.HasTag(TagEnum::boost)) building.SetLevel(0);
    const bool isFirst = !TagQuery::FirstOfKind(building.entityId);
    building.OnCompletePurchase(true, 0, true, 0, true, false);
    if (auto* upgrade = building.Get<UpgradeHelper>(); upgrade && !building.HasTag(TagEnum::shipment))
        upgrade->DoFreeBuyThrough(false);
    if (building.HasTag(TagEnum::building) || building.HasTag(TagEnum::wall)) {
        if (Util::IsEventBuilding(building.entityId) && building.GetLevel() < Main::pm()->GetScaledEntityLevel())
            building.SetLevel(Main::pm()->GetScaledEntityLevel());
        for (int i = 1; i < level; ++i) building.LevelUp(false, false, false, false, true);
        if (isFirst) building.ReadyFTUE({}, GuitarPick::Icon::FTUE);
    }
    if (isBlessing) QuestMgr::AddLifetimeStat(TagEnum::boosts_purchased, 1);
    Main::player()->InventoryClaim(mailId, key, 1);
    Main::InsertEntity(building);
    if (isBlessing) Util::ShowOnPurchaseBuildingBuffEffect(building, building.entityId);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("trade_received", building.GetDisplayName()));
    EndInventoryClaim(false);
    AttackHistoryWinController::SetInboxDirty();
}

void MarketSlotController::EndInventoryClaim(bool dismiss) {
    if (m_confirmationOverlay) {
        m_confirmationOverlay->Destroy();
        m_confirmationOverlay->Object().DestroyComponent(m_confirmationOverlay.Get());
        m_confirmationOverlay = nullptr;
    }
    if (dismiss && m_inventoryBuilding) {
        if (m_inventoryBuilding->display) m_inventoryBuilding->display->EndFullFrontal();
        EntityFactory::DismissObject(*m_inventoryBuilding);
    }
    m_inventoryBuilding = nullptr;
    GameInputArbitrator::UnlockSelection(false);
    GameInputArbitrator::DoUnselect(false);
    ActionWinController::SetOnMove(false);
    GlobalVars::isPurchasingBuilding = false;
}

void MarketSlotController::CancelInventoryClaim() {
    if (m_inventoryBuilding) EndInventoryClaim(true);
}

}  // namespace game
