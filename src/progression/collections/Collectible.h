#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string_view>
#include <utility>

#include "config/tags/TagEnum.h"
#include "progression/collections/MarbleBag.h"

namespace game {

class EntityController;

// How trade goods reach the player. Each source of drops has a bag of marbles, some of which are lucky. Every good has
// the same capacity: the player's maximum of COLLECTIBLES.
struct Collectible {
    using Amount = std::pair<TagEnum, int32_t>;  // NULL_TAG and 0: nothing

    // --- bags, at the home player's age
    static TagEnum GetTradeGoodKey(const EntityController& entity);  // the good that it may drop
    static int32_t GetLuckyMarbles(TagEnum source);
    static int32_t GetTotalMarbles(TagEnum source);
    static std::optional<MarbleBag> CreateTradeGoodDropBag(TagEnum source);
    static void ValidateMarbleBag(TagEnum source, MarbleBag& bag);  // starts anew if its size or luck has changed

    // --- rolls; nothing drops during a guided sequence
    static Amount CollectibleRoll(EntityController& entity, bool ignoreCap);  // grants and announces the drop
    static Amount CombatRoll(int32_t victoryCount, bool ignoreCap);           // leaves both to the caller
    static TagEnum GetCombatNationalTradeGoodType(TagEnum nation);

    // --- picks; NULL_TAG when the configuration has no such good
    static TagEnum GetRandomCollectible();
    static TagEnum GetRandomCoalitionCollectible();
    static TagEnum GetRandomCollectibleForBattle();
    static TagEnum GetRandomCoalitionCollectibleForBattle();

    // --- grants; during an attack they go to the attacker. source may be null.
    static TagEnum GiveRandomCollectible(bool ignoreCap, EntityController* source, bool coalitionCollectible);
    struct Grant {
        EntityController* source = nullptr;
        int32_t amount = 1;
        bool ignoreCap = false;
        bool showMessage = true;
    };
    static void GiveCollectible(TagEnum good, const Grant& grant);
    static bool HasRoomForRandom(bool national);  // for one more of any good
    static void RewardMessage(TagEnum good, EntityController* source, int32_t amount);
    static void CapacityErrorMessage(TagEnum good);
    static void RefreshDisplays();  // the windows and storehouses that show the stock

    // --- buying what a recipe lacks with crowns
    static int32_t GetCrownValue(TagEnum good);  // 0 for what is no good
    static int32_t GetTotalCrownValue(std::span<const Amount> goods);
    static bool CapacityCheck(TagEnum good, int32_t amount);  // tells the player if they don't fit
    static bool CheckCanBuy(std::span<const Amount> goods);   // all are goods and fit; else tells the player
    // Returns false, and offers the store of crowns, when the player has too few.
    static bool BuyWithCrowns(std::span<const Amount> goods, EntityController& building, std::string_view recipeName);
};

}  // namespace game
