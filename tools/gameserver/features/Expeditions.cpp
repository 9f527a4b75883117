/*
 * Each request builds a Port, which loads the player's slots, brings them up to now and lets a
 * handler change them in memory. Nothing of that is stored until Answer or AnswerPaid runs Save,
 * so a handler that declines leaves the stored slots as they were. A slot goes from FILLED to
 * ACTIVE, then to COMPLETE or COMPLETE_INSTANT, and is EMPTY after the claim. Rewards are rolled
 * at the start and wait in the slot until Pay hands them out.
 */
#include <algorithm>

#include "features/Batch.h"
#include "features/Consumables.h"
#include "features/GlobalSettings.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"

// The port's expeditions; see docs/protocol/expeditions.md. The slots of a player are one record, which is brought up
// to the present whenever it is read.
namespace gameserver {
namespace {

// Caps the timeBonus that the request carries: at 50 an expedition still takes half its time.
constexpr int64_t MOST_EXPEDITION_BONUS = 50;  // percent
// In bytes. A longer name is declined before it can get into the stored slots.
constexpr size_t LONGEST_GENERAL_NAME = 40;

const JsonValue& ExpeditionRules() {
    return Rules()["expeditions"];
}

// A dock that was never saved has its first level.
size_t CountSlots(Call& call, int64_t player) {
    // Each entry of slotAtLevels is the dock level that opens one more slot. With entries 1, 4 and
    // 8, a dock of level 5 gives two slots.
    const int64_t dockLevel = std::max<int64_t>(ReadLevelOfKind(call, player, "leagueDock"), 1);
    return static_cast<size_t>(
        std::ranges::count_if(ExpeditionRules()["slotAtLevels"].Items(),
                              [dockLevel](const JsonValue& level) { return level.ToLong() <= dockLevel; }));
}

class Port {
  public:
    // No timer ends or refreshes an expedition; both happen here, when the slots are next read.
    // Offers are drawn at random, so a Port whose slots go to the client must be saved, or the
    // next request would find other expeditions than the client was shown.
    Port(Call& call, int64_t player) : m_call(call), m_player(player), m_age(ReadAge(call, player)) {
        m_slots = ReadRecord(call.database, player, "expeditions", "").Items();
        // Below the minimum age there are no slots, and IsOpen is false. Otherwise the list grows
        // or shrinks at its end to what the dock allows.
        m_slots.resize(m_age < ExpeditionRules()["minAge"].ToInt() ? 0 : CountSlots(call, player));
        for (JsonValue& slot : m_slots) {
            if (Is(slot, "ACTIVE") && SecondsLeft(slot) <= 0) slot.Set("state", "COMPLETE");
            // This comes after the change to COMPLETE, but a completed slot keeps its startTime
            // and so still counts as away. Without that test, rewards that nobody has claimed yet
            // would be overwritten once refreshTime has passed.
            if (!IsAway(slot) && call.now >= slot["refreshTime"].ToLong()) Offer(slot);
        }
    }

    static bool Is(const JsonValue& slot, std::string_view state) { return slot["state"].ToText() == state; }
    // The start sets startTime and only Replace drops it, so this holds for ACTIVE, COMPLETE and
    // COMPLETE_INSTANT alike.
    static bool IsAway(const JsonValue& slot) { return slot.Has("startTime"); }

    // The slot that the request names, if it is in that state and still holds the same expedition.
    JsonValue* Find(std::string_view state) { return Find(m_call.body, state); }
    JsonValue* Find(const JsonValue& named, std::string_view state) {
        // A request without a slot gives -1, which as size_t is the largest number and fails the
        // check of the range.
        const auto index = static_cast<size_t>(named["slot"].ToInt(-1));
        if (index >= m_slots.size() || !Is(m_slots[index], state)) return nullptr;
        // The client may act on an older list, so the id has to match too. The pointer leads into
        // m_slots and stays valid because only the constructor resizes them.
        return m_slots[index]["id"].ToInt() == named["id"].ToInt() ? &m_slots[index] : nullptr;
    }

    // It may have ended while the player was asked: the price is paid all the same, and the claim follows.
    bool Finish(const JsonValue& named) {
        // A slot that is COMPLETE_INSTANT already matches neither state, so a request that names
        // the same slot twice fails.
        JsonValue* slot = Find(named, "ACTIVE");
        if (!slot) slot = Find(named, "COMPLETE");
        if (slot) slot->Set("state", "COMPLETE_INSTANT");
        return slot;
    }

    // startTime is in milliseconds, duration in seconds. Started 90 seconds ago with a duration of
    // 600: -90000 / 1000 + 600 = 510. Zero or less means that it is over.
    double SecondsLeft(const JsonValue& slot) const {
        return static_cast<double>(slot["startTime"].ToLong() - m_call.now) / 1000 + slot["duration"].ToDouble();
    }

