/*
 * Runs one row of the armory's research list: it works out how the row's item stands and draws
 * name, level, picture, price or requirement to match. Init must come first, because the other
 * methods read the item, armory and category it stores. FindLook settles the state, UpdateUI turns
 * the stored state into widgets, and FixedUpdate asks FindLook again and redraws when the answer
 * differs. A click goes on to ResearchUtils whatever the state.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "progression/armory/ArmoryHelper.h"
#include "progression/armory/ResearchUtils.h"
#include "progression/armory/windows/ResearchWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilCosts.h"

namespace game {

namespace {

const engine::TemplateComponent<ResearchSlotController> s_researchCard("ResearchSlotController");

constexpr engine::Color FADED{0.5f, 0.5f, 0.5f, 0.65f}, PLAIN_LOOK{1, 1, 1, 1};

}  // namespace

void ResearchSlotController::Init(TagEnum type, EntityController& armory, const ResearchCategory& category) {
    m_type = type;
    m_armory = &armory;
    m_category = &category;
    Object().SetName(ToText(type));
    Util::SetOnClick(&Object(), engine::Callback<>(this, [this] { OnClick(); }));
    // UpdateUI draws from m_look and doesn't compute it, so the look has to be found before the
    // first drawing.
    m_look = FindLook();
    UpdateUI();
}

// The order decides: an item in research is reported as Researching before its availability is
// even asked, and a missing slot counts only for an item that is otherwise available.
ResearchSlotController::Look ResearchSlotController::FindLook() const {
    const ArmoryHelper& armory = *m_armory->Get<ArmoryHelper>();
    if (armory.IsItemBeingResearched(m_type)) return Look::Researching;
    if (!ResearchUtils::IsResearchAvailableForUnit(m_type, false, false)) return Look::Unavailable;
    return armory.HasOpenResearchSlot() ? Look::Open : Look::Busy;
}

// Gives the first reason that applies: maximum reached, a special unlock text, the building's
// level, and last a general text when none of these explains it.
std::string ResearchSlotController::FindRequirement(const ResearchOffer& offer) const {
    const auto say = [](const char* id, auto... values) { return MiscMessageMgr::GetWithLoc(id, values...); };
    const bool isTactic = m_category->building == TagEnum::spell_factory;
    if (offer.isAtMaximum)
        return say(m_category->isTroop ? "research_no_more_upgrades"
                   : isTactic          ? "research_no_more_upgrades_spell"
                                       : "research_no_more_upgrades_coalition");
    if (const char* special = ResearchUtils::GetSpecialUnlockText(m_type)) return say(special);
    // A required level below 1 is raised to 1, so with requiredLevel 0 and a building at level 0
    // the check 0 < 1 holds and the text asks for level 1.
    const int32_t needed = std::max(offer.requiredLevel, 1);
    if (m_category->GetBuildingLevel() < needed || !offer.isUnlocked)
        return say("global_building_level_required", needed, m_category->GetBuildingName());
    return say("unavailable_general_expedition");
}

void ResearchSlotController::UpdateUI() {
    if (!m_armory) return;
    const ResearchOffer offer = ResearchOffer::For(m_type);
    // At the maximum the level already researched is shown instead of the one in the offer.
    const int32_t level = offer.isAtMaximum ? GetResearchedLevel(m_type) : offer.level;
    m_enabled = m_look == Look::Open;
    m_name->SetText(GetResearchedName(m_type, level));
    m_levelLabel->SetText(MiscMessageMgr::GetWithLoc("action_sub_level") + " " + std::to_string(level));
    Extensions::SetUISpriteNameUsingXmlId(m_picture, GetResearchedPicture(m_type, level));

    const bool isUnavailable = m_look == Look::Unavailable, isResearching = m_look == Look::Researching;
    m_picture->SetColor(isUnavailable || m_look == Look::Busy ? FADED : PLAIN_LOOK);
    m_back->SetSpriteName(isUnavailable || m_look == Look::Busy ? "buildingBackgroundDEAD" : "buildingBackground");
    m_upgrading->SetActive(isResearching);
    m_req->Object().SetActive(isUnavailable);
    if (isUnavailable) m_req->SetText(FindRequirement(offer));
    // Open and Busy rows both show a price; for Busy the picture is faded and the button gets its
    // dead sprite, but the amount stays readable.
    const bool hasPrice = !isUnavailable && !isResearching;
    m_priceButton->Object().SetActive(hasPrice);
    m_discountWin->SetActive(hasPrice && offer.percentDiscount >= 1);
    if (hasPrice) ShowPrice(offer);
    UpdateTime();
}

void ResearchSlotController::ShowPrice(const ResearchOffer& offer) {
    const std::string price = Util::AmountWithIcon(offer.amount, offer.resource);
    const bool canAfford = ResearchUtils::CanAffordResearch(offer.resource, offer.amount);
    m_cost->SetText(canAfford ? price : Extensions::Colorized(price, UIMarkup::errorColor));
    m_priceButton->SetSpriteName(m_look == Look::Open ? "ButtonGreen" : "ButtonDEAD");
    m_discount->SetText(MiscMessageMgr::GetWithLoc("researchwin_sale_event_discount_label",
                                                   NumericFormatter::ToDelimitedString(offer.percentDiscount)));
}

// Research ends, slots become free and buildings rise while the window is open.
void ResearchSlotController::FixedUpdate() {
    if (!m_armory) return;
    // A full redraw happens only when the look changes; otherwise just the time is renewed. A
    // change in the player's resources alone doesn't recolour the price here, that takes a call of
    // UpdateUI.
    if (const Look look = FindLook(); look != m_look) {
        m_look = look;
        UpdateUI();
    } else {
        UpdateTime();
    }
}

void ResearchSlotController::UpdateTime() {
    if (m_look != Look::Researching) return m_waiting->SetActive(false);
    const ArmoryHelper& armory = *m_armory->Get<ArmoryHelper>();
    // An item that isn't in the first slot is taken to be in the second, so this holds only after
    // the check for Researching above.
    const bool firstSlot = armory.GetItemBeingResearched(true) == m_type;
    m_timeLeft->SetText(
        UIMarkup::GetTimeString(std::max(armory.GetResearchTimeLeft(firstSlot), 0.0), armory.HasTimeScale(firstSlot)));
    m_waiting->SetActive(armory.IsSpeedUpInFlight(firstSlot));
}

void ResearchSlotController::OnClick() {
    DBG::AddEventHistory("train_research: " + ToText(m_type));
    ResearchUtils::OpenResearchWinForUnit(m_type);
}

}  // namespace game
