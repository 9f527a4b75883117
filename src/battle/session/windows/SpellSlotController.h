#pragma once

#include <string>

#include "battle/session/windows/BattleUI.h"

namespace game {

// The tray's button for a tactic that is never used up. The tray selects it.
class SpellSlotController : public engine::Controller {
  public:
    static constexpr engine::Color UNAVAILABLE_TINT{0.75f, 0.75f, 0.75f, 0.5f};

    engine::Bound<engine::Image> m_frontSprite{this, "frontSprite"}, m_BackSprite{this, "backSprite"};
    engine::Bound<engine::Image> m_selectedSprite{this, "selectedSprite"};
    engine::Bound<engine::Label> m_cooldownLabel{this, "cooldownLabel"};

    void Init(TagEnum tactic);
    TagEnum GetName() const { return m_name; }
    TagEnum GetTroopGate() const;
    bool GetIsEnabled() const { return m_name != TagEnum::NULL_TAG; }
    void SetSelected(bool selected);
    void UpdateUI();
    void UpdateSprite();

    static std::string GetImageId(TagEnum tactic);  // one nation has a rally of its own
    static void ShowSelection(engine::Image& highlight, bool isSelected);

  private:
    TagEnum m_name{};
    bool m_isSelected = false;
};

// Refills the bar on its object after each press, and says when the button may fire again.
class SpellCooldown : public engine::Component, public engine::TouchTarget {
  public:
    float coolTimeMax = 0.5f;

    bool IsUseSpell();  // true when it may fire, which restarts the cooldown
    void Fire() { IsUseSpell(); }

    void Start() override { coolTime = coolTimeMax; }
    void Update(float seconds) override;
    void OnPress(bool) override { Fire(); }

  private:
    float coolTime = 0;
};

}  // namespace game
