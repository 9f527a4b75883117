#include "content/bundles/LegacyBundleCache.h"

#include <filesystem>
#include <fstream>
#include <pugixml.hpp>
#include <utility>

#include "app/lifecycle/ScalabilityMgr.h"
#include "config/bxml/BXmlDocument.h"
#include "config/bxml/BXmlStats.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/BuildVersion.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"

namespace game {
namespace {

struct LegacyCacheState {
    std::string XML_PATH, BXML_PATH;  // the index as text, as the oldest clients have it, and in its binary form
    SmallerDictionary<std::string, LegacyBundleCache::CacheRecord> m_cachedRecords;
    bool dirty = false;
};
LegacyCacheState& LegacyCache() {
    static LegacyCacheState state;
    return state;
}

constexpr const char* LEGACY_ROOT = "AssetBundles";

std::string TextOf(const BXmlNode& record, std::string_view name) {
    return std::string(record.FindChild(name).FirstChild().Name());
}

void AppendText(const BXmlNode& record, std::string_view name, std::string_view text) {
    record.AppendChild(name).AppendChild(text, true);
}

// A damaged index only costs that its bundles are downloaded again.
bool ReadLegacyIndex(const LegacyCacheState& cache, BXmlDocument& document) {
    if (std::filesystem::exists(cache.BXML_PATH)) {
        std::ifstream file(cache.BXML_PATH, std::ios::binary);
        return document.Load(file);
    }
    if (!std::filesystem::exists(cache.XML_PATH)) return true;
    pugi::xml_document xml;
    if (!xml.load_file(cache.XML_PATH.c_str())) return false;
    document.Load(xml);
    return true;
}

}  // namespace

LegacyBundleConfig::Ptr LegacyBundleConfig::GetByXml(const BXmlNode& node) {
    return std::make_shared<const LegacyBundleConfig>(LegacyBundleConfig{Util::BXmlString(node, "name", ""),
                                                                         Util::BXmlString(node, "version", ""),
                                                                         Util::BXmlString(node, "contentHashV3", "")});
}

SmallerDictionary<std::string, LegacyBundleConfig::Ptr> LegacyBundleConfig::GetManyByXml(
    const BXmlNodeIterator& nodes) {
    SmallerDictionary<std::string, Ptr> bundles;
    for (const BXmlNode node : nodes) {
        Ptr bundle = GetByXml(node);
        bundles.Set(bundle->name, bundle);
    }
    return bundles;
}

std::string LegacyBundleCache::Initialize() {
    LegacyCacheState& cache = LegacyCache();
    const std::string base =
        IOUtil::PersistentDataPath() + LEGACY_ROOT + "/" + BuildVersion::AssetBundlesBranch + "/Editor/";
    cache.XML_PATH = base + "AssetBundleCache.xml";
    cache.BXML_PATH = base + "AssetBundleCache.bxml";
    cache.dirty = !std::filesystem::exists(cache.BXML_PATH);
    BXmlDocument document(LEGACY_ROOT);
    if (!ReadLegacyIndex(cache, document))
        DBG::Log("[Bundles] The index of older bundles can't be read: {0}", DBG::ERROR, DBG::System, base);
    LoadCacheRecords(document);
    return base + (ScalabilityMgr::IsLowEndDevice() ? "SD/" : "HD/");
}

void LegacyBundleCache::LoadCacheRecords(const BXmlDocument& document) {
    auto& records = LegacyCache().m_cachedRecords;
    records.Clear();
    for (const BXmlNode record : document.Root().Children()) {
        const bool isWhole = record.FindChild("Path").IsValid() && record.FindChild("DecompressedChecksum").IsValid() &&
                             record.FindChild("Name").IsValid();
        if (!isWhole) continue;
        CacheRecord read{TextOf(record, "Name"), TextOf(record, "Path"), TextOf(record, "DecompressedChecksum"),
                         TextOf(record, "ContentChecksum")};
        records.Set(read.Name, read);
    }
}

std::vector<LegacyBundleCache::CacheRecord> LegacyBundleCache::GetCachedAssetBundleRecords() {
    std::vector<CacheRecord> records;
    for (const auto& [name, record] : LegacyCache().m_cachedRecords) records.push_back(record);
    return records;
}

void LegacyBundleCache::Invalidate(const std::string& name, bool printMessage) {
    LegacyCacheState& cache = LegacyCache();
    if (!cache.m_cachedRecords.Remove(name)) return;
    cache.dirty = true;
    if (printMessage) DBG::Log("Invalidating " + name);
}

void LegacyBundleCache::Save() {
    LegacyCacheState& cache = LegacyCache();
    if (!std::exchange(cache.dirty, false)) return;
    BXmlDocument document(LEGACY_ROOT);
    for (const auto& [name, record] : cache.m_cachedRecords) {
        const BXmlNode node = document.Root().AppendChild("AssetBundle");
        AppendText(node, "Path", record.Path);
        AppendText(node, "Name", record.Name);
        AppendText(node, "DecompressedChecksum", record.DecompressedChecksum);
        AppendText(node, "ContentChecksum", record.ContentChecksum);
    }
    IOUtil::FileWriter file = IOUtil::OpenWrite(cache.BXML_PATH);
    document.Save(file, false);
    if (!file.Close()) DBG::Log("Couldn't save asset bundle cache: {0}!", DBG::ERROR, DBG::System, cache.BXML_PATH);
}

}  // namespace game
