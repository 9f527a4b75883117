/*
 * Runs the help window for one topic at a time. SetupWindow checks the topic, copies its articles,
 * builds a button for each and selects the first article to show. Taps on the buttons and on the
 * two arrows all end in Select, which fills the page, moves the highlight and scrolls the list.
 * The position of an article in m_entries is also the position of its button in the grid, so both
 * must be rebuilt together.
 */
#include "ui/info/EncyclopediaWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/WarSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "engine/Callback.h"
#include "engine/Camera.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/inbox/MysteryBox.h"
#include "liveops/inbox/windows/WinMgrBoxes.h"
#include "services/analytics/events/DialogEvents.h"
#include "social/war/WorldWarMgr.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<EncyclopediaSlotController> s_encyclopediaSlot("EncyclopediaSlotController");

// The tint of a topic's arrows, of its chosen article and of its page number.
struct EncyclopediaColorScheme {
    const char* picture;
    engine::Color background, arrow, pageNum, entryInfo;
};
constexpr engine::Color CREAM{1, 0.99f, 0.84f, 1}, PLAIN{1, 1, 1, 1};
// In the order of EncyclopediaConfig::Topic.
constexpr EncyclopediaColorScheme TOPIC_BUTTON_COLOR_MAP[] = {
    {"round_world_war", {0.45f, 0.56f, 0.75f, 1}, PLAIN, {0.74f, 0.74f, 0.74f, 1}, {0.71f, 0.71f, 0.71f, 1}},
    {"round_museum", {0.634f, 0.42f, 0.31f, 1}, PLAIN, {0.74f, 0.74f, 0.74f, 1}, {0.71f, 0.71f, 0.71f, 1}},
    {"round_calendar", PLAIN, PLAIN, CREAM, CREAM},
    {"round_star", {0.9f, 0.87f, 0.57f, 1}, {0.9f, 0.87f, 0.57f, 1}, {0.81f, 0.65f, 0.33f, 1}, CREAM},
    {"round_alliance", PLAIN, PLAIN, CREAM, CREAM},
    {"round_library", PLAIN, PLAIN, CREAM, CREAM},
};

}  // namespace

void EncyclopediaWinController::Init() {
    WindowController::Init();
    nextButton->SetOnClick(engine::Bind<&EncyclopediaWinController::SelectNextSlot>(this));
    backButton->SetOnClick(engine::Bind<&EncyclopediaWinController::SelectPreviousSlot>(this));
}

bool EncyclopediaWinController::SetupWindow(int topic, const std::string& initialEntryId) {
    // The cast turns a negative topic such as -1 into a huge number, so the one comparison below
    // rejects values on both sides of the range.
    const auto index = static_cast<size_t>(topic);
    if (index >= EncyclopediaConfig::TOPIC_NAMES.size()) {
        DBG::Log("Attempted to setup Encyclopedia window with an unknown topic.", DBG::ERROR);
        return false;
    }
    const auto& config = Main::gameConfig().encyclopediaConfig;
    if (!config || config->Entries[index].empty()) {
        DBG::Log("No Encyclopedia entries exist for topic {0}. Cannot generate entry slots.", DBG::ERROR, DBG::Main,
                 EncyclopediaConfig::TOPIC_NAMES[index]);
        return false;
    }
    // Set only after the checks, so a refused call leaves the former topic and its articles in
    // place.
    Topic = topic;
    // A copy, because the next step may remove an article and the configuration must keep it.
    m_entries = config->Entries[index];
    // This must happen before the buttons are made, or their positions would no longer fit the
    // list.
    if (!GlobalVars::worldWarChestEnabled)
        std::erase_if(m_entries,
                      [](const auto& entry) { return entry.m_id == EncyclopediaConfig::ENTRY_ID_WAR_CHEST; });

    // Buttons of the former topic must go first, since Select takes child number i for article
    // number i.
    entrySlotGrid->DestroyChildren(true);
    for (int i = 0; const auto& entry : m_entries) {
        EncyclopediaSlotController& slot = Util::AddCopy(*entrySlot, *entrySlotGrid);
        slot.Object().SetName(entry.m_id);
        slot.Object().SetActive(true);
        slot.nameLabel->SetText(entry.Title());
        // Each button captures its own position by value; the same expression moves the counter on
        // for the next one.
        Util::SetOnClick(&slot.Object(), engine::Callback<>([this, position = i++] { Select(position); }));
    }
    ApplyLook();
    // An id that isn't found gives the position past the end, which Select wraps to the first
    // article: with 5 articles, 5 becomes (5 + 5) % 5 = 0.
    Select(static_cast<int>(std::ranges::find(m_entries, initialEntryId, &EncyclopediaConfig::Entry::m_id) -
                            m_entries.begin()));
    return true;
}

