#pragma once

#include <cstdint>
#include <string>

#include "engine/Component.h"
#include "engine/ui/TemplateSettings.h"
#include "engine/ui/TouchArea.h"

namespace engine {
class Image;
}

namespace game {

// A picture with a look for each state of what it stands for. It shows as locked while its touches are switched off.
class UIMultistateImageButton : public engine::Component, public engine::TouchTarget, public engine::TemplateSettings {
  public:
    enum class ImageButtonState : uint8_t { NORMAL, LOCKED, COMPLETED, PROGRESS };

    engine::Ref<engine::Image> target;
    std::string normalSprite, lockedSprite, completedSprite, progressSprite;

    ImageButtonState state() const { return m_state; }
    void state(ImageButtonState value);
    bool isEnabled() const;
    void isEnabled(bool value);
    void UpdateImage();

    void ReadSettings(const engine::TemplateAttributes& attributes) override;
    void Awake() override;
    void OnEnable() override { UpdateImage(); }
    void OnCloned(const engine::CloneMap& map) override;
    void OnPress(bool pressed) override;

  private:
    ImageButtonState m_state = ImageButtonState::NORMAL;
};

}  // namespace game
