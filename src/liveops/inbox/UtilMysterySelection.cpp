/*
 * Draws one reward from a list and gives it to the player who owns the source entity.
 * GiveMysteryReward picks a candidate, GrantMysteryReward sends it to the function for its kind,
 * and a refusal leads to another pick from those left. This relies on each grant function
 * returning false only when the player has received nothing. Blessings are entities, so they also
 * go through PlaceGift, which puts them on the map or dismisses them. GetSortedLootItemsByRollNum
 * stands apart and just orders a loot list.
 */
#include "liveops/inbox/UtilMysterySelection.h"

#include <algorithm>
#include <tuple>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/rules/UtilTroopSpawning.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "core/text/NumericFormatter.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "progression/collections/Collectible.h"
#include "services/analytics/Analytics.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/land/RampingReward.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/trade/TradeHelperConfig.h"

namespace game::Util {
namespace {

void ReportMysteryGift(const EntityController& source, TagEnum kind, int amount) {
    // Only resources have a balance and a cap to report; other kinds send 0 for both.
    const bool hasWallet = IsResource(kind);
    Analytics::EarnEvent({.action = "gather",
                          .category = "mystery_present",
                          .currency = kind,
                          .free_amount = amount,
                          .base_amount = amount,
                          .objectName = ToText(source.entityId),
                          .wallet_size = hasWallet ? source.pm->GetTotalStat(kind) : 0,
                          .cap = hasWallet ? source.pm->GetTotalMaxStat(kind) : 0});
}

// Draws an amount around the given one. If SHIPMENT_RANDOMNESS were 20, an amount of 50 would give
// the bounds 40 and 60. When both bounds round to the same number, as for an amount of 0, the
// amount is returned unchanged.
int VaryMysteryAmount(int amount) {
    const auto share = [amount](int percent) {
        return engine::RoundTowardZero<int32_t>(static_cast<float>(percent) * static_cast<float>(amount) / 100);
    };
    const int least = share(100 - GlobalVars::SHIPMENT_RANDOMNESS), most = share(100 + GlobalVars::SHIPMENT_RANDOMNESS);
    return least < most ? RandomRange(least, most) : amount;
}

// Never refuses, even with full storages. Gems are given exactly as configured, other resources
// with a varied amount.
bool GrantMysteryResource(EntityController& source, TagEnum resource, int amount) {
    PlayerModel& player = *source.pm;
    if (resource != TagEnum::GEMS) amount = VaryMysteryAmount(amount);
    // The bubble shows what there is room for, which can be less than the amount reported and
    // added below.
    source.AddBubbleText(NumericFormatter::ToDelimitedString(GetAmountWithRoom(resource, amount)) +
                         UIMarkup::GetResourceTextIcon(resource));
    // Has to come before SimAdd, so that the reported wallet is the balance without the gift.
    ReportMysteryGift(source, resource, amount);
    // The message also appears when the gift fills the storage exactly: 900 held plus 100 reaches
    // a cap of 1000. The sum is made in 64 bits, as two large 32-bit values could overflow. It too
    // needs the balance from before SimAdd.
    if (resource != TagEnum::GEMS &&
        int64_t{player.GetTotalStat(resource)} + amount >= player.GetTotalMaxStat(resource))
        ResourceCapacityErrorMessage(resource);
    player.SimAdd(resource, amount);
    return true;
}

bool GrantMysteryTradeGoods(EntityController& source, TagEnum sort, int amount) {
    // Each piece is drawn on its own, so one gift can bring different goods.
    for (int i = 0; i < amount; ++i) {
        Collectible::GiveRandomCollectible(true, &source, sort == TagEnum::COALITION);
        QuestMgr::AddLifetimeStat(TagEnum::trade_good_collected, 1);
    }
    return true;
}

bool GrantMysteryTactic(EntityController& source, TagEnum tactic, int amount) {
    // Without a spell factory only troop spells are accepted. The check stands before the loop, so
    // a refusal has added nothing.
    if (!TagQuery::First(TagEnum::spell_factory) && !IsTroopSpell(tactic)) return false;
    for (int i = 0; i < amount; ++i) source.pm->AddToSpellInventory(tactic);
    ReportMysteryGift(source, tactic, amount);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
        "event_present_spell", NumericFormatter::ToDelimitedString(amount) + " " + SpellMgr::GetDisplayName(tactic)));
    return true;
}

// A mercenary camp with a recipe for the troop takes the gift as one delivery of that recipe.
// Otherwise the first living barracks that is no event building gets the troops one by one, and
// without such a barracks the gift is refused.
bool GrantMysteryTroops(EntityController& source, TagEnum troop, int amount) {
    const auto camp = TagQuery::First(TagEnum::mercenary_camp);
    if (const RecipeConfig* recipe = camp ? camp->GetMercenaryRecipe(troop) : nullptr) {
        camp->StartRecipeDelivery(recipe->name, true, false);
        source.pm->InvalidateRetrainMercenaries();
    } else {
        const EntityController::Entities all = TagQuery::AllAlive(TagEnum::barracks);
        const auto barracks = std::ranges::find_if(all, [](const auto& entity) { return !entity->IsEventBuilding(); });
        if (barracks == all.end()) return false;
        for (int i = 0; i < amount; ++i) (*barracks)->AddTroop(troop);
        Main::UpdateEntity(**barracks);
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("event_present_merc", GetDisplayName(troop)));
    }
    ReportMysteryGift(source, troop, amount);
    return true;
}

