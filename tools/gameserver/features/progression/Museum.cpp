/*
 * Runs a player's museum: making, breaking down, exhibiting and restoring artifacts, improving
 * their bonuses and gathering fragments. Requests come in by two ways, as posted commands and as
 * changes within a save, and each way looks its handler up in a table, loads the collection and
 * passes it on. Handlers check first, then change the collection in memory and call Save.
 * Currencies, credits and pauses are separate stored amounts that change at once, so a handler
 * must not refuse after it has taken a payment. Credits link the two ways: a save pays for a
 * craft, and a later command or the next opening of the museum makes it.
 */
#include <algorithm>
#include <limits>

#include "core/io/RVGUtil.h"
#include "features/Batch.h"
#include "features/Consumables.h"
#include "features/FreeVideos.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/alliances/Alliances.h"
#include "features/events/Events.h"
#include "features/progression/Museum.h"
#include "features/progression/MuseumCollection.h"
#include "features/war/War.h"
#include "progression/museum/ArtifactPrices.h"

// The museum's commands; docs/protocol/museum.md. What costs crowns or gold comes with the save that pays.
namespace gameserver {
namespace {

using game::ArtifactCategory;
using game::TagEnum;
using Costs = std::vector<std::pair<TagEnum, int32_t>>;
using Piece = MuseumCollection::Piece;

// Crafts that have been paid for, and artifacts that items promise.
constexpr std::string_view PAID_CRAFTS = "paid crafts", FOUND_ARTIFACTS = "found artifacts";

// All costs are checked before the first one is taken, so a refused payment takes nothing. Each
// entry is compared with the whole balance, so a currency should be listed only once.
bool PayWithCurrencies(Call& call, const Costs& costs) {
    const auto isShort = [&call](const auto& cost) {
        return ReadAmount(call.database, call.player, game::ToText(cost.first)) < cost.second;
    };
    if (std::ranges::any_of(costs, isShort)) return false;
    for (const auto& [currency, amount] : costs) AddAmount(call.database, call.player, game::ToText(currency), -amount);
    return true;
}

void AddUpToLimit(Call& call, TagEnum currency, int64_t amount) {
    const std::string& name = game::ToText(currency);
    if (!IsServerCurrency(name)) return;  // the player's own, such as gold
    // What exceeds the limit is lost: with a limit of 1000 and 990 owned, 25 more add only 10. A
    // balance that is already above the limit is left as it is.
    const int64_t room = MuseumRules::Get().currencyLimit - ReadAmount(call.database, call.player, name);
    if (room > 0) AddAmount(call.database, call.player, name, std::min(amount, room));
}

// Takes the whole count or nothing. The count has to be positive, as a negative one would add
// credit.
bool TakeCredit(Call& call, std::string_view credit, int32_t count) {
    if (ReadAmount(call.database, call.player, credit) < count) return false;
    AddAmount(call.database, call.player, credit, -count);
    return true;
}

// Both the payment and the refund of a restoring come from here, so they follow the same
// reductions. The costs are a copy, and the rules stay unchanged.
Costs UpgradeCostsOf(const MuseumCollection& museum, game::ArtifactQuality quality) {
    Costs costs = MuseumRules::Get().UpgradeCosts(quality);
    for (auto& [material, amount] : costs) amount = museum.PriceOf(material, amount);
    return costs;
}

// The bonus is a percentage: with 20, 3600 seconds become 2880. StopRestoring uses the same result
// to find out when the work began.
double UpgradeSecondsOf(const MuseumCollection& museum, const game::ArtifactUpgradingConfig& upgrade) {
    return upgrade.timeSeconds * (100 - museum.Bonus(TagEnum::TECH_ARTIFACT_UPGRADE_TIME_BONUS)) / 100;
}

// --- crafting

// With the technology, the first craft of each period is cheaper. Single crafts and crafts of several have separate
// periods. A single craft within its own period begins the other one.
class CraftDiscount {
  public:
    CraftDiscount(Call& call, bool isSingle) : m_call(call), m_isSingle(isSingle) {}

