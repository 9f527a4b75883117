/*
 * Declares the windows for the invitation, the benefits of an alliance and the daily report, with
 * the row that the report uses throughout. The invitation alone keeps state between opening and
 * answer; the other two hold nothing but their widgets.
 */
#pragma once

#include <memory>
#include <string>

#include "engine/ui/Widgets.h"
#include "server/RequestLock.h"
#include "ui/manager/WindowController.h"

namespace game {

// A forward declaration is enough here: a shared_ptr gets its deleter where the object is created,
// so this header need not know the full type.
struct Clan2;

// The daily invitation into an alliance.
class AllianceInviteWinController : public WindowController {
  public:
    using Text = engine::Bound<engine::Label>;
    engine::Bound<engine::Image> crestSprite{this, "crestSprite"}, leaderBadgeSprite{this, "leaderBadgeSprite"};
    Text levelLabel{this, "levelLabel"}, nameLabel{this, "nameLabel"}, mottoLabel{this, "mottoLabel"};
    Text medalsLabel{this, "medalsLabel"}, gloryLabel{this, "gloryLabel"}, messageLabel{this, "messageLabel"};
    Text leaderLabel{this, "leaderLabel"}, bonusLabel{this, "bonusLabel"};
    // The ribbon is visible just for players who have never joined an alliance.
    engine::Bound<engine::SceneObject> bonusRibbon{this, "bonusRibbon"}, joinButton{this, "joinButton"};

    void Init() override;
    void OnEnable() override;
    void OnDisable() override;

  private:
    void Join();
    std::shared_ptr<const Clan2> m_alliance;  // the one that is shown
    // Chosen once per opening, so that the text on display and the one in analytics agree.
    std::string m_message;
    // Held from the tap on the join button until the server answers.
    RequestLock m_request;
};

// Shows the benefits of an alliance to a player who has repaired the gate.
class AllianceUpsellWinController : public WindowController {
  public:
    engine::Bound<engine::Label> bonusLabel{this, "bonusLabel"};
    engine::Bound<engine::SceneObject> bonusBox{this, "bonusBox"}, joinButton{this, "joinButton"};
    engine::Bound<engine::SceneObject> createButton{this, "createButton"};

    void Init() override;
    void UpdateUI();
};

// One row of the report. The same type serves the fixed top and own rows and the copies in the
// list.
class AllianceDailyReportSlotController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;
    Text positionLabel{this, "positionLabel"}, nameLabel{this, "nameLabel"}, memberLabel{this, "memberLabel"};
    Text amountLabel{this, "amountLabel"};

    void Init(int position, const struct AllianceDailyReportEntry& entry);  // below 1: not among the best
};

// Who did most for the alliance's laws yesterday.
class AllianceDailyReportWinController : public WindowController {
  public:
    // ownRow is hidden while the player is among the places on display.
    engine::Bound<AllianceDailyReportSlotController> topRow{this, "topRow"}, ownRow{this, "ownRow"};
    // The pattern for the rows from second place on; the copies go into reportList.
    engine::Bound<AllianceDailyReportSlotController> reportSlot{this, "reportSlot"};
    engine::Bound<engine::SceneObject> reportList{this, "reportList"}, noOthersLabel{this, "noOthersLabel"};
    engine::Bound<engine::SceneObject> viewLawsButton{this, "viewLawsButton"};

    void Init() override;
    void OnDisable() override;
    // Needs a loaded player. Without entries it marks the report as seen and does not open the
    // window.
    void Show();
};

}  // namespace game
