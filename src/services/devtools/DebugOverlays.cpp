/*
 * Gives developers a free text and a tooltip for the selected entity, both switched from the
 * terminal. Each overlay is fetched through DeveloperWindow, which loads it on first use and may
 * return null, so each call checks for that. Whether the text is on is kept in the static m_shown,
 * which also decides about texts over entities.
 */
#include "services/devtools/DebugOverlays.h"

#include "engine/ui/Markup.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/devtools/DeveloperWindow.h"
#include "services/devtools/Terminal.h"
#include "ui/overlays/BubbleText.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

// "debugtext" alone switches the text on or off; with words, these are shown.
void RunDebugText(Terminal&, const std::vector<std::string>& words) {
    // The first word is the command itself, so "debugtext a b" has three words and shows "a b".
    if (words.size() < 2) return DebugTextDisplay::Toggle();
    std::string text = words[1];
    for (size_t i = 2; i < words.size(); ++i) text += " " + words[i];
    DebugTextDisplay::Show(true);
    DebugTextDisplay::SetText(text);
}

const TerminalCommands OVERLAY_COMMANDS = {
    {"debugtext", "debugtext <text>", "show or hide the developers' text", RunDebugText},
    {"tooltip", "tooltip", "show or hide what is known about the selected entity",
     [](Terminal&, const auto&) { DebugTooltipOverlay::Toggle(); }},
};

}  // namespace

void DebugTextDisplay::Show(bool isOn) {
    auto* display = DeveloperWindow<DebugTextDisplay>("DebugTextDisplay");
    // Stays false when the display can't be loaded, so no bubble texts are fired either.
    m_shown = isOn && display;
    if (display) display->Object().SetActive(m_shown);
}

void DebugTextDisplay::SetText(const std::string& text) {
    if (auto* display = DeveloperWindow<DebugTextDisplay>("DebugTextDisplay"))
        display->DebugLabel->SetText(engine::EscapeMarkup(text));
}

void DebugTextDisplay::FireBubbleText(const std::string& message, const EntityController& entity) {
    if (m_shown) BubbleText::Fire(message, entity);
}

void DebugTooltipOverlay::Toggle() {
    auto* overlay = DeveloperWindow<DebugTooltipOverlay>("DebugTooltipOverlay");
    if (overlay) overlay->Object().SetActive(!overlay->Object().IsActiveSelf());
}

// Asks for the selection anew at each step, so the overlay keeps no pointer to an entity that may
// be gone. With nothing selected the text is empty.
void DebugTooltipOverlay::FixedUpdate() {
    const EntityController* selected = GameInputArbitrator::SelectedObject();
    tooltipLabel->SetText(selected ? engine::EscapeMarkup(selected->GetDebugTooltip()) : std::string());
}

}  // namespace game