    // The amount to subtract from the price, or 0 during the pause. Ask for it before Use, which
    // may start that very pause.
    int32_t Of(const MuseumCollection& museum) const {
        if (IsPausing(m_isSingle)) return 0;
        return museum.Bonus(m_isSingle ? TagEnum::TECH_ARTIFACT_FIRST_SINGLE_CRAFT_COST
                                       : TagEnum::TECH_ARTIFACT_FIRST_FIVE_CRAFT_COST);
    }
    void Use() const {
        // A single craft outside its own pause starts that pause. In all other cases the pause of
        // the multiple crafts is meant, and it starts only if it isn't running, so further crafts
        // never prolong it.
        const bool pausesSingle = m_isSingle && !IsPausing(true);
        if (pausesSingle || !IsPausing(false))
            SetAmount(m_call.database, m_call.player, NameOf(pausesSingle),
                      m_call.Seconds() + MuseumRules::Get().discountPause);
    }

    // Keys of the stored amounts that hold the end of each pause. Static, because the sync reads
    // them without having a craft at hand.
    static std::string_view NameOf(bool isSingle) {
        return isSingle ? "craft discount pause" : "crafts discount pause";
    }

  private:
    bool IsPausing(bool isSingle) const {
        // In the very second the pause ends, the discount is available again.
        return m_call.Seconds() < ReadAmount(m_call.database, m_call.player, NameOf(isSingle));
    }

