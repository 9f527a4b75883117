/*
 * Shows the friends whom the player has recruited and the rewards that each brings, and lets the
 * player claim them, enter a friend's code or copy a code to share. UpdateUI redraws the whole
 * page: it rebuilds both grids from Recruits and from the fields for the selected place and the
 * info view. Taps change those fields and call it again. Claims and codes go out one at a time
 * under m_claim, and their callbacks test whether the page still exists before they touch it.
 */
#include "social/leagues/windows/RecruitPage.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/windows/BattleUI.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "engine/Clipboard.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/StoreEvents.h"
#include "social/leagues/Recruits.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

const engine::TemplateComponent<RecruitPage> s_recruitPage("RecruitPage");

void SetLabel(const engine::SceneObject& slot, const char* name, const std::string& text) {
    slot.FindDescendant(name)->GetComponent<engine::Label>()->SetText(text);
}

// Null means a free place. The position must not be negative, as the cast relies on it. The result
// points into the list, so callers fetch it anew after a request instead of keeping it.
const Recruit* RecruitAt(int32_t position) {
    const auto& recruits = Recruits::GetAll();
    return position < std::ssize(recruits) ? &recruits[static_cast<size_t>(position)] : nullptr;
}

// Starts at double size and shrinks to normal within 0.4 seconds; BackOut overshoots a little
// before it settles.
void PopIn(engine::SceneObject& object) {
    object.SetLocalScale({2, 2, 1});
    engine::Tween::Scale(&object, {1, 1, 1}, 0.4f).With(engine::Ease::BackOut);
}

}  // namespace

void RecruitPage::Init() {
    // std::exchange returns the old value, which is false only on the first call. UpdateUI can
    // therefore call Init every time without setting the handlers again.
    if (std::exchange(m_isInitialized, true)) return;
    shareButton->SetOnClick(engine::Callback<>(this, [] { Share(); }));
    codeButton->SetOnClick(engine::Callback<>(this, [this] { AskForCode(); }));
    infoButton->SetOnClick(engine::Callback<>(this, [this] {
        m_showsInfo = !m_showsInfo;
        UpdateUI();
    }));
}

void RecruitPage::UpdateUI() {
    Init();
    Recruits::UpdateLastSeenRecruitTab();
    Teach();
    recruitCountLabel->SetText(TextFormat::Format(MiscMessageMgr::GetWithLoc("refer_a_friend_recruit_progress"),
                                                  Recruits::GetAll().size(), Recruits::Config().RecruitLimit));
    codeLabel->SetText(Recruits::GetRecruitCode());
    codeButton->Object().SetActive(Recruits::CanShowRecruitButton());
    // A place with a friend offers the info button, a free one the share button, so the two never
    // show together.
    const Recruit* recruit = RecruitAt(m_position);
    shareButton->Object().SetActive(!recruit);
    infoButton->Object().SetActive(recruit);
    ShowPlaces();
    ShowRewards(recruit);
}

// Places fill from the front: with 2 recruits and a limit of 5, positions 0 and 1 show friends and
// 2 to 4 the text for an empty place. Recruits beyond the limit get none.
void RecruitPage::ShowPlaces() {
    Util::DestroyChildren(*recruitGrid, true);
    for (int32_t position = 0; position < Recruits::Config().RecruitLimit; ++position) {
        const Recruit* recruit = RecruitAt(position);
        engine::SceneObject& slot = *engine::AddChild(*recruitGrid, *recruitSlot);
        slot.SetActive(true);
        SetLabel(slot, "recruitSlotName",
                 recruit ? BattleUI::SafeName(recruit->name)
                         : MiscMessageMgr::GetWithLoc("refer_a_friend_empty_recruit_title"));
        SetLabel(slot, "recruitSlotAge", recruit ? Age::GetAgeName(recruit->age) : std::string());
        slot.FindDescendant("recruitSelectedMark")->SetActive(position == m_position);
        slot.FindDescendant("recruitNotif")->SetActive(recruit && recruit->HasUnclaimedRewards());
        // The position is captured by value, since the loop is long over when a tap comes.
        // Choosing a place also ends the info view, so that the friend's name shows again.
        Util::SetOnClick(&slot, engine::Callback<>(this, [this, position] {
            m_position = position;
            m_showsInfo = false;
            UpdateUI();
        }));
    }
}

