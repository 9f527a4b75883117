#include <fstream>

#include "client/scenarios/Scenario.h"
#include "engine/InputState.h"
#include "engine/LocalNotifications.h"
#include "engine/SceneObject.h"
#include "engine/ui/Label.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Touches.h"
#include "services/platform/DeepLinkHandler.h"

// Links into the game, reminders and terms.
namespace client {
namespace {

engine::Task OpenLink(Scenario&, Words words) {
    game::DeepLinkHandler::Open(words[1]);
    co_return;
}

// main.cpp handles these lines before the game starts, for the whole script.
engine::Task AnswerAtTheStart(Scenario&, Words) {
    co_return;
}

std::string NoteFile(const Scenario& scenario) {
    const Options& options = scenario.GetOptions();
    return options.partyFile.empty() ? options.dataFolder + "/note" : options.partyFile + "-note";
}

// The last word of a text, as players copy a code by hand. Every player of the script can read the note.
engine::Task WriteNote(Scenario& scenario, Words words) {
    const engine::SceneObject* widget = engine::FindWidget(words[1]);
    const auto* label = widget ? widget->GetComponentInChildren<engine::Label>() : nullptr;
    if (!label) co_return scenario.Fail("\"" + words[1] + "\" shows no text");
    const std::string text = engine::StripMarkup(label->Text());
    std::ofstream(NoteFile(scenario)) << text.substr(text.find_last_of(" \n") + 1);
}

engine::Task TypeNote(Scenario& scenario, Words) {
    std::string text;
    std::ifstream(NoteFile(scenario)) >> text;
    engine::Input::InjectText(text);
    co_await engine::RealSeconds(Scenario::FINGER_SECONDS);
}

const Commands SERVICE_COMMANDS = {
    {"note NAME", WriteNote},
    {"type-note", TypeNote},
    {"link ADDRESS", OpenLink},
    {"terms on", AnswerAtTheStart},
    {"reviews on", AnswerAtTheStart},
    {"events on", AnswerAtTheStart},
    {"offers on", AnswerAtTheStart},
    {"invitations on", AnswerAtTheStart},
    {"permissions on", AnswerAtTheStart},
};

Answer CountReminders(const Scenario&, const Words& words) {
    return Compare(static_cast<double>(engine::LocalNotifications::Scheduled().size()), words[1], words[2]);
}

// Finds a reminder by its subject, such as "farm".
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
