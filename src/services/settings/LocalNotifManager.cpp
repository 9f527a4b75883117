#include "services/settings/LocalNotifManager.h"

#include <utility>

#include "content/texts/MiscMessageMgr.h"

namespace game {

LocalNotif LocalNotifManager::CreateLocalNotif(std::string_view messageId, LocalNotif::Category category, double delay,
                                               std::string resource) {
    return CreateLocalNotifWithText(MiscMessageMgr::GetWithLoc(messageId), category, delay, std::move(resource));
}

LocalNotif LocalNotifManager::CreateLocalNotifWithText(std::string text, LocalNotif::Category category, double delay,
                                                       std::string resource) {
    return {std::move(text), category, delay, std::move(resource)};
}

}  // namespace game
