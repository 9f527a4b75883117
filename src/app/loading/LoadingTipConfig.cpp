/*
 * Reads tips from the configuration and picks a random one for an age.
 */
#include "app/loading/LoadingTipConfig.h"

#include "config/bxml/UtilBXml.h"
#include "content/texts/LocMgr.h"
#include "core/random/UtilRandom.h"

namespace game {

std::string LoadingTipConfig::GetText() const {
    return LocMgr::Get(textID);
}

std::vector<LoadingTipConfig> LoadingTipConfig::GetManyByXml(const BXmlNode& tips) {
    std::vector<LoadingTipConfig> result;
    for (BXmlNode tip : tips.FindChildren("tip")) {
        // A tip without maxAge gets 0 and so suits no age above 0.
        result.push_back({Util::BXmlLocID(tip, "text", "textID", true), Util::BXmlInt(tip, "minAge", 0),
                          Util::BXmlInt(tip, "maxAge", 0), Util::BXmlString(tip, "image", "")});
    }
    return result;
}

// Both age limits count: a tip for 10 to 12 suits 12 but not 13. The result points to an element
// of tips, so the caller must keep those alive.
const LoadingTipConfig* LoadingTipConfig::Choose(const Tips& tips, int32_t age) {
    std::vector<const LoadingTipConfig*> eligible;
    for (const auto& tip : tips)
        if (tip->minAge <= age && age <= tip->maxAge) eligible.push_back(tip.get());
    if (eligible.empty()) return nullptr;
    return eligible[static_cast<size_t>(Util::RandomRange(0, static_cast<int32_t>(eligible.size())))];
}

}  // namespace game
