/*
 * Fills one row of the battle log from an attack record and carries out the row's buttons. init
 * stores the record and the log kind, then runs the Show methods, which read those two fields and
 * write the labels; the unit tiles come from AttackHistoryUnits::List. The button handlers read
 * the same fields at the time of the click, so a row that has been given another record acts on
 * the new one. Replay and revenge first ask the window's RefuseWhileClaiming, and revenge may pass
 * through a treaty question and a preparation window before it starts.
 */
#include "battle/replay/windows/AttackHistorySlotController.h"

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/Revenge.h"
#include "battle/replay/windows/AttackHistoryUnits.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleUI.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ReplaySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "server/requests/ServerAttacks.h"
#include "services/analytics/Analytics.h"
#include "social/chat/ChatMgr.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {
namespace {

const engine::TemplateComponent<AttackHistorySlotController> s_attackHistorySlot("AttackHistorySlotController");

std::string InOutcomeColor(const std::string& text, bool isGood) {
    return Extensions::Colorized(text, isGood ? UIMarkup::darkGreenColor : UIMarkup::errorColor);
}

// Either starts the revenge at once or leaves it to the preparation window's callback. The
// callback holds its own copy of the opponent, since the reference may point into a record that
// the row has let go by then.
void PrepareRevenge(const PlayerID& opponent) {
    Analytics::BattleFunnelPvpEvent("revenge", opponent.id, 0);
    if (!GlobalVars::battlePrepScreenForNormalBattleEnabled) return Revenge::Start(opponent);
    WinMgr::ShowBattlePrepWin([opponent] { Revenge::Start(opponent); }, {}, true, true);
}

}  // namespace

// Runs again when the row is reused, so the steps must also replace what the last record left
// behind, by hiding a panel or writing an empty text. The two fields are set first because the
// Show methods read them; record must not be null.
void AttackHistorySlotController::init(std::shared_ptr<AttackHistoryData> record, Log log) {
    m_ahd = std::move(record);
    m_log = log;
    WireButtons();
    ShowOpponent();
    ShowOutcome();
    ShowClaim();
    UpdateUnitsUsed();
    Util::SetActive(revengeButton, log == Log::Defense && Revenge::IsOffered(*m_ahd));
    Util::EnableButton(revengeButton, !GlobalVars::matchmakingUnavailable, Util::ButtonColor::Red);
    replayButton->SetActive(m_ahd->replayId != 0 && m_ahd->ReplayValidForCurrentConfig());
    infoWindow->SetActive(false);
    HandleChatStatusChange();
}

void AttackHistorySlotController::WireButtons() {
    using Row = AttackHistorySlotController;
    Util::SetOnClick(replayButton, engine::Bind<&Row::ReplayButtonDelegate>(this));
    Util::SetOnClick(claimButton, engine::Bind<&Row::ClaimButtonDelegate>(this));
    Util::SetOnClick(visitButton, engine::Bind<&Row::VisitPlayer>(this));
    Util::SetOnClick(&Object(), engine::Bind<&Row::ToggleInfoWindow>(this));
    revengeButton->SetOnClick(engine::Bind<&Row::RevengeButtonDelegate>(this));
    shareButton->SetOnClick(engine::Bind<&Row::Share>(this));
}

// Compares ids rather than the log kind: if the player did not attack, the result is the attacker,
// whichever log is open. The reference points into m_ahd, so copy it for anything that may outlive
// the row's current record.
const PlayerID& AttackHistorySlotController::Opponent() const {
    return m_ahd->attacker.id == Main::pm()->id() ? m_ahd->attackee : m_ahd->attacker;
}

