#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "content/container/RVGAsset.h"

namespace game {

// A container of pictures and animations: a table of named entries, and their records. Opening reads the table only;
// no file stays open. Of several entries of one name and type the first counts.
class RVGBundle {
  public:
    using AssetType = RVGAsset::AssetType;
    static constexpr uint32_t RVG_MAGIC = 0x475652;
    static constexpr uint8_t VERSION = 1;

    struct AssetInfo {
        std::string Name;
        AssetType Type{};
        int32_t DataOffset = 0;
    };

    static std::optional<RVGBundle> FromFile(const std::string& path);
    static bool BuildBundle(const std::string& path, std::span<const std::unique_ptr<RVGAsset>> assets);

    int32_t Find(std::string_view name, AssetType type) const;  // -1 when there is none
    std::unique_ptr<RVGAsset> LoadAsset(std::string_view name, AssetType type) const {
        return LoadAsset(Find(name, type));
    }
    std::unique_ptr<RVGAsset> LoadAsset(int32_t index) const;

    std::string Filename;
    std::vector<AssetInfo> Assets;

  private:
    bool ParseHeader(RVGReader& input);
};

}  // namespace game
