#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/SmallerDictionary.h"

namespace game {

class BXmlDocument;
struct BXmlNode;
struct BXmlNodeIterator;

// A bundle's name in older clients, and which of its files is still good.
struct LegacyBundleConfig {
    std::string name, version, contentHashV3;

    using Ptr = std::shared_ptr<const LegacyBundleConfig>;
    static Ptr GetByXml(const BXmlNode& node);
    static SmallerDictionary<std::string, Ptr> GetManyByXml(const BXmlNodeIterator& nodes);
};

// The index of the bundles that older clients have downloaded. Main thread only.
struct LegacyBundleCache {
    struct CacheRecord {
        std::string Name, Path, DecompressedChecksum, ContentChecksum;  // the path lies below the cache's folder
    };

    // Reads the index, and gives the folder with the files. An index that can't be read is empty.
    static std::string Initialize();
    static void LoadCacheRecords(const BXmlDocument& document);
    static std::vector<CacheRecord> GetCachedAssetBundleRecords();
    static void Invalidate(const std::string& name, bool printMessage);
    static void Save();  // if something has changed
};

// Takes over what an older client has downloaded, as far as it is still good.
struct BundleMigrator {
    static void Migrate();
};

}  // namespace game