    // Offers an expedition that is in no slot now.
    void Offer(JsonValue& slot) {
        std::vector<int32_t> choices;
        for (const auto& [id, mission] : ExpeditionRules()["missions"].Entries()) {
            const int32_t number = JsonValue(id).ToInt();
            const auto holds = [number](const JsonValue& other) { return other["id"].ToInt() == number; };
            // The slot that is being filled is still among m_slots with its old id, so it can't
            // get the same expedition again.
            if (mission["minAge"].ToInt() <= m_age && std::ranges::none_of(m_slots, holds)) choices.push_back(number);
        }
        // The empty slot gets a refreshTime as well, so the constructor tries again later.
        if (choices.empty()) return Replace(slot, "EMPTY", 0);
        // A share of 0.5 with five choices gives 2.5, cut to index 2. The share must stay below 1,
        // or the index would be past the end.
        Replace(slot, "FILLED", choices[static_cast<size_t>(DrawShare() * static_cast<double>(choices.size()))]);
    }

    // Builds the slot anew, which also drops startTime, general and both kinds of rewards. The
    // setting is in seconds, refreshTime in milliseconds.
    void Replace(JsonValue& slot, const char* state, int32_t id) const {
        slot =
            JsonValue::MakeMap({{"id", id},
                                {"state", state},
                                {"refreshTime", m_call.now + GlobalSettings::Number("expeditionRefreshTime") * 1000}});
    }

    // False: that general is away. One who only waits at another slot leaves it.
    bool Assign(JsonValue& slot, const std::string& general) {
        // Keeps a general in one slot at most. The loop meets the target slot too; if the general
        // was there already, it is removed and set again below.
        for (JsonValue& other : m_slots) {
            if (general.empty() || other["general"].ToText() != general) continue;
            if (IsAway(other)) return false;
            other.Remove("general");
        }
        // An empty name takes the general off the slot.
        general.empty() ? void(slot.Remove("general")) : void(slot.Set("general", general));
        return true;
    }

    // Stores the slots, and adds them to the data as clients read them.
    void Save(JsonValue& data) const {
        // The stored slots keep their rewards, which the claim needs; the loop below works on
        // copies.
        SetRecord(m_call.database, m_player, "expeditions", "", m_slots);
        JsonValue shown = JsonValue::MakeList();
        int64_t nextAvailable = 0;
        for (JsonValue slot : m_slots) {
            const int64_t refresh = slot["refreshTime"].ToLong();
            // Finds the earliest refresh among the empty slots: 5000 and 3000 give 3000. It stays
            // 0 if no slot is empty.
            if (Is(slot, "EMPTY") && (nextAvailable == 0 || refresh < nextAvailable)) nextAvailable = refresh;
            slot.Remove("rewards");  // the player mustn't know them yet
            shown.Append(std::move(slot));
        }
        data.Set("expeditions",
                 ToJson(JsonValue::MakeMap({{"expeditionSlots", std::move(shown)},
                                            {"additionalExpeditionAvailable", nextAvailable != 0},
                                            {"nextAvailablePreviousExpeditionTimestampMS", nextAvailable}})));
    }

    Reply Answer(Reply reply = {}) const {
        Save(reply.data);
        return reply;
    }

    // The request carries the player's record after the price: both are saved, or the server owes the price.
    Reply AnswerPaid(Reply reply = {}) const {
        // If this fails, the slots aren't stored either, so the stored expedition stays as it was
        // before the purchase.
        Reply saved = SaveBlob(m_call, {"model", "update", "", m_call.body});
        return saved.status == Status::OK ? Answer(std::move(reply)) : saved;
    }

    // The items are copied out first, since Replace wipes the slot. The caller has to save the
    // slots afterwards, or the same expedition could be claimed again.
    Reply Pay(JsonValue& slot) {
        JsonValue items = slot["rewards"];
        for (const JsonValue& item : slot["generalRewards"].Items()) items.Append(item);
        Replace(slot, "EMPTY", 0);
        return PayLoot(m_call, std::move(items));
    }

    int32_t Age() const { return m_age; }
    bool IsOpen() const { return !m_slots.empty(); }