    // A reference, so a discount must not outlive the call it was made for.
    Call& m_call;
    bool m_isSingle;
};

// Makes the artifacts and answers with all their numbers in one flat list, one artifact after the
// other. Callers have to check the room and take the payment before, since nothing is refused
// here. An empty wish leaves the choice to the collection.
Reply AnswerWith(MuseumCollection& museum, int32_t quantity, const MuseumCollection::Wish& wish) {
    JsonValue packed = JsonValue::MakeList();
    for (int32_t i = 0; i < quantity; ++i) {
        const JsonValue artifact = MuseumCollection::Pack(museum.Make(wish));
        for (const JsonValue& number : artifact.Items()) packed.Append(number);
    }
    museum.Save();
    return {.data = JsonValue::MakeMap({{"artifact", ToJson(packed)}})};
}

// Key of the amount that marks the guided craft of this category as done.
std::string GuidedCraftOf(ArtifactCategory category) {
    return "guided craft " + std::string(game::ToName(category));
}

// Makes a legendary artifact, or a random one for a token.
Reply TakeFound(Call& call, MuseumCollection& museum, int32_t quantity) {
    const std::string item = call.body["item"].ToText();
    // The item decides which credit pays: a legend has one under its own name, and everything else
    // draws on the shared one.
    const game::Artifact* legend = MuseumRules::Get().legends.Find(item);
    if (!TakeCredit(call, legend ? std::string_view(item) : FOUND_ARTIFACTS, quantity))
        return Reply::Decline("no such item");
    if (!legend) return AnswerWith(museum, quantity, {});
    const JsonValue packed = MuseumCollection::Pack(museum.Add(*legend));
    museum.Save();
    return {.data = JsonValue::MakeMap({{"artifact", ToJson(packed)}})};
}

Reply CraftArtifacts(Call& call, MuseumCollection& museum) {
    const game::ArtifactCraftingConfig& crafting = MuseumRules::Get().crafting;
    const int32_t quantity = call.body["quant"].ToInt();
    const bool isFound = call.body["fromInventory"].ToBool();
    // Found artifacts may come in other quantities, as they are covered by credits and have no
    // price per quantity.
    if (quantity != 1 && quantity != crafting.craftMultipleAmount && !isFound)
        return Reply::Decline("no such quantity");
    // This also stops a quantity below 1 from the inventory, which passes the check above and
    // would raise the credit in TakeCredit.
    if (quantity < 1 || !museum.HasRoom(quantity)) return Reply::Decline("no room");
    if (isFound) return TakeFound(call, museum, quantity);
    // The introductions lead to one artifact of a certain kind, and to another at the museum's second level.
    MuseumCollection::Wish wish;
    if (call.body.Has("category")) {
        const ArtifactCategory category =
            game::RVGUtil::ParseEnumDefault(call.body["category"].ToText(), ArtifactCategory::MAX_VALUE);
        // A name that can't be parsed becomes MAX_VALUE and is refused here too. Each of the two
        // categories is granted once, one artifact at a time.
        if ((category != ArtifactCategory::WEAPON && category != ArtifactCategory::JEWELRY) || quantity != 1 ||
            ReadAmount(call.database, call.player, GuidedCraftOf(category)) > 0)
            return Reply::Decline("no such craft");
        wish = {.category = category, .quality = game::ArtifactQuality::STANDARD, .isPeace = true};
    }
    // One craft and several crafts have separate prices. Without an entry, only a credit can pay.
    const auto* entry =
        crafting.GetArtifactCraftableCategory(quantity > 1 ? ArtifactCategory::ALL_MULTI : ArtifactCategory::ALL);
    const CraftDiscount discount(call, quantity == 1);
    // A credit is used first, and currency is charged only where there is none. The discount can't
    // push the price below 0: a cost of 50 less 10 is 40, less 60 it is 0.
    if (!TakeCredit(call, PAID_CRAFTS, quantity) &&
        (!entry || !PayWithCurrencies(call, {{entry->costKey, std::max(entry->cost - discount.Of(museum), 0)}})))
        return Reply::Decline("not enough fragments");
    // Comes after the price, because the discount would read 0 once the pause runs. Crafts paid by
    // credit start the pause as well.
    discount.Use();
    // Guided crafts are marked as done, which bars a second one, and don't count for the event.
    if (wish.category)
        SetAmount(call.database, call.player, GuidedCraftOf(*wish.category), 1);
    else
        ReportEventProgress(call, TagEnum::event_artifact_craft, quantity);
    return AnswerWith(museum, quantity, wish);
}

Reply CraftForVideo(Call& call, MuseumCollection& museum) {
    const MuseumRules& rules = MuseumRules::Get();
    // The museum's bonus adds to the number of videos in each period.
    const FreeVideos limit{"artifact videos", "artifact video period end",
                           rules.videos + museum.Bonus(TagEnum::TECH_ARTIFACT_AD_CRAFT_AMOUNT), rules.videoPeriod};
    const JsonValue& periodEnd = call.body["periodEnd"];
    if (!limit.AreLeft(call, 1, periodEnd)) return Reply::Decline("no more videos for now");
    // Checked before the video is used up, so a full museum doesn't cost one.
    if (!museum.HasRoom(1)) return Reply::Decline("no room");
    limit.Use(call, 1, periodEnd);
    // A craft for a video counts as a single craft here, though it has no price to reduce.
    CraftDiscount(call, true).Use();
    ReportEventProgress(call, TagEnum::event_artifact_craft, 1);
    return AnswerWith(museum, 1, {});
}

// Makes the artifacts that were paid for and never requested, because the game ended in between.
bool RedeemCredits(Call& call, int64_t player, MuseumCollection& museum) {
    bool hasMade = false;
    for (const std::string_view credit : {PAID_CRAFTS, FOUND_ARTIFACTS}) {
        int64_t count = ReadAmount(call.database, player, credit);
        if (count <= 0) continue;
        // Stops when the museum is full, and the rest of the credit is kept for later: of 5
        // credits with room for 3, 2 remain.
        for (; count > 0 && museum.HasRoom(1); --count) museum.Make({});
        SetAmount(call.database, player, credit, count);
        hasMade = true;
    }
    for (const auto& [item, legend] : MuseumRules::Get().legends) {
        // The amount is read again in each round, since each round takes one credit. The flag is
        // set only after a legend was really added.
        for (; ReadAmount(call.database, player, item) > 0 && museum.HasRoom(1); hasMade = true) {
            museum.Add(legend);
            AddAmount(call.database, player, item, -1);
        }
    }
    return hasMade;
}

// --- breaking down

Reply BreakArtifacts(Call& call, MuseumCollection& museum) {
    const MuseumRules& rules = MuseumRules::Get();
    const JsonValue& ids = call.body["artIds"];
    // Every id is checked before the first artifact is broken down, so one wrong id refuses the
    // whole request and nothing is paid.
    for (const JsonValue& id : ids.Items())
        if (!museum.FindFree(id.ToLong(-1))) return Reply::Decline("not in the collection");
    if (ids.Count() == 0) return Reply::Decline("no artifacts");
    for (const JsonValue& id : ids.Items()) {
        const Piece* piece = museum.Find(id.ToLong(-1));
        if (!piece) continue;  // named twice
        const game::Artifact& artifact = piece->artifact;
        if (artifact.IsLegendary()) {
            // The legendary payout takes the bonus into its own calculation; the others are raised
            // one currency at a time below.
            for (const auto& [currency, amount] : artifact.LegendaryBreakdownPayout(
                     rules.leveling, museum.Bonus(TagEnum::TECH_WAR_HALL_LEGENDARY_ARTIFACT_MODIFIER)))
                AddUpToLimit(call, currency, amount);
        } else {
            // Fragments follow the artifact's renown and blueprints its worth, each raised by a
            // bonus of its own. What goes beyond the currency limit is lost.
            const auto pay = [&](TagEnum currency, int32_t worth, TagEnum bonus) {
                AddUpToLimit(call, currency, game::ArtifactPrices::RaiseAmount(worth, museum.Bonus(bonus)));
            };
            pay(TagEnum::MYSTERIOUS_FRAGMENT, artifact.Renown(rules.leveling),
                TagEnum::TECH_FRAGMENT_SALE_AMOUNT_BONUS);
            pay(TagEnum::ARTIFACT_LEVELUP1, artifact.Worth(rules.leveling), TagEnum::TECH_BLUEPRINT_SALE_AMOUNT_BONUS);
        }
        // Last, because the artifact is a reference into the collection and the payouts above
        // still read it.
        museum.Remove(artifact.id);
    }
    museum.Save();
    return {};
}

// --- exhibiting

bool IsExhibitedTwin(const MuseumCollection& museum, const game::Artifact& artifact) {
    // Only legendary artifacts are held to one exhibited copy; others may stand beside their like.
    return artifact.IsLegendary() && std::ranges::any_of(museum.Pieces(), [&](const Piece& piece) {
               return piece.exhibit && game::Artifact::AreArtifactsTheSame(piece.artifact, artifact);
           });
}

// On battle day the war wing stays as it is.
bool IsLocked(Call& call, game::MuseumWing wing) {
    // The battle day is looked up only for the war wing, and always for the caller.
    return wing == game::MuseumWing::WAR && IsOnBattleDay(call, call.player);
}

// In a bonus exhibition, or in that of the artifact's own kind.
Reply ExhibitArtifact(Call& call, MuseumCollection& museum) {
    Piece* piece = museum.FindFree(call.body["artId"].ToLong(-1));
    if (!piece) return Reply::Decline("not in the collection");
    if (IsLocked(call, piece->artifact.Wing())) return Reply::Decline("locked by the war");
    // The presence of the field is enough, its value isn't read.
    const ArtifactCategory exhibit =
        call.body.Has("bonusExhibitCategory") ? ArtifactCategory::WONDER_HERMITAGE : piece->artifact.category;
    if (call.body.Has("replace")) {
        Piece* replaced = museum.Find(call.body["replace"].ToLong(-1));
        // An artifact that isn't exhibited has no category to compare and fails this check as
        // well. The replaced one must also belong to the same wing.
        if (!replaced || replaced->exhibit != exhibit || replaced->artifact.isPeace != piece->artifact.isPeace)
            return Reply::Decline("that doesn't stand there");
        // Cleared before the next two checks, so that the replaced artifact counts neither as a
        // twin nor as taking up the place. If one of them refuses, the handler returns before
        // Save.
        replaced->exhibit.reset();
    }
    if (IsExhibitedTwin(museum, piece->artifact)) return Reply::Decline("it is exhibited already");
    if (!museum.HasFreeExhibit(exhibit, piece->artifact.isPeace)) return Reply::Decline("no free exhibit");
    piece->exhibit = exhibit;
    museum.Save();
    return {};
}

Reply TakeArtifactDown(Call& call, MuseumCollection& museum) {
    Piece* piece = museum.Find(call.body["artId"].ToLong(-1));
    if (!piece || !piece->exhibit) return Reply::Decline("not exhibited");
    if (IsLocked(call, piece->artifact.Wing())) return Reply::Decline("locked by the war");
    piece->exhibit.reset();
    museum.Save();
    return {};
}

void TakeWingDown(MuseumCollection& museum, game::MuseumWing wing) {
    // Pieces gives read-only access, so each artifact is looked up again by its id to be changed.
    for (const Piece& piece : museum.Pieces())
        if (piece.artifact.Wing() == wing) museum.Find(piece.artifact.id)->exhibit.reset();
    museum.Save();
}

Reply EmptyWing(Call& call, MuseumCollection& museum) {
    const auto wing = static_cast<game::MuseumWing>(call.body["wing"].ToInt());
    if (IsLocked(call, wing)) return Reply::Decline("locked by the war");
    TakeWingDown(museum, wing);
    return {};
}

// The war wing belongs to an alliance's wars, also on their battle day.
void TakeWarWingOfLeaverDown(Call& call, int64_t player, int64_t) {
    // Works on the player who leaves, who may be another than the caller, and skips the lock on
    // purpose. A museum that is still new has nothing to take down and isn't saved for this.
    MuseumCollection museum(call, player);
    if (!museum.isNew) TakeWingDown(museum, game::MuseumWing::WAR);
}

// --- restoring

Reply StartRestoring(Call& call, MuseumCollection& museum) {
    Piece* piece = museum.FindFree(call.body["artId"].ToLong(-1));
    // Qualities without an entry in the upgrades can't be restored, and an unknown artifact ends
    // up in the same refusal.
    const auto* upgrade = piece ? MuseumRules::Get().upgrades.Find(piece->artifact.quality) : nullptr;
    if (!upgrade) return Reply::Decline("it can't be restored");
    if (!PayWithCurrencies(call, UpgradeCostsOf(museum, piece->artifact.quality)))
        return Reply::Decline("not enough materials");
    // Only the end is stored. Once it is due, FinishDue raises the quality when the museum is
    // opened.
    piece->artifact.upgradeEndTimeSeconds = static_cast<double>(call.Seconds()) + UpgradeSecondsOf(museum, **upgrade);
    museum.Save();
    return {.data = JsonValue::MakeMap({{"endTime", piece->artifact.upgradeEndTimeSeconds}})};
}

// All materials come back in the first seconds, then half of them.
Reply StopRestoring(Call& call, MuseumCollection& museum) {
    const MuseumRules& rules = MuseumRules::Get();
    Piece* piece = museum.Find(call.body["artId"].ToLong(-1));
    if (!piece || !piece->artifact.IsUpgrading()) return Reply::Decline("it isn't being restored");
    // The start is worked back from the end: an end at 10000 and 3600 seconds of work give 6400. A
    // speed-up moves the end forward and so the start too, which can use up the free seconds
    // early.
    const double start = piece->artifact.upgradeEndTimeSeconds -
                         UpgradeSecondsOf(museum, **rules.upgrades.Find(piece->artifact.quality));
    // The share is a divisor, and half an odd amount is rounded down: 15 gives back 7.
    const int32_t share = static_cast<double>(call.Seconds()) - start < rules.freeCancelSeconds ? 1 : 2;
    // The refund isn't cut at the currency limit, unlike the payouts of breaking down.
    for (const auto& [material, amount] : UpgradeCostsOf(museum, piece->artifact.quality))
        AddAmount(call.database, call.player, game::ToText(material), amount / share);
    piece->artifact.upgradeEndTimeSeconds = 0;
    museum.Save();
    return {};
}

Reply FinishRestoring(Call& call, MuseumCollection& museum, const JsonValue& change) {
    Piece* piece = museum.Find(change["artifact"].ToLong(-1));
    // The remaining time doesn't matter, as this change belongs to a save that pays for finishing
    // early.
    if (!piece || !piece->artifact.IsUpgrading()) return Reply::Decline("it isn't being restored");
    MuseumCollection::RaiseQuality(piece->artifact);
    museum.Save();
    ReportEventProgress(call, TagEnum::event_artifact_unlock, 1);
    return {};
}

// --- bonuses

game::ArtifactModifier* FindModifier(Piece* piece, const JsonValue& index) {
    // A missing index becomes -1 and gives null, as does a missing piece, so callers need to test
    // only the result. The pointer leads into the piece and changes made through it are saved with
    // the museum.
    const int32_t number = index.ToInt(-1);
    return piece && number >= 0 && number < std::ssize(piece->artifact.modifiers)
               ? &piece->artifact.modifiers[static_cast<size_t>(number)]
               : nullptr;
}

Reply LevelUpModifier(Call& call, MuseumCollection& museum, const JsonValue& change) {
    const game::ArtifactLevelingConfig& leveling = MuseumRules::Get().leveling;
    Piece* piece = museum.Find(change["artId"].ToLong(-1));
    game::ArtifactModifier* modifier = FindModifier(piece, change["mod"]);
    // The order matters: the piece is known to exist only once the modifier was found.
    if (!modifier || !piece->artifact.IsModifierUnlocked(change["mod"].ToInt()) ||
        modifier->level >= leveling.GetMaxLevel())
        return Reply::Decline("no such step");
    // The price goes by the present level, before it is raised, and is then reduced by the
    // museum's bonuses.
    const int32_t blueprints =
        museum.PriceOf(TagEnum::ARTIFACT_LEVELUP1, leveling.GetNextLevelResourceCost(modifier->level));
    if (!PayWithCurrencies(call, {{TagEnum::ARTIFACT_LEVELUP1, blueprints}}))
        return Reply::Decline("not enough blueprints");
    ++modifier->level;
    museum.Save();
    ReportEventProgress(call, TagEnum::event_artifact_mod_level_up, 1);
    return {.data = JsonValue::MakeMap({{"artifact", ToJson(MuseumCollection::Pack(piece->artifact))}})};
}

// Replaces a bonus by another one of the same wing that the artifact doesn't have yet.
Reply RerollModifier(Call&, MuseumCollection& museum, const JsonValue& change) {
    const MuseumRules& rules = MuseumRules::Get();
    Piece* piece = museum.Find(change["artId"].ToLong(-1));
    game::ArtifactModifier* modifier = FindModifier(piece, change["modIdx"]);
    const int32_t index = change["modIdx"].ToInt(-1);
    if (!modifier || piece->artifact.IsLegendary() || !piece->artifact.CanReroll(index))
        return Reply::Decline("it can't be rerolled");
    std::vector<int32_t> choices = rules.ModifiersOf(piece->artifact.isPeace);
    // The bonus to be replaced is struck out with the rest, so a reroll can't return the same one.
    for (const game::ArtifactModifier& own : piece->artifact.modifiers) std::erase(choices, own.modifierId);
    if (choices.empty()) return Reply::Decline("there is no other");
    // The share of the draw is scaled to the number of choices and rounded down: 0.5 of 7 choices
    // picks index 3. It has to stay below 1 to remain within the list.
    const int32_t chosen = choices[static_cast<size_t>(DrawShare() * static_cast<double>(choices.size()))];
    // Filled by the lookup and not read afterwards. The new bonus keeps the level of the old one.
    bool isKnown = false;
    *modifier = game::ArtifactModifier::GetFromData(chosen, modifier->level, isKnown, rules.modifiers);
    // Counted from 1, so index 2 is remembered as 3.
    piece->artifact.rerolledModNum = index + 1;
    museum.Save();
    return {.data = JsonValue::MakeMap({{"museumData", JsonValue::MakeMap({{"newMod", chosen}})}})};
}

// --- the building

Reply HarvestFragments(Call& call, MuseumCollection& museum) {
    constexpr int64_t HOUR_SECONDS = 3600;
    const auto& stores = MuseumRules::Get().fragments;
    const int64_t level = ReadLevelOfKind(call, call.player, "museum");
    if (level < 1 || stores.empty()) return Reply::Decline("no museum");
    // The level is the index into the stores, and levels beyond the list use its last entry.
    const MuseumRules::Store& store = stores[std::min(static_cast<size_t>(level), stores.size() - 1)];
    const auto raised = [&museum](int64_t amount, TagEnum bonus) { return amount * (100 + museum.Bonus(bonus)) / 100; };
    // Dividing by the hour comes last so that parts of an hour count: 7200 seconds at 50 per hour
    // with a bonus of 10 give 396000 / 3600 = 110. A last harvest in the future counts as no time.
    const int64_t gathered = raised(std::max<int64_t>(call.Seconds() - museum.lastHarvest, 0) * store.perHour,
                                    TagEnum::TECH_MYSTERIOUS_FRAGMENTS_PRODUCTION_RATE) /
                             HOUR_SECONDS;
    const int64_t most = raised(store.most, TagEnum::TECH_MYSTERIOUS_FRAGMENTS_PRODUCTION_CAP);
    AddUpToLimit(call, TagEnum::MYSTERIOUS_FRAGMENT, std::min(gathered, most));
    // Gathering starts from zero even if the store was full or the currency limit cut the amount;
    // the surplus isn't carried over.
    museum.lastHarvest = call.Seconds();
    museum.Save();
    return {};
}

// Fragments were collected before the work on the building began, so gathering starts again when it was due. The
// materials are given once for each level. The client may report the level before it has saved it.
Reply OpenNewLevel(Call& call, MuseumCollection& museum, const JsonValue& change) {
    const int64_t since = change["since"].ToLong(call.Seconds());
    // Keeps the reported time between the last harvest and now. With a harvest at 1000 and now at
    // 2000, 1500 is taken as it is, 500 becomes 1000 and 9000 becomes 2000.
    museum.lastHarvest = std::min(std::max(since, museum.lastHarvest), call.Seconds());
    museum.Save();
    const MuseumRules& rules = MuseumRules::Get();
    const int32_t level = change["level"].ToInt();
    const std::string given = "museum materials " + std::to_string(level);
    const auto* upgrade = rules.upgrades.Find(game::ArtifactQuality::REMARKABLE);
    const auto materials =
        game::GetFirstMaterials(level, rules.crafting, rules.leveling, upgrade ? upgrade->get() : nullptr);
    // A level without materials isn't marked as given. Repeated reports of a level that was marked
    // still succeed, but add nothing.
    if (materials.empty() || ReadAmount(call.database, call.player, given) > 0) return {};
    SetAmount(call.database, call.player, given, 1);
    for (const auto& [material, amount] : materials)
        AddAmount(call.database, call.player, game::ToText(material), amount);
    return {};
}

Reply CreditCraft(Call& call, MuseumCollection&, const JsonValue& change) {
    // Only the credit is entered here. CraftArtifacts spends it when the client asks for the
    // artifacts, or RedeemCredits does when the museum is next opened.
    const int32_t quantity = change["quant"].ToInt();
    if (quantity != 1 && quantity != MuseumRules::Get().crafting.craftMultipleAmount)
        return Reply::Decline("no such quantity");
    AddAmount(call.database, call.player, PAID_CRAFTS, quantity);
    return {};
}

// No price is checked, since the save that carries this change pays for it.
Reply AddPlaces(Call&, MuseumCollection& museum, const JsonValue&) {
    museum.AddPlaces(MuseumRules::Get().crafting.inventoryUpgradeAmount);
    museum.Save();
    return {};
}

// --- the table of commands

struct MuseumCommand {
    // The name is matched against the request's cmd field.
    std::string_view name;
    Reply (*handler)(Call& call, MuseumCollection& museum);
};
constexpr MuseumCommand MUSEUM_COMMANDS[] = {
    {"create", CraftArtifacts},    {"video", CraftForVideo},         {"destroy", BreakArtifacts},
    {"activate", ExhibitArtifact}, {"deactivate", TakeArtifactDown}, {"unequipWing", EmptyWing},
    {"upquality", StartRestoring}, {"stopup", StopRestoring},        {"harvest", HarvestFragments},
};

struct MuseumChange {
    // These handlers also receive the change itself, because their arguments are in the save's
    // action and not in the request's body.
    std::string_view name;
    Reply (*handler)(Call& call, MuseumCollection& museum, const JsonValue& change);
};
constexpr MuseumChange MUSEUM_CHANGES[] = {
    {"artCraft", CreditCraft}, {"uplevel", LevelUpModifier},    {"rerollMod", RerollModifier},
    {"artCapInc", AddPlaces},  {"artQualInc", FinishRestoring}, {"muslev", OpenNewLevel},
};

Reply DoMuseumCommand(Call& call) {
    // A missing uid becomes -1 and is refused as well.
    if (call.body["uid"].ToLong(-1) != call.player) return Reply::Decline("somebody else's museum");
    const auto* command = std::ranges::find(MUSEUM_COMMANDS, call.body["cmd"].ToText(), &MuseumCommand::name);
    if (command == std::end(MUSEUM_COMMANDS)) return Reply::Decline("unknown command");
    // Loaded only when the command is known, and shared with the handler by reference, which saves
    // it if it changes anything.
    MuseumCollection museum(call, call.player);
    return command->handler(call, museum);
}

Reply ChangeMuseum(Call& call, const Action& action) {
    const JsonValue& change = action.data["museum"];
    const auto* known = std::ranges::find(MUSEUM_CHANGES, change["command"].ToText(), &MuseumChange::name);
    if (known == std::end(MUSEUM_CHANGES)) return Reply::Decline("unknown command");
    MuseumCollection museum(call, call.player);
    return known->handler(call, museum, change);
}

void AddDiscountPauses(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    const auto add = [&](const char* key, bool isSingle) {
        const int64_t end = ReadAmount(call.database, player, CraftDiscount::NameOf(isSingle));
        // A pause that never began is left out, while one that is already over is still sent with
        // its past end.
        if (end > 0) data.Set(key, end);
    };
    add("ArtifactSingleCraftDiscountCdEnd", true);
    add("ArtifactMultiCraftDiscountCdEnd", false);
}

const SyncParts MUSEUM_SYNC_PARTS = {AddDiscountPauses};
const LeaveHooks MUSEUM_LEAVE_HOOKS = {TakeWarWingOfLeaverDown};
const DataTopicTable MUSEUM_TOPICS = {{"museum", ChangeMuseum}};
const RouteTable MUSEUM_ROUTES = {{"POST", "museum", DoMuseumCommand, Effect::Deferrable}};

}  // namespace

JsonValue OpenMuseum(Call& call, int64_t player) {
    MuseumCollection museum(call, player);
    // Credits and finished restorings are settled before the museum is described, so the client
    // sees their results at once.
    const bool hasMade = RedeemCredits(call, player, museum);
    const std::vector<int32_t> finished = museum.FinishDue();
    // Saved only if something changed or the museum is new, so opening it again normally writes
    // nothing.
    if (museum.isNew || hasMade || !finished.empty()) museum.Save();
    JsonValue record = museum.Describe();
    // Tells the client which artifacts were finished during this opening.
    record.Set("upgradedArt", JsonValue::List(finished.begin(), finished.end()));
    return record;
}

JsonValue DescribeMuseum(Call& call, int64_t player) {
    // Only describes: unlike OpenMuseum it redeems no credits, finishes no restoring and saves
    // nothing, which suits looking at another player's museum.
    return MuseumCollection(call, player).Describe();
}

void CreditFoundArtifacts(Call& call, const std::string& item, int64_t count) {
    // Compares the part before the first exclamation mark, or the whole name if there is none, so
    // item_artifact!x counts as item_artifact.
    if (item.substr(0, item.find('!')) == "item_artifact")
        AddAmount(call.database, call.player, FOUND_ARTIFACTS, count);
    // Legends are credited under the item's own name, where TakeFound and RedeemCredits look for
    // them.
    if (MuseumRules::Get().legends.Find(item)) AddAmount(call.database, call.player, item, count);
}

std::string DescribeLegend(const std::string& item) {
    const game::Artifact* legend = MuseumRules::Get().legends.Find(item);
    // An empty text means that the item isn't a legend.
    return legend ? ToJson(JsonValue::MakeMap({{"data", MuseumCollection::Pack(*legend)}})) : std::string();
}

std::optional<int64_t> SpeedUpArtifact(Call& call, const JsonValue& use) {
    MuseumCollection museum(call, call.player);
    Piece* piece = museum.Find(use["targetId"].ToLong(-1));
    // Checked before any speed-up is spent, so a wrong target costs nothing. An empty result means
    // that nothing was sped up.
    if (!piece || !piece->artifact.IsUpgrading()) return {};
    const int64_t seconds = SpendSpeedUps(call, use, "artifact");
    if (seconds <= 0) return {};
    const int64_t end = static_cast<int64_t>(piece->artifact.upgradeEndTimeSeconds) - seconds;
    // At least 1, because StopRestoring uses 0 for an artifact that isn't being restored.
    piece->artifact.upgradeEndTimeSeconds = static_cast<double>(std::max<int64_t>(end, 1));
    // When the new end is already reached, the quality rises right here instead of at the next
    // opening: an end of 5000 less 600 seconds is due if it is 4400 or later.
    if (end <= call.Seconds()) MuseumCollection::RaiseQuality(piece->artifact);
    museum.Save();
    return std::max<int64_t>(end, 0);
}

}  // namespace gameserver
