/*
 * Turns costs into marked-up text for buttons and for the popup that confirms an instant finish.
 * Button texts go through CostEntry, which colours each amount by whether the player can pay it;
 * the confirm texts state plain amounts and choose their sentence by message id.
 */
#include "world/UtilCosts.h"

#include "app/Main.h"
#include "content/MiscMessageMgr.h"
#include "core/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "ui/UIMarkup.h"
#include "world/CitizenManager.h"

namespace game::Util {

namespace {

std::string AmountWithIcon(int amount, TagEnum resource) {
    return NumericFormatter::ToDelimitedString(amount) + UIMarkup::GetResourceTextIcon(resource);
}

// BUILDERS are counted as citizens available now, other resources by the player's total. Without a
// player model that total is 0, so a cost of 1 shows in the error colour while a cost of 0 stays
// white.
std::string CostEntry(TagEnum resource, int amount) {
    const PlayerModel* pm = Main::pm();
    const int held = resource == TagEnum::BUILDERS ? CitizenManager::GetNumCitizensAvailable()
                     : pm                          ? pm->GetTotalStat(resource)
                                                   : 0;
    std::string text(held >= amount ? "[FFFFFF]" : UIMarkup::errorColor);
    text += NumericFormatter::ToDelimitedString(amount);
    text += UIMarkup::endMarkup;
    return text + UIMarkup::GetResourceTextIcon(resource);
}

}  // namespace

// showZero concerns the first resource alone; the second needs an amount above 0 and a tag other
// than NULL_TAG.
std::string GetCostButtonText(TagEnum resourceA, int resourceACost, TagEnum resourceB, int resourceBCost,
                              bool showZero) {
    std::string text;
    if (resourceACost > 0 || showZero) text = CostEntry(resourceA, resourceACost);
    if (resourceB != TagEnum::NULL_TAG && resourceBCost > 0) text += " " + CostEntry(resourceB, resourceBCost);
    return text;
}

std::string GetCostButtonText(std::span<const Cost<TagEnum>> costs, bool showZero) {
    std::string text;
    for (const Cost<TagEnum>& cost : costs) {
        if (cost.Amount > 0 || showZero) text += CostEntry(cost.ResourceType, cost.Amount);
        // Addresses are compared to spot the last entry, so cost must stay a reference: a copy
        // would never match, and a space would trail.
        if (&cost != &costs.back()) text += " ";
    }
    return text;
}

std::string GetInstantBuyoutConfirmText(TagEnum resourceA, int resourceACost, TagEnum resourceB, int resourceBCost) {
    const auto number = [](int amount) { return NumericFormatter::ToDelimitedString(amount); };
    if (resourceACost <= 0 && resourceBCost <= 0) return MiscMessageMgr::GetWithLoc("popup_finish_instant_body_free");
    if (resourceACost > 0 && resourceBCost > 0)
        return MiscMessageMgr::GetWithLoc("popup_finish_instant_body_two", number(resourceACost),
                                          UIMarkup::GetResourceTextIcon(resourceA), number(resourceBCost),
                                          UIMarkup::GetResourceTextIcon(resourceB));
    // Exactly one amount is above 0 here: with costs of 0 and 5, the second resource is named.
    const bool isFirst = resourceACost > 0;
    return MiscMessageMgr::GetWithLoc("popup_finish_instant_body", number(isFirst ? resourceACost : resourceBCost),
                                      UIMarkup::GetResourceTextIcon(isFirst ? resourceA : resourceB));
}

// The message takes the final cost apart from those before it. With costs of 100, 50 and 20, list
// receives 100 and 50 with a space between, and last ends as 20; a single cost leaves list empty.
std::string GetInstantBuyoutConfirmText(const SmallerDictionary<TagEnum, int>& costs, bool includeCostsWithZero) {
    std::string list, last;
    int i = 0;
    const int count = costs.Count();
    for (const auto& [resource, amount] : costs) {
        if (amount >= 1 || (amount == 0 && includeCostsWithZero)) last = AmountWithIcon(amount, resource);
        if (i < count - 1 && amount >= 1) list += last + (i == count - 2 ? "" : " ");
        ++i;
    }
    return MiscMessageMgr::GetWithLoc("popup_finish_instant_body_list", list, last);
}

}  // namespace game::Util
