#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace game {

// When a graphics bundle is needed. The gates open in this order.
enum class LoadingGate : int32_t { install = 0, off_rails = 1, bronze = 2, preload = 3 };
inline constexpr size_t LOADING_GATE_COUNT = 4;

// The forms in which bundles are published, and what they are made of.
struct BundleUtil {
    enum class BundleType : int32_t { Building, Unit, UIAtlas, UIImage, UITemplate, UIFont, Audio, Tileset, Splash };
    enum class Compression : int32_t { DXT = 0, ETC = 1, PVRTC = 2 };
    enum class Quality : int32_t { HD = 0, SD = 1 };
    enum class Platform : int32_t { Android = 0, IOS = 1, Standalone = 2 };
    struct VariantFlags {
        static constexpr int32_t Compression = 1, Quality = 2, Platform = 4;
    };

    // The form that suits a device. Flags tells which parts a bundle differs in.
    struct Variant {
        BundleUtil::Compression Compression{};
        BundleUtil::Quality Quality{};
        BundleUtil::Platform Platform{};
        int32_t Flags = 0;

        std::string ToString() const;                         // "_ETC_HD"
        std::array<std::string, 8> GetAllFlagCombos() const;  // by flags
    };

    static Compression ConvertDeviceToBundleCompression(int32_t deviceCompression);  // ScalabilityMgr::CompressionType
    // The bundle to download instead, by default instead of the device's own variant.
    static Compression GetPreferredCompressionType(std::optional<Compression> compression = std::nullopt);

    // How the bundles of a type are published.
    static BundleType BundleTypeFromPath(std::string_view assetPath);
    static int32_t BundleVariantsForType(BundleType type);
    static bool IsRVGBundle(BundleType type);
    static bool IsGameBundle(BundleType type);
    static bool UsesMipMaps(BundleType type);
    static bool UsesSeparateAlpha(BundleType type, Compression compression);
};

std::string ToText(BundleUtil::Compression compression);
std::string ToText(BundleUtil::Quality quality);
std::string ToText(BundleUtil::Platform platform);

}  // namespace game
