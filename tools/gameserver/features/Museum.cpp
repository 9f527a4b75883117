#include "features/Museum.h"

#include <algorithm>
#include <array>

#include "features/Stock.h"

namespace gameserver {
namespace {

constexpr std::string_view CATEGORIES[] = {"WEAPON", "ARMOR", "JEWELRY", "PAINTING",   "LEGENDARY", "POTTERY",
                                           "STATUE", "TOOL",  "BOOK",    "INSTRUMENT", "EQUIPMENT"};
constexpr int32_t REGIONS = 5, MOST_QUALITY = 5, MOST_LEVEL = 63, MODIFIERS = 5, MOST_AT_ONCE = 10;

int32_t Between(int32_t low, int32_t high) {
    return low + static_cast<int32_t>(DrawShare() * (high - low + 1));
}

int32_t DrawFrom(const JsonValue& numbers) {
    return numbers.Count() > 0 ? numbers[Between(0, numbers.Count() - 1)].ToInt() : 0;
}

int32_t CategoryOf(const JsonValue& name) {
    const auto* found = std::find(std::begin(CATEGORIES), std::end(CATEGORIES), name.ToText());
    if (found != std::end(CATEGORIES)) return static_cast<int32_t>(found - CATEGORIES);
    return Between(0, static_cast<int32_t>(std::size(CATEGORIES)) - 1);
}

// Eight integers; docs/server-protocol.md has the bits.
void PackArtifact(Call& call, int64_t id, JsonValue& packed) {
    const JsonValue& order = call.body;
    const JsonValue& rules = Rules()["museum"];
    // A quality beyond the best and the wing "ALL" leave the choice to chance.
    const int32_t wanted = order["quality"].ToInt(MOST_QUALITY + 1);
    const int32_t quality = wanted > MOST_QUALITY ? DrawFrom(rules["qualities"]) : std::max(wanted, 0);
    const int32_t level = std::clamp(order["level"].ToInt(1), 1, MOST_LEVEL);
    const std::string wing = order["wing"].ToText("ALL");
    const bool isPeace = wing == "ALL" ? Between(0, 1) == 1 : wing != "WAR";
    std::array<int32_t, MODIFIERS> modifiers{};
    uint32_t levels = 0;
    for (size_t i = 0; i < modifiers.size(); ++i) {
        modifiers[i] = DrawFrom(rules[isPeace ? "peaceModifiers" : "warModifiers"]) & 0xFFFF;
        levels |= static_cast<uint32_t>(level) << (6 * i);
    }
    const uint32_t head = static_cast<uint32_t>(id & 0xFF) | static_cast<uint32_t>(CategoryOf(order["category"])) << 8 |
                          static_cast<uint32_t>(Between(0, REGIONS - 1)) << 16 | static_cast<uint32_t>(quality) << 24;
    const auto pair = [](int32_t low, int32_t high) {
        return low | static_cast<int32_t>(static_cast<uint32_t>(high) << 16);
    };
    packed.Append(static_cast<int32_t>(head));
    packed.Append(static_cast<int32_t>(levels));
    packed.Append((DrawFrom(rules["displays"]) & 0xFFFF) | (isPeace ? 1 << 16 : 0));
    packed.Append(static_cast<int32_t>(call.Seconds()));
    packed.Append(0);
    packed.Append(pair(modifiers[0], modifiers[1]));
    packed.Append(pair(modifiers[2], modifiers[3]));
    packed.Append(modifiers[4]);
}

Reply Craft(Call& call) {
    const int32_t quantity = call.body["quant"].ToInt();
    if (quantity < 1 || quantity > MOST_AT_ONCE) return Reply::Decline("no such quantity");
    const int64_t cost = Rules()["museum"]["supplies"].ToLong() * quantity;
    const bool fromInventory = call.body["fromInventory"].ToBool();
    if (fromInventory) {
        if (!TakeItems(call, JsonValue::MakeMap({{"random_artifact", quantity}}))) {
            return Reply::Decline("not in the inventory");
        }
    } else if (ReadAmount(call.database, call.player, "ARTIFACT_SUPPLIES") < cost) {
        return Reply::Decline("not enough supplies");
    } else {
        AddAmount(call.database, call.player, "ARTIFACT_SUPPLIES", -cost);
    }
    JsonValue packed = JsonValue::MakeList();
    for (int32_t i = 0; i < quantity; ++i) {
        AddAmount(call.database, call.player, "artifacts", 1);
        PackArtifact(call, ReadAmount(call.database, call.player, "artifacts"), packed);
    }
    AddRecord(call.database, call.player, "artifacts", "", packed);
    return {.data = JsonValue::MakeMap({{"artifact", ToJson(packed)}})};
}

// Fragments gather with time, up to the store's size. Time counts from the first harvest.
Reply Harvest(Call& call) {
    const JsonValue& rules = Rules()["museum"];
    const int64_t last = ReadAmount(call.database, call.player, "fragmentTime");
    const int64_t gathered = last > 0 ? (call.Seconds() - last) * rules["fragmentsPerDay"].ToLong() / DAY_SECONDS : 0;
    AddAmount(call.database, call.player, "MYSTERIOUS_FRAGMENT",
              std::clamp<int64_t>(gathered, 0, rules["fragmentStore"].ToLong()));
    SetAmount(call.database, call.player, "fragmentTime", call.Seconds());
    return {};
}

}  // namespace

Reply DoMuseumCommand(Call& call) {
    if (call.body["uid"].ToLong(-1) != call.player) return Reply::Decline("somebody else's museum");
    const std::string command = call.body["cmd"].ToText();
    if (command == "create") return Craft(call);
    if (command == "harvest") return Harvest(call);
    return Reply::Decline("unknown command");
}

static const RouteTable MUSEUM_ROUTES = {
    {"POST", "museum", DoMuseumCommand, Effect::Changes},
};

}  // namespace gameserver
