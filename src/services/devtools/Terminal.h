#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/Registry.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"
#include "services/devtools/MessageListContainer.h"

namespace game {

class Terminal;

// A command of the developers' terminal. A tool registers its own, in its own source file.
struct TerminalCommand {
    std::string name;              // in lower case
    std::string helpformatstring;  // "help <noverbose>"
    std::string helptext;
    std::function<void(Terminal& terminal, const std::vector<std::string>& words)> callback;
};
using TerminalCommands = Registry<TerminalCommand>;

// A console for developers, opened by the back quote. It exists only with --developer-tools.
class Terminal : public engine::Controller {
  public:
    static constexpr const char *WHITE = "FFFFFF", *RED = "FF0000";

    engine::Bound<engine::SceneObject> panel{this, "panel"};
    engine::Bound<engine::Label> TerminalLabel{this, "TerminalLabel"}, GhostLabel{this, "GhostLabel"},
        HelpLabel{this, "HelpLabel"};

    static void Create();  // once the window manager is there; does nothing without developer tools

    void Awake() override;
    void Update(float seconds) override;

    void AddString(std::string_view message, std::string_view color);
    void ExecuteCommand(const std::string& command);
    // Runs a command for another component, without echo or history. Returns false if it doesn't exist.
    bool DebugBridgeCommandExecute(const std::string& command);
    void ReissueLastCommand();
    std::vector<std::string> GetMatchingCommands(std::string_view query) const;
    static void SaveCommands();  // Terminal_Commands.csv in the data folder

    void Open();
    void Close();
    bool IsOpen() const { return m_enabled; }

  private:
    void ExecuteNextCommand();
    void OnKeys();
    void Browse(int32_t step);
    void Complete();
    void Refresh();

    bool m_enabled = false;
    std::string m_currentCommand;
    MessageListContainer m_messages;
    std::vector<const TerminalCommand*> m_matches;
    int32_t m_tabCount = 0;
    bool m_wasTabPressed = false;
    std::vector<std::string> m_commandHistory;
    int32_t m_historyPtr = 0;
};

}  // namespace game
