/*
 * Fills the card of one recipe and reacts to its buttons. Init stores the building and the recipe,
 * wires the taps and calls UpdateUI, which is also the way to refresh the card later.
 * GetRequirement decides the card's state: an empty text means that the recipe is offered and
 * shows the trade button, while any other text is shown as the reason and dims the card. A tap on
 * the trade button goes to RecipeTradeIn, which does its own checks, so the card's state is
 * display and not a guard.
 */
#include "progression/collections/windows/CollectionRowController.h"

#include <cmath>
#include <utility>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "config/settings/ChecksSettings.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Callback.h"
#include "engine/Math.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/armory/ResearchUtils.h"
#include "progression/collections/CoalitionWarRules.h"
#include "progression/collections/RecipeTradeIn.h"
#include "services/analytics/Analytics.h"
#include "ui/info/InfoBarData.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/boosts/BoostRows.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/UtilRecipes.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {
namespace {

const engine::TemplateComponent<CollectionRowController> s_collectionRow("CollectionRowController");

// Amounts that only a damaged save can produce are shown as 0, and reported once.
int32_t CheckBlessingAmount(int32_t amount) {
    // Shared by all cards, so one event is sent per run of the program, whichever card meets a bad
    // amount first.
    static bool m_message_sent = false;
    const int32_t bonus = Main::pm()->GetTotalStat(TagEnum::TECH_BLESSING_AMOUNT);
    // Each check has its own switch and threshold, and large negative values count too: with a
    // threshold of 1000, 1001 and -1001 are wrong and 1000 passes. A wrong bonus turns any amount
    // into 0, even one that looks right by itself.
    const bool isBonusWrong = GlobalVars::TechBlessingAmountPersistenceError &&
                              std::abs(bonus) > GlobalVars::TechBlessingAmountPersistenceErrorThreshold;
    const bool isAmountWrong = GlobalVars::BlessingAmountPersistenceError &&
                               std::abs(amount) > GlobalVars::BlessingAmountPersistenceErrorThreshold;
    if (!isBonusWrong && !isAmountWrong) return amount;
    // The exchange returns the old flag, false just the first time, and sets it in the same step.
    // If both checks fail, the tech bonus is the one reported.
    if (!std::exchange(m_message_sent, true))
        Analytics::ErrorEvent(isBonusWrong ? "tech_blessing_amount_error" : "blessing_amount_error", "SetRecipe",
                              isBonusWrong ? "tech blessing amount was too high" : "blessing amount was too high");
    return 0;
}

std::string DescribeRecipeOutputs(const RecipeConfig& recipe) {
    std::string description, lines;
    for (const DeltaConfig& output : recipe.outputs) {
        const EntityConfig* kind = EntityConfig::Get(output.tag);
        // The description is replaced and not added to, so the last output that has one wins. The
        // boost rows below are collected from all outputs.
        if (kind && kind->descriptionHelperConfig) description = kind->GetDescription(nullptr);
        // CheckBlessingAmount is handed over as a callback, so that a damaged amount is replaced
        // before it becomes text.
        for (const InfoBarData& row : BoostRows::OfKind(output.tag, 1, true, CheckBlessingAmount))
            lines += "\n" + row.subtitle + " " + row.title;
    }
    return Extensions::Colorized(description, UIMarkup::brownColor) + "\n" +
           Extensions::Colorized(lines, UIMarkup::blueColor);
}

}  // namespace

void CollectionRowController::Init(EntityController& trade, const RecipeConfig& recipe, bool isTempleBattlePrep) {
    m_trade = &trade;
    m_recipe = &recipe;
    Object().SetActive(true);
    backgroundSprite->Object().SetName(recipe.name);
    nameLabel->SetText(recipe.GetDisplayName());
    if (!recipe.outputs.empty()) Extensions::SetUISpriteNameUsingXmlId(rewardSprite, ToText(recipe.Output()));

    // Begin runs on a copy of the captured value. Starting a trade can hide or rebuild the window,
    // and the copy keeps the building and the recipe's name even if this row and its handler are
    // destroyed meanwhile.
    Util::OnTap(
        tradeInButton, "collection_row_trade_in_click",
        [tradeIn = RecipeTradeIn{m_trade, recipe.name, isTempleBattlePrep}] { RecipeTradeIn(tradeIn).Begin(); });
    Util::OnTap(infoButton, "collection_row_info_in_click:" + recipe.name, [this] { OnInfo(); });
    Util::SetOnClick(upgradeAvailableButton, engine::Callback<>([coalition = recipe.Output()] {
                         ResearchUtils::OpenResearchWinForUnit(coalition);
                     }));
    UpdateUI();
}

bool CollectionRowController::IsMerc() const {
    return m_recipe->Type() == TagEnum::MERCENARY;
}

