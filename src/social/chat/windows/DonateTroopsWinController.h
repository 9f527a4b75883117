#pragma once

#include <memory>
#include <vector>

#include "battle/session/windows/BattleUI.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

struct TroopRequestMessage;
enum class TagEnum : uint16_t;

// A kind of troop that can be given away.
class DonateTroopsSlotController : public engine::Controller {
  public:
    engine::Bound<ArmyPicture> slotImage{this, "slotImage"};
    engine::Bound<engine::Label> nameLabel{this, "nameLabel"}, countLabel{this, "countLabel"};
    engine::Bound<engine::Label> roomLabel{this, "roomLabel"};

    TagEnum troopType{};
    int32_t troopPop = 0;  // housing space that one takes in the ally's city

    void ShowDonatable(bool canDonate);
};

// Gives troops to an ally who has asked for them, one with each tap.
class DonateTroopsWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> grid{this, "grid"};
    engine::Bound<DonateTroopsSlotController> slot{this, "slot"};
    engine::Bound<engine::Label> requestLabel{this, "requestLabel"}, requestCountLabel{this, "requestCountLabel"};
    engine::Bound<engine::Label> givenLabel{this, "givenLabel"};  // by the player
    engine::Bound<engine::ProgressBar> requestBar{this, "requestBar"};

    void Open(const std::shared_ptr<TroopRequestMessage>& request);  // also while it shows another one
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;

  private:
    void SetRequest(std::shared_ptr<TroopRequestMessage> request);
    void InitSlot(TagEnum kind);
    bool CanDonate(const DonateTroopsSlotController& troop) const;
    void OnSlotClick(const DonateTroopsSlotController& troop);

    std::shared_ptr<TroopRequestMessage> m_request;
};

}  // namespace game
