#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/ui/Bound.h"
#include "ui/speedups/JobIcon.h"
#include "ui/speedups/SpeedableTarget.h"

namespace game {

struct AdvisorElement;
struct ShowMeItem;

// A row of the show-me window. Its button spends nothing: it leads to the window that does.
class ShowMeSlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Part content{this, "content"};  // hidden where the advisor has nothing to recommend
    engine::Bound<JobIcon> icon{this, "jobIcon"};
    Text nameLabel{this, "nameLabel"}, levelLabel{this, "levelLabel"}, timeLabel{this, "timeLabel"};
    Text noUpgradesLabel{this, "noUpgradesLabel"};
    Part buyButton{this, "buyButton"};
    Text buyButtonLabel{this, "buyButtonLabel"};
    Text strikethroughCostLabel{this, "strikethroughCostLabel"};
    Text strikethroughCitizenLabel{this, "strikethroughCitizenLabel"};
    Part loadingWin{this, "loadingWin"};  // while a speed-up is with the server

    void InitShowMe(const ShowMeItem& item);         // ShowMeSlotDiscount.cpp
    void InitAdvisor(const AdvisorElement& advice);  // ShowMeSlotAdvisor.cpp
    void InitSpeedUp(SpeedableTarget::Ptr job);
    void FixedUpdate() override;

  private:
    using Action = std::function<void()>;
    // A price after discounts, and before them.
    struct Price {
        TagEnum currency;
        int32_t amount, originalAmount;
        int32_t citizens, originalCitizens;
    };

    void Show(const std::string& name, const std::string& level, Action onIcon, Action onBuy);
    void ShowTime(double seconds, int32_t citizens = 0);
    void ShowPrice(const Price& price);
    static std::string DescribeLevel(int32_t level);

    void ShowUpgrade(const ShowMeItem& item, EntityController& building);
    void ShowNewBuilding(const ShowMeItem& item);
    void UpdateJob();

    SpeedableTarget::Ptr m_speedableItem;
    int32_t m_shownSeconds = -1;
};

}  // namespace game
