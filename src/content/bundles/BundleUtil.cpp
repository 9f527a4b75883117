#include "content/bundles/BundleUtil.h"

#include <string_view>
#include <utility>

#include "app/lifecycle/ScalabilityMgr.h"
#include "config/settings/PresentationSettings.h"
#include "content/bundles/BundleReplacer.h"
#include "core/log/Errors.h"

namespace game {
namespace {

// How bundles of a type are published.
struct BundleTypeRules {
    std::string_view path;  // assets that lie there are of this type
    int32_t variants;
    bool isContainer, isGameBundle, usesMipMaps, separatesAlpha;  // the last with ETC only
};
using Flags = BundleUtil::VariantFlags;
constexpr BundleTypeRules BUNDLE_TYPE_RULES[] = {
    {"/Art/Game/Buildings/", Flags::Compression | Flags::Quality, true, true, true, true},
    {"/Art/Game/Units/", Flags::Compression | Flags::Quality, true, true, true, true},
    {"/Art/Game/UI/atlas_", Flags::Compression | Flags::Quality, true, true, false, true},
    {"/Art/Game/UI/image_", Flags::Compression | Flags::Quality, true, true, false, false},
    {"/Art/Game/UI/template_", Flags::Platform, false, true, false, false},
    {"/Art/Game/UI/font_", Flags::Platform, false, true, false, false},
    {"/Art/Game/Audio/", Flags::Platform, false, true, false, false},
    {"/Art/Game/Other/tileset_", Flags::Compression | Flags::Platform, false, true, true, false},
    {"/Art/EventSys/", Flags::Compression | Flags::Quality, true, false, false, false},
};

const BundleTypeRules& RulesOf(BundleUtil::BundleType type) {
    const auto index = static_cast<size_t>(type);
    if (index >= std::size(BUNDLE_TYPE_RULES)) throw ArgumentError("Unknown bundle type!");
    return BUNDLE_TYPE_RULES[index];
}

template <size_t N>
std::string NameOfValue(const char* const (&names)[N], int32_t value) {
    return value >= 0 && value < static_cast<int32_t>(N) ? names[value] : std::to_string(value);
}

}  // namespace

std::string ToText(BundleUtil::Compression compression) {
    return NameOfValue({"DXT", "ETC", "PVRTC"}, static_cast<int32_t>(compression));
}
std::string ToText(BundleUtil::Quality quality) {
    return NameOfValue({"HD", "SD"}, static_cast<int32_t>(quality));
}
std::string ToText(BundleUtil::Platform platform) {
    return NameOfValue({"Android", "IOS", "Standalone"}, static_cast<int32_t>(platform));
}

std::string BundleUtil::Variant::ToString() const {
    std::string suffix;
    if (Flags & VariantFlags::Compression) suffix += "_" + ToText(Compression);
    if (Flags & VariantFlags::Quality) suffix += "_" + ToText(Quality);
    if (Flags & VariantFlags::Platform) suffix += "_" + ToText(Platform);
    return suffix;
}

std::array<std::string, 8> BundleUtil::Variant::GetAllFlagCombos() const {
    std::array<std::string, 8> suffixes;
    Variant variant = *this;
    for (variant.Flags = 0; variant.Flags < 8; ++variant.Flags)
        suffixes[static_cast<size_t>(variant.Flags)] = variant.ToString();
    return suffixes;
}

BundleUtil::Compression BundleUtil::ConvertDeviceToBundleCompression(int32_t deviceCompression) {
    switch (static_cast<ScalabilityMgr::CompressionType>(deviceCompression)) {
        case ScalabilityMgr::CompressionType::PVRTC:
            return Compression::PVRTC;
        case ScalabilityMgr::CompressionType::DXT:
            return Compression::DXT;
        default:
            return Compression::ETC;
    }
}

BundleUtil::Compression BundleUtil::GetPreferredCompressionType(std::optional<Compression> compression) {
    const Compression wanted = compression.value_or(
        ConvertDeviceToBundleCompression(static_cast<int32_t>(ScalabilityMgr::GetDeviceCompression())));
    if (!BundleReplacer::IsEnabled()) return wanted;
    const Compression* replacement = GlobalVars::BundleReplacementConfig->OldToNewMap.Find(wanted);
    return replacement ? *replacement : wanted;
}

BundleUtil::BundleType BundleUtil::BundleTypeFromPath(std::string_view assetPath) {
    for (size_t i = 0; i < std::size(BUNDLE_TYPE_RULES); ++i)
        if (assetPath.find(BUNDLE_TYPE_RULES[i].path) != assetPath.npos) return static_cast<BundleType>(i);
    throw ArgumentError("Cannot determine bundle type from folder name!");
}
int32_t BundleUtil::BundleVariantsForType(BundleType type) {
    return RulesOf(type).variants;
}
bool BundleUtil::IsRVGBundle(BundleType type) {
    return RulesOf(type).isContainer;
}
bool BundleUtil::IsGameBundle(BundleType type) {
    return RulesOf(type).isGameBundle;
}
bool BundleUtil::UsesMipMaps(BundleType type) {
    return RulesOf(type).usesMipMaps;
}
bool BundleUtil::UsesSeparateAlpha(BundleType type, Compression compression) {
    return compression == Compression::ETC && RulesOf(type).separatesAlpha;
}

}  // namespace game
