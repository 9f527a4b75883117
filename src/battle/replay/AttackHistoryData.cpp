/*
 * Turns battle records from the server into AttackHistoryData and back into JSON, and decides
 * whether a record's replay can be run here. LoadObject2 and LoadObjectWorldWar both go through
 * ReadHistoryBody, which fills the record in a fixed order: players, loot and stars first, then
 * the army, the rewards and the details. HistoryReader throws at a damaged member and
 * ReadHistoryGuarded turns that into a logged false, leaving in the record what was read before.
 * FromServer uses that order to tell a usable part of a record from a useless one. The replay
 * checks then compare the version and switches that the readers stored.
 */
#include "battle/replay/AttackHistoryData.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ReplaySettings.h"
#include "config/tags/Tag.h"
#include "core/io/JsonText.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"

namespace game {
namespace {

using Record = AttackHistoryData;

// The rules of this program, which may be older than the server's ReplayDataVersion. Both are raised together.
constexpr int32_t BATTLE_RULES = 7;
// LoadObject2 turns down a lower metadataVersion before it reads anything, and without a log line.
constexpr int32_t OLDEST_READABLE_VERSION = 3;
// In bytes, 1,048,576. Nested doesn't parse a longer text, so the value stays a text and fails as
// "is no map".
constexpr size_t LONGEST_NESTED_TEXT = 1u << 20;

// Reads the members of one map of a record. The first that is missing or of the wrong sort ends the record.
class HistoryReader {
  public:
    // Keeps a reference and no copy, so the map must outlive the reader.
    explicit HistoryReader(const JsonValue& map) : m_map(map) {}

    // A missing key leaves the field as it was, so the defaults in the class hold for it. A null
    // is different: Convert makes it T(), which for starsWon would be 0 and not the default -1.
    template <class T>
    void Optional(const char* key, T& field) const {
        if (const JsonValue* value = m_map.Find(key)) field = Convert<T>(key, *value);
    }
    template <class T>
    void Required(const char* key, T& field) const {
        // Checks for the key first, because Optional would pass over a missing one in silence.
        if (!m_map.Has(key)) Fail(key, "is missing");
        Optional(key, field);
    }
    // A missing list is accepted and read like an empty one. A key with something other than a
    // list ends the record.
    const JsonValue::List& List(const char* key) const {
        if (m_map.Has(key) && !m_map[key].IsList()) Fail(key, "is no list");
        return m_map[key].Items();
    }
    const JsonValue::Map& Map(const char* key) const {
        if (!m_map[key].IsNull() && !m_map[key].IsMap()) Fail(key, "is no map");
        return m_map[key].Entries();
    }
    // A map that may come as its JSON text.
    JsonValue Nested(const char* key) const {
        // Starts with the value itself, which is already the result when the map comes as a map
        // and not as text.
        JsonValue value = m_map[key];
        std::string error;
        // The text is taken from m_map and not from the copy, because ReadJson writes to the copy
        // while it reads the text. The parser's error isn't passed on: the check for a map below
        // decides.
        if (const std::string* text = m_map[key].AsText(); text && text->size() <= LONGEST_NESTED_TEXT)
            ReadJson(*text, value, error);
        if (!value.IsMap()) Fail(key, "is no map");
        return value;
    }

  private:
    // Throws std::invalid_argument because that is the type ReadHistoryGuarded catches. Another
    // type would pass through the loaders to their caller.
    [[noreturn]] static void Fail(const char* key, const char* what) {
        throw std::invalid_argument(fmt::format("\"{}\" {}", key, what));
    }
    template <class T>
    static T Convert(const char* key, const JsonValue& value) {
        if (value.IsNull()) return T();
        const std::optional<T> converted = value.To<T>();
        if (!converted) Fail(key, "has the wrong type");
        return *converted;
    }

