/*
 * Runs the parliament's window, which switches between a map of branches and the tree of one
 * branch, with a panel for a single law on top. ShowIfAllowed checks whether the player may enter,
 * and Show then leads to the map, a branch or a law in it. Being enabled fills the window from the
 * player's model and subscribes to its changes; being disabled undoes both and returns to the map.
 * GoToLawsView and GoToBranchView keep m_isInLawsView in step with the view that shows, and Close
 * depends on it.
 */
#include "social/laws/windows/CityHallWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Markup.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "social/alliance/AllianceModel.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/laws/AllianceLawMgr.h"
#include "social/laws/LastKnownLaws.h"
#include "social/laws/windows/CityHallSummaryWinController.h"
#include "social/laws/windows/WinMgrLaws.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/RVGStateView.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilResources.h"

namespace game {

void WinMgr::ShowAllianceLawWin(AllianceBranch branch, AllianceLaw law) {
    if (CityHallWinController* window = AllianceLawWin()) window->ShowIfAllowed(branch, law);
}

void CityHallWinController::ShowIfAllowed(AllianceBranch branch, AllianceLaw law) {
    const PlayerModel* player = Main::pm();
    if (!player) return;
    // The first reason that applies is told, so a player who lacks both hears of the parliament.
    const char* reason = !AllianceLawMgr::HasBuiltParliament()         ? "alliance_laws_no_parliament"
                         : !player->am.IsPlayerCurrentAllianceLoaded() ? "alliance_laws_no_alliance"
                                                                       : nullptr;
    if (reason) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(reason));
    Show(branch, law);
}

// --- set-up

void CityHallWinController::Init() {
    WindowController::Init();
    InitButtons();
    // The arrows walk through this list, so branches that are only a preview are passed over.
    for (const AllianceBranch branch : EachOf<AllianceBranch>())
        if (!AllianceLawDataConfig::Current().GetBranchConfig(branch).IsPreview()) m_validBranches.push_back(branch);
    InitBranchSlots();
    LawDetailWin->Object().SetActive(false);
    // Applied directly, because GoToBranchView does nothing while m_isInLawsView is still false.
    GetComponent<RVGStateView>()->Apply("BranchView");
}

void CityHallWinController::InitButtons() {
    const auto bind = [this](engine::Button& button, std::function<void()> action) {
        button.SetOnClick(engine::Callback<>(this, std::move(action)));
    };
    Util::SetOnClick(closeButton, engine::Callback<>([] { WinMgr::HideAllianceLawWin(); }));
    bind(*backButton, [this] { GoToBranchView(); });
    bind(*branchLeftButton, [this] { StepBranch(-1); });
    bind(*branchRightButton, [this] { StepBranch(1); });
    bind(*hubButton, [] {
        WinMgr::HideChatWin();
        WinMgr::ShowAllianceManagerWin();
    });
    bind(*infoButton, [] {
        WinMgr::HideChatWin();
        WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::ALLIANCE_LAWS, {});
    });
    bind(*chatButton, [] { WinMgr::ShowChatWin(false); });
    bind(*summaryButton, [this] {
        WinMgr::HideChatWin();
        LawDetailWin->Hide(true);
        // Without an alliance nothing opens, though the chat and the law's panel are closed all
        // the same.
        if (const Clan2* alliance = Main::pm()->Alliance()) WinMgr::ShowAllianceLawSummaryWin(*alliance);
    });
    bind(*leaderboardButton, [this] {
        LawDetailWin->Hide(true);
        WinMgr::ShowLawReportWin();
    });
}

// The map has a place for each branch, and one for what is still to come.
void CityHallWinController::InitBranchSlots() {
    for (size_t i = 0; i < branchSlots.size(); ++i) {
        // Slots take the branches in the order of their numbers, and those past the last branch
        // get NONE: with four branches, the slot at index 4 would be the first of these. A slot
        // without a path of its own gets null.
        const AllianceBranch branch =
            i < ALLIANCE_BRANCH_COUNT ? AllianceBranch{static_cast<int16_t>(i)} : AllianceBranch::NONE;
        branchSlots[i]->Init(branch, i < branchPaths.size() ? branchPaths[i] : nullptr,
                             [this, branch] { OnBranchSlotClicked(branch); });
    }
}

// --- opening and closing

