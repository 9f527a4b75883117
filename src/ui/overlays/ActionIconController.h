/*
 * Draws one ActionIconData as a button with a picture, a title and a line for cost, citizens and
 * time. SetData hands over the data, and UpdateUI also runs at each fixed step, so the icon can
 * follow changes between two calls of SetData. The amount and the picture shown last are
 * remembered beside the data for comparison.
 */
#pragma once

#include <optional>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/overlays/ActionIconData.h"

namespace game {

// One icon of the action bar.
class ActionIconController : public engine::Controller {
  public:
    engine::Bound<engine::Button> button{this, "button"};
    engine::Bound<engine::Image> icon{this, "actionPicture"};
    engine::Bound<engine::Label> actionLabel{this, "actionLabel"};
    engine::Bound<engine::Label> amountLabel{this, "amountLabel"};  // cost, citizens, time
    engine::Bound<engine::Image> costbackSprite{this, "costbackSprite"};

    void Awake() override;
    void SetData(ActionIconData data);
    void UpdateUI();
    const std::string& GetTitle() const { return m_data.title.Text(); }
    InternedText GetId() const { return m_data.id; }
    bool IsHiding() const { return m_isHiding; }
    void Leave();  // fades and is gone
    void FixedUpdate() override { UpdateUI(); }

  private:
    // Everything that the amount's text depends on. The text is rebuilt only when one of these changes.
    struct Amount {
        float cost = 0;
        TagEnum costType{};
        bool isDiscounted = false, isTooDear = false;
        int citizens = 0;
        // A view owns no characters, so the text behind it must outlive the copy kept in
        // m_shownAmount.
        std::string_view citizensColor;
        double time = 0;

        static Amount Of(const ActionIconData& data);
        std::string Describe() const;
        std::string DescribeCost() const;
        std::string DescribeCitizens() const;
        // Compares member by member, so a field added here takes part at once. The colour compares
        // by its characters, not by address.
        friend bool operator==(const Amount&, const Amount&) = default;
    };

    void ShowAmount(const Amount& amount);
    void ShowPicture();
    void ShowAvailable(bool canDo);
    void OnClick();

    ActionIconData m_data;
    // Empty is unequal to any Amount, even one of all zeros, so the first amount counts as a
    // change.
    std::optional<Amount> m_shownAmount;
    InternedText m_shownPicture;
    bool m_isHiding = false;
};

}  // namespace game
