/*
 * Reads two configurations: the categories of reminders with the kinds in each, and the times for
 * which a reminder is chosen. Entries keep the order of their nodes.
 */
#include "services/settings/NotificationConfig.h"

#include "config/bxml/UtilBXml.h"

namespace game {

NotificationConfig NotificationConfig::GetByXml(const BXmlNode& node) {
    NotificationConfig config;
    for (const BXmlNode& category : node.FindChildren("category")) {
        NotificationCategoryConfig& entry = config.categories.emplace_back();
        entry.id = Util::BXmlTagEnumNoEdit(category, "id");
        for (const BXmlNode& kind : category.FindChildren("notification"))
            entry.notifications.push_back(Util::BXmlTagEnumNoEdit(kind, "id"));
    }
    return config;
}

LocalNotifTimeConfig LocalNotifTimeConfig::GetByXml(const BXmlNode& node) {
    LocalNotifTimeConfig config;
    // Takes every child, whatever its name, while the categories above are found by theirs.
    for (const BXmlNode& group : node.FindChild("timeGroups").Children())
        config.timeGroups.push_back({Util::BXmlInt(group, "timeStart", 0), Util::BXmlInt(group, "timeEnd", 0)});
    return config;
}

}  // namespace game