void CityHallWinController::Show(AllianceBranch branch, AllianceLaw law) {
    // A window that is already open isn't shown again but goes straight to the place asked for.
    if (!IsShown() && !WinMgr::Show(WindowId::AllianceLawWin)) return;
    if (!IsBranch(branch)) return GoToBranchView();
    // Lays out the branch, which must come first: both LookAt and the choice of the panel's side
    // search the tree for the law.
    GoToLawsView(branch);
    if (!IsLaw(law)) return;
    // The panel will cover this much of the view, so the law is centred in what remains. The tree
    // repeats this on the next frame, once its size is known.
    lawsView->LookAt(law, LawDetailWin->GetComponent<engine::Widget>()->Width());
    ShowDetails(law, AllianceLawMgr::CheckIfLawIsCapstone(law));
}

// On the side that leaves the law's card free.
void CityHallWinController::ShowDetails(AllianceLaw law, bool isCapstone) {
    // The panel normally stands on the right. The tree can't be moved past its end, so a law in
    // the last column could stay beneath it, and the panel goes to the left.
    const engine::Pivot side = lawsView->IsInLastColumn(law) ? engine::Pivot::Left : engine::Pivot::Right;
    LawDetailWin->GetComponent<engine::Widget>()->SetAnchors(engine::Anchors::At(side, {14, 0}));
    LawDetailWin->Show(law, isCapstone);
}

void CityHallWinController::OnEnable() {
    WindowController::OnEnable();
    // Without a player there is nothing to show, and Refresh and Listen both read the model
    // without testing it.
    if (!Main::pm()) return;
    AllianceLawMgr::LastKnownData().ResetIfDataMismatch();
    Refresh();
    Listen();
    const auto parliament = AllianceLawMgr::GetParliament();
    // The rail is asked for first, so a missing parliament skips only the call below, not the
    // rail.
    if (RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_ALLIANCE_LAWS_FINISHED, "alliance_laws") && parliament)
        parliament->DisableFTUE();  // it would tell the same again
}

void CityHallWinController::OnDisable() {
    WindowController::OnDisable();
    StopListening();
    WinMgr::HideChatWin();
    LawDetailWin->Hide(true);
    // Leaves the window on the map, so that an opening without a branch begins there.
    GoToBranchView();
}

void CityHallWinController::Close() {
    // Steps back from the tree to the map first; closing from the map hides the window.
    m_isInLawsView ? GoToBranchView() : WinMgr::HideAllianceLawWin();
}

void CityHallWinController::Refresh() {
    const PlayerModel& player = *Main::pm();
    if (const Clan2* alliance = player.Alliance()) {
        SetTitle(MiscMessageMgr::GetWithLoc("alliance_laws_win_title", engine::EscapeMarkup(alliance->clanName)));
        for (engine::Image* crest : {branchViewIconSprite.Get(), hubIconSprite.Get()})
            Extensions::SetUISpriteNameUsingXmlId(crest, alliance->GetCrestSpriteId());
    }
    for (const ResourceEnum resource : {ResourceEnum::FOOD, ResourceEnum::GOLD, ResourceEnum::OIL, ResourceEnum::GEMS})
        ShowResource(resource, player.GetTotalStat(ResourceEnumExtensions::ToTagEnum(resource)));
    // The stat decides about the counter alone; its amount is filled in above either way.
    oilCounter->SetActive(player.GetTotalStat(TagEnum::STAT_SHOULD_SHOW_OIL) > 0);
    ShowContributions(player.am.PlayerData.ResearchNumContributions(),
                      player.am.PlayerData.ResearchPointsContributed());
    const int32_t place = Main::player()->AllianceDailyReportModel().GetRankNum(
        player.id(), AllianceLawDataConfig::Current().DailyReportConfig.NumPlayers);
    // Ranks count from 0, so 0 is shown as 1. A negative one means there is no place to show.
    rankingLabel->SetText(place < 0 ? "..." : std::to_string(place + 1));
}

// --- what changes while it shows

void CityHallWinController::Listen() {
    // Removes earlier handlers first, so that listening twice doesn't answer each change twice.
    StopListening();
    PlayerModel& player = *Main::pm();
    player.am.PlayerData.ResearchContributionsUpdated.Add(
        {this, [this](int32_t count, int32_t points) { ShowContributions(count, points); }});
    player.am.ResearchData.LawLevelUpdated.Add({this, [this](const LawProgressEventArgs& change) {
                                                    // Changes in other branches don't touch the progress
                                                    // shown here.
                                                    if (change.BranchId == lawsView->Branch()) ShowBranchProgress();
                                                }});
    player.CurrencyChanged.Add({this, [this](const ClientModel::CurrencyChangeEventArgs& change) {
                                    ShowResource(change.Resource, change.NewValue);
                                }});
    player.AllianceLeft.Add({this, [] {
                                 GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_laws_no_alliance"));
                                 WinMgr::HideAllianceLawWin();
                             }});
}