void AttackHistorySlotController::ShowOpponent() {
    const AttackHistoryData& record = *m_ahd;
    // Each log but Attack names the attacker, so a friendly row does so even when the player was
    // the one attacking.
    const bool namesAttacker = m_log != Log::Attack;
    const std::string& alliance = namesAttacker ? record.attackerAllianceName : record.attackeeAllianceName;
    const int32_t crest = namesAttacker ? record.attackerAllianceCrest : record.attackeeAllianceCrest;
    attackerNameLabel->SetText(BattleUI::SafeName(namesAttacker ? record.attacker.name : record.attackee.name));
    attackersAllianceLabel->SetText(
        alliance.empty() ? "" : "[alliance_crest_" + std::to_string(crest) + "] " + UIMarkup::Escape(alliance));
    const bool knowsLevel = !namesAttacker && record.attackeeLevel > 0;
    attackerLevelLabel->SetText(
        NumericFormatter::ToDelimitedString(knowsLevel ? record.attackeeLevel : record.attackerLevel));
    timeLabel->SetText(BattleUI::TimeAgo(record.attackTime));
}

void AttackHistorySlotController::ShowOutcome() {
    const AttackHistoryData& record = *m_ahd;
    // Stars count for the attacker, so the defense log turns the result round. With 0 stars the
    // defender has won (false != true), with 2 stars he has lost (true != true).
    const bool isDefense = m_log == Log::Defense, isWon = (record.starsWon > 0) != isDefense;
    outcomeLabel->SetText(
        InOutcomeColor(MiscMessageMgr::GetWithLoc(isWon ? "attack_history_victory" : "attack_history_defeat"), isWon));
    percentLabel->SetText(NumericFormatter::ToPercentString(record.damage));
    battleTimeLabel->SetText(UIMarkup::GetTimeString(record.attackLength));
    trophiesLabel->SetText(IsFriendly() ? "" : GetRatingText(record, isDefense) + "[trophy]");
    lootPanel->SetActive(!IsFriendly());
    resourcesTakenLabel->SetText(GetResourcesTakenLabel(record, !isDefense));
    defenseAwardLabel->SetText(record.defenseReward < 1 || !isDefense
                                   ? std::string()
                                   : MiscMessageMgr::GetWithLoc("attack_history_defense_award") + " +" +
                                         BattleUI::AmountWithIcon(record.defenseReward, TagEnum::GEMS));
    for (size_t i = 0; i < stars.size(); ++i) {
        // Images and kinds are paired by index, so the list must not hold more images than there
        // are star kinds. An image lights up when its kind's tag occurs among the earned stars.
        const BattleUI::StarKind& kind = BattleUI::StarKinds()[i];
        stars[i]->SetSpriteName(std::ranges::count(record.starTypesEarned, kind.tag) > 0 ? kind.sprite
                                                                                         : "VictoryEmpty");
    }
}

std::string AttackHistorySlotController::GetRatingText(const AttackHistoryData& record, bool isDefense) {
    // If either side's own delta is set, both sides use their own; otherwise ratingDelta serves
    // both, negated for the defender. A ratingDelta of 12 gives the attacker "+12" and the
    // defender "-12". With deltas of 10 and 0 the defender sees "0", in the error color, because
    // only a gain counts as good.
    const bool isFinal = record.attackerRatingDelta != 0 || record.defenderRatingDelta != 0;
    const int64_t change = isFinal ? (isDefense ? record.defenderRatingDelta : record.attackerRatingDelta)
                                   : (isDefense ? -int64_t{record.ratingDelta} : record.ratingDelta);
    return InOutcomeColor((change > 0 ? "+" : "") + std::to_string(change), change > 0);
}

