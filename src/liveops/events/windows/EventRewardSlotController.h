#pragma once

#include <cstdint>

#include "battle/session/windows/BattleUI.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/EventRewardSource.h"

namespace game {

struct EventRewardConfig;
struct SaleItem;

// A reward of the event's track or of one of its stages, with the button that claims it, or that buys the pass which it
// needs. A tap on it explains it.
class EventRewardSlotController : public engine::Controller {
  public:
    struct Reward {
        EventRewardSource source = EventRewardSource::NONE;
        int32_t id = -1;
        int32_t rpNeeded = 0;  // of the track
        bool needsPass = false;
    };
    void Init(const SaleItem& item, const Reward& reward);
    void Reset();  // hidden, and no reward any more
    void UpdateUI();

    bool IsEarned() const;
    bool IsClaimed() const;

  private:
    bool LacksPass() const;
    void OnClaim();

    using Part = engine::Bound<engine::SceneObject>;
    engine::Bound<ArmyPicture> itemPicture{this, "itemPicture"};
    engine::Bound<engine::Label> titleLabel{this, "titleLabel", engine::Need::Optional};
    engine::Bound<engine::Label> countLabel{this, "countLabel"}, stateLabel{this, "stateLabel"};
    Part glowEffect{this, "glowEffect"}, checkmarkSprite{this, "checkmarkSprite"}, lockSprite{this, "lockSprite"};
    engine::Bound<engine::Button> claimButton{this, "claimButton"};
    Reward m_reward;
};

}  // namespace game
