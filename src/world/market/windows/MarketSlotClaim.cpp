/*
 * Runs the placing of a building from the player's inventory, from the tap to its end.
 * BeginInventoryClaim finds the item, starts the claim and sets the two buttons; confirm or cancel
 * then leads to EndInventoryClaim. m_inventoryBuilding and m_confirmationOverlay hold the state in
 * between, and IsClaiming reads the first.
 */
#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/windows/ConfirmationOverlay.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/rules/UtilItemKinds.h"

// Buildings that the player owns already are placed instead of being bought.
namespace game {

void MarketSlotController::BeginInventoryClaim() {
    // The card for houses stands for whichever house the inventory holds; with none, the card's
    // own kind is looked up.
    const TagEnum house = m_type == TagEnum::house ? Util::GetHouseInInventory() : TagEnum::NULL_TAG;
    const TagEnum kind = house == TagEnum::NULL_TAG ? m_type : house;
    int32_t level = 1;
    const JsonValue* mail = Main::player()->GetInventoryMail(Tag::GetStringFromTag(kind), level);
    if (!mail) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    // A string of its own, so that the confirm button doesn't depend on the mail object still
    // being there.
    const std::string key = PlayerInventory::ItemKeyOf(*mail);

    EntityController* building = nullptr;
    m_confirmationOverlay = Util::StartClaimBuilding(kind, level, building, false);
    m_inventoryBuilding = building;
    if (!m_confirmationOverlay) return;
    m_confirmationOverlay->SetConfirmationAction(Later(&MarketSlotController::ConfirmInventoryClaim, key));
    m_confirmationOverlay->SetCancelAction(Later(&MarketSlotController::EndInventoryClaim, true));
}

void MarketSlotController::ConfirmInventoryClaim(const std::string& key) {
    // A claim that can't be completed stays open, with its buttons.
    if (m_inventoryBuilding && Util::CompleteClaimBuilding(*m_inventoryBuilding, key)) EndInventoryClaim(false);
}

void MarketSlotController::EndInventoryClaim(bool dismiss) {
    // Both members are emptied before the call, so during it the card already counts as not
    // claiming.
    Util::EndClaimBuilding(std::exchange(m_confirmationOverlay, nullptr).Get(),
                           std::exchange(m_inventoryBuilding, nullptr).Get(), dismiss);
}

void MarketSlotController::CancelInventoryClaim() {
    if (m_inventoryBuilding) EndInventoryClaim(true);
}

}  // namespace game