  private:
    Call& m_call;
    int64_t m_player;
    int32_t m_age;
    JsonValue::List m_slots;
};

Reply NoSuchExpedition() {
    return Reply::Decline("the slot doesn't hold that expedition in that state");
}

Reply StartExpedition(Call& call) {
    Port port(call, call.player);
    JsonValue* slot = port.Find("FILLED");
    if (!slot) return NoSuchExpedition();
    const JsonValue& mission = ExpeditionRules()["missions"][(*slot)["id"].ToText()];
    // The bonus comes from the client, so it is held within 0 to 50.
    const int64_t bonus = std::clamp<int64_t>(call.body["timeBonus"].ToLong(), 0, MOST_EXPEDITION_BONUS);
    slot->Set("state", "ACTIVE");
    slot->Set("startTime", call.now);
    // Whole seconds, rounded down: 3600 with a bonus of 25 gives 3600 * 75 / 100 = 2700.
    slot->Set("duration", mission["time"].ToLong() * (100 - bonus) / 100);
    slot->Set("hasCitizenDiscount", call.body["hasCitizenDiscount"].ToBool());
    slot->Set("citizens", std::clamp(call.body["citizens"].ToInt(), 0, mission["citizens"].ToInt()));
    // The first table is for age 1, hence the - 1. As the roll is made now, reaching another age
    // on the way doesn't change what the claim pays.
    slot->Set("rewards", RollLoot(call, mission["lootTablesByAge"][port.Age() - 1].ToText()));
    if (slot->Has("general")) slot->Set("generalRewards", RollLoot(call, "expedition_general"));
    return port.Answer();
}

Reply SetExpeditionGeneral(Call& call) {
    Port port(call, call.player);
    JsonValue* slot = port.Find("FILLED");
    const std::string general = call.body["general"].ToText();
    if (!slot) return NoSuchExpedition();
    // Taking a general off needs no fort. Assign has to come last, because it already changes the
    // slots.
    if (general.size() > LONGEST_GENERAL_NAME || (!general.empty() && !OwnsKind(call, "fort")) ||
        !port.Assign(*slot, general))
        return Reply::Decline("that general isn't free");
    return port.Answer();
}

Reply ClaimExpedition(Call& call) {
    Port port(call, call.player);
    JsonValue* slot = port.Find("COMPLETE");
    // The constructor has just turned an expedition whose time is up into COMPLETE, so ACTIVE
    // needn't be looked for.
    if (!slot) slot = port.Find("COMPLETE_INSTANT");
    return slot ? port.Answer(port.Pay(*slot)) : NoSuchExpedition();
}

// One price may end several: all of them or none.
Reply FinishExpedition(Call& call) {
    Port port(call, call.player);
    const JsonValue::List others = call.body["others"].Items();
    // A failure in the middle leaves earlier slots changed in memory only, as the return skips the
    // save.
    if (!port.Finish(call.body) || !std::ranges::all_of(others, [&](const auto& other) { return port.Finish(other); }))
        return NoSuchExpedition();
    return port.AnswerPaid();
}

// Serves both a new draw for a FILLED slot and the filling of an EMPTY one; the state tells which
// of them the client has paid for.
Reply OfferAnother(Call& call, std::string_view state) {
    Port port(call, call.player);
    JsonValue* slot = port.Find(state);
    if (!slot) return NoSuchExpedition();
    port.Offer(*slot);
    return port.AnswerPaid();
}

Reply SpeedUpExpedition(Call& call) {
    Port port(call, call.player);
    JsonValue* slot = port.Find("ACTIVE");
    if (!slot) return NoSuchExpedition();
    // The slot is found first, so a request for a wrong one never gets as far as spending items.
    const int64_t seconds = SpendSpeedUps(call, call.body, "leagueDock");
    if (seconds <= 0) return Reply::Decline("no such items");
    // Moves the start back instead of shortening the duration: 600 seconds move it by 600000. If
    // that ends the expedition, this answer still says ACTIVE, and the next read makes it
    // COMPLETE.
    slot->Set("startTime", (*slot)["startTime"].ToLong() - seconds * 1000);
    return port.Answer();
}

void AddExpeditions(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    // Below the minimum age nothing is added or stored. Otherwise even a sync saves, to keep the
    // offers that it shows.
    if (const Port port(call, player); port.IsOpen()) port.Save(data);
}

const SyncParts EXPEDITION_SYNC_PARTS = {AddExpeditions};

// The routes with Effect::Saves are those that end in AnswerPaid, whose body is the player's
// record.
const RouteTable EXPEDITION_ROUTES = {
    {"POST", "expeditions/{player}/list", [](Call& call) { return Port(call, call.player).Answer(); }},
    {"POST", "expeditions/{player}/start", StartExpedition, Effect::Deferrable},
    {"POST", "expeditions/{player}/general", SetExpeditionGeneral, Effect::Deferrable},
    {"POST", "expeditions/{player}/claim", ClaimExpedition, Effect::Deferrable},
    {"POST", "expeditions/{player}/speedup", SpeedUpExpedition, Effect::Deferrable},
    {"POST", "expeditions/{player}/finish", FinishExpedition, Effect::Saves},
    {"POST", "expeditions/{player}/cycle", [](Call& call) { return OfferAnother(call, "FILLED"); }, Effect::Saves},
    {"POST", "expeditions/{player}/activate", [](Call& call) { return OfferAnother(call, "EMPTY"); }, Effect::Saves},
};

}  // namespace
}  // namespace gameserver
