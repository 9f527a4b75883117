#pragma once

#include <cstdint>
#include <string>

#include "battle/session/windows/BattleUI.h"

namespace game {

// One button of the deploy tray. The tray says what it stands for and whether it is selected; the slot decides how
// that looks, counts its units on the field, and runs a launcher's countdown.
class DeployTroopsSlotController : public engine::Controller {
  public:
    enum class Kind : uint8_t { Empty, Rally, Launcher, Tactic, Troop, General, Ability, MercenaryArmy, DonatedTroops };

    engine::Bound<engine::SceneObject> m_defaultContainer{this, "defaultContainer"};
    engine::Bound<ArmyPicture> m_picture{this, "picture"};
    engine::Bound<engine::Image> m_BackSprite{this, "backSprite"}, m_selectedSprite{this, "selectedSprite"};
    engine::Bound<engine::Label> m_countLabel{this, "countLabel"}, m_aliveLabel{this, "aliveLabel"};
    engine::Bound<engine::Label> m_cooldownLabel{this, "cooldownLabel"}, m_airDeployedLabel{this, "airDeployedLabel"};
    engine::Bound<engine::SceneObject> m_aliveLabelback{this, "labelBack"};
    engine::Bound<engine::SceneObject> airReturnAnimation{this, "airReturnAnimation"};
    engine::Bound<engine::SceneObject> m_missileSiloContainer{this, "missileSiloContainer"};
    engine::Bound<engine::SceneObject> m_missileSiloEffectContainer{this, "missileSiloEffectContainer"};
    engine::Bound<engine::Image> m_missileSiloButtonSprite{this, "missileSiloButtonSprite"};
    engine::Bound<engine::Label> m_missileSiloCountdownLabel{this, "missileSiloCountdownLabel"};
    engine::Bound<engine::SceneObject> m_generalSpellContainer{this, "generalSpellContainer"};
    engine::Bound<engine::Image> m_spellSprite{this, "spellSprite"}, m_spellDisabledSprite{this, "spellDisabledSprite"};

    void Reset();  // an empty place
    void Set(Kind kind, TagEnum type, int32_t level = 1);
    void SwitchToGeneralAbility(TagEnum ability);
    void Disable();  // an ability whose general has fallen

    Kind GetKind() const { return m_kind; }
    TagEnum GetTagType() const { return m_type; }
    TagEnum spellTag() const;  // NULL_TAG unless it casts a tactic
    int32_t GetLevel() const { return m_level; }
    int32_t GetCount() const { return m_count; }
    bool GetIsEnabled() const { return m_kind != Kind::Empty && !m_isDisabled; }
    bool IsSelected() const { return m_isSelected; }
    bool IsAirUnit() const;

    void SetSelected(bool selected);
    void MarkDropped();  // the mercenaries or the donated troops, who go all at once
    bool UpdateCount();  // from the army or the inventory; true: it has changed
    void UpdateUI();
    void FlashSlot();
    void SetSpriteRadialFill(float share) { m_spellSprite->SetFillAmount(engine::Clamp01(share)); }
    void OnClickHandler();  // launches missiles; the tray handles other taps

    static int32_t GetActiveTroopCount(TagEnum kind);
    static double GetMissileLaunchWaitTime();

    void FixedUpdate() override;
    void Update(float seconds) override;

  private:
    int32_t ReadCount() const;
    int32_t CountAlive() const;
    bool IsAvailable() const;
    void UpdateSprite();
    void UpdateAbility();
    void UpdateLabels();
    void UpdateAirLabels();
    void ShowCooldown(double seconds);
    void ShowLauncher(const char* state);

    Kind m_kind = Kind::Empty;
    TagEnum m_type{};
    int32_t m_level = 0, m_count = 0, m_storedAlive = 0;
    bool m_isSelected = false, m_isDisabled = false, m_isDropped = false, m_hadDefensiveBonus = false;
    bool m_justFinishedCooldown = false;
    bool m_missileLaunched = false, m_isLauncherReady = false;
    double m_missileLaunchTimer = 0;  // seconds until it may fire
    engine::TaskHandle m_flash;
};

}  // namespace game
