/*
 * Fills one row of an info window from an InfoBarData record and then shows it. SetData is the way
 * in: it draws the parts one after another, and the steps for optional widgets do nothing where
 * the template lacks them. The texts come before the fitting, because FitTitle measures printed
 * text to choose the font size, the room for the caption and the height of the row. The template's
 * font size and the room last given to the caption are remembered, so a row can be filled again.
 */
#include "ui/info/InfoBarController.h"

#include <algorithm>
#include <utility>

#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<InfoBarController> s_infoBar("InfoBarController");

// Both stats in the place of the first, for templates without a second slot.
InfoBarData InOneSlot(InfoBarData data) {
    // Clearing the flag also ends the recursion: SetData calls itself with this copy, which no
    // longer passes its first test.
    data.dualStat = false;
    data.title += " / " + data.title2;
    data.changedAmount += " / " + data.changedAmount2;
    return data;
}

}  // namespace

void InfoBarController::SetData(const InfoBarData& data) {
    if (data.dualStat && !ExpertiseSlot) return SetData(InOneSlot(data));
    Object().SetName(data.subtitle);  // for scenarios
    DrawBar(data);
    DrawChange(data);
    Extensions::TrySetText(subtitleLabel, data.subtitle);
    DrawTitle(data);
    DrawIcon(data);
    DrawSecondStat(data);
    DrawButton(data);
    FitTitle();
    Object().SetActive(true);
}

void InfoBarController::DrawBar(const InfoBarData& data) {
    if (!barSlider) return;
    // Beside a figure that never grows, an empty bar would say that it is at its worst.
    const bool hasBar = data.max > 0;
    barSlider->Object().SetActive(hasBar);
    // A max of 0 counts as no bar too, which keeps the division below from dividing by zero. With
    // max 100, a current of 25 sets the slider to 0.25, and a current of 0 leaves the slider
    // visible but hides its foreground.
    Util::SetActive(barSliderForeground.Get(), hasBar && data.current != 0);
    if (hasBar) barSlider->SetValue(data.current / data.max);
}

void InfoBarController::DrawChange(const InfoBarData& data) {
    if (!data.preserveColors) titleLabel->SetColor(data.changedAmountOnly ? COLOR_BONUS_GREEN : COLOR_OFF_WHITE);
    if (!additionsLabel || !additionsCountLabel) return;
    // With changedAmountOnly the change stands in the title, see DrawTitle, so it is left out here
    // or it would show twice.
    const std::string& change = data.changedAmountOnly ? std::string() : data.changedAmount;
    additionsCountLabel->SetText(change);
    // hideChange drops only the sign; the amount itself stays.
    additionsLabel->SetText(change.empty() || data.hideChange ? "" : data.negativeChange ? " -" : " +");
}

void InfoBarController::DrawTitle(const InfoBarData& data) {
    const bool isRequirement = !data.reqtitle.empty() && reqLabel;  // only some templates have a label for requirements
    if (isRequirement) reqLabel->SetText(data.reqtitle);
    Util::SetActive(reqLabel.Get(), isRequirement);
    titleLabel->Object().SetActive(!isRequirement);
    // Without a reqLabel the requirement falls back to the title label. changedAmountOnly
    // overrides both texts.
    const std::string& title = data.reqtitle.empty() ? data.title : data.reqtitle;
    titleLabel->SetText(data.changedAmountOnly ? data.changedAmount : title);
}

// Long values get smaller, and lists of several lines make their row higher. Labels with a fixed size do this
// themselves.
void InfoBarController::FitTitle() {
    constexpr float MARGIN = 16, GAP = 8;
    auto* row = GetComponent<engine::Widget>();
    const auto* place = titleLabel->Object().Parent()->GetComponent<engine::Widget>();
    if (!row || !place || titleLabel->GetOverflow() != engine::Label::Overflow::Free) return;
    // 0 means not read yet. The size is taken once, before any shrinking, and put back before each
    // measurement; otherwise a row that is filled again would shrink from its already reduced
    // size.
    if (m_fontSize == 0) m_fontSize = titleLabel->FontSize();
    titleLabel->SetFontSize(m_fontSize);
    float room = place->Width();
    for (engine::Label* change : {additionsLabel.Get(), additionsCountLabel.Get()})
        if (change) room -= change->PrintedSize().x + GAP;  // an empty one keeps its place in the row
    const float width = titleLabel->PrintedSize().x;
    // Font size 30 with a width of 200 and room for 150 becomes 30 * 150 / 200 = 22.5. Without the
    // test for room above 0, the size could become zero or negative.
    if (width > room && room > 0) titleLabel->SetFontSize(m_fontSize * room / width);
    // The width is the one from before the shrinking, so a title that was too wide leaves 0. With
    // room 200 and width 120, the caption gets 200 - 120 - 8 = 72.
    GiveToCaption(std::max(room - width - GAP, 0.0f));
    // The height only grows here; a shorter text later doesn't lower the row again.
    row->SetHeight(std::max(row->Height(), titleLabel->PrintedSize().y + MARGIN));
}

// A long name gets the room that the value leaves.
void InfoBarController::GiveToCaption(float room) {
    if (!subtitleLabel) return;
    engine::Anchors anchors = subtitleLabel->GetAnchors();
    if (!anchors.right.on) return;
    // Only the difference from the last call is added, so repeated calls don't pile up: 72 and
    // then 40 adds 72, then -32, which leaves 40.
    anchors.right.absolute += room - std::exchange(m_givenToCaption, room);
    subtitleLabel->SetAnchors(anchors);
}

void InfoBarController::DrawIcon(const InfoBarData& data) {
    if (!iconSprite) return;
    iconSprite->Object().SetActive(!data.spriteId.empty());
    if (data.spriteId.empty()) return;
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, data.spriteId);
    iconSprite->MakePixelPerfect(data.spriteScale);
}

void InfoBarController::DrawSecondStat(const InfoBarData& data) {
    // Nothing is lost without the slot, since SetData has by then joined both stats into the
    // first.
    if (!ExpertiseSlot) return;
    ExpertiseSlot->SetActive(data.dualStat);
    if (!data.dualStat) return;
    Extensions::TrySetText(TitleLabel2, data.title2);
    Extensions::TrySetText(BonusLabel2, data.changedAmount2);
}

void InfoBarController::DrawButton(const InfoBarData& data) {
    if (!genericBtn || !genericBtnLabel) return;
    genericBtn->Object().SetActive(static_cast<bool>(data.buttonOnClick));
    genericBtnLabel->SetText(data.buttonLabel);
    // The callback holds its own copy of the action, as data is only borrowed for this call. An
    // empty callback replaces the action of an earlier fill.
    genericBtn->SetOnClick(data.buttonOnClick ? engine::Callback<>([action = data.buttonOnClick] { action(); })
                                              : engine::Callback<>());
}

}  // namespace game
