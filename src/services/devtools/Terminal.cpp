/*
 * Runs a developer console: it takes keys and typed text, looks the first word up among the
 * registered commands and shows the messages. Update handles keys before text, and both change the
 * line being typed; Enter puts it in the history and runs it. Refresh redraws the labels and
 * rebuilds the suggestions, so it has to follow a change to the line or the messages. During a run
 * of Tab presses the suggestions are kept, so that completing doesn't narrow them.
 */
#include "services/devtools/Terminal.h"

#include <algorithm>
#include <utility>

#include "core/UtilPlatform.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "engine/Clipboard.h"
#include "engine/Device.h"
#include "engine/InputState.h"
#include "engine/Tween.h"
#include "engine/ui/Markup.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"

namespace game {

namespace {

// Each blank splits, so there is at least one word, possibly empty: "" gives one empty word, and
// "help " gives "help" and an empty one. Callers rely on words[0].
std::vector<std::string> SplitWords(std::string_view line) {
    std::vector<std::string> words;
    while (true) {
        const size_t end = std::min(line.find(' '), line.size());
        words.emplace_back(line.substr(0, end));
        if (end == line.size()) return words;
        line.remove_prefix(end + 1);
    }
}

std::string LowerCase(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return static_cast<char>(std::tolower(c)); });
    return text;
}

void ShowHelp(Terminal& terminal, const std::vector<std::string>& words) {
    const bool isVerbose = words.size() < 2 || words[1] != "noverbose";
    for (const TerminalCommand& command : TerminalCommands::Rows()) {
        terminal.AddString(command.name, "CCCCFF");
        if (!isVerbose) continue;
        terminal.AddString("Format: " + command.helpformatstring, Terminal::WHITE);
        terminal.AddString(command.helptext, Terminal::WHITE);
    }
}

const TerminalCommands TERMINAL_OWN_COMMANDS = {
    {"help", "help <noverbose>", "show available commands", ShowHelp},
    {".", ".", "run the last command again", [](Terminal& terminal, const auto&) { terminal.ReissueLastCommand(); }},
    {"savecommands", "savecommands", "write the list of commands to a file",
     [](Terminal&, const auto&) { Terminal::SaveCommands(); }},
};

}  // namespace

void Terminal::Create() {
    if (!Util::HasDeveloperTools()) return;
    if (engine::SceneObject* window = WinMgr::terminalWin()) window->SetActive(true);
}

void Terminal::Awake() {
    Controller::Awake();
    constexpr int LINE_PIXELS = 50, FEWEST_LINES = 6;
    const int height = static_cast<int>(engine::Device::ScreenSize().y);
    // One line for 50 pixels, but at least 6: a height of 1080 gives 21, one of 200 gives 6. The
    // new container replaces any earlier messages.
    m_messages = MessageListContainer(std::max(height / LINE_PIXELS, FEWEST_LINES));
    panel->SetActive(false);
    Refresh();
}

void Terminal::Open() {
    m_enabled = true;
    panel->SetActive(true);
    panel->SetLocalScale({1, 0.01f, 1});
    engine::Tween::Scale(panel, {1, 1, 1}, 0.2f).With(engine::Ease::SineInOut);
}

void Terminal::Close() {
    m_enabled = false;
    // If the terminal is opened again during the animation, m_enabled is true by the end, and the
    // panel stays.
    engine::Tween::Scale(panel, {1, 0.01f, 1}, 0.2f).OnComplete([this] { panel->SetActive(m_enabled); });
}

void Terminal::AddString(std::string_view message, std::string_view color) {
    m_messages.AddString(std::string(message), std::string(color));
    Refresh();
}

void Terminal::ExecuteCommand(const std::string& command) {
    m_currentCommand = command;
    ExecuteNextCommand();
}

void Terminal::ExecuteNextCommand() {
    // A copy, because a command may run another through ExecuteCommand, which overwrites and
    // clears m_currentCommand.
    const std::string line = m_currentCommand;
    m_commandHistory.push_back(line);
    const bool isKnown = DebugBridgeCommandExecute(line);
    m_currentCommand.clear();
    // Printed after the run, as the colour depends on whether the command was known; so a line
    // stands below its own output.
    AddString(line, isKnown ? WHITE : RED);
}

bool Terminal::DebugBridgeCommandExecute(const std::string& command) {
    const std::vector<std::string> words = SplitWords(command);
    // Only the name is lowered; the words keep their case for the callback. A row whose name has
    // capitals would never match.
    const std::string name = LowerCase(words[0]);
    bool isKnown = false;
    for (const TerminalCommand& row : TerminalCommands::Rows()) {
        if (row.name != name) continue;
        isKnown = true;
        row.callback(*this, words);
    }
    return isKnown;
}

// Goes back past the "." that was just recorded to the last other entry, and does nothing if there
// is none.
void Terminal::ReissueLastCommand() {
    for (size_t i = m_commandHistory.size(); i-- > 0;)
        if (m_commandHistory[i] != ".") return ExecuteCommand(std::string(m_commandHistory[i]));
}

