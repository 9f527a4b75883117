#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "content/bundles/BundleUtil.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// One graphics bundle of the configuration's list.
struct BundleConfig {
    enum class Format : int32_t {
        rvg = 0,   // an asset container of our own
        vexa = 1,  // a bundle of the engine
    };
    enum class Threads : int32_t { all = 0, single = 1 };
    using LoadingGate = game::LoadingGate;

    bool active = false;  // inactive ones come last, may fail, and can't be found by name
    std::string name, version;
    Format format{};
    int32_t variantFlags = 0;
    int64_t size = 0;  // bytes to download
    LoadingGate loadingGate{};
    Threads threads{};  // how many may fetch it at once

    static std::shared_ptr<const BundleConfig> GetByXml(const BXmlNode& node, bool active, LoadingGate loadingGate,
                                                        Threads threads);
    static std::vector<std::shared_ptr<const BundleConfig>> GetManyByXml(const BXmlNodeIterator& groups);
};

}  // namespace game