void CollectionRowController::UpdateUI() {
    constexpr engine::Color LIVE{1, 1, 1, 1}, DEAD{0.5f, 0.5f, 0.5f, 0.65f};
    const TradeHelper* trade = m_trade ? m_trade->Get<TradeHelper>() : nullptr;
    // Without a building or its TradeHelper, the card stays as it was last drawn.
    if (!trade) return;
    const std::string requirement = GetRequirement(*trade);
    const bool isOffered = requirement.empty();
    backgroundSprite->SetSpriteName(isOffered ? "buildingBackground" : "buildingBackgroundDEAD");
    rewardSprite->SetColor(isOffered ? LIVE : DEAD);
    nameLabel->SetAlpha(isOffered ? 1 : 0.5f);
    reqLabel->SetText(requirement);
    tradeInButton->SetActive(isOffered);
    tradeInButtonLabel->SetText(GetCostText(*trade));
    // A held blessing just has to be placed, so its components aren't checked.
    Util::EnableButton(tradeInButton->GetComponent<engine::Button>(),
                       trade->HoldsBlessing(m_recipe->name) || trade->RecipeComponentCheck(m_recipe->name));
    UpdateCoalition();

    // Mercenaries that the camp doesn't offer yet come last.
    const std::string order =
        m_recipe->prereq != TagEnum::NULL_TAG ? ToText(m_recipe->prereq) : std::to_string(m_recipe->minLevel);
    // The name is the sort key: the prerequisite's tag if there is one, else the level. A
    // mercenary of level 3 is named "3" when offered and "z3" when not, which sorts behind the
    // digits.
    Object().SetName(IsMerc() && !isOffered ? "z" + order : order);
}

std::string CollectionRowController::GetRequirement(const TradeHelper& trade) const {
    const std::string& name = m_recipe->name;
    // The order of the tests decides which reason is shown. War day and an active boost or
    // coalition come first, so they are named even if the building's level is too low as well.
    if (m_recipe->Type() == TagEnum::COALITION && CoalitionWarRules::BlocksOnWarDay(m_recipe->Output()))
        return MiscMessageMgr::GetWithLoc("coalition_no_purchase_war_day");
    if (!trade.BoostCountCheck(name) || !trade.CoalitionCountCheck(name))
        return MiscMessageMgr::GetWithLoc("collections_active");
    // Past this line the recipe can't be bought, and the rest merely picks the reason, with the
    // building level as the fallback.
    if (Util::CanPurchase(*m_trade, *m_recipe)) return {};
    if (!trade.CoalitionCapCheck(name)) return MiscMessageMgr::GetWithLoc("coalition_max_coalitions");
    // Mercenaries skip the prerequisite's text and get the one about the level.
    if (m_recipe->prereq != TagEnum::NULL_TAG && !IsMerc()) return MiscMessageMgr::GetWithLoc(ToText(m_recipe->prereq));
    return MiscMessageMgr::GetWithLoc("global_building_level_required", m_recipe->minLevel, m_trade->GetDisplayName());
}

std::string CollectionRowController::GetCostText(const TradeHelper& trade) const {
    if (trade.HoldsBlessing(m_recipe->name)) return MiscMessageMgr::GetWithLoc("blessing_place");
    std::string text;
    // The inputs depend on the pricing level, so the text has to be rebuilt when that changes.
    // Prices are joined by single spaces, each formatted with the owner's total of the same tag.
    for (const DeltaConfig& input : m_recipe->GetInputs(Util::GetPricingLevel(*m_recipe, *m_trade->pm)))
        text += (text.empty() ? "" : " ") + Util::FormatPrice(input.amount, input.tag, m_trade->OwnerTotal(input.tag));
    return text;
}

void CollectionRowController::UpdateCoalition() {
    // Both parts are switched off as well as on, so the card is right for a recipe of either kind.
    // The level shown is the pricing level that GetCostText uses, which keeps label and price in
    // step.
    const bool isCoalition = m_recipe->Type() == TagEnum::COALITION;
    levelLabel->Object().SetActive(isCoalition);
    upgradeAvailableButton->SetActive(isCoalition &&
                                      ResearchUtils::IsResearchAvailableForUnit(m_recipe->Output(), true, true));
    if (isCoalition)
        levelLabel->SetText(MiscMessageMgr::GetWithLoc("action_sub_level") + " " +
                            std::to_string(Util::GetPricingLevel(*m_recipe, *m_trade->pm)));
}

void CollectionRowController::OnInfo() {
    if (!m_trade) return;
    // Coalitions and mercenaries have info windows of their own; other recipes are explained on
    // the back of the card.
    if (m_recipe->Type() == TagEnum::COALITION)
        return WinMgr::ShowInfoWinSimple(m_recipe->Output(), Util::GetPricingLevel(*m_recipe, *m_trade->pm));
    if (!IsMerc()) return FlipCard();
    const auto troop = TroopConfig::Get(m_recipe->Output());
    // An output without a troop config can't fill the mercenary window, so the recipe's window
    // opens instead.
    troop ? WinMgr::ShowMercInfoWin(*troop, m_recipe->outputs.front().amount, 0, TagEnum::NULL_TAG)
          : WinMgr::ShowRecipeInfoWin(*m_recipe);
}

void CollectionRowController::FlipCard() {
    // The text is rebuilt on each flip, in both directions, so the back is up to date when it
    // turns up.
    infoPanel->SetActive(!infoPanel->IsActiveSelf());
    descriptionLabel->SetText(DescribeRecipeOutputs(*m_recipe));
}

}  // namespace game
