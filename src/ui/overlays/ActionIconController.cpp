/*
 * Shows one action as an icon with its title, price, citizens and time, and runs it when clicked.
 * SetData stores the action and calls UpdateUI, which can be called again whenever the state of
 * the game may have changed. UpdateUI condenses the price line into an Amount, and the label is
 * rebuilt only if that differs from the one shown last. Leave fades the icon out and destroys it,
 * and from then on updates are ignored until new data is set.
 */
#include "ui/overlays/ActionIconController.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "services/platform/SocialNetworkMgr.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

const engine::TemplateComponent<ActionIconController> s_actionIcon("ActionIconController");

// Without the explicit mark, only an upgrade paid in food, gold or oil can count as discounted,
// and only from a full percent on.
bool IsDiscounted(const ActionIconData& data) {
    if (data.showDiscount) return true;
    const bool isResource =
        data.costType == TagEnum::FOOD || data.costType == TagEnum::GOLD || data.costType == TagEnum::OIL;
    return isResource && data.id == "action_upgrade" && data.ent && data.ent->GetPercentDiscount() >= 1;
}

// A shortage takes precedence over a discount, except while the guided start is on. The discount
// colour appears whenever the number differs from the entity's original one.
std::string_view ColorOfCitizens(const ActionIconData& data) {
    const int needed = data.citizensConsumed;
    if (CitizenManager::GetNumCitizensAvailable() < needed && !RailsMgr::IsEnabled()) return UIMarkup::errorColor;
    return data.ent && data.ent->GetOriginalNumCitizens() != needed ? UIMarkup::discountColor : UIMarkup::baseColor;
}

// The first action after the tutorial is recorded once.
void NoteFirstAction() {
    PlayerModel* player = Main::pm();
    if (!player || player->HasSentPostFTUENextActionEvent()) return;
    const bool isRightAfter = RailsMgr::FinishedInitialFTUEThisSession;
    // A player who finished the tutorial in an earlier session is recorded as delayed. One who
    // hasn't finished it isn't recorded yet, so the mark stays unset for a later action.
    if (!isRightAfter && player->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return;
    Analytics::FTUEEvent(isRightAfter ? "post_rails" : "post_rails_delayed");
    SocialNetworkMgr::LogEventFacebook("fb_mobile_tutorial_completion", 1);
    player->SetHasSentPostFTUENextActionEvent(true);
}

}  // namespace

void ActionIconController::Awake() {
    Controller::Awake();
    button->SetOnClick(engine::Bind<&ActionIconController::OnClick>(this));
}

void ActionIconController::SetData(ActionIconData data) {
    m_data = std::move(data);
    // Lets an icon that was leaving take updates again.
    m_isHiding = false;
    UpdateUI();
}

void ActionIconController::UpdateUI() {
    if (m_isHiding || m_data.id.IsEmpty()) return;
    // Comes first, because the background's alpha below depends on the label's new text: without
    // text it disappears.
    ShowAmount(Amount::Of(m_data));
    // An action without a condition can always be done.
    const bool canDo = !m_data.canDo || m_data.canDo();
    costbackSprite->SetAlpha(amountLabel->Text().empty() ? 0 : canDo ? 0.8f : 0.4f);
    ShowAvailable(canDo);
    actionLabel->SetText(m_data.title.Text());
    if (Object().Name() != m_data.id.Text()) Object().SetName(m_data.id.Text());
    ShowPicture();
}

ActionIconController::Amount ActionIconController::Amount::Of(const ActionIconData& data) {
    // Without a cost type or a player there is no balance to compare, so the price isn't marked as
    // too dear. With 500 gold in stock, a cost of 600 is.
    const PlayerModel* player = data.costType == TagEnum::NULL_TAG ? nullptr : Main::pm();
    return {.cost = data.cost,
            .costType = data.costType,
            .isDiscounted = IsDiscounted(data),
            .isTooDear = player && data.cost > static_cast<float>(player->GetTotalStat(data.costType)),
            .citizens = data.citizensConsumed,
            .citizensColor = data.citizensConsumed > 0 ? ColorOfCitizens(data) : std::string_view(),
            .time = data.time};
}

