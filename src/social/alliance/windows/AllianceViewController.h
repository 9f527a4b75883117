/*
 * Declares the controller of the alliance view, which shows either one alliance or a list to pick
 * from, depending on the id given to Show. AllianceWinController finds it on its allianceView
 * object and calls Show when the alliance tab opens or an alliance is picked elsewhere. Loaded
 * data comes in through OnLoaded, so the private state keeps what was asked for and how the
 * members are sorted.
 */
#pragma once

#include <cstdint>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/alliance/AllianceRecord.h"
#include "social/alliance/RequestGuard.h"
#include "social/alliance/windows/AllianceSlotController.h"
#include "social/war/windows/AllianceWarHistorySlotController.h"

namespace game {

// Naming the class is enough here because Window() returns a reference, so this header need not
// include the window's.
class AllianceWinController;

// An alliance with its members, or those that the player could join.
class AllianceViewController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    Part allianceTrue{this, "allianceTrue"}, allianceFalse{this, "allianceFalse"};
    engine::Bound<engine::Image> clanCrest{this, "clanCrest"};
    Text clanNameLabel{this, "clanNameLabel"}, clanLevelLabel{this, "clanLevelLabel"}, mottoLabel{this, "mottoLabel"};
    Text descriptionLabel{this, "descriptionLabel"}, xpLabel{this, "xpLabel"}, factsLabel{this, "factsLabel"};
    Text valuesLabel{this, "valuesLabel"}, noneLabel{this, "noneLabel"};
    engine::Bound<engine::ProgressBar> xpBar{this, "xpBar"};
    Part levelButton{this, "levelButton"}, leaveButton{this, "leaveButton"}, sendMailButton{this, "sendMailButton"};
    Part lawsButton{this, "lawsButton"}, warHistoryButton{this, "warHistoryButton"};
    Part leaderboardsButton{this, "leaderboardsButton"};
    engine::Bound<PastWarsPanel> pastWars{this, "pastWars"};
    engine::Bound<engine::Button> joinButton{this, "joinButton"}, bookmarkButton{this, "bookmarkButton"};
    engine::Bound<engine::Button> participationButton{this, "participationButton"};
    Part memberHeads{this, "memberHeads"}, memberList{this, "memberList"}, openList{this, "openList"};
    engine::Bound<AllianceMemberSlotController> memberSlot{this, "memberSlot"};
    engine::Bound<AllianceSlotController> openSlot{this, "openSlot"};

    // One controller serves one alliance after another: opening the window for a foreign alliance
    // calls this twice in a row, first with the player's own id. What the earlier call left or
    // still awaits has to give way to the later one.
    void Show(int32_t allianceId);  // -1: those that could be joined

  private:
    // None is where m_column starts, before a column has been chosen.
    enum class Column : uint8_t { None, Name, Level, Medals, Given, Received, Lifetime, Login };

    AllianceWinController& Window() const;
    bool IsOwn() const;
    void WireOnce();
    void ShowOpen();
    void ShowLoading();
    void OnLoaded(const Alliance* alliance);
    void ShowFacts();
    void ShowButtons();
    void ShowMembers();
    void SortBy(Column column);
    void SortMembers();
    void ShowArrows();
    void OpenPerks() const;

    void Join();
    void SendJoin(const std::string& message);
    void OnJoined(const Clan2& alliance, bool isPrivate, bool success);
    void Leave();
    void ToggleBookmark();
    void ChooseParticipation();
    void SetParticipation(bool takesPart);

    Alliance m_alliance;
    int32_t m_allianceId = -1;
    int m_request = 0;  // number of the last request; answers to earlier ones are ignored
    Column m_column = Column::None;
    bool m_isReversed = false, m_isWired = false;
    RequestGuard m_guard;
};

}  // namespace game
