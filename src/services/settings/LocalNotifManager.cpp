/*
 * Plans the device's reminders for the time when the player is away. The sources and the player's
 * status offer them, AskSources drops those that are switched off, and CreateNotifList keeps at
 * most one for each time group. PrepareReminders stores the result when the player leaves the
 * city, or loses the focus at home, and SendAllLocalNotifs schedules it. With the focus back, all
 * are withdrawn and ReportResponse tells the analytics which one the player answered.
 */
#include "services/settings/LocalNotifManager.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "engine/Clock.h"
#include "engine/LocalNotifications.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/settings/NotificationConfig.h"
#include "services/settings/ReminderSettings.h"

namespace game {

namespace {

constexpr const char* CHANNEL = "default_channel";
constexpr double LONG_ABSENCE = 432000;  // seconds: five days

// Holds a moment instead of a delay, as scheduling may come later than preparing: a reminder for
// 600 seconds, prepared on leaving the city and scheduled 200 seconds later, still comes 400
// seconds after that.
struct PendingNotif {
    LocalNotif notif;
    int64_t dueUtcMilliseconds = 0;
};

struct ReminderState {
    std::vector<LocalNotifSource*> sources;
    std::vector<PendingNotif> pending;
};

ReminderState& Reminders() {
    static auto* state = new ReminderState;  // never deleted, as buildings unregister while the program ends
    return *state;
}

const char* CategoryName(LocalNotif::Category category) {
    // Indexed by the enum's value, so the names must keep the order of LocalNotif::Category, and a
    // new category needs one here.
    constexpr const char* NAMES[] = {"ResourceCollection", "ResourceGeneration", "Building", "ArmyLoadout", "Misc"};
    return NAMES[static_cast<size_t>(category)];
}

// The kind by which the settings switch the reminder, or null if it belongs to none.
const char* KindInSettings(const LocalNotif& notif) {
    using enum LocalNotif::Category;
    switch (notif.category) {
        case ResourceCollection:
        case ResourceGeneration:
            return "notif_harvests";
        case Building:
            return "notif_upgrades";
        case ArmyLoadout:
            return "notif_research";
        case Misc:
            break;
    }
    // Only Misc gets here, as the other categories have returned. Its resource decides, and one
    // such as "lapsed_player" belongs to no kind.
    if (notif.resource == "peace_treaty") return "notif_peace";
    return notif.resource == "goals" ? "notif_goals" : nullptr;
}

bool IsOff(const LocalNotif& notif) {
    const char* kind = KindInSettings(notif);
    // A reminder without a kind has no switch of its own and stops only when all categories are
    // off. One with a kind counts as on while no player is loaded.
    if (!kind) return ReminderSettings::AreAllOff();
    return Main::pm() && !Main::pm()->HasNotificationSetting(Tag::GetTagFromString(kind, true));
}

std::vector<LocalNotif> AskSources() {
    std::vector<LocalNotif> all;
    const auto add = [&all](std::vector<LocalNotif> notifs) {
        std::move(notifs.begin(), notifs.end(), std::back_inserter(all));
    };
    // Sources are held as plain pointers, so each has to unregister before it is destroyed.
    for (const LocalNotifSource* source : Reminders().sources) add(source->onRetrieveNotif());
    add(Main::psm()->onRetrieveNotif());
    all.push_back(LocalNotifManager::CreateLocalNotif("notification_townfolk", LocalNotif::Category::Misc, LONG_ABSENCE,
                                                      "lapsed_player"));
    std::erase_if(all, &IsOff);
    // Stable, so reminders with the same delay stay in the order in which they were asked for.
    std::ranges::stable_sort(all, {}, &LocalNotif::delay);
    return all;
}

// The most important ones that are due in this time.
std::vector<const LocalNotif*> FindHighestCategoryNotifs(const std::vector<LocalNotif>& all,
                                                         const LocalNotifTimeConfig::TimeGroup& time) {
    // Points into the given list, which must outlive the result. The end is exclusive, so a
    // reminder due at 3600 belongs to the group that starts there, not to the one that ends there.
    // A better category throws out what was found: Building at 100, then ResourceCollection at 200
    // and 300, leaves the last two.
    std::vector<const LocalNotif*> found;
    for (const LocalNotif& notif : all) {
        if (notif.delay < time.timeStart || notif.delay >= time.timeEnd) continue;
        if (!found.empty() && notif.category > found.front()->category) continue;
        if (!found.empty() && notif.category < found.front()->category) found.clear();
        found.push_back(&notif);
    }
    return found;
}

void PrepareReminders() {
    std::vector<PendingNotif>& pending = Reminders().pending;
    pending.clear();
    // Read once, so that all delays count from the same moment. They are seconds and become
    // milliseconds: 1.5 gives 1500.
    const int64_t now = engine::Clock::UtcMilliseconds();
    for (LocalNotif& notif : LocalNotifManager::CreateNotifList()) {
        const auto delay = static_cast<int64_t>(notif.delay * 1000);
        pending.push_back({std::move(notif), now + delay});
    }
}

void SendAllLocalNotifs() {
    engine::LocalNotifications::CancelAll();
    engine::LocalNotifications::DismissAll();
    // At home the city may have changed since the last preparation, so the list is made anew.
    // Elsewhere the one from leaving the city is used.
    if (Main::IsAtPeacefulHome()) PrepareReminders();
    for (const auto& [notif, due] : std::exchange(Reminders().pending, {})) {
        // The category goes in front of the first point of the data, where ReportResponse splits
        // it again, so no category name may contain a point.
        const std::string category = CategoryName(notif.category);
        engine::LocalNotifications::Schedule({.title = MiscMessageMgr::GetWithLoc("notification_title"),
                                              .body = notif.text,
                                              .data = category + "." + notif.resource,
                                              .group = CHANNEL,
                                              .deliveryUtcMilliseconds = due});
        Analytics::GetEvent<NotificationEvent>().Schedule(category, notif.resource);
    }
}

// The player may have come through a reminder.
void ReportResponse() {
    const std::string data = engine::LocalNotifications::TakeRespondedData();
    // Splits at the first point and then cuts the resource at its own: "Building.castle.2" is
    // reported as "Building" and "castle". A resource without a point stays whole, and data
    // without any point isn't reported.
    const size_t point = data.find('.');
    if (point == data.npos) return;
    const std::string resource = data.substr(point + 1);
    Analytics::GetEvent<NotificationEvent>().Open(data.substr(0, point), resource.substr(0, resource.find('.')));
}

}  // namespace

LocalNotif LocalNotifManager::CreateLocalNotif(std::string_view messageId, LocalNotif::Category category, double delay,
                                               std::string resource) {
    return CreateLocalNotifWithText(MiscMessageMgr::GetWithLoc(messageId), category, delay, std::move(resource));
}

LocalNotif LocalNotifManager::CreateLocalNotifWithText(std::string text, LocalNotif::Category category, double delay,
                                                       std::string resource) {
    return {std::move(text), category, delay, std::move(resource)};
}

void LocalNotifManager::RegisterNotifSource(LocalNotifSource& source) {
    std::vector<LocalNotifSource*>& sources = Reminders().sources;
    if (std::ranges::find(sources, &source) == sources.end()) sources.push_back(&source);
}

void LocalNotifManager::UnregisterNotifSource(LocalNotifSource& source) {
    std::erase(Reminders().sources, &source);
}

std::vector<LocalNotif> LocalNotifManager::CreateNotifList() {
    std::vector<LocalNotif> chosen;
    const auto& times = Main::gameConfig().localNotifTimeConfig;
    // AskSources uses the player's status without a test, so this has to come first.
    if (!Main::psm() || !times) return chosen;
    const std::vector<LocalNotif> all = AskSources();
    // A reminder outside all groups is dropped here, even the one for a long absence.
    for (const LocalNotifTimeConfig::TimeGroup& time : times->timeGroups) {
        const std::vector<const LocalNotif*> best = FindHighestCategoryNotifs(all, time);
        if (best.empty()) continue;
        // Those left share one category, so chance decides between them, not the order of the
        // sources. The choice is copied, as the pointers end with the local list.
        const int32_t choice = Util::RandomRange(0, static_cast<int32_t>(best.size()));
        chosen.push_back(*best[static_cast<size_t>(choice)]);
    }
    return chosen;
}

void LocalNotifManager::OnGameStateChanged(GamePlayState current, GamePlayState) {
    if (current == GamePlayState::Home) PrepareReminders();
}

void LocalNotifManager::OnFocusChanged(bool hasFocus) {
    if (!hasFocus) return SendAllLocalNotifs();
    engine::LocalNotifications::CancelAll();
    engine::LocalNotifications::DismissAll();
    ReportResponse();
}

}  // namespace game
