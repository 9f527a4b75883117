/*
 * Turns the configuration's groups of bundles into one flat list. GetManyByXml reads what a
 * group's bundles have in common, and GetByXml combines it with each bundle's own attributes. An
 * unknown name or a variant out of range throws, which gives up the whole list rather than one
 * bundle.
 */
#include "content/bundles/BundleConfig.h"

#include <string_view>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "core/log/Errors.h"

namespace game {
namespace {

// The value whose name the attribute has, exactly.
template <class E, size_t N>
E ReadBundleValue(const BXmlNode& node, std::string_view attribute, const std::string_view (&names)[N]) {
    const std::string_view name = node.FindAttributeValue(attribute);
    // The position in names becomes the enumerator's value, so callers must list the names in the
    // enum's order: "vexa" at index 1 gives Format::vexa.
    for (size_t i = 0; i < N; ++i)
        if (names[i] == name) return static_cast<E>(i);
    throw ArgumentError("a bundle's " + std::string(attribute) + " can't be \"" + std::string(name) + "\"");
}

}  // namespace

std::shared_ptr<const BundleConfig> BundleConfig::GetByXml(const BXmlNode& node, bool active, LoadingGate loadingGate,
                                                           Threads threads) {
    auto bundle = std::make_shared<BundleConfig>();
    bundle->active = active;
    bundle->name = Util::BXmlString(node, "name", "");
    bundle->version = Util::BXmlString(node, "version", "");
    bundle->format = ReadBundleValue<Format>(node, "format", {"rvg", "vexa"});
    bundle->variantFlags = Util::BXmlInt(node, "variantFlags", 0);
    // Accepts 0 to 7, the values that fit into three bits.
    if (bundle->variantFlags < 0 || bundle->variantFlags > 7) throw ArgumentError("no such variant of " + bundle->name);
    bundle->size = Util::BXmlLong(node, "size", 0);
    bundle->loadingGate = loadingGate;
    bundle->threads = threads;
    return bundle;
}

std::vector<std::shared_ptr<const BundleConfig>> BundleConfig::GetManyByXml(const BXmlNodeIterator& groups) {
    // Keeps the document's order; inactive groups aren't moved to the end here.
    std::vector<std::shared_ptr<const BundleConfig>> bundles;
    for (const BXmlNode group : groups) {
        // A group that doesn't say so is inactive, but its gate and threads must still be valid
        // names.
        const bool active = Util::BXmlBool(group, "active", false);
        const auto gate =
            ReadBundleValue<LoadingGate>(group, "loadingGate", {"install", "off_rails", "bronze", "preload"});
        const auto threads = ReadBundleValue<Threads>(group, "threads", {"all", "single"});
        for (const BXmlNode node : group.FindChildren("bundle"))
            bundles.push_back(GetByXml(node, active, gate, threads));
    }
    return bundles;
}

}  // namespace game