// Needs a valid Topic, as it is used directly as an index into the table. Colours are set anew for
// each topic because the window's parts are reused.
void EncyclopediaWinController::ApplyLook() {
    const EncyclopediaColorScheme& look = TOPIC_BUTTON_COLOR_MAP[Topic];
    topicSprite->SetSpriteName(look.picture);
    // The splash needs both the right topic and a texture; without a texture its object stays off.
    eventSplashTexture->Object().SetActive(Topic == EncyclopediaConfig::NEW_EVENTS && eventSplashTexture->GetTexture());
    for (engine::Button* button : {nextButton.Get(), backButton.Get()}) {
        button->SetNormalColor(look.background);
        button->Object().FindDescendant("arrowSprite")->GetComponent<engine::Image>()->SetColor(look.arrow);
    }
    pageNumLabel->SetColor(look.pageNum);
    entryInfoLabel->SetColor(look.entryInfo);
}

void EncyclopediaWinController::SetEventSplash(engine::TexturePtr texture) {
    eventSplashTexture->SetTexture(std::move(texture));
    // The picture may arrive after the window was set up, so the look is applied again. The test
    // also keeps a window that has no topic yet, with Topic at -1, away from the table.
    if (Topic == EncyclopediaConfig::NEW_EVENTS) ApplyLook();
}

// A topic whose only article is switched off shows an empty page.
void EncyclopediaWinController::Select(int index) {
    const auto count = static_cast<int>(m_entries.size());
    // Adding the count before the remainder lets one step back from the first article reach the
    // last: with 4 articles, -1 gives 3 and 4 gives 0. An empty list is handled apart, because a
    // remainder by 0 is undefined.
    m_selected = count == 0 ? 0 : (index + count) % count;
    const EncyclopediaConfig::Entry* entry = count == 0 ? nullptr : &m_entries[static_cast<size_t>(m_selected)];
    entryTitleLabel->SetText(entry ? entry->Title() : "");
    entryInfoLabel->SetText(entry ? entry->Text() : "");
    pageNumLabel->SetText(entry ? TextFormat::Format("{0}/{1}", m_selected + 1, count) : "");
    // The scroll position belongs to the previous article, so a new text starts from the top.
    textScrollView->ResetPosition();
    warChestContainer->SetActive(entry && entry->m_id == EncyclopediaConfig::ENTRY_ID_WAR_CHEST);
    if (warChestContainer->IsActiveSelf()) ShowWarChests();
    // The labels are already cleared by now; without articles there is no button to highlight and
    // nothing to report.
    if (!entry) return;

    for (int i = 0; i < count; ++i)
        entrySlotGrid->Child(i)->GetComponent<EncyclopediaSlotController>()->highlight->Object().SetActive(i ==
                                                                                                           m_selected);
    // Scrolling by the article's share of the list always keeps its button in view.
    slotScrollView->SetShare(0, count > 1 ? static_cast<float>(m_selected) / static_cast<float>(count - 1) : 0);
    // Runs for the article chosen at set-up as well, not just for those the player taps.
    Analytics::GetEvent<DialogEvent>(&Object()).ChangeTab(entry->Title());
}

// A chest that the server doesn't describe stays hidden.
void EncyclopediaWinController::ShowWarChests() {
    const char* const names[] = {"cadet", "combatant", "conqueror"};
    // Buttons and names are paired by position, so the order of the bound list matters. Buttons
    // beyond the third are left as they are.
    for (size_t i = 0; const auto& button : warChests) {
        if (i >= std::size(names)) break;
        // Hiding must come before the request: if the description were delivered at once, hiding
        // afterwards would undo it.
        button->Object().SetActive(false);
        // The answer may come when the button no longer exists, so the function holds a reference
        // that it tests first.
        WorldWarMgr::DescribeWarChest(names[i++], [chest = engine::Ref(&*button)](const MysteryBox& box) {
            if (!chest) return;
            chest->Object().SetActive(true);
            chest->Object().GetComponentInChildren<engine::Label>(true)->SetText(box.displayName);
            // The box is copied into the tap's function, because the reference is promised only
            // for the length of this call.
            chest->SetOnClick(engine::Callback<>([box] { WinMgr::ShowMysteryBoxWinInfoOnly(box); }));
        });
    }
}

void WinMgr::ShowEncyclopediaWin(int topic, const std::string& initialEntryId) {
    // The function borrows both arguments by reference, so it may be used only while this call
    // runs. It passes on whether the set-up succeeded.
    Open(EncyclopediaWin(), ASK_FIRST, [&](auto& win) { return win.SetupWindow(topic, initialEntryId); });
}

void WinMgr::HideEncyclopediaWin(int topic) {
    // Asking for the window with Load::Never avoids loading it just to close it. A window that
    // shows another topic stays open.
    const EncyclopediaWinController* window = EncyclopediaWin(Load::Never);
    if (window && window->Topic == topic) HideEncyclopediaWin();
}

bool WinMgr::IsEncyclopediaWinActive(int topic) {
    // The active check comes first, so the window is fetched only when it is open; the plain call
    // could otherwise load it for a mere question.
    return IsActive(WindowId::EncyclopediaWin) && EncyclopediaWin()->Topic == topic;
}

REGISTER_WINDOW(EncyclopediaWinController);

}  // namespace game