// A long price has a line to itself, so that it stays readable.
std::string ActionIconController::Amount::Describe() const {
    constexpr float LONG_PRICE = 10'000;
    std::string rest = DescribeCitizens();
    if (time > 0) rest += std::string(UIMarkup::timeIcon) + UIMarkup::GetTimeString(time);
    const std::string price = DescribeCost();
    // A price of 12,000 with 2 citizens takes two lines, while 9,999 with 2 citizens stays on one.
    // The line break also tells ShowAmount to make the background taller.
    return price + (!price.empty() && !rest.empty() && cost >= LONG_PRICE ? "\n" : "") + rest;
}

std::string ActionIconController::Amount::DescribeCost() const {
    if (costType == TagEnum::NULL_TAG) return {};
    std::string text(isDiscounted ? UIMarkup::discountColor : std::string_view());
    if (isTooDear) text += UIMarkup::errorColor;
    // Only a price of zero gems reads as free. Zero of another resource is written as a number.
    if (costType == TagEnum::GEMS && cost == 0) return text + MiscMessageMgr::GetWithLoc("action_free");
    return text + NumericFormatter::ToDelimitedString(cost) + std::string(UIMarkup::endMarkup) +
           UIMarkup::GetResourceTextIcon(costType);
}

std::string ActionIconController::Amount::DescribeCitizens() const {
    if (citizens <= 0) return {};
    return std::string(citizensColor) + " " + NumericFormatter::ToDelimitedString(citizens) +
           std::string(UIMarkup::endMarkup) + std::string(UIMarkup::buildersIcon);
}

void ActionIconController::ShowAmount(const Amount& amount) {
    constexpr float ONE_LINE = 26, TWO_LINES = 42;
    // Stores the new amount and compares the old one in a single step, so repeated updates with
    // equal values don't touch the label.
    if (std::exchange(m_shownAmount, amount) == amount) return;
    const std::string text = amount.Describe();
    const bool hasTwoLines = text.find('\n') != std::string::npos;
    amountLabel->SetMaxLines(hasTwoLines ? 2 : 1);
    amountLabel->SetText(text);
    costbackSprite->SetHeight(hasTwoLines ? TWO_LINES : ONE_LINE);
}

// A picture that isn't there yet is asked for again.
void ActionIconController::ShowPicture() {
    icon->Object().SetActive(!m_data.icon.IsEmpty());
    if (m_data.icon.IsEmpty() || m_data.icon == m_shownPicture) return;
    if (Extensions::SetUISpriteNameUsingXmlId(icon, m_data.icon.Text())) m_shownPicture = m_data.icon;
}

void ActionIconController::ShowAvailable(bool canDo) {
    const float alpha = canDo ? 1 : 0.5f;
    if (button->IsInteractable() != canDo) button->SetInteractable(canDo);
    icon->SetAlpha(alpha);
    actionLabel->SetAlpha(alpha);
    amountLabel->SetAlpha(alpha);
}

// The action may remove this icon.
void ActionIconController::OnClick() {
    // The copy keeps the action and its texts alive if the icon is destroyed while the action
    // runs. For the same reason nothing after the call may use a member.
    const ActionIconData data = m_data;
    DBG::AddEventHistory("action: " + data.title.Text() + " " + (data.ent ? data.ent->Name() : std::string()));
    if (data.action) data.action();
    NoteFirstAction();
}

void ActionIconController::Leave() {
    constexpr float SECONDS = 0.12f;
    // Without this mark an update during the fade could make the button clickable again.
    m_isHiding = true;
    engine::SceneObject* object = &Object();
    // An inactive icon has nothing to fade, so it is destroyed without the tween.
    if (!object->IsActive()) return object->Destroy();
    button->SetInteractable(false);
    engine::Tween::Fade(object, 0, SECONDS).OnComplete([object] { object->Destroy(); });
}

}  // namespace game