    const JsonValue& m_map;
};

// An unknown name gives NULL_TAG, so callers that need a real tag must test for it, as ReadRewards
// does for the nation.
TagEnum QuietTag(const JsonValue& name) {
    return Tag::GetTagFromString(name.ToText(), true);
}

// A newer client may know tactics and blessings that this one doesn't.
TagEnum KnownOrUnknownArmy(const std::string& name, const char* sort, const char* source) {
    const TagEnum tag = Tag::GetTagFromString(name, true);
    if (tag != TagEnum::NULL_TAG) return tag;
    DBG::Log("Unknown {0} '{1}' was loaded from {2}.", DBG::WARN, DBG::Main, sort, Util::EscapeStringValue(name),
             source);
    return TagEnum::unknown_army;
}

void ReadPlayersAndLoot(Record& record, const HistoryReader& body) {
    body.Required("attackerId", record.attacker.id);
    body.Required("attackerName", record.attacker.name);
    body.Required("attackeeId", record.attackee.id);
    body.Required("attackeeName", record.attackee.name);
    body.Required("attackTime", record.attackTime);
    body.Required("foodStolen", record.foodStolen);
    body.Required("goldStolen", record.goldStolen);
    body.Optional("oilStolen", record.oilStolen);
    body.Optional("defenseReward", record.defenseReward);
    body.Optional("boost_storage_refund", record.boost_storage_refund);
    body.Optional("troopsDestroyed", record.troopsDestroyed);
    // Must stay behind the other required members here. FromServer takes a starsWon of 0 or more
    // as the sign that players and loot were read, and reading it earlier would let a record
    // without them through.
    body.Required("stars", record.starsWon);
    body.Optional("ratingDelta", record.ratingDelta);
    body.Optional("attackerRatingDelta", record.attackerRatingDelta);
    body.Optional("defenderRatingDelta", record.defenderRatingDelta);
    body.Optional("attackerLevel", record.attackerLevel);
}

// Troops are treated more leniently than the lists below: one that can't be loaded is skipped and
// the record goes on. One that loads without a known type is kept as unknown_army.
void ReadArmy(Record& record, const JsonValue& body, const char* source) {
    const HistoryReader reader(body);
    for (const JsonValue& save : body["troopsUsed"].Items()) {
        TroopModel troop;
        if (!save.IsMap() || !troop.LoadObject(save)) continue;
        if (troop.troopType == TagEnum::NULL_TAG) troop.troopType = TagEnum::unknown_army;
        record.troopsUsed.push_back(troop);
    }
    for (const JsonValue& name : reader.List("tacticsUsed"))
        record.tacticsUsed.push_back(KnownOrUnknownArmy(name.ToText(), "tactic", source));
    for (const auto& [name, level] : reader.Map("tacticsUsedLevels")) {
        const TagEnum tactic = KnownOrUnknownArmy(name, "tactic", source);
        // Several unknown tactics share the tag unknown_army, so the key may already be there. The
        // level met first stays: with unknown tactics at levels 3 and then 5, the entry holds 3.
        if (!record.tacticsUsedLevels.ContainsKey(tactic)) record.tacticsUsedLevels.Add(tactic, level.ToInt());
    }
    for (const JsonValue& name : reader.List("blessingsUsed"))
        record.blessingsUsed.push_back(KnownOrUnknownArmy(name.ToText(), "blessing", source));
}

// A missing roll is logged but doesn't end the record. The caller picks the index, since the two
// kinds of roll are counted differently.
int32_t RollOfStars(const JsonValue& rolls, int32_t index, const char* what) {
    if (!rolls[index].IsInteger())
        DBG::Log("Exception loading AHD {0}: no roll for the stars won", DBG::ERROR, DBG::Main, what);
    return rolls[index].ToInt();
}

// Depends on defenderNation, so call it after ReadRewards has read the nation. LoadObject2 and
// LoadObjectWorldWar therefore work out the orvane goods after ReadHistoryBody.
TagEnum NationalGoodOf(const Record& record) {
    return Collectible::GetCombatNationalTradeGoodType(record.defenderNation);
}

void ReadRewards(Record& record, const JsonValue& body) {
    const HistoryReader reader(body);
    // With an unknown nation the field keeps its DEFAULT.
    if (const TagEnum nation = QuietTag(body["defenderNation"]); nation != TagEnum::NULL_TAG)
        record.defenderNation = nation;
    for (const JsonValue& name : reader.List("starTypesEarned")) record.starTypesEarned.push_back(QuietTag(name));
    for (const auto& [name, count] : body["tradeGoodsStolen"].Entries())
        record.tradeGoodsStolen.Set(QuietTag(name), count.ToInt());
    const JsonValue& bonus = body["bonusNatTradeGood"];
    record.bonusNatTradeGood = {QuietTag(bonus["collectibleType"]), bonus["collectibleCount"].ToInt()};
    // These rolls start at one star, so three stars take index 2. Without a star there is no roll
    // to take, and the index would be -1.
    if (body.Has("awardTradeGoodRollResults") && record.starsWon >= 1)
        record.awardedNatTradeGood = {
            NationalGoodOf(record),
            RollOfStars(body["awardTradeGoodRollResults"], record.starsWon - 1, "national trade good bonus")};
    // These rolls have an entry for no stars too, so the star count is the index itself: three
    // stars take index 3.
    if (body.Has("fragmentRollResults"))
        record.fragmentsAwarded = RollOfStars(body["fragmentRollResults"], record.starsWon, "fragments awarded");
}

// Read last, so a record without a uniqueId or replayId makes the loader return false, yet
// FromServer still hands it out because the stars are known by then.
void ReadDetails(Record& record, const HistoryReader& body) {
    body.Required("uniqueId", record.uniqueId);
    body.Required("replayId", record.replayId);
    body.Optional("gameDataVersion", record.gameDataVersion);
    body.Optional("attackeeAllianceName", record.attackeeAllianceName);
    body.Optional("attackeeAllianceCrest", record.attackeeAllianceCrest);
    body.Optional("attackerAllianceName", record.attackerAllianceName);
    body.Optional("attackerAllianceCrest", record.attackerAllianceCrest);
    body.Optional("attackeeLevel", record.attackeeLevel);
    body.Optional("isRevengeAttack", record.isRevengeAttack);
    body.Optional("damage", record.damage);
    body.Optional("attackLength", record.attackLength);
    body.Optional("isWorldWar", record.isWorldWar);
    body.Optional("isFriendlyBattle", record.isFriendlyBattle);
    body.Optional("completedProperly", record.completedProperly);
}

// ReadRewards picks its rolls by starsWon, so ReadPlayersAndLoot has to come before it.
void ReadHistoryBody(Record& record, const JsonValue& body, const char* source) {
    ReadPlayersAndLoot(record, HistoryReader(body));
    ReadArmy(record, body, source);
    ReadRewards(record, body);
    ReadDetails(record, HistoryReader(body));
}

// A client that hadn't been updated recorded the battle under the server's version, but fought it by its own rules.
int32_t VersionOfRules(int32_t replayVersion, const JsonValue& body) {
    constexpr int32_t LAST_UNTOLD = 4;  // clients of that version don't name their rules yet
    // The lower of the two counts. A record of version 7 that names rules 6 gives 6; one of
    // version 7 that names none gives 4; one of version 3 that names none stays at 3.
    return std::min(replayVersion, body["battleRules"].ToInt(LAST_UNTOLD));
}

// Nothing is rolled back on failure: members read before the throw keep their new values, which is
// what FromServer builds on.
template <class Read>
bool ReadHistoryGuarded(const Read& read) {
    try {
        read();
        return true;
    } catch (const std::invalid_argument& error) {
        DBG::Log("Exception loading AHD: {0}", DBG::ERROR, DBG::Main, error.what());
        return false;
    }
}

}  // namespace

// battleRules and configSwitchStatesBitVector come from the running program and not from the
// record's fields, so the map describes a battle that was just fought here. Times, loot, damage
// and replay numbers go out as text, while stars, ratings and levels stay numbers.
JsonValue AttackHistoryData::GetSaveObject() const {
    const auto text = [](auto number) { return fmt::format("{}", number); };
    JsonValue::List troops;
    for (const TroopModel& troop : troopsUsed) troops.push_back(troop.GetSaveObject());
    JsonValue bonus;
    // Without a bonus an empty JsonValue is written in place of a map that names NULL_TAG.
    if (bonusNatTradeGood.first != TagEnum::NULL_TAG)
        bonus = JsonValue::MakeMap(
            {{"collectibleType", ToText(bonusNatTradeGood.first)}, {"collectibleCount", bonusNatTradeGood.second}});
    return JsonValue::MakeMap({
        {"uniqueId", uniqueId},
        {"attackeeName", attackee.name},
        {"attackerName", attacker.name},
        {"attackeeId", attackee.id},
        {"attackeeAllianceName", attackeeAllianceName},
        {"attackeeAllianceCrest", attackeeAllianceCrest},
        {"attackerId", attacker.id},
        {"attackerAllianceName", attackerAllianceName},
        {"attackerAllianceCrest", attackerAllianceCrest},
        {"attackerMessage", ""},
        {"attackTime", text(attackTime)},
        {"goldStolen", text(goldStolen)},
        {"foodStolen", text(foodStolen)},
        {"oilStolen", text(oilStolen)},
        {"troopsDestroyed", text(troopsDestroyed)},
        {"defenseReward", text(defenseReward)},
        {"replayId", text(replayId)},
        {"replayDataVersion", text(replayVer)},
        {"battleRules", BATTLE_RULES},
        {"configSwitchStatesBitVector", GlobalVars::GenerateReplayConfigSwitchDependencyFlags()},
        {"stars", starsWon},
        {"ratingDelta", ratingDelta},
        {"attackerRatingDelta", attackerRatingDelta},
        {"defenderRatingDelta", defenderRatingDelta},
        {"attackerLevel", attackerLevel},
        {"attackeeLevel", attackeeLevel},
        {"troopsUsed", std::move(troops)},
        {"tacticsUsed", Util::Convert2FastSerializableList(tacticsUsed)},
        {"tacticsUsedLevels", Util::Convert2FastSerializableDictionary(tacticsUsedLevels)},
        {"blessingsUsed", Util::Convert2FastSerializableList(blessingsUsed)},
        {"starTypesEarned", Util::Convert2FastSerializableList(starTypesEarned)},
        {"gameDataVersion", gameDataVersion},
        {"tradeGoodsStolen", Util::Convert2FastSerializableDictionary(tradeGoodsStolen)},
        {"bonusNatTradeGood", std::move(bonus)},
        {"boost_storage_refund", text(boost_storage_refund)},
        {"isRevengeAttack", isRevengeAttack},
        {"damage", text(damage)},
        {"attackLength", text(attackLength)},
        {"isWorldWar", isWorldWar},
    });
}

// The flags, the timestamp and the replay's address and version lie in the outer record; the
// battle itself lies in "ahd" inside "metadata", and each of those two may be JSON text.
bool AttackHistoryData::LoadObject2(const JsonValue& record) {
    if (record["metadataVersion"].ToInt() < OLDEST_READABLE_VERSION) return false;
    return ReadHistoryGuarded([&] {
        const HistoryReader outer(record);
        // Nested returns its map by value, so body stays valid after the temporary map of
        // "metadata" is gone at the end of this statement.
        const JsonValue body = HistoryReader(outer.Nested("metadata")).Nested("ahd");
        outer.Required("timestamp", timestamp);
        outer.Optional("hasClientSeen", seen);
        outer.Optional("redeemed", redeemed);
        outer.Optional("revenged", revenged);
        ReadHistoryBody(*this, body, "AHD");
        if (record.Has("orvaneBonusNTGs"))
            orvaneNatTradeGood = {NationalGoodOf(*this), record["orvaneBonusNTGs"].ToInt()};
        if (record["replayDataUrl"].IsText()) replayUrl = record["replayDataUrl"].ToText();
        outer.Optional("replayDataVersion", replayVer);
        // Has to follow the line above, as it lowers the server's version to the rules the battle
        // was fought by. Without a version from the server, a fresh record goes in with 0.
        replayVer = VersionOfRules(replayVer, body);
        outer.Optional("configSwitchStatesBitVector", configSwitchStatesBitVector);
    });
}

// The url, version and orvane count come from the caller, as body holds only the battle. The
// timestamp, the flags for seen, redeemed and revenged, and the config switches aren't touched.
bool AttackHistoryData::LoadObjectWorldWar(const JsonValue& body, std::optional<std::string> url, int32_t version,
                                           int32_t orvaneCount) {
    return ReadHistoryGuarded([&] {
        ReadHistoryBody(*this, body, "WW AHD");
        if (orvaneCount > 0) orvaneNatTradeGood = {NationalGoodOf(*this), orvaneCount};
        replayUrl = url;
        replayVer = VersionOfRules(version, body);
    });
}

std::shared_ptr<AttackHistoryData> AttackHistoryData::FromServer(const JsonValue& record) {
    auto data = std::make_shared<AttackHistoryData>();
    const bool isWhole = data->LoadObject2(record);
    // A damaged record is still shown when its stars are known. If it broke off inside
    // ReadHistoryBody, replayUrl is empty and replayVer is still 0.
    return isWhole || data->starsWon >= 0 ? data : nullptr;
}

bool AttackHistoryData::DoFeatureSwitchesMatch() const {
    return GlobalVars::CanPlayReplayBasedOnConfigSwitches(configSwitchStatesBitVector);
}

// Replays are fought again by this program's own rules.
bool AttackHistoryData::ReplayValidForCurrentConfig() const {
    // The versions must be equal, so older replays are refused as well as newer ones. With the
    // server at 8 and this program at 7, a battle fought by rules 7 was stored as 7 and passes;
    // one fought by rules 8 was stored as 8 and doesn't.
    return replayVer == std::min(BATTLE_RULES, GlobalVars::ReplayDataVersion) && DoFeatureSwitchesMatch();
}

bool AttackHistoryData::CanPlayWWReplay(bool includeForceWWReplay) const {
    // Returns ahead of the other checks, so a true from here doesn't promise that replayUrl has a
    // value.
    if (includeForceWWReplay && GlobalVars::ForceWorldWarReplay) return true;
    return GlobalVars::worldWarReplaysEnabled && ReplayValidForCurrentConfig() && replayUrl.has_value();
}

// Names are other players' texts: escaped, they can't end their field or the line.
std::string Util::CreateReplayLog(const AttackHistoryData& attack) {
    const PlayerModel& hero = *Main::pm();
    // The first quote closes a value and the last one opens a value, so the quotes pair up only
    // when the text is put between two others.
    return TextFormat::Format(
        R"(replayData" heroLevel="{0}" heroAge="{1}" attackerId="{2}" attackerName="{3}" attackeeId="{4}" )"
        R"(attackeeName="{5}" replayUrl="{6}" replayId="{7}" replayVer="{8})",
        hero.GetLevel(), hero.GetAge(), attack.attacker.id, EscapeStringValue(attack.attacker.name), attack.attackee.id,
        EscapeStringValue(attack.attackee.name), EscapeStringValue(attack.replayUrl.value_or("")), attack.replayId,
        attack.replayVer);
}

}  // namespace game
