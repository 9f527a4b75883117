/*
 * Reads loading tips from XML and picks a random one among those whose age range holds the given
 * age, both ends included.
 */
#include "app/LoadingTipConfig.h"

#include "config/UtilBXml.h"
#include "core/UtilRandom.h"
#include "engine/Pending.h"

namespace game {

std::string LoadingTipConfig::GetText() const {
    PENDING("the localization manager's text of a number");
    return {};
}

std::vector<LoadingTipConfig> LoadingTipConfig::GetManyByXml(const BXmlNode& tips) {
    std::vector<LoadingTipConfig> result;
    for (BXmlNode tip : tips.FindChildren("tip")) {
        result.push_back({Util::BXmlLocID(tip, "text", "textID", true), Util::BXmlInt(tip, "minAge", 0),
                          Util::BXmlInt(tip, "maxAge", 0), Util::BXmlString(tip, "image", "")});
    }
    return result;
}

// The result points into the caller's tips, so it is valid only while they stay in place; null
// means that no tip fits. With ranges 1 to 3 and 3 to 5, age 3 draws from both and age 6 from
// none.
const LoadingTipConfig* LoadingTipConfig::Choose(std::span<const LoadingTipConfig> tips, int32_t age) {
    std::vector<const LoadingTipConfig*> eligible;
    for (const LoadingTipConfig& tip : tips)
        if (tip.minAge <= age && age <= tip.maxAge) eligible.push_back(&tip);
    if (eligible.empty()) return nullptr;
    return eligible[static_cast<size_t>(Util::RandomRange(0, static_cast<int32_t>(eligible.size())))];
}

}  // namespace game
