/*
 * Keeps an action icon in step with the player's resources by working out its texts and
 * availability anew at each UpdateUI. The Describe methods join cost, citizens and time into one
 * string with markup, which ShowAmount displays, while ShowAvailable dims and disables the icon.
 * SetData supplies the data and must come first, as updates do nothing without an id. A tap runs
 * the action from the data, and Leave stops the updates and destroys the object.
 */
#include "ui/ActionIconController.h"

#include "app/Main.h"
#include "content/MiscMessageMgr.h"
#include "core/DBG.h"
#include "core/NumericFormatter.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/RailsMgr.h"
#include "services/Analytics.h"
#include "services/SocialNetworkMgr.h"
#include "ui/ExtensionsWidgets.h"
#include "ui/UIMarkup.h"
#include "world/CitizenManager.h"
#include "world/EntityController.h"

namespace game {
namespace {

const engine::TemplateComponent<ActionIconController> s_actionIcon("ActionIconController");

// An explicit flag is enough. Otherwise only an upgrade paid in food, gold or oil counts, and only
// if its entity has a discount of at least 1 percent.
bool IsDiscounted(const ActionIconData& data) {
    if (data.showDiscount) return true;
    const bool isResource =
        data.costType == TagEnum::FOOD || data.costType == TagEnum::GOLD || data.costType == TagEnum::OIL;
    return isResource && data.id == "action_upgrade" && data.ent && data.ent->GetPercentDiscount() >= 1;
}

// What comes after the first steps is counted once.
void NoteFirstAction() {
    PlayerModel* player = Main::pm();
    if (!player || player->HasSentPostFTUENextActionEvent()) return;
    const bool isRightAfter = RailsMgr::FinishedInitialFTUEThisSession;
    // Before the first steps are finished nothing is sent and the mark stays unset, so a later
    // action can still be counted.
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
    m_isHiding = false;
    UpdateUI();
}

void ActionIconController::UpdateUI() {
    // FixedUpdate can arrive before SetData, when the id is still empty. During the fade, an
    // update would make the button interactable again.
    if (m_isHiding || m_data.id.empty()) return;
    const std::string amount = DescribeAmount();
    ShowAmount(amount);
    // Data without a canDo function counts as available.
    const bool canDo = !m_data.canDo || m_data.canDo();
    // The plate behind the amount vanishes when there is no text to carry.
    costbackSprite->SetAlpha(amount.empty() ? 0 : canDo ? 0.8f : 0.4f);
    ShowAvailable(canDo);
    actionLabel->SetText(m_data.title);
    if (Object().Name() != m_data.id) Object().SetName(m_data.id);
    icon->Object().SetActive(!m_data.icon.empty());
    if (!m_data.icon.empty()) Extensions::SetUISpriteNameUsingXmlId(icon, m_data.icon);
}

// A long price has a line to itself, so that it stays readable.
std::string ActionIconController::DescribeAmount() const {
    constexpr float LONG_PRICE = 10'000;
    std::string rest = DescribeCitizens();
    if (m_data.time > 0) rest += std::string(UIMarkup::timeIcon) + UIMarkup::GetTimeString(m_data.time);
    const std::string cost = DescribeCost();
    // A price of 12,000 with a time puts the time on a second line; 9,999 keeps both on one. A
    // price alone never gets a break.
    return cost + (!cost.empty() && !rest.empty() && m_data.cost >= LONG_PRICE ? "\n" : "") + rest;
}

std::string ActionIconController::DescribeCost() const {
    // No cost type means no price at all, which differs from a cost of 0.
    if (m_data.costType == TagEnum::NULL_TAG) return {};
    std::string text(IsDiscounted(m_data) ? UIMarkup::discountColor : std::string_view());
    const PlayerModel* player = Main::pm();
    if (player && m_data.cost > static_cast<float>(player->GetTotalStat(m_data.costType))) text += UIMarkup::errorColor;
    // Only a gem price of 0 reads as free; other resources show the number 0.
    if (m_data.costType == TagEnum::GEMS && m_data.cost == 0) return text + MiscMessageMgr::GetWithLoc("action_free");
    return text + NumericFormatter::ToDelimitedString(m_data.cost) + std::string(UIMarkup::endMarkup) +
           UIMarkup::GetResourceTextIcon(m_data.costType);
}

std::string ActionIconController::DescribeCitizens() const {
    const int needed = m_data.citizensConsumed;
    if (needed <= 0) return {};
    // While a guide runs, a shortage of citizens is not marked.
    const bool isMissing = CitizenManager::GetNumCitizensAvailable() < needed && !RailsMgr::IsEnabled();
    const bool isFewer = m_data.ent && m_data.ent->GetOriginalNumCitizens() != needed;
    // A shortage takes precedence over the discount colour.
    const std::string_view color = isMissing ? UIMarkup::errorColor
                                   : isFewer ? UIMarkup::discountColor
                                             : UIMarkup::baseColor;
    return std::string(color) + " " + NumericFormatter::ToDelimitedString(needed) + std::string(UIMarkup::endMarkup) +
           std::string(UIMarkup::buildersIcon);
}

void ActionIconController::ShowAmount(const std::string& amount) {
    constexpr float ONE_LINE = 26, TWO_LINES = 42;
    // Updates come constantly, so an unchanged text skips the layout. Line count and height depend
    // on the text alone and are still right then.
    if (amount == amountLabel->Text()) return;
    const bool hasTwoLines = amount.find('\n') != std::string::npos;
    amountLabel->SetMaxLines(hasTwoLines ? 2 : 1);
    amountLabel->SetText(amount);
    costbackSprite->SetHeight(hasTwoLines ? TWO_LINES : ONE_LINE);
}

void ActionIconController::ShowAvailable(bool canDo) {
    const float alpha = canDo ? 1 : 0.5f;
    if (button->IsInteractable() != canDo) button->SetInteractable(canDo);
    icon->SetAlpha(alpha);
    actionLabel->SetAlpha(alpha);
    amountLabel->SetAlpha(alpha);
}

// What it does may well remove this icon.
void ActionIconController::OnClick() {
    // The copy keeps the running action and its data alive if the icon is destroyed meanwhile.
    // Nothing after the action may touch a member.
    const ActionIconData data = m_data;
    DBG::AddEventHistory("action: " + data.title + " " + (data.ent ? data.ent->Name() : std::string()));
    if (data.action) data.action();
    NoteFirstAction();
}

void ActionIconController::Leave() {
    constexpr float SECONDS = 0.12f;
    // Set first, so that no update undoes the disabling of the button below.
    m_isHiding = true;
    engine::SceneObject* object = &Object();
    // An inactive icon has no fade to show and is destroyed at once.
    if (!object->IsActive()) return object->Destroy();
    button->SetInteractable(false);
    // Captures the object and not this controller, since the object is all that the end of the
    // fade needs.
    engine::Tween::Fade(object, 0, SECONDS).OnComplete([object] { object->Destroy(); });
}

}  // namespace game
