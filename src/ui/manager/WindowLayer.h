#pragma once

#include <cstdint>

#include "engine/Component.h"

namespace game {

// Keeps a window in its layer. Within a layer, the window that was opened last lies on top.
class WindowLayer final : public engine::Component {
  public:
    enum class Height : uint8_t { Markers, Hud, Windows, Popups, Messages };

    Height height = Height::Windows;

    void OnEnable() override;
};

}  // namespace game
