/*
 * Declares the stateless helpers that the nation windows share, from the texts of a bonus list to
 * the final step of a choice.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "ui/info/KeyValuePairListController.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

// What the windows about nations share.
struct NationWindows {
    // The selection window adds its tabs in this order, one for each entry.
    static constexpr TagEnum NATIONS[] = {TagEnum::CHINA,  TagEnum::ENGLAND, TagEnum::FRANCE, TagEnum::GERMANY,
                                          TagEnum::GREECE, TagEnum::JAPAN,   TagEnum::ROME,   TagEnum::KOREA};

    static std::string GetFlag(TagEnum nation);                 // its picture
    static std::string GetBonusText(const DeltaConfig& delta);  // "+10%", "2 h", "active"
    // With all set to false, deltas without shouldShow are left out.
    static KeyValuePairListController::Pairs GetBonusRows(const std::vector<DeltaConfig>& deltas, bool all);
    static void Choose(TagEnum nation, const std::function<void(TagEnum)>& onChosen);  // and saves
};

}  // namespace game