std::string AttackHistorySlotController::GetResourcesTakenLabel(const AttackHistoryData& record, bool isAttacker) {
    TagCounts loot, national;
    loot.Set(TagEnum::GOLD, record.goldStolen);
    loot.Set(TagEnum::FOOD, record.foodStolen);
    if (record.oilStolen > 0) loot.Set(TagEnum::OIL, record.oilStolen);
    if (record.fragmentsAwarded > 0 && Util::HasActiveMuseum())
        loot.Set(TagEnum::MYSTERIOUS_FRAGMENT, record.fragmentsAwarded);
    // The attacker's bonus good depends on whether the player has the coalition bonus now, not at
    // the time of the battle. Without it an empty Good takes its place; the defense log shows the
    // bonus regardless.
    const bool hasBonus = !isAttacker || BattleUI::HasCoalitionBonus(*Main::pm());
    BattleUI::AddNationalGoods(national, record.awardedNatTradeGood,
                               hasBonus ? record.bonusNatTradeGood : BattleUI::Good{}, record.orvaneNatTradeGood);
    return InOutcomeColor(
        BattleUI::GoodsLine(loot) + BattleUI::GoodsLine(record.tradeGoodsStolen) + BattleUI::GoodsLine(national),
        isAttacker);
}

void AttackHistorySlotController::ShowClaim() {
    // The rewards are read afresh on each call, so that the call after a claim hides the panel
    // once none are left.
    const std::vector<DeltaConfig> rewards = DefenseReward::Get(*m_ahd);
    claimPanel->SetActive(m_log == Log::Defense && !rewards.empty());
    claimAmountLabel->SetText(BattleUI::RewardLine(rewards));
    troopsDestroyedLabel->SetText(
        m_ahd->troopsDestroyed > 0
            ? MiscMessageMgr::GetWithLoc("attack_history_troops_destroyed", m_ahd->troopsDestroyed)
            : "");
}

void AttackHistorySlotController::UpdateUnitsUsed() {
    // A reused row still has the tiles of its previous record; without this the new ones would be
    // added to them.
    Util::DestroyChildren(*troopsGrid, true);
    for (const HistorySlotUnitSpriteModel& model : AttackHistoryUnits::List(*m_ahd)) CreateSlot(model);
    // Comes after the tiles are in place, so the row doesn't keep the scroll offset of the record
    // it showed before.
    troopsScrollView->ResetPosition();
}

void AttackHistorySlotController::CreateSlot(const HistorySlotUnitSpriteModel& model) {
    using enum HistorySlotUnitSpriteModel::Kind;
    const TroopModel& unit = model.troopModel;
    engine::SceneObject& slot = *engine::AddChild(*troopsGrid, *troopSlot);
    slot.SetName(ToText(unit.troopType));
    slot.SetActive(true);
    auto& picture = *slot.GetComponentInChildren<ArmyPicture>(true);
    // A tactic's picture is found by type and level. The other kinds carry a ready sprite name,
    // which for an unknown army is the shared placeholder.
    model.kind == Tactic ? picture.ShowTactic(unit.troopType, unit.level) : picture.Show(model.spriteName);

    auto& tile = *slot.GetComponent<InfoWinTroopController>();
    // Stays null for the other kinds, and may be null for a tactic without a config; the tile then
    // shows its amount and skips InitSpell.
    const SpellConfig* tactic = model.kind == Tactic ? SpellConfig::Get(unit.troopType) : nullptr;
    // A tactic that casts recursively shows no number; other tiles show the merged amount.
    tile.amountLabel->SetText(tactic && tactic->recursiveCast ? "" : std::to_string(model.amount));
    if (model.kind == Unit) tile.InitTroopModel(unit);
    if (tactic) tile.InitSpell(unit.troopType, unit.level);
    // The flag tells the tile whether the player was the attacker, that is, whether the blessing
    // was his own. Unknown tiles match none of these branches and get no details.
    if (model.kind == Blessing) tile.InitBlessing(unit.troopType, m_ahd->attacker.id == Main::pm()->id());

    engine::SceneObject& badge = *slot.FindChild("GeneralLevel");
    badge.SetActive(model.kind == Unit && Util::IsGeneral(unit.troopType));
    badge.GetComponentInChildren<engine::Label>(true)->SetText(std::to_string(unit.level));
    if (unit.troopType == TagEnum::general_orvane)
        badge.GetComponent<engine::Image>()->SetSpriteName("general_orvane_shield");
}

