/*
 * Declares the armory's research window and the rows in its list. The window creates the rows,
 * gives each its unit, armory and category through Init, and shows those whose category is
 * selected. A row keeps its own state current in FixedUpdate, while the window calls the row's
 * UpdateUI for a full redraw and reads IsEnabled to find where to scroll.
 */
#pragma once

#include <vector>

#include "progression/armory/ResearchCategory.h"
#include "progression/research/windows/ResearchSlotPanel.h"
#include "progression/research/windows/ResourceBar.h"
#include "ui/manager/WindowController.h"

namespace game {

class ArmoryHelper;
class EntityController;

// A unit that the armory can research: its next level and its price, or why it has to wait.
class ResearchSlotController : public engine::Controller {
  public:
    void Init(TagEnum type, EntityController& armory, const ResearchCategory& category);
    // Valid only after Init, as the pointer is null before that.
    const ResearchCategory& GetCategory() const { return *m_category; }
    TagEnum GetKind() const { return m_type; }
    bool IsEnabled() const { return m_enabled; }
    // Draws the look found last, without finding it anew; call FixedUpdate first when the armory
    // may have changed.
    void UpdateUI();
    void FixedUpdate() override;

  private:
    enum class Look { Open, Busy, Unavailable, Researching };  // Busy: all slots are taken
    Look FindLook() const;
    std::string FindRequirement(const ResearchOffer& offer) const;
    void ShowPrice(const ResearchOffer& offer);
    void UpdateTime();
    void OnClick();

    engine::Bound<engine::Label> m_name{this, "nameLabel"}, m_levelLabel{this, "levelLabel"}, m_req{this, "reqLabel"};
    engine::Bound<engine::Label> m_cost{this, "costLabel"}, m_timeLeft{this, "timeLeftLabel"};
    engine::Bound<engine::Label> m_discount{this, "discountInfoLabel"};
    engine::Bound<engine::Image> m_picture{this, "itemSprite"}, m_back{this, "backSprite"};
    engine::Bound<engine::Image> m_priceButton{this, "buyButton"};
    engine::Bound<engine::SceneObject> m_upgrading{this, "upgradingWin"}, m_waiting{this, "loadingWin"};
    engine::Bound<engine::SceneObject> m_discountWin{this, "discountInfoContainer"};

    engine::Ref<EntityController> m_armory;
    // Points to a category owned elsewhere, which has to outlive the row. Its address also serves
    // as its identity when the window filters rows.
    const ResearchCategory* m_category = nullptr;
    TagEnum m_type{};
    Look m_look = Look::Open;
    // Derived in UpdateUI: true only for Look::Open, so a Busy row counts as not enabled though it
    // shows a price.
    bool m_enabled = true;
};

// The armory's window: what can be researched, by category, and the two slots in which it happens.
class ResearchWinController : public WindowController {
  public:
    // Indexes for ResearchCategory::At, and equally positions in m_tabs, so the tabs must stand in
    // the same order as the categories.
    static constexpr int32_t CATEGORY_TROOPS = 0, CATEGORY_SPELLS = 1, CATEGORY_GENERALS = 2, CATEGORY_FACTORY = 3,
                             CATEGORY_AIRCRAFT = 4, CATEGORY_COALITIONS = 5;

    void Init() override;
    void OnDisable() override;
    void Close() override;
    void SetArmory(EntityController& armory);  // opens it anew
    // Expects an index that ResearchCategory::At accepts; it also resets the scroll position.
    void SetCategory(int32_t category);
    void UpdateUI();

  private:
    void FillRows(const ArmoryHelper& armory);
    void UpdateTabs(const ArmoryHelper& armory);
    void ScrollToFirstOpenRow();
    void TeachOnce(EntityController& armory, const ArmoryHelper& helper);

    engine::BoundList<engine::Button> m_tabs{this, "tab"};
    // The order counts: Init treats the first panel as the first slot and any after it as the
    // second.
    engine::BoundList<ResearchSlotPanel> m_slots{this, "slot"};
    engine::Bound<engine::SceneObject> m_grid{this, "itemGrid"}, m_card{this, "itemSlot"};
    engine::Bound<engine::ScrollView> m_scroll{this, "itemScroll"};
    engine::Bound<engine::Label> m_none{this, "noItemsLabel"};
    engine::Bound<ResourceBar> m_resources{this, "resourceBar"};

    engine::Ref<EntityController> m_armory;
    // Holds the rows of every category, hidden ones included, so loops that concern the visible
    // list have to check IsActiveSelf.
    std::vector<engine::Ref<ResearchSlotController>> m_rows;
    // Survives a new SetArmory, so the window comes back on the tab used last unless TeachOnce
    // selects the troops.
    int32_t m_category = CATEGORY_TROOPS;
};

namespace WinMgr {
bool IsResearchWinActive();
}

}  // namespace game