// Undoes Listen event by event, so a subscription added there needs its removal here. The player
// may already be gone when the window closes, hence the test.
void CityHallWinController::StopListening() {
    PlayerModel* player = Main::pm();
    if (!player) return;
    player->am.PlayerData.ResearchContributionsUpdated.RemoveOwner(this);
    player->am.ResearchData.LawLevelUpdated.RemoveOwner(this);
    player->CurrencyChanged.RemoveOwner(this);
    player->AllianceLeft.RemoveOwner(this);
}

void CityHallWinController::ShowResource(ResourceEnum resource, int32_t amount) {
    // The resource's number is the index, so the labels must stand in the order of ResourceEnum.
    // Changes of a resource without a label here are passed over.
    engine::Label* const labels[] = {foodLabel.Get(), goldLabel.Get(), oilLabel.Get(), gemsLabel.Get()};
    if (const auto place = static_cast<size_t>(resource); place < std::size(labels))
        labels[place]->SetText(NumericFormatter::ToDelimitedString(amount));
}

void CityHallWinController::ShowContributions(int32_t count, int32_t points) {
    dailyDonationQuantityLabel->SetText(NumericFormatter::ToDelimitedString(count));
    dailyScrollsQuantityLabel->SetText(NumericFormatter::ToDelimitedString(points));
}

// --- the two views

void CityHallWinController::GoToBranchView() {
    // Tests and clears the flag in one step. A second call does nothing, which lets OnDisable call
    // this whatever view is showing.
    if (!std::exchange(m_isInLawsView, false)) return;
    LawDetailWin->Hide(false);
    GetComponent<RVGStateView>()->Apply("BranchView");
}

void CityHallWinController::GoToLawsView(AllianceBranch branch) {
    if (!IsBranch(branch))
        return DBG::Log("[CityHallWin] Cannot display laws for branch ID: {0}", DBG::WARN, DBG::Main, branch);
    const BranchConfig& config = AllianceLawDataConfig::Current().GetBranchConfig(branch);
    // The panel may still show a law of the branch that is being left.
    LawDetailWin->Hide(true);
    m_isInLawsView = true;
    GetComponent<RVGStateView>()->Apply("LawView");
    // Must come before ShowBranchProgress, which asks the tree for its branch.
    lawsView->Show(branch);
    branchTitleLabel->SetText(config.GetDisplayName());
    // A branch without a sprite leaves the icon as it was.
    if (!config.SpriteId.empty()) Extensions::SetUISpriteNameUsingXmlId(lawsViewIconSprite, config.SpriteId);
    ShowBranchProgress();
}

void CityHallWinController::ShowBranchProgress() {
    const auto progress =
        AllianceLawMgr::GetBranchLevelProgress(AllianceLawDataConfig::Current().GetBranchConfig(lawsView->Branch()));
    progressLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_laws_branch_progress",
                                                      NumericFormatter::ToDelimitedString(progress.researchedLevels),
                                                      NumericFormatter::ToDelimitedString(progress.totalLevels)));
}

void CityHallWinController::OnBranchSlotClicked(AllianceBranch branch) {
    GoToLawsView(branch);
    const AllianceLaw highlighted = Main::pm()->am.ResearchData.HighlightedLaw;
    // Comes after the branch is laid out, as showing it forgets the law looked at before. No panel
    // opens here, so nothing is counted as covered.
    if (AllianceLawDataConfig::Current().GetLawConfig(highlighted).BranchId == branch) lawsView->LookAt(highlighted);
}

void CityHallWinController::StepBranch(int step) {
    const auto current = std::ranges::find(m_validBranches, lawsView->Branch());
    // A branch that isn't among the valid ones has no neighbours to step to.
    if (current == m_validBranches.end()) return;
    const auto count = std::ssize(m_validBranches);
    // Goes round at both ends. With four branches, a step of -1 from index 0 gives (0 - 1 + 4) % 4
    // = 3, and a step of 1 from 3 gives 8 % 4 = 0. Adding count matters, since the remainder of a
    // negative number would be negative, and so does the signed std::ssize.
    const auto next = (current - m_validBranches.begin() + step + count) % count;
    GoToLawsView(m_validBranches[static_cast<size_t>(next)]);
}

void WinMgr::ShowAllianceLawWin() {
    // Asks for no branch and no law, which leads to the map, even if the window is already open on
    // a tree.
    if (CityHallWinController* window = AllianceLawWin())
        window->ShowIfAllowed(AllianceBranch::NONE, AllianceLaw::NONE);
}

REGISTER_WINDOW(CityHallWinController);

}  // namespace game
