#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/LocID.h"

namespace game {

// A tip that the loading window shows to players of some ages.
struct LoadingTipConfig {
    LocID textID = LocID::NONE;
    int32_t minAge = 0, maxAge = 0;
    std::string image;

    std::string GetText() const;

    // The "tip" children of the configuration's "tips" node, in their order.
    static std::vector<LoadingTipConfig> GetManyByXml(const BXmlNode& tips);
    using Tips = std::vector<std::shared_ptr<const LoadingTipConfig>>;
    // One of those for the age, each as likely; null when there is none.
    static const LoadingTipConfig* Choose(const Tips& tips, int32_t age);
};

}  // namespace game
