/*
 * Maps the shader names that packed pictures carry to the game's own shader assets, by one fixed
 * table. GetShaderAssetName searches it, and ReassignShader builds on that: it logs the outcome
 * for a material and tells from the replacement whether blending is additive. Neither function
 * keeps any state, so the order of calls doesn't matter.
 */
#include "content/bundles/UtilShaders.h"

#include <algorithm>

#include "core/log/DBG.h"

namespace game::Util {
namespace {

// Both are views of string literals, which live as long as the program, so a found asset name can
// be handed out without a copy.
struct ShaderAsset {
    std::string_view name, asset;
};
// clang-format off
constexpr ShaderAsset SHADER_ASSETS[] = {
    {"kit2d/PremulVertexColor", "Shaders/PremulVertexColor"},
    {"kit2d/PremulVertexColor_SeparateAlpha", "Shaders/PremulVertexColor_SeparateAlpha"},
    {"kit2d/PremulVertexColorClip", "Shaders/PremulVertexColorClip"},
    {"kit2d/PremulVertexColorClip_SeparateAlpha", "Shaders/PremulVertexColorClip_SeparateAlpha"},
    {"kit2d/BlendVertexColor", "BlendVertexColor"},
    {"kit2d/BlendVertexColor_SeparateAlpha", "BlendVertexColor_SeparateAlpha"},
    {"kit2d/BlendVertexColor_ZDepth2", "Shaders/BlendVertexColor_ZDepth2"},
    {"kit2d/Additive_ZDepth2", "Shaders/AdditiveVertexColor_ZDepth2"},
    {"kit2d/Additive_ZDepth2 1 (needs RenderQueueM component)", "Shaders/AdditiveVertexColor_ZDepth2 1"},
    {"kit2d/Additive_ZDepth2_SeparateAlpha", "Shaders/AdditiveVertexColor_ZDepth2_SeparateAlpha"},
    {"UnitTeamColor", "Shaders/TeamColor"},
    {"UnitTeamColor_Premult", "Shaders/TeamColor_Premult"},
    {"UnitTeamColor_SeparateAlpha", "Shaders/TeamColor_SeparateAlpha"},
    {"UITeamColor", "Shaders/UITeamColor"},
    {"UITeamColor_SeparateAlpha", "Shaders/UITeamColor_SeparateAlpha"},
    {"Unlit/Texture", "Shaders/Unlit-Normal"},
    {"Unlit/Transparent", "Shaders/Unlit - Transparent Colored"},
    {"Unlit/Transparent Colored", "Shaders/Unlit - Transparent Colored"},
    {"Unlit/Transparent Colored_SeparateAlpha", "Shaders/Unlit - Transparent Colored_SeparateAlpha"},
    {"Unlit/Transparent Colored Water", "Shaders/Unlit - Transparent Colored Water"},
    {"Unlit/Blend", "Shaders/Unlit - Blend"},
    {"Unlit/Blend_SeparateAlpha", "Shaders/Unlit - Blend_SeparateAlpha"},
    {"Mobile/Particles/Additive", "Shaders/Mobile-Particle-Add"},
    {"Legacy Shaders/Particles/Additive", "Shaders/Mobile-Particle-Add"},
    {"Mobile/Particles/Additive 1 (needs RenderQueueM component)", "Shaders/Mobile-Particle-Add 1"},
    {"Mobile/Particles/Additive 2 (needs RenderQueueM component)", "Shaders/Mobile-Particle-Add 2"},
    {"Mobile/Particles/Additive 3 (needs RenderQueueM component)", "Shaders/Mobile-Particle-Add 4"},
    {"Mobile/Particles/Alpha Blended", "Shaders/Mobile-Particle-Alpha"},
    {"Particles/Alpha Blended Premultiply", "Shaders/Particle Premultiply Blend"},
    {"Legacy Shaders/Particles/Alpha Blended Premultiply", "Shaders/Particle Premultiply Blend"},
    {"Legacy Shaders/Diffuse", "Shaders/Normal-Diffuse"},
};
// clang-format on

}  // namespace

// Compares whole names, without trimming or partial matches. Several names may share a
// replacement: "Unlit/Transparent" and "Unlit/Transparent Colored" both give "Shaders/Unlit -
// Transparent Colored".
std::string_view GetShaderAssetName(std::string_view shaderName) {
    const auto found = std::ranges::find(SHADER_ASSETS, shaderName, &ShaderAsset::name);
    return found == std::end(SHADER_ASSETS) ? std::string_view() : found->asset;
}

bool ReassignShader(std::string_view material, std::string_view shaderName) {
    // An empty shader name counts as normal blending and is not logged.
    if (shaderName.empty()) return false;
    const std::string_view asset = GetShaderAssetName(shaderName);
    if (asset.empty())
        DBG::Log("[ERROR] Failed to find a shader replacement for material {0}. Current shader: {1}", DBG::ERROR,
                 DBG::World, material, shaderName);
    else
        DBG::Log("Found shader replacement for material {0}. Shader: {1}, Replacement: {2}", DBG::INFO, DBG::Main,
                 material, shaderName, asset);
    // The replacement decides, not the name in the picture. Both tests are needed:
    // "Mobile/Particles/Additive" becomes "Shaders/Mobile-Particle-Add", which only the second one
    // catches. For an unknown shader the asset is empty, so neither matches and the result is
    // false. A new additive shader must contain one of these two texts.
    return asset.find("Additive") != std::string_view::npos || asset.find("Particle-Add") != std::string_view::npos;
}

}  // namespace game::Util
