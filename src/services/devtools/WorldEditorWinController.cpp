/*
 * Lets a developer pick a kind of entity from a list with tabs and place it on the ground, and set
 * the player's resources by typing. Toggle, reached through the terminal's editor command, sets
 * the window up on first use and then shows or closes it. Tapped slots and the typed level go to
 * GameInputArbitrator, which handles the placing, while amounts go straight to the player's model.
 */
#include "services/devtools/WorldEditorWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "core/UtilPlatform.h"
#include "core/text/TextNumbers.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/devtools/Terminal.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIImageConfig.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/entity/EntityConfig.h"

namespace game {

namespace {

const engine::TemplateComponent<WorldEditorSlotController> s_editorSlot("WorldEditorSlotController");

// The order has to match the tabs and tab markers, which are reached by the same index. The texts
// also have to equal those EditorCategory returns, or a slot would show under no tab.
constexpr const char* EDITOR_CATEGORIES[] = {"buildings", "units", "goodies", "debris", "expansions"};

// Null for a kind that can't be placed.
const char* EditorCategory(const EntityConfig& config) {
    // The first match wins, so the order matters for an entity with several helpers. One with both
    // a debris and a building config is listed under debris.
    if (config.expansionHelperConfig) return "expansions";
    if (config.debrisHelperConfig || config.decorationHelperConfig || config.gatherableHelperConfig) return "debris";
    if (config.goldMineHelperConfig || config.goodyHutHelperConfig || config.goodyCampHelperConfig ||
        config.huntableHelperConfig)
        return "goodies";
    if (config.troopHelperConfig) return "units";
    return config.buildingHelperConfig ? "buildings" : nullptr;
}

// Registered as a static object, so the command is added without a call from elsewhere.
const TerminalCommands EDITOR_COMMANDS = {
    {"editor", "editor", "open or close the world editor",
     [](Terminal&, const auto&) { WorldEditorWinController::Toggle(); }},
};

}  // namespace

// Fills the slot for one kind, with its icon at level 1. The category is kept for SelectCategory
// to filter by.
void WorldEditorSlotController::Show(TagEnum kind, std::string itsCategory) {
    category = std::move(itsCategory);
    titleLabel->SetText(EntityConfig::Get(kind)->GetDisplayName());
    idLabel->SetText(ToText(kind));
    Util::SetUISprite(kind, 1, *frontSprite, *frontSprite->Object().Parent(), m_iconSprites,
                      UIImageConfig::Get(kind).get());
}

void WorldEditorSlotController::SetSelected(bool isSelected) {
    titleLabel->SetColor(isSelected ? engine::Color{0, 0.6f, 0, 1} : engine::Color{0.29f, 0.23f, 0.15f, 1});
}

void WorldEditorWinController::Toggle() {
    if (!Util::HasDeveloperTools() || !WinMgr::worldEditorWin()) return;
    WorldEditorWinController& window = *WinMgr::worldEditorWin();
    // An empty list marks the first use. Running Init again would add every slot a second time.
    if (window.m_slots.empty()) window.Init();
    // The fields are filled again from the player at each toggle, since the amounts may have
    // changed since the last one.
    window.UpdateUI();
    window.IsShown() ? window.Close() : WinMgr::SetActiveAnimated(&window.Object(), true);
}

void WorldEditorWinController::Init() {
    // Taps on the ground have to pass, so nothing is blocked.
    Util::OnTap(closeButton, "world_editor_close", [this] { Close(); });
    // The slots have to exist before SelectCategory at the end of Init, which hides those outside
    // the first tab.
    AddSlots();
    for (size_t i = 0; i < std::size(EDITOR_CATEGORIES); ++i)
        Util::OnTap(tabs[i], "world_editor_tab", [this, i] { SelectCategory(EDITOR_CATEGORIES[i]); });
    ConnectInput(*goldInput, TagEnum::GOLD);
    ConnectInput(*foodInput, TagEnum::FOOD);
    ConnectInput(*oilInput, TagEnum::OIL);
    ConnectInput(*crownsInput, TagEnum::GEMS);
    levelInput->OnSubmitted().AddOnce({this, [this](engine::InputField* input) {
                                           // Text that isn't a number leaves the level as it was:
                                           // at level 5, typing abc keeps 5.
                                           m_level = ParseNumber<int32_t>(input->Value()).value_or(m_level);
                                           GameInputArbitrator::SetObjectLevel(m_level);
                                       }});
    // Passes on the starting level, so that placing has one even if nothing is ever typed.
    GameInputArbitrator::SetObjectLevel(m_level);
    SelectCategory(EDITOR_CATEGORIES[0]);
}

void WorldEditorWinController::AddSlots() {
    for (const auto& [kind, config] : EntityConfig::All()) {
        const char* category = config ? EditorCategory(*config) : nullptr;
        // Kinds without a config or a category get no slot and so can't be placed from here.
        if (!category) continue;
        WorldEditorSlotController& slot = Util::AddCopy(*editorSlot, editorSlotContainer->Object());
        slot.Object().SetName("edit_" + ToText(kind));
        slot.Show(kind, category);
        // The kind is copied by an init-capture because it's a structured binding, which a lambda
        // can't capture plainly before C++20.
        Util::OnTap(&slot.Object(), "world_editor_slot", [this, kind = kind, &slot] { OnSlot(kind, slot); });
        m_slots.push_back(&slot);
    }
}

// The next tap on the ground places one.
void WorldEditorWinController::OnSlot(TagEnum kind, WorldEditorSlotController& slot) {
    GameInputArbitrator::CreateSelectedObject(ToText(kind));
    // Goes through all the slots, so the one chosen before loses its colour.
    for (WorldEditorSlotController* other : m_slots) other->SetSelected(other == &slot);
}

// Sets the resource to the typed amount when the field is submitted. Negative numbers become 0, so
// -50 stores 0, and text that isn't a number changes nothing. The resource is captured by value
// because the handler outlives this call.
void WorldEditorWinController::ConnectInput(engine::InputField& input, TagEnum resource) {
    input.OnSubmitted().AddOnce({this, [resource](engine::InputField* field) {
                                     const auto amount = ParseNumber<int32_t>(field->Value());
                                     if (amount) Main::pm()->DebugSetResource(resource, std::max(0, *amount));
                                 }});
}

void WorldEditorWinController::UpdateUI() {
    const PlayerModel& player = *Main::pm();
    goldInput->SetValue(std::to_string(player.GetTotalStat(TagEnum::GOLD)));
    foodInput->SetValue(std::to_string(player.GetTotalStat(TagEnum::FOOD)));
    oilInput->SetValue(std::to_string(player.GetTotalStat(TagEnum::OIL)));
    crownsInput->SetValue(std::to_string(player.GetTotalStat(TagEnum::GEMS)));
    levelInput->SetValue(std::to_string(m_level));
}

// Shows the slots of one category and marks its tab: for units, the marker at index 1. The
// parameter is a std::string, so the comparisons go by text and not by pointer.
void WorldEditorWinController::SelectCategory(const std::string& category) {
    for (WorldEditorSlotController* slot : m_slots) slot->Object().SetActive(slot->category == category);
    for (size_t i = 0; i < std::size(EDITOR_CATEGORIES); ++i)
        tabMarkers[i]->SetActive(category == EDITOR_CATEGORIES[i]);
    // The lists differ in length, so a position kept from a longer one could lie past the end of
    // this one.
    scrollView->ResetPosition();
}

// Leaves placing mode too, so that a later tap on the ground doesn't place the last chosen kind.
// Both the close button and Toggle come through here.
void WorldEditorWinController::Close() {
    WindowController::Close();
    GameInputArbitrator::ToggleCreateSelectedMode(false);
}

REGISTER_WINDOW(WorldEditorWinController);

}  // namespace game
