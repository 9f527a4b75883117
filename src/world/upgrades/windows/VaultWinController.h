/*
 * Declares the window that fills and empties a vault. Show must be called before the rest has any
 * effect, as it sets the entity from which the methods get their vault; the widgets are bound by
 * names equal to their fields.
 */
#pragma once

#include "engine/Ref.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;
class VaultHelper;
enum class TagEnum : uint16_t;

// The vault: three buttons that fill it, and one that empties it.
class VaultWinController : public WindowController {
  public:
    engine::Bound<engine::Label> vaultBodyLabel{this, "vaultBodyLabel"};
    engine::Bound<engine::Label> contentsLabel{this, "contentsLabel"};
    engine::Bound<engine::Label> withdrawAvailableLabel{this, "withdrawAvailableLabel"};
    engine::Bound<engine::SceneObject> depositPanel{this, "depositPanel"};
    engine::Bound<engine::SceneObject> vaultFullLabel{this, "vaultFullLabel"};
    engine::Bound<engine::Button> depositFoodButton{this, "depositFoodButton"};
    engine::Bound<engine::Button> depositGoldButton{this, "depositGoldButton"};
    engine::Bound<engine::Button> depositOilButton{this, "depositOilButton"};
    engine::Bound<engine::Label> foodDepositValueLabel{this, "foodDepositValueLabel"};
    engine::Bound<engine::Label> goldDepositValueLabel{this, "goldDepositValueLabel"};
    engine::Bound<engine::Label> oilDepositValueLabel{this, "oilDepositValueLabel"};
    engine::Bound<engine::Button> withdrawButton{this, "withdrawButton"};
    engine::Bound<engine::Label> withdrawTitleLabel{this, "withdrawTitleLabel"};

    void Init() override;
    void Update(float seconds) override;

    void Show(EntityController& vault);
    void UpdateUI();
    // Takes the vault's whole capacity or nothing.
    void Deposit(TagEnum resource);  // asks for what is missing
    void OnWithdrawClick();

  private:
    VaultHelper* Vault() const;
    // Refreshes the countdown and the withdraw title, and nothing else.
    void UpdateTimer();
    // The paid way out, once the player has said yes.
    void EarlyWithdrawal();
    // Tells the player if the amount doesn't fit.
    bool StorageCheck(int amount, TagEnum resource) const;

    // A reference that can turn null while the window is open, so go through Vault() first.
    engine::Ref<EntityController> ec;
};

}  // namespace game
