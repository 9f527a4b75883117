/*
 * Turns costs into the texts of buttons and of the question before a purchase, and prices a
 * repeated request for troops. Buttons build each cost through CostEntry, which colours it by what
 * the player holds now, so their text is out of date once the holdings change. The questions use
 * plain amounts without colours, and choose their message by how many costs there are to name.
 */
#include "world/rules/UtilCosts.h"

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/citizens/CitizenManager.h"
#include "world/rules/BuyoutCalculator.h"

namespace game::Util {

namespace {

// Builders are counted by those who are free at the moment, not by a total of the player. Without
// a player nothing is held, so any cost above 0 gets the error colour.
std::string CostEntry(TagEnum resource, int amount) {
    const PlayerModel* pm = Main::pm();
    const int held = resource == TagEnum::BUILDERS ? CitizenManager::GetNumCitizensAvailable()
                     : pm                          ? pm->GetTotalStat(resource)
                                                   : 0;
    return Extensions::Colorized(NumericFormatter::ToDelimitedString(amount),
                                 held >= amount ? UIMarkup::white : UIMarkup::errorColor) +
           UIMarkup::GetResourceTextIcon(resource);
}

}  // namespace

std::string AmountWithIcon(int64_t amount, TagEnum resource) {
    return NumericFormatter::ToDelimitedString(amount) + UIMarkup::GetResourceTextIcon(resource);
}

std::string GetCostButtonText(TagEnum resourceA, int resourceACost, TagEnum resourceB, int resourceBCost,
                              bool showZero) {
    std::string text;
    if (resourceACost > 0 || showZero) text = CostEntry(resourceA, resourceACost);
    // A second cost of 0 is left out even with showZero, which concerns the first one only.
    if (resourceB != TagEnum::NULL_TAG && resourceBCost > 0) text += " " + CostEntry(resourceB, resourceBCost);
    return text;
}

std::string GetCostButtonText(std::span<const Cost<TagEnum>> costs, bool showZero) {
    std::string text;
    for (const Cost<TagEnum>& cost : costs) {
        if (cost.Amount > 0 || showZero) text += CostEntry(cost.ResourceType, cost.Amount);
        // Compares addresses because two costs in the list may be equal. The loop must therefore
        // go by reference; a copy would never be the last element.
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
    // Exactly one of the two costs is above 0 here, as the other cases have returned.
    const bool isFirst = resourceACost > 0;
    return MiscMessageMgr::GetWithLoc("popup_finish_instant_body", number(isFirst ? resourceACost : resourceBCost),
                                      UIMarkup::GetResourceTextIcon(isFirst ? resourceA : resourceB));
}

std::string GetInstantBuyoutConfirmText(const SmallerDictionary<TagEnum, int>& costs, bool includeCostsWithZero) {
    std::vector<Cost<TagEnum>> entries;
    for (const auto& [resource, amount] : costs) entries.push_back({resource, amount});
    // The text has a placeholder of its own for the last cost, which is the only one that may be 0.
    while (!entries.empty() && entries.back().Amount < (includeCostsWithZero ? 0 : 1)) entries.pop_back();
    const auto text = [](const Cost<TagEnum>& cost) { return AmountWithIcon(cost.Amount, cost.ResourceType); };
    std::string list;
    // With amounts 100, 50 and 0, the list holds 100 and 50 and the last placeholder gets 0 if
    // zeros are included. If not, the 0 has been dropped above, so the list holds 100 and the last
    // is 50. Zeros before the last are skipped in both cases.
    for (size_t i = 0; i + 1 < entries.size(); ++i)
        if (entries[i].Amount >= 1) list += text(entries[i]) + (i + 2 == entries.size() ? "" : " ");
    return MiscMessageMgr::GetWithLoc("popup_finish_instant_body_list", list,
                                      entries.empty() ? std::string() : text(entries.back()));
}

Cost<TagEnum> GetTroopRequestBumpCost(double timeLeft) {
    // The price in gold is fixed, however long the wait still is. The one in crowns follows the
    // time left, and asks for no free short rest.
    if (GlobalVars::troopRequestGoldBumpEnable) return {TagEnum::GOLD, GlobalVars::troopRequestGoldBumpAmount};
    return {TagEnum::GEMS, BuyoutCalculator::ConvertTimeToGems(timeLeft, false)};
}

}  // namespace game::Util
