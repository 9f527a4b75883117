#pragma once

#include <string_view>
#include <vector>

#include "battle/session/windows/DeployTroopsSlotController.h"
#include "battle/session/windows/SelectedTroopWinController.h"
#include "battle/session/windows/SpellSlotController.h"

namespace game {

class TroopModel;

// The strip of buttons that chooses what the next tap on the battlefield puts down. It hands the choice to the army or
// to the tactics; the battle's input does the rest.
class DeployTroopsWinController : public engine::Controller {
  public:
    using Slot = DeployTroopsSlotController;
    static constexpr size_t NUM_SLOTS = 40, MIN_NUM_SLOTS = 14;

    engine::Bound<engine::SceneObject> grid{this, "grid"}, slot{this, "slot"};
    engine::Bound<engine::ScrollView> clippingWin{this, "clippingWin"};
    engine::Bound<engine::SceneObject> spellGrid{this, "spellGrid"}, spellSlot{this, "spellSlot"};
    engine::Bound<SelectedTroopWinController> selectedTroopWin{this, "selectedTroopWin"};
    engine::Bound<engine::Label> instructionLabel{this, "instructionLabel"};

    void Init();
    void OnOpen();  // fills it for the army of this attack
    void Reset();

    void SetSelectedSlot(Slot& chosen);
    void SetSelectedSlot(std::string_view name);
    void SetSelectedSpellSlot(SpellSlotController& chosen);
    void UnselectAll();
    void QueueSpellToCast(TagEnum tactic);

    void UpdateAllTroopUI();
    void UpdateAllSpellUI();
    void FlashUnitSlot(TagEnum kind);
    void OnDonatedTroopsDeployed() { MarkDropped(Slot::Kind::DonatedTroops); }
    void OnMercenaryArmyDeployed() { MarkDropped(Slot::Kind::MercenaryArmy); }
    void DisableGeneralAbility(TagEnum ability);
    static int32_t GetNumTransportsAliveInCombat();

    void OnEnable() override;
    void OnDisable() override;
    void Update(float seconds) override;

  private:
    void AddSpell(TagEnum tactic);
    void FillSlots();
    Slot* AddSlot(Slot::Kind kind, TagEnum type, int32_t level = 1);  // null: the tray is full
    Slot* AddArmySlot(const TroopModel& entry);
    Slot* FindSlot(Slot::Kind kind, TagEnum type = TagEnum::NULL_TAG) const;
    void MarkDropped(Slot::Kind kind);
    void DropSelection();
    void UpdateInstruction();
    void HandleOnTroopDeployed(TagEnum kind);
    void HandleOnTroopDeath(TagEnum kind);

    std::vector<engine::Ref<Slot>> m_slotControllers;
    std::vector<engine::Ref<SpellSlotController>> m_spellSlotControllers;
    size_t m_filledSlots = 0;
    engine::Ref<Slot> m_selectedSlot, m_defaultSlot;
    engine::Ref<SpellSlotController> m_selectedSpellSlot;
    bool m_cooldownRefresh = false;  // something cooled down in the last frame
};

}  // namespace game
