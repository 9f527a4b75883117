#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "world/entity/EntityHelper.h"
#include "world/rules/Reminder.h"
#include "world/trade/RewardPlacement.h"

namespace game {

struct DeltaConfig;
struct RecipeConfig;

// A building that makes things from recipes: the temple's blessings, the mercenary camp's armies, the embassy's
// coalitions. Recipes are named by their key; for an unknown one every check fails and every action does nothing.
class TradeHelper final : public EntityHelper {
  public:
    using Amounts = std::vector<std::pair<TagEnum, int>>;
    using EntityHelper::EntityHelper;

    // --- queries (TradeHelper.cpp)
    const std::vector<RecipeConfig>& GetRecipes() const;
    const RecipeConfig* GetRecipe(std::string_view name) const;
    const RecipeConfig* GetMercenaryRecipe(TagEnum type) const;
    TagEnum GetRecipeType(std::string_view name) const;
    TagEnum GetRecipeOutput(std::string_view name) const;
    TagEnum GetMercenaryName(std::string_view name) const;
    std::vector<TagEnum> GetMercenaryTypes() const;  // that it offers at its level
    std::string GetRecipeDisplayName(std::string_view name) const;
    int GetTradeLevelRequirement(std::string_view name) const;
    std::vector<std::string> GetRecipeUnlocks(int level) const;
    bool RecipeHasCrownCost(std::string_view name) const { return FindCrownCost(name) != nullptr; }
    int GetRecipeCrownCost(std::string_view name) const;
    Amounts GetMissingComponents(std::string_view name) const;
    bool CanAffordAnyRecipe() const;
    bool CanCreateAnyRecipe() const;
    bool AtMercenaryCap() const;
    int GetQueuedMercenaryCount() const;  // room for those who are bought but not yet in the camp

    // --- checks, which change nothing
    bool CanCreateRecipe(std::string_view name) const;  // all seven checks below
    bool RecipeComponentCheck(std::string_view name) const;
    bool MercenaryCapCheck(std::string_view name) const;
    bool BoostCountCheck(std::string_view name) const;  // its blessing doesn't stand yet
    bool MinLevelCheck(std::string_view name) const;
    bool MaxLevelCheck(std::string_view name) const;
    bool CoalitionCapCheck(std::string_view name) const;
    bool CoalitionCountCheck(std::string_view name) const;  // its coalition isn't active yet
    bool HoldsBlessing(std::string_view name) const;        // the player has one in stock, which replaces the price
    bool CanStartRecipe(std::string_view name) const;       // it can be made, or its blessing is held and may be placed

    // --- the server sets the prices of coalitions
    void GetAndUpdateCoalitionInputs(std::function<void()> onComplete);
    void UpdateCoalitionInputs() const;

    // --- making (TradeHelperMaking.cpp). Price and limits are checked again when the player pays.
    void StartRecipeDelivery(std::string_view name, bool isEventReward, bool isTempleBattlePrep);
    void DeliverFreeMercenary(std::string_view name);
    void CancelShipment() { m_placement.Cancel(); }

    // --- the building's life (TradeHelperBuilding.cpp)
    void InitOnceOnCreateNew() override { m_reminder.Restart(); }
    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void DoDoubleTapAction() override;
    void OpenCoalitionsWin(bool fromBattlePrep);
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    const std::vector<DeltaConfig>& GetInputs(const RecipeConfig& recipe) const;
    const DeltaConfig* FindOutput(std::string_view name, TagEnum type) const;
    const DeltaConfig* FindCrownCost(std::string_view name) const;

    void CreateRecipe(const RecipeConfig& recipe, bool isEventReward, bool isTempleBattlePrep);
    void DeductCost(const RecipeConfig& recipe);
    void QueueMercenaries(const DeltaConfig& output);
    void GiveResource(const RecipeConfig& recipe, const DeltaConfig& output);
    void FormCoalition(const RecipeConfig& recipe, TagEnum coalition);
    void PlaceOutput(const RecipeConfig& recipe, TagEnum kind);
    void AskForBlessing(const RecipeConfig& recipe, TagEnum kind);
    void OnConfirmBlessingFromBattlePrep(const RecipeConfig& recipe, TagEnum kind);
    bool PayForPlacement(const RecipeConfig& recipe);
    void OnPlaced(const RecipeConfig& recipe, TagEnum kind);

    void Remind();
    void CreateMercenaries();
    void CreateMercenary(TagEnum type, EntityController& camp);

    Reminder m_reminder;
    std::vector<TagEnum> m_mercenaries;  // bought and not yet delivered: one entry for each unit, the oldest first
    RewardPlacement m_placement;
    bool m_inputRefreshInFlight = false;
    double m_inputRefreshStartTime = 0;
};

}  // namespace game
