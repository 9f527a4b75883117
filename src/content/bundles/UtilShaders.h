#pragma once

#include <string_view>

// Packed pictures name the shader that they were painted for. The game draws them with one of its own.
namespace game::Util {

// Which of its own replaces a shader; empty for a name that it doesn't know. Letter case counts.
std::string_view GetShaderAssetName(std::string_view shaderName);

// Returns true for additive blending. A name without a replacement is logged, and drawn with normal blending.
bool ReassignShader(std::string_view material, std::string_view shaderName);

}  // namespace game::Util