// Called by init and, when the connection changes while rows are on screen, by the window for its
// rows.
void AttackHistorySlotController::HandleChatStatusChange() {
    Util::EnableOtherButton(shareButton, ChatMgr::IsChatConnected());
}

void AttackHistorySlotController::ReplayButtonDelegate() {
    if (AttackHistoryWinController::RefuseWhileClaiming() || GlobalVars::isInReplayInitialization ||
        GlobalVars::inStartPlayerAttack)
        return;
    // Set before the request goes out, so a second tap, on this row or another, ends at the check
    // above. The windows are hidden last, after the replay has been given the record.
    GlobalVars::isInReplayInitialization = true;
    Main::StartReplay(ServerHVMREST::GetReplay(*m_ahd), m_ahd, {}, m_log == Log::FriendlyWarBattles, IsFriendly());
    WinMgr::HideAttackHistoryWin();
    WinMgr::HideAllianceBattleResultsWin();
}

void AttackHistorySlotController::RevengeButtonDelegate() {
    // The checks stop at the first refusal, so the later ones don't run and can't add a message of
    // their own.
    if (BattleMatchmaker::RefuseWhenUnavailable() || BattleMatchmaker::RefuseWithoutTroops() ||
        AttackHistoryWinController::RefuseWhileClaiming())
        return;
    // An active treaty calls for a confirmation first, unless the shield is hidden; in the other
    // cases the preparation starts directly.
    if (!Main::psm()->HasActivePeaceTreaty() || Main::psm()->shieldHidden) return PrepareRevenge(Opponent());
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_treaty_title"),
                           MiscMessageMgr::GetWithLoc("popup_treaty_cancel"),
                           [opponent = Opponent()] { PrepareRevenge(opponent); });
}

void AttackHistorySlotController::ClaimButtonDelegate() {
    // The text is made before the claim, while the record still yields the rewards. A failed claim
    // adds no message, but the panel is redrawn either way.
    const std::string reward = BattleUI::RewardLine(DefenseReward::Get(*m_ahd));
    if (DefenseReward::Claim(*m_ahd)) GlobalMessage::Add("+" + reward);
    ShowClaim();
}

bool AttackHistorySlotController::MayShare() const {
    return GlobalVars::shareReplaysEnabled && !IsFriendly() && m_ahd->ReplayValidForCurrentConfig();
}

void AttackHistorySlotController::ToggleInfoWindow() {
    DBG::AddEventHistory("ahd_inspect_click");
    // An open window closes in any case; a closed one opens only if the replay may be shared.
    // Friendly battles therefore never open it here.
    infoWindow->SetActive(!infoWindow->IsActiveSelf() && MayShare());
}

void AttackHistorySlotController::VisitPlayer() {
    DBG::AddEventHistory("ahd_visit_click");
    infoWindow->SetActive(false);
    WinMgr::HideLeaderboard();
    // Passes a copy of the id, so the visit doesn't depend on the row keeping this record.
    Main::StartPlayerVisit(PlayerID(Opponent()), false);
}

// The conditions are tested in order: no alliance gives a message, a lost chat connection ends
// silently, and a running cooldown tells the time left. The info window stays open after a refusal
// and closes just before the share is tried.
void AttackHistorySlotController::Share() {
    DBG::AddEventHistory("ahd_share_replay_click");
    const PlayerModel& player = *Main::pm();
    if (!player.IsInAlliance()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("share_replay_no_alliance"));
    if (!ChatMgr::IsChatConnected()) return;
    if (!player.CanShareReplay()) {
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
            "replay_share_on_cooldown", UIMarkup::GetTimeString(player.ReplayShareCooldownRemaining())));
    }
    infoWindow->SetActive(false);
    Main::TryShareReplay(m_ahd);
}

}  // namespace game
