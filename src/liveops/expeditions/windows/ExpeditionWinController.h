#pragma once

#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/ui/Button.h"
#include "liveops/expeditions/windows/AddGeneralWinController.h"
#include "liveops/inbox/windows/ClaimRewardWinController.h"

namespace game {

struct ExpeditionConfig;
struct ExpeditionInfo;

namespace WinMgr {
void ShowExpeditionWin();
void ShowExpeditionRewardWin(int32_t expeditionId, std::vector<LootItem> items);
}  // namespace WinMgr

// One slot of the port: an offer, a ship that is away or back, or the wait for the next offer.
class ExpeditionCardController : public engine::Controller {
  public:
    void Show(int slot, std::function<void()> pickGeneral);

  private:
    void ShowLocked(int dockLevel);  // it comes with that level
    void ShowGeneral(const ExpeditionInfo& info, std::function<void()> pickGeneral);
    void SetAction(const std::string& label, std::function<void()> action);

    engine::Bound<engine::Image> m_picture{this, "picture"}, m_portrait{this, "generalPicture"};
    engine::Bound<engine::Label> m_name{this, "nameLabel"}, m_time{this, "timeLabel"}, m_crew{this, "crewLabel"};
    engine::Bound<engine::Label> m_general{this, "generalLabel"}, m_action{this, "actionLabel"};
    engine::Bound<engine::SceneObject> m_details{this, "details"}, m_generalButton{this, "generalButton"};
    engine::Bound<engine::SceneObject> m_infoButton{this, "infoButton"};
    engine::Bound<engine::Button> m_actionButton{this, "actionButton"}, m_cycleButton{this, "cycleButton"};
};

// The window from which the port's ships are sent out.
class ExpeditionWinController : public WindowController {
  public:
    void Init() override;
    void Close() override;
    void Update(float) override;
    void Show();
    void UpdateUI();

  private:
    void ShowGenerals(int slot);

    engine::BoundList<ExpeditionCardController> m_cards{this, "expedition"};
    engine::Bound<engine::SceneObject> m_cardRow{this, "cardRow"};
    engine::Bound<AddGeneralWinController> m_picker{this, "generalPicker"};
    double m_nextUpdate = 0, m_nextRefresh = 0;
};

// The rewards of a finished expedition.
class ExpeditionClaimWinController : public ClaimRewardWinController {
  public:
    void Show(const ExpeditionConfig* mission, std::vector<LootItem> items);
};

}  // namespace game
