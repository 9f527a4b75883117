/*
 * Fills the battles tab of the war report, a scrolling list with one row per recorded attack.
 * UpdateUI fetches the history from WorldWarMgr and tells the grid helper how many cells there
 * are; the helper then calls back with an index and a row, which shows that record. Each row
 * splits its record into a good and a bad side, one of them the attacker, and offers replay and
 * sharing. Init must run before UpdateUI, since it installs the callback. Changes of the chat's
 * status are passed to the rows because sharing needs a connection.
 */
#include "social/war/windows/WorldWarReportBattlesWinController.h"

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleUI.h"
#include "config/settings/ReplaySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceRecord.h"
#include "social/chat/ChatMgr.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<WarBattleSide> s_warBattleSide("WarBattleSide");
const engine::TemplateComponent<WorldWarReportBattlesSlotController> s_reportBattlesSlot(
    "WorldWarReportBattlesSlotController");
const engine::TemplateComponent<WorldWarReportBattlesWinController> s_reportBattlesWin(
    "WorldWarReportBattlesWinController");

}  // namespace

// --- a battle

void WarBattleSide::Show(const AttackHistoryData& battle, bool isAttacker, bool isGood) {
    // Damage, time and stars belong to the battle and read the same on both sides; the name, rank,
    // crest and buffs depend on which player this side shows.
    const PlayerID& player = isAttacker ? battle.attacker : battle.attackee;
    // The dot can be null, in which case the rank reads 0 and the buffs stay hidden.
    const WorldWarDotData* dot = WorldWarMgr::GetDot(player.id);
    const WarUI::SideLook& look = WarUI::LookOf(isGood);
    nameLabel->SetText(WarUI::PlayerName(player.name, player.id));
    rankLabel->SetText(std::to_string(dot ? WorldWarMgr::GetRank(*dot) : 0));
    rankSprite->SetColor(look.rank);
    WarUI::ShowCrest(crest, isGood ? WorldWarMgr::GetGoodAlliance() : WorldWarMgr::GetBadAlliance());
    attackWin->SetActive(isAttacker);
    damageLabel->SetText(NumericFormatter::ToPercentString(battle.damage));
    timerLabel->SetText(UIMarkup::GetTimeString(battle.attackLength));
    WarUI::ShowStars(stars, battle.starsWon);
    // A defense counts as held only when the attacker won no star: with 0 stars the defender shows
    // the result, with 1 or more neither side does.
    Util::SetActive(defenseResult, !isAttacker && battle.starsWon < 1);
    buffSlot->SetActive(false);
    buffs->SetActive(dot != nullptr);
    // An attacker shows the coalitions that help in attack, a defender those that help in defense.
    if (dot)
        WinMgr::ShowBuffs(*buffs, *buffSlot, isAttacker ? dot->GetOffensiveCoalitions() : dot->GetDefensiveCoalitions(),
                          dot->GetActiveCoalitionLevels(), dot->HasParliament(), !dot->IsGoodGuy());
}

void WorldWarReportBattlesSlotController::Init(std::shared_ptr<AttackHistoryData> record) {
    ahd = std::move(record);
    // Everything about the layout follows from this flag. If the good side was attacked, goodGuy
    // is shown as the defender, badGuy as the attacker, and the arrow is mirrored with a scale of
    // -1 to point the other way.
    const bool isDefense = WorldWarMgr::IsGoodGuy(ahd->attackee.id);
    goodGuy->Show(*ahd, !isDefense, true);
    badGuy->Show(*ahd, isDefense, false);
    attackArrow->SetLocalScale({isDefense ? -1.0f : 1.0f, 1, 1});
    if (ahd->attackTime < Main::getUnwarpedTime()) timeStampLabel->SetText(BattleUI::TimeAgo(ahd->attackTime));
    replayButton->SetActive(ahd->CanPlayWWReplay(true));
    Util::SetActive(shareButton, GlobalVars::shareWorldWarReplaysEnabled && ahd->CanPlayWWReplay(false));
    // This handler holds its own shared_ptr, which keeps the battle alive as long as the handler
    // exists. The share handler below reads ahd when it is tapped instead.
    Util::OnTap(replayButton, "world_war_report_replay_click", [record = ahd] { WarUI::PlayReplay(record, true); });
    Util::OnTap(&shareButton->Object(), "ahd_share_replay_click", [this] { Share(); });
    // A status change reaches rows only at the moment it happens, so a newly filled row has to ask
    // for the current status itself.
    HandleChatStatusChange();
}

void WorldWarReportBattlesSlotController::HandleChatStatusChange() {
    Util::EnableOtherButton(shareButton, ChatMgr::IsChatConnected());
}

void WorldWarReportBattlesSlotController::Share() const {
    const PlayerModel& player = *Main::pm();
    // Checked again at the tap, because the connection may have dropped since the button was last
    // updated.
    if (!ChatMgr::IsChatConnected()) return;
    // During the cooldown the player gets a message with the time left, and nothing is shared.
    if (!player.CanShareReplay())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
            "replay_share_on_cooldown", UIMarkup::GetTimeString(player.ReplayShareCooldownRemaining())));
    Main::TryShareReplay(ahd);
}

// --- the list

void WorldWarReportBattlesWinController::Init() {
    constexpr int BUFFERED_ROWS = 10;
    infScroller.OnCellActivated = [this](int index, engine::SceneObject& row) {
        // The cast also rejects negative indices: -1 becomes a huge unsigned number and fails the
        // comparison.
        if (static_cast<size_t>(index) < battleHistoryData.size())
            row.GetComponent<WorldWarReportBattlesSlotController>()->Init(
                battleHistoryData[static_cast<size_t>(index)]);
    };
    infScroller.Init(*grid, *battleSlot, BUFFERED_ROWS, 0, "WorldWarReportBattleWin");
}

void WorldWarReportBattlesWinController::UpdateUI() {
    // The history must be replaced before the helper is updated, because the cell callback reads
    // battleHistoryData by index.
    battleHistoryData = WorldWarMgr::GetWarHistory();
    noBattles->SetActive(battleHistoryData.empty());
    grid->SetActive(!battleHistoryData.empty());
    infScroller.SetNumTotalCells(static_cast<int>(battleHistoryData.size()));
    infScroller.Update();
}

void WorldWarReportBattlesWinController::ReportAttack() {
    // A hidden tab can skip the work, since opening it calls UpdateUI and fetches the history
    // anyway.
    if (Object().IsActive()) UpdateUI();
}

void WorldWarReportBattlesWinController::HandleChatStatusChange() {
    infScroller.CallOnAll([](engine::SceneObject& row) {
        row.GetComponent<WorldWarReportBattlesSlotController>()->HandleChatStatusChange();
    });
}

}  // namespace game
