#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "engine/Math.h"

// Finger and mouse records. They are updated in place while the touch lasts.
// Positions are pixels from the lower left corner.
namespace game {

// The layers that a touch can be on.
struct InputLayers {
    static constexpr int HUD = 5;          // windows and the HUD
    static constexpr int UITemplates = 6;  // widgets attached to entities: picks, bars, arrows
};

struct IInput {
    engine::Vector2 OriginalPosition, Position;
    engine::Vector2 DeltaPosition;  // since the last observation
    double TimeOfOrigin = 0;        // game time
    float DeltaTime = 0;
    int32_t Id = 0;

    virtual ~IInput() = default;
    // Whether it is over a touchable widget of the layer, or of one of several.
    bool IsOnLayer(int layer) const { return IsOnLayerMask(1u << (layer & 31)); }
    bool IsOnLayerMask(uint32_t layerMask) const;
    // Whether the HUD or a window lies there. An open window covers the city even where a guided step leaves none of
    // its widgets touchable.
    bool IsKeptFromCity() const;
};

enum class FingerState : uint8_t { Placed, Stationary, Moved, Lifted };

struct Finger : IInput {
    FingerState State = FingerState::Placed;
};

enum class MouseButton : uint8_t { Left, Right, Middle, Simulated };

struct MouseClick : IInput {
    MouseButton Button;
    MouseClick(MouseButton button, engine::Vector2 position);
};

struct Mouse {
    engine::Vector2 Position, DeltaPosition;
    float DeltaTime = 0;
    float DeltaScroll = 0;  // 0.1 a notch, up is positive
    SmallerDictionary<MouseButton, std::shared_ptr<MouseClick>> Clicks;
};

// All inputs of a frame together. There is one, filled anew every frame: read it during the event.
struct Gesture {
    using InputList = std::vector<std::shared_ptr<IInput>>;

    engine::Vector2 Position;    // average
    engine::Vector2 DeltaSwipe;  // average movement
    float DeltaTime = 0;
    float DeltaPinch = 0;  // 1: the distances stayed; below 1 the fingers moved apart
    InputList Inputs;

    void Reset(float deltaTime);
    engine::Vector2 OriginalPosition() const;
    auto begin() const { return Inputs.begin(); }
    auto end() const { return Inputs.end(); }
};

}  // namespace game