// Without a recruit the rewards are a mere preview with nothing to claim. The info text replaces
// the name then, and also while m_showsInfo is set.
void RecruitPage::ShowRewards(const Recruit* recruit) {
    recruitNameLabel->SetText(recruit && !m_showsInfo ? BattleUI::SafeName(recruit->name)
                                                      : MiscMessageMgr::GetWithLoc("recruit_friend_info_body"));
    Util::DestroyChildren(*rewardGrid, true);
    // Both ends count: ages 3 to 6 give four slots.
    for (int32_t age = Recruits::Config().RewardStartAge; age <= Recruits::Config().RewardEndAge; ++age) {
        const LootItem item = Recruits::GetRewardPreview(recruit, age);
        const RecruitReward* reward = recruit ? recruit->FindReward(age) : nullptr;
        engine::SceneObject& slot = *engine::AddChild(*rewardGrid, *rewardSlot);
        slot.SetActive(true);
        SetLabel(slot, "recruitRewardAge", Age::GetAgeName(age));
        SetLabel(slot, "recruitRewardAmount",
                 item.amount > 0 ? "×" + NumericFormatter::ToDelimitedString(item.amount) : "");
        engine::Image* icon = slot.FindDescendant("recruitRewardIcon")->GetComponent<engine::Image>();
        // An empty key means that there is no item to show: the slot keeps its age but has no
        // icon, name or tap for details.
        Util::SetActive(icon, !item.key.empty());
        SetLabel(slot, "recruitRewardName", item.key.empty() ? std::string() : item.GetDisplayName());
        if (!item.key.empty()) {
            Extensions::SetUISpriteNameUsingXmlId(icon, item.GetSpriteName());
            Util::SetOnClick(&slot, engine::Callback<>(this, [item] { WinMgr::ShowInfo(item); }));
        }
        engine::SceneObject* mark = slot.FindDescendant("recruitClaimedMark");
        mark->SetActive(reward && reward->claimed);
        // m_claimedAge is set only during the redraw right after a claim, so the mark pops in once
        // and not at every later redraw.
        if (age == m_claimedAge) PopIn(*mark);
        // Each claimable age gets its button below, but only the latest of them has its card
        // highlighted.
        const bool isNewest = recruit && recruit->CanClaim(age) && recruit->IsLatestClaimableAge(age);
        slot.GetComponent<engine::Image>()->SetSpriteName(isNewest ? "card_selected" : "card");
        engine::SceneObject* claim = slot.FindDescendant("recruitClaimButton");
        claim->SetActive(recruit && recruit->CanClaim(age));
        // The id is captured, not the pointer, because the list may have changed by the time of
        // the tap.
        if (recruit)
            Util::SetOnClick(claim, engine::Callback<>(this, [this, id = recruit->userId, age] { Claim(id, age); }));
    }
}

void RecruitPage::Claim(int32_t userId, int32_t age) {
    // A further tap while a request is under way does nothing.
    if (!m_claim.TryHold()) return;
    Recruits::ClaimReward(userId, age, [self = engine::Ref(this), userId, age](bool success) {
        GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc(success ? "recruit_friend_claimed" : "recruit_friend_claim_error"));
        if (success) Main::player()->Sync(Main::player()->id(), true);  // it brings the reward into the inventory
        if (!self) return;
        // Comes before the test for a visible page. Otherwise a page hidden in the meantime would
        // keep the lock and refuse every later claim.
        self->m_claim.Release();
        if (!self->Object().IsActive()) return;
        self->m_claimedAge = success ? age : 0;
        self->UpdateUI();
        self->m_claimedAge = 0;
        const Recruit* shown = RecruitAt(self->m_position);
        // The player may have selected another friend while the request ran, hence the comparison
        // of ids. This has to follow UpdateUI, since FreePlace looks for its mark among the slots
        // just built.
        if (success && shown && shown->userId == userId && shown->HasClaimedAllRewards())
            self->StartTask(self->FreePlace());
    });
}

// The friend has brought everything: after the last reward the place gets its tick, too, and then shows as free.
engine::Task RecruitPage::FreePlace() {
    constexpr float SECONDS_FOR_EACH = 0.7f;
    // m_position serves as the child's index because ShowPlaces adds the slots in order. A redraw
    // destroys them, and the reference then becomes null, which ends the task.
    const engine::Ref mark = recruitGrid->Child(m_position)->FindDescendant("recruitCompletedMark");
    co_await engine::Seconds(SECONDS_FOR_EACH);
    if (!mark) co_return;  // the player looks at another friend
    mark->SetActive(true);
    PopIn(*mark);
    co_await engine::Seconds(SECONDS_FOR_EACH);
    if (mark) UpdateUI();
}

// Shares its lock with Claim, so no code is sent while a claim is under way. Here the refusal is
// announced, as the player has already typed something. The result is announced even if the page
// is gone; only the redraw depends on it.
void RecruitPage::AskForCode() {
    WinMgr::ShowInputPopup(
        MiscMessageMgr::GetWithLoc("refer_a_friend_request_title"),
        MiscMessageMgr::GetWithLoc("refer_a_friend_request_body"), [self = engine::Ref(this)](const std::string& code) {
            if (!self) return;
            if (!self->m_claim.TryHold()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
            Recruits::AcceptCode(code, [self](bool success) {
                if (self) self->m_claim.Release();
                GlobalMessage::Add(MiscMessageMgr::GetWithLoc(success ? "recruit_friend_accepted"
                                                                      : "recruit_friend_accept_invite_error"));
                if (self && self->Object().IsActive()) self->UpdateUI();
            });
        });
}

void RecruitPage::Share() {
    engine::CopyToClipboard(Recruits::GetShareRecruitCode());
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("recruit_friend_copied"));
    Analytics::GetEvent<MultiwinEvent>().Send(MultiwinEvent::TabGroup::recruit, MultiwinEvent::Source::inbox);
}

// Starts a guide, once for players who can enter a friend's code and once for those who can recruit. Whoever has
// recruits needs no guide, but the sign for it has to go, too.
void RecruitPage::Teach() {
    PlayerModel& player = *Main::pm();
    const bool isNew = Recruits::CanShowRecruitButton();
    const TagEnum taught =
        isNew ? TagEnum::STAT_FTUE_RECRUIT_FRIEND_RECRUIT : TagEnum::STAT_FTUE_RECRUIT_FRIEND_RECRUITER;
    // While RailsMgr is enabled nothing is recorded, so the guide gets another chance at a later
    // redraw.
    if (player.GetTotalStat(taught) > 0 || RailsMgr::IsEnabled()) return;
    // Recorded and saved before the guide starts, so that one broken off halfway doesn't begin
    // again.
    player.SimAdd(taught, 1);
    Main::SavePlayerModel();
    if (isNew || Recruits::GetAll().empty()) RailsMgr::Go(isNew ? "refer_a_friend_referrer" : "refer_a_friend_friend");
}

}  // namespace game
