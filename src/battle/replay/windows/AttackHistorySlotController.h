/*
 * Declares the row that shows one battle record in a log. The owner calls init for each record the
 * row is to show, and HandleChatStatusChange when the chat connects or drops; the rest is driven
 * by clicks on the bound buttons.
 */
#pragma once

#include <memory>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "server/PlayerID.h"

namespace game {

class AttackHistoryData;
struct HistorySlotUnitSpriteModel;

// One battle in a log. Rows are reused while their list scrolls, so callbacks that wait for the server capture copies
// of the data.
class AttackHistorySlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    // Decides what a row offers. Defense adds revenge, claims and the defense award, Attack names
    // the attacked player, and the two friendly logs leave out rating and loot. FriendlyWarBattles
    // differs from FriendlyBattles in a flag passed to the replay.
    enum class Log : uint8_t { Defense, Attack, FriendlyBattles, FriendlyWarBattles };

    Text attackerNameLabel{this, "attackerNameLabel"}, attackersAllianceLabel{this, "attackersAllianceLabel"};
    Text attackerLevelLabel{this, "attackerLevelLabel"}, timeLabel{this, "timeLabel"};
    Text outcomeLabel{this, "outcomeLabel"}, percentLabel{this, "percentLabel"}, trophiesLabel{this, "trophiesLabel"};
    Text battleTimeLabel{this, "battleTimeLabel"};
    Part lootPanel{this, "lootPanel"};
    Text resourcesTakenLabel{this, "resourcesTakenLabel"}, defenseAwardLabel{this, "defenseAwardLabel"};
    engine::BoundList<engine::Image> stars{this, "star"};  // in the order of BattleUI::StarKinds
    engine::Bound<engine::Button> revengeButton{this, "revengeButton"}, shareButton{this, "shareButton"};
    Part replayButton{this, "replayButton"}, visitButton{this, "visitButton"}, infoWindow{this, "infoWindow"};
    Part claimPanel{this, "claimPanel"}, claimButton{this, "claimButton"};
    Text claimAmountLabel{this, "claimAmountLabel"}, troopsDestroyedLabel{this, "troopsDestroyedLabel"};
    engine::Bound<engine::ScrollView> troopsScrollView{this, "troopsScrollView"};
    Part troopsGrid{this, "troopsGrid"}, troopSlot{this, "troopSlot"};

    void init(std::shared_ptr<AttackHistoryData> record, Log log);
    void HandleChatStatusChange();
    // Both text helpers are static and take the record and the side as arguments, so they work
    // without a row. The result contains color markup.
    static std::string GetResourcesTakenLabel(const AttackHistoryData& record, bool isAttacker);
    static std::string GetRatingText(const AttackHistoryData& record, bool isDefense);

  private:
    bool IsFriendly() const { return m_log == Log::FriendlyBattles || m_log == Log::FriendlyWarBattles; }
    bool MayShare() const;
    const PlayerID& Opponent() const;
    void WireButtons();
    void ShowOpponent();
    void ShowOutcome();
    void ShowClaim();
    void UpdateUnitsUsed();
    void CreateSlot(const HistorySlotUnitSpriteModel& model);

    void ReplayButtonDelegate();
    void RevengeButtonDelegate();
    void ClaimButtonDelegate();
    void ToggleInfoWindow();
    void VisitPlayer();
    void Share();

    // Null until init has run. Sharing ownership keeps the record alive while the row shows it,
    // even after the window has replaced its own list.
    std::shared_ptr<AttackHistoryData> m_ahd;
    Log m_log = Log::Defense;
};

}  // namespace game
