#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// A group of reminders that the player can switch off.
struct NotificationCategoryConfig {
    TagEnum id{};
    std::vector<TagEnum> notifications;
};

struct NotificationConfig {
    std::vector<NotificationCategoryConfig> categories;

    static NotificationConfig GetByXml(const BXmlNode& node);
};

// At most one reminder is shown for each of these times, in seconds from when the player leaves.
struct LocalNotifTimeConfig {
    struct TimeGroup {
        int32_t timeStart = 0, timeEnd = 0;
    };
    std::vector<TimeGroup> timeGroups;

    static LocalNotifTimeConfig GetByXml(const BXmlNode& node);
};

}  // namespace game