bool GrantMysteryBlessing(EntityController& source, TagEnum kind, int amount, bool isGoodyHut) {
    // Needs a temple, and refuses a blessing of a kind that is already there. Tested before the
    // entity is created, so these refusals leave nothing to remove.
    if (!TagQuery::First(TagEnum::temple) || TagQuery::First(kind)) return false;
    EntityController* blessing = EntityFactory::CreateEntityByConfig(kind, *source.pm);
    if (!blessing) return false;
    if (IsEventBlessing(kind)) blessing->SetEventStats(0, amount);
    // On failure PlaceGift has already dismissed the blessing, so it must not be used after this.
    if (!PlaceGift(*blessing, source.isobody->position(), isGoodyHut)) return false;
    ReportMysteryGift(source, kind, amount);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("trade_received", blessing->GetDisplayName()));
    return true;
}

// Returns false for a kind that none of the branches knows, which makes the caller try another
// candidate. COLLECTIBLE and COALITION stand for a random good, while the kinds in tradeGoodTypes
// name a particular one.
bool GrantMysteryReward(EntityController& source, TagEnum kind, int amount, bool isGoodyHut) {
    if (kind == TagEnum::COLLECTIBLE || kind == TagEnum::COALITION) return GrantMysteryTradeGoods(source, kind, amount);
    if (std::ranges::count(GlobalVars::tradeGoodTypes, kind)) {
        Collectible::GiveCollectible(kind, {.source = &source, .amount = amount, .ignoreCap = true});
        return true;
    }
    if (IsResource(kind)) return GrantMysteryResource(source, kind, amount);
    if (IsSpell(kind)) return GrantMysteryTactic(source, kind, amount);
    if (IsTroop(kind)) return GrantMysteryTroops(source, kind, amount);
    return IsBlessing(kind) && GrantMysteryBlessing(source, kind, amount, isGoodyHut);
}

size_t PickMysteryReward(std::span<const RampingReward* const> candidates, bool hasWeights) {
    // The result is used as an index, so the upper bound has to be exclusive. The candidates must
    // not be empty, which the caller's loop ensures.
    if (!hasWeights) return static_cast<size_t>(RandomRange(0, static_cast<int>(candidates.size())));
    // Built anew for each pick, in the order of the candidates, so the index fits both lists. With
    // weights of 50, 30 and 20, a refusal of the first leaves 30 against 20.
    std::vector<int32_t> weights;
    for (const RampingReward* reward : candidates) weights.push_back(reward->weight);
    return PickRandomWeightedIndex(weights);
}

}  // namespace

// Each refused reward leaves the candidates, so the loop ends.
const RampingReward* GiveMysteryReward(EntityController& source, std::span<const RampingReward> candidates,
                                       bool hasWeights, bool isGoodyHut) {
    // Pointers into the caller's list, so erasing here doesn't touch the rewards. The returned
    // pointer is valid only as long as that list.
    std::vector<const RampingReward*> left;
    for (const RampingReward& reward : candidates) left.push_back(&reward);
    while (!left.empty()) {
        const auto pick = left.begin() + static_cast<std::ptrdiff_t>(PickMysteryReward(left, hasWeights));
        const RampingReward* reward = *pick;
        // The returned reward carries its configured amount; a varied resource amount isn't passed
        // back.
        if (GrantMysteryReward(source, reward->type, reward->amount, isGoodyHut)) return reward;
        left.erase(pick);
    }
    DBG::Log("None of the mystery rewards of {0} could be given", DBG::WARN, DBG::Main, source.entityId);
    return nullptr;
}

bool PlaceGift(EntityController& gift, engine::Vector3 nearTo, bool isExactPlace) {
    constexpr int SEARCH_RADIUS = 20;
    gift.Object().SetActive(true);
    // An exact place is taken as it is, without a search. Otherwise the special search goes first,
    // and the one within 20 of nearTo runs only if that finds nothing.
    std::optional<engine::Vector3> spot = isExactPlace ? nearTo : FindCanPlaceSpotSpecial(gift);
    if (!spot) spot = FindCanPlaceSpot(gift, nearTo, SEARCH_RADIUS);
    if (!spot) {
        EntityFactory::DismissObject(gift);
        return false;
    }
    // The position is set before the gift joins the simulation, so it starts there at its final
    // place.
    gift.ForcePosition(*spot);
    gift.isobody->MarkPositionSafeForPersistence();
    Main::AddToSimulation(&gift);
    Main::InsertEntity(gift);
    return true;
}

std::vector<LootItem>& GetSortedLootItemsByRollNum(std::vector<LootItem>& loot) {
    // Sorts the caller's own list and returns it. Pairs compare by roll number first, then by
    // chance: (2, 10), (1, 50), (1, 5) becomes (1, 5), (1, 50), (2, 10). Items equal in both keep
    // their order.
    std::ranges::stable_sort(loot, {}, [](const LootItem& item) { return std::pair(item.rollNum, item.chance); });
    return loot;
}

}  // namespace game::Util
