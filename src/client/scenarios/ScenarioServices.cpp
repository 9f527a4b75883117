#include <algorithm>

#include "client/scenarios/Scenario.h"
#include "engine/LocalNotifications.h"
#include "services/platform/DeepLinkHandler.h"

// Links into the game, reminders and terms.
namespace client {
namespace {

engine::Task OpenLink(Scenario&, Words words) {
    game::DeepLinkHandler::Open(words[1]);
    co_return;
}

// The start of the program has seen to it, for the whole script.
engine::Task AskForTerms(Scenario&, Words) {
    co_return;
}

const Commands SERVICE_COMMANDS = {
    {"link ADDRESS", OpenLink},
    {"terms on", AskForTerms},
};

Answer CountReminders(const Scenario&, const Words& words) {
    return Compare(static_cast<double>(engine::LocalNotifications::Scheduled().size()), words[1], words[2]);
}

// By what it is about: "farm".
Answer IsReminderSet(const Scenario&, const Words& words) {
    Answer answer{.found = "set are"};
    for (const engine::LocalNotification& reminder : engine::LocalNotifications::Scheduled()) {
        answer.found += " " + reminder.data;
        answer.holds |= reminder.data.ends_with("." + words[1]);
    }
    return answer;
}

const Conditions SERVICE_CONDITIONS = {
    {"reminders =|>=|<= N", CountReminders},
    {"reminder KIND set", IsReminderSet},
};

}  // namespace
}  // namespace client