std::vector<std::string> Terminal::GetMatchingCommands(std::string_view query) const {
    std::vector<std::string> names;
    for (const TerminalCommand& command : TerminalCommands::Rows())
        if (command.name.find(LowerCase(std::string(query))) != std::string::npos) names.push_back(command.name);
    return names;
}

void Terminal::SaveCommands() {
    std::string table = "Command,Format,Description,\n";
    for (const TerminalCommand& command : TerminalCommands::Rows())
        table += command.name + "," + command.helpformatstring + "," + command.helptext + ",\n";
    IOUtil::WriteTextFile(IOUtil::PersistentDataPath() + "Terminal_Commands.csv", table);
}

void Terminal::Update(float) {
    OnKeys();
    std::string typed = engine::Input::Current().text;
    // The backquote opens and closes the terminal, so it isn't taken as text.
    std::erase(typed, '`');
    if (!m_enabled || typed.empty()) return;
    m_currentCommand += typed;
    m_wasTabPressed = false;
    Refresh();
}

void Terminal::OnKeys() {
    using engine::Key;
    for (const engine::KeyPress& press : engine::Input::Current().keys) {
        const bool wasTab = std::exchange(m_wasTabPressed, false);
        if (press.key == static_cast<Key>('`')) {
            m_enabled ? Close() : Open();
            continue;
        }
        if (!m_enabled) continue;
        if (press.control && press.key == static_cast<Key>('V')) {
            std::string pasted = engine::ClipboardText();
            // Line breaks and other control characters become blanks, since the command is a
            // single line. The unsigned type keeps bytes above 127 from counting as control
            // characters.
            std::ranges::replace_if(
                pasted, [](unsigned char c) { return c < ' '; }, ' ');
            m_currentCommand += pasted;
            Refresh();
            continue;
        }
        switch (press.key) {
            case Key::Enter:
                ExecuteNextCommand();
                break;
            case Key::Backspace:
                if (!m_currentCommand.empty()) m_currentCommand.pop_back();
                break;
            case Key::Right:
                Browse(1);
                break;
            case Key::Left:
                Browse(-1);
                break;
            case Key::Up:
                m_messages.ScrollUp();
                break;
            case Key::Down:
                m_messages.ScrollDown();
                break;
            case Key::PageUp:
                m_messages.PageUp();
                break;
            case Key::PageDown:
                m_messages.PageDown();
                break;
            case Key::Tab:
                m_tabCount = wasTab ? m_tabCount : 0;
                Complete();
                break;
            default:
                continue;
        }
        Refresh();
    }
}

// m_historyPtr names the entry that the next press shows, and moves afterwards. With three entries
// and the pointer at 2, Right shows entry 2 and wraps to 0, while Left shows it and goes to 1;
// Left stops at 0.
void Terminal::Browse(int32_t step) {
    const auto count = static_cast<int32_t>(m_commandHistory.size());
    if (count == 0) return;
    m_historyPtr = std::clamp(m_historyPtr, 0, count - 1);
    m_currentCommand = m_commandHistory[static_cast<size_t>(m_historyPtr)];
    m_historyPtr = step > 0 ? (m_historyPtr + 1) % count : std::max(0, m_historyPtr - 1);
}

// Each press takes the next command that begins as what was typed.
void Terminal::Complete() {
    m_wasTabPressed = true;
    if (m_matches.empty()) return;
    m_currentCommand = m_matches[static_cast<size_t>(++m_tabCount) % m_matches.size()]->name;
}

void Terminal::Refresh() {
    std::string output;
    // Messages and typed text are escaped, so that brackets in them aren't read as markup; the
    // colour codes go in raw.
    for (const MessageListContainer::Line& line : m_messages.GetViewableLines())
        output += "[" + line.color + "]" + engine::EscapeMarkup(line.text) + "[-]\n";
    TerminalLabel->SetText(output + "\n[00FF00]> " + engine::EscapeMarkup(m_currentCommand));
    if (!m_wasTabPressed) {
        m_tabCount = 0;
        // The rows are kept by pointer, so they must not move while m_matches holds them.
        m_matches.clear();
        const std::vector<std::string> words = SplitWords(m_currentCommand);
        for (const TerminalCommand& command : TerminalCommands::Rows()) {
            // Once a blank is typed, the name counts as complete and must match fully: "he"
            // suggests "help", but "he " doesn't.
            const bool isMatch = words.size() > 1 ? command.name == words[0] : command.name.starts_with(words[0]);
            if (isMatch && !m_currentCommand.empty()) m_matches.push_back(&command);
        }
    }
    static const TerminalCommand NONE;
    const TerminalCommand& best =
        m_matches.empty() ? NONE : *m_matches[static_cast<size_t>(m_tabCount) % m_matches.size()];
    GhostLabel->SetText("[449944]> " + best.name);
    HelpLabel->SetText("[AAAAAA]" + best.helptext + "[-]\n[FFFF99]" + best.helpformatstring);
}

// The comma expression lets the registration run while the program's static objects are set up;
// the value itself isn't used.
[[maybe_unused]] static const bool s_isTerminalRegistered = (WindowTypes::AddAs<Terminal>(WindowId::terminalWin), true);

}  // namespace game
