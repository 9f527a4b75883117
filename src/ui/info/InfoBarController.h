#pragma once

#include <string>

#include "engine/Math.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

struct InfoBarData;

// One row of an info or upgrade window. Each window's row template has only the parts that it needs.
class InfoBarController : public engine::Controller {
  public:
    static constexpr engine::Color COLOR_BONUS_GREEN{0.36f, 0.97f, 0.36f, 1}, COLOR_OFF_WHITE{1, 0.99f, 0.84f, 1};
    static constexpr auto OPTIONAL = engine::Need::Optional;

    engine::Bound<engine::Label> titleLabel{this, "titleLabel"};
    engine::Bound<engine::Label> reqLabel{this, "reqLabel", OPTIONAL};
    engine::Bound<engine::Label> subtitleLabel{this, "subtitleLabel", OPTIONAL};
    engine::Bound<engine::Label> additionsLabel{this, "additionsLabel", OPTIONAL};            // the sign of a change
    engine::Bound<engine::Label> additionsCountLabel{this, "additionsCountLabel", OPTIONAL};  // the change
    engine::Bound<engine::ProgressBar> barSlider{this, "barSlider", OPTIONAL};
    engine::Bound<engine::SceneObject> barSliderForeground{this, "barSliderForeground", OPTIONAL};
    engine::Bound<engine::Image> iconSprite{this, "iconSprite", OPTIONAL};
    engine::Bound<engine::SceneObject> ExpertiseSlot{this, "ExpertiseSlot", OPTIONAL};  // a second stat
    engine::Bound<engine::Label> TitleLabel2{this, "TitleLabel2", OPTIONAL};
    engine::Bound<engine::Label> BonusLabel2{this, "BonusLabel2", OPTIONAL};
    engine::Bound<engine::Label> paragraphLabel{this, "paragraphLabel", OPTIONAL};
    engine::Bound<engine::Button> genericBtn{this, "genericBtn", OPTIONAL};
    engine::Bound<engine::Label> genericBtnLabel{this, "genericBtnLabel", OPTIONAL};

    void SetData(const InfoBarData& data);  // and shows the row

  private:
    void DrawBar(const InfoBarData& data);
    void DrawChange(const InfoBarData& data);
    void DrawTitle(const InfoBarData& data);
    void DrawIcon(const InfoBarData& data);
    void DrawSecondStat(const InfoBarData& data);
    void DrawButton(const InfoBarData& data);
    void FitTitle();
    void GiveToCaption(float room);

    float m_fontSize = 0;  // as the template has it
    float m_givenToCaption = 0;
};

}  // namespace game
