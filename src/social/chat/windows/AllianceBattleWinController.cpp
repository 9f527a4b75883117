/*
 * Lets a player post one of their layouts to the alliance chat as a challenge, and lists the
 * attacks on such a challenge. Show builds a slot for each layout, and a layout's place in
 * m_layouts is also its child position in layoutGrid, which the pictures, the waits and the
 * selection all rely on. Select remembers the choice; Send checks it again, closes the window and
 * posts it. The results window stands apart: it is handed the attacks, sorts them and fills its
 * own grid.
 */
#include "social/chat/windows/AllianceBattleWinController.h"

#include <algorithm>
#include <iterator>
#include <tuple>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleUI.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/text/NumericFormatter.h"
#include "core/text/UtilTextFilters.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "server/RequestLock.h"
#include "server/requests/ServerAttacks.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/chat/ChatMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/layout/LayoutEditor.h"
#include "world/layout/LayoutPictures.h"

namespace game {
namespace {

// Held from Send until the chat answers. It belongs to the file and not to the window, so closing
// and reopening the window can't get a second challenge out while the first is on its way.
RequestLock s_challenge;

}  // namespace

// --- choosing a layout

int AllianceBattleWinController::Layout::Number() const {
    // War layouts are numbered after the home layouts: if numLayouts were 3, war layout 1 would be
    // number 4.
    return isWar ? GlobalVars::numLayouts + index : index;
}

bool AllianceBattleWinController::Layout::IsEmpty() const {
    return LayoutEditor::IsLayoutEmpty({index, isWar});
}

bool AllianceBattleWinController::Layout::IsComplete() const {
    // The home layout in use counts as complete without asking the editor. War layouts have
    // indexes of their own, so one with the same index must not pass for it.
    const bool isInUse = !isWar && index == Main::pm()->GetActiveBaseLayout();
    return isInUse || LayoutEditor::IsLayoutValid({index, isWar});
}

const char* AllianceBattleWinController::Layout::FindProblem() const {
    // Returns the key of a text, or null if the layout can be sent. An incomplete layout is
    // reported as such even if it is on cooldown too.
    if (!IsComplete()) return "challenge_invalid_selection";
    return Main::pm()->CanChallengeLayout(Number()) ? nullptr : "challenge_map_edit_cooldown";
}

void AllianceBattleWinController::Init() {
    WindowController::Init();
    Util::OnTap(sendButton, "alliance_battle_win_send_challenge", [this] { Send(); });
}

void AllianceBattleWinController::Show() {
    WinMgr::SetActiveAnimated(&Object(), true);
    challengeInput->SetValue(Main::pm()->GetChallengeString());
    // Slots are found by their child position, so the old ones have to go before AddLayout adds
    // new ones.
    Util::DestroyChildren(*layoutGrid, true);
    // Has to be read before the list is cleared. The first time, the active home layout is chosen;
    // its index is also its place, since home layouts are added first. Later the window keeps the
    // last choice.
    const int chosen = m_layouts.empty() ? Main::pm()->GetActiveBaseLayout() : m_selected;
    m_layouts.clear();
    for (int i = 0; i < GlobalVars::numLayouts; ++i) AddLayout({i, false});
    const auto post = TagQuery::First(TagEnum::command_post);
    // Without a finished command post, no war layouts are offered.
    for (int i = 0; post && post->IsConstructed() && i < GlobalVars::numWorldWarLayouts; ++i) AddLayout({i, true});
    StartTask(TakePictures());
    Select(chosen);
}

void AllianceBattleWinController::ShowPictures() {
    std::vector<engine::TexturePtr> pictures = LayoutPictures::TakeAll(false, Object().Layer());
    // The pictures are lined up like m_layouts, home before war, so one index serves both. War
    // layouts are added last, so the last entry tells whether there are any. The list must not be
    // empty here; Show fills it before it starts the task.
    if (m_layouts.back().isWar)
        std::ranges::move(LayoutPictures::TakeAll(true, Object().Layer()), std::back_inserter(pictures));
    for (size_t i = 0; i < pictures.size(); ++i) {
        if (m_layouts[i].IsEmpty()) continue;
        layoutGrid->Child(static_cast<int>(i))
            ->FindDescendant("Thumbnail")
            ->GetComponent<engine::TextureView>()
            ->SetTexture(pictures[i]);
    }
}

// Kinds of buildings that haven't been in view lately need a moment until they can be drawn.
engine::Task AllianceBattleWinController::TakePictures() {
    constexpr int ROUNDS = 3;
    // Pictures are taken about 0, 0.4 and 0.8 seconds after the start, each round replacing those
    // of the round before.
    for (int round = 0; round < ROUNDS; ++round) {
        ShowPictures();
        co_await engine::Seconds(0.4f);
    }
}

void AllianceBattleWinController::AddLayout(const Layout& layout) {
    engine::SceneObject& slot = *engine::AddChild(*layoutGrid, *layoutSlot);
    // Taken before the push, so the first slot has place 0 and the name "layout1". The tap below
    // needs the place and not layout.index, which starts at 0 again for war layouts.
    const int place = static_cast<int>(m_layouts.size());
    m_layouts.push_back(layout);
    slot.SetName("layout" + std::to_string(place + 1));
    slot.SetActive(true);
    slot.FindDescendant("TitleLabel")
        ->GetComponent<engine::Label>()
        ->SetText(MiscMessageMgr::GetWithLoc(layout.isWar ? "challenge_war_layout" : "challenge_home_layout",
                                             layout.index + 1));
    slot.FindDescendant("emptyLabel")->SetActive(layout.IsEmpty());
    // An empty layout gets just its own label, not the mark for an invalid one as well.
    slot.FindDescendant("InvalidBuildingSprite")->SetActive(!layout.IsEmpty() && !layout.IsComplete());
    slot.FindDescendant("CooldownLabel")->GetComponent<engine::Label>()->SetText("");
    Util::OnTap(&slot, "alliance_battle_win_select", [this, place] { Select(place); });
}

void AllianceBattleWinController::FixedUpdate() {
    for (size_t i = 0; i < m_layouts.size(); ++i) {
        const double wait = Main::pm()->MapEditCooldownRemaining(m_layouts[i].Number());
        auto* label =
            layoutGrid->Child(static_cast<int>(i))->FindDescendant("CooldownLabel")->GetComponent<engine::Label>();
        // A blank label means that no wait is being shown. When a wait ends, the label still holds
        // the last time, so the step goes on once, blanks it and renews the note; after that the
        // slot is skipped.
        if (wait <= 0 && label->Text().empty()) continue;
        label->SetText(wait > 0 ? UIMarkup::GetTimeString(wait) : "");
        if (wait <= 0) Select(m_selected);  // its note may have told of the wait
    }
}

void AllianceBattleWinController::Select(int place) {
    // The place may come from an earlier showing with more layouts: place 5 becomes 2 if only 3
    // are left. At least one layout is needed, as the upper bound must not fall below 0.
    m_selected = std::clamp(place, 0, static_cast<int>(m_layouts.size()) - 1);
    for (size_t i = 0; i < layoutGrid->Children().size(); ++i)
        layoutGrid->Children()[i]->GetComponent<engine::Image>()->SetSpriteName(
            static_cast<int>(i) == m_selected ? "card_selected" : "card");
    const char* problem = m_layouts[static_cast<size_t>(m_selected)].FindProblem();
    noteLabel->SetText(problem ? MiscMessageMgr::GetWithLoc(problem) : "");
}

void AllianceBattleWinController::Send() {
    const Layout layout = m_layouts[static_cast<size_t>(m_selected)];
    // Checked anew, because the note dates from the last Select. The lock is tried after this
    // check, so a refused layout doesn't leave it held.
    if (const char* problem = layout.FindProblem()) return AllianceBanners::Refuse(problem);
    if (!s_challenge.TryHold()) return AllianceBanners::Say("settings_please_wait");
    std::string text = Util::ProfanityFilter(Util::EmojiFilter(challengeInput->Value()), false);
    // Also covers a text of which the filters left nothing.
    if (text.empty()) text = MiscMessageMgr::GetWithLoc("challenge_text_input_default");
    Close();
    // The cooldown starts only if the challenge was posted.
    ChatMgr::SendOutChallengeMessage(text, layout.index, layout.isWar, [](bool success) {
        // Released on success and failure alike; otherwise one failed post would block all later
        // ones.
        s_challenge.Release();
        if (!success) return AllianceBanners::Refuse("alliance_cant_happen");
        AllianceBanners::Say("action_challenge_request");
        Main::pm()->SetChallengeRequestTime();
        Main::SavePlayerModel();
    });
}

// --- the results

void AllianceBattleResultsWinController::SetHistoryData(std::vector<std::shared_ptr<AttackHistoryData>> attacks,
                                                        bool isWorldWar) {
    // The list is the method's own copy, so dropping and sorting attacks doesn't touch the
    // caller's.
    std::erase_if(attacks, [](const auto& attack) { return !attack->DoFeatureSwitchesMatch(); });
    // Stars decide, then damage: 2 stars with damage 60 come before 1 star with damage 90. Equal
    // attacks stay in the order in which they came.
    std::ranges::stable_sort(attacks, [](const auto& a, const auto& b) {
        return std::tie(a->starsWon, a->damage) > std::tie(b->starsWon, b->damage);
    });
    Util::DestroyChildren(*challengeGrid, true);
    using enum AttackHistorySlotController::Log;
    for (const auto& attack : attacks) {
        AttackHistorySlotController& row = Util::AddCopy(*challengeSlot, *challengeGrid);
        row.Object().SetActive(true);
        row.init(attack, isWorldWar ? FriendlyWarBattles : FriendlyBattles);
    }
    // Also shown if there were attacks but the filter above dropped them all.
    noBattlesLabel->SetText(attacks.empty() ? MiscMessageMgr::GetWithLoc("challenge_no_battles") : "");
}

REGISTER_WINDOW(AllianceBattleWinController);
REGISTER_WINDOW(AllianceBattleResultsWinController);

}  // namespace game
