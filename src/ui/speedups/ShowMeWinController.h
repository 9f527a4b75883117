#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "progression/advisor/AdvisorModel.h"
#include "ui/manager/WindowController.h"
#include "ui/speedups/ShowMeItem.h"
#include "ui/speedups/SpeedableTarget.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

class ShowMeSlotController;

// Leads the player to something worth doing now: what an event makes cheaper, what the advisor recommends, and the
// running jobs that can be sped up.
class ShowMeWinController : public WindowController {
  public:
    enum class Tab : uint8_t { Discount, Advisor, SpeedUp };
    using Part = engine::Bound<engine::SceneObject>;

    Part discountTab{this, "discountTab"}, advisorTab{this, "advisorTab"}, speedUpTab{this, "speedUpTab"};
    Part discountTabActive{this, "discountTabActive"}, advisorTabActive{this, "advisorTabActive"};
    Part speedUpActive{this, "speedUpActive"};
    engine::Bound<engine::Label> speedUpLabel{this, "speedUpLabel"}, noSlotsLabel{this, "noSlotsLabel"};
    Part scrollView{this, "scrollView"}, scrollBar{this, "scrollBar"}, buildingSlot{this, "buildingSlot"};

    void Init() override;
    void OnDisable() override;
    void FixedUpdate() override;

    void Show(Tab tab, std::string promoHash);
    void UpdateUI(bool resetToOrigin);  // refills the rows from the same list
    void UpdateSpeedUp();               // a job has ended: rebuilds the list if it shows

  private:
    void SelectTab(Tab tab);
    int BuildList(Tab tab);
    void Fill(Tab tab);
    void FillRow(int index, ShowMeSlotController& row);
    void OnCloseButton();

    InfiniteScrollingGridHelper m_infScroller;
    std::vector<ShowMeItem> m_discountItems;
    std::vector<AdvisorElement> m_advisorItems;
    SpeedableTarget::List m_speedableItems;
    std::optional<Tab> m_tab;  // none until one is filled
    std::string m_promoHash;
};

}  // namespace game
