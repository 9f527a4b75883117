/*
 * Fills a participant of the war from the server's record and answers questions about it.
 * LoadObject runs the steps in a fixed order: LoadMember sets the ids that IsPlayer and IsGoodGuy
 * compare with the player's, and LoadBattles sets the defence counts and the best attack that
 * AddToSides needs at the end. Besides its own fields, loading writes to shared state in
 * WorldWarMgr: the war's history, the totals of both sides and, for the player's own record, the
 * attack count, loot and bonuses. A record that fails halfway throws and leaves the earlier steps
 * done.
 */
#include "social/war/WorldWarDotData.h"

#include <algorithm>
#include <optional>

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/SpyData.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/WarSettings.h"
#include "config/tags/TagNames.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "core/text/TextFormat.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/WorldWarMgrState.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"

namespace game {
namespace {

const JsonValue& NeedOfParticipant(const JsonValue& record, const char* key) {
    const JsonValue* value = record.Find(key);
    if (!value) throw ArgumentError(TextFormat::Format("a participant of the war has no {0}", key));
    return *value;
}

// A key that is absent or holds something other than a number throws, but an explicit null counts
// as 0.
int32_t NeedNumber(const JsonValue& record, const char* key) {
    const JsonValue& value = NeedOfParticipant(record, key);
    if (value.IsNull()) return 0;
    const std::optional<int32_t> number = value.To<int32_t>();
    if (!number) throw ArgumentError(TextFormat::Format("{0} of a participant of the war is no number", key));
    return *number;
}

// An absent key leaves the field as it was, which matters because the same object is loaded again
// and again. A key that is there but can't be converted resets the field to 0 or false.
template <class T>
void TakeIfGiven(const JsonValue& record, const char* key, T& field) {
    if (const JsonValue* value = record.Find(key)) field = value->To<T>().value_or(T());
}

TagEnum KnownTagOrNull(const std::string& name) {
    TagEnum tag{};
    return TagNames::Find(name, tag) ? tag : TagEnum::NULL_TAG;
}

// Names that this version doesn't know are left out.
TagCounts ReadTagCounts(const JsonValue& map) {
    TagCounts counts;
    for (const auto& [name, count] : map.Entries())
        if (const TagEnum tag = KnownTagOrNull(name); tag != TagEnum::NULL_TAG) counts.Set(tag, count.ToInt());
    return counts;
}

TagCounts Filtered(const TagCounts& coalitions, bool (*isWanted)(TagEnum)) {
    TagCounts wanted;
    for (const auto& [coalition, level] : coalitions)
        if (isWanted(coalition)) wanted.Add(coalition, level);
    return wanted;
}

std::vector<TagEnum> KeysOf(const TagCounts& coalitions) {
    std::vector<TagEnum> keys;
    for (const auto& [coalition, level] : coalitions) keys.push_back(coalition);
    return keys;
}

// The record of a battle is JSON text inside the JSON record.
std::shared_ptr<AttackHistoryData> ReadWarAttack(const JsonValue& attack) {
    // Starts with a blank history and returns it for anything but a map, so the result is never
    // null and LoadBattles can read its damage and stars without a test.
    auto data = std::make_shared<AttackHistoryData>();
    if (!attack.IsMap()) return data;
    const std::string* text = attack["ahd"].AsText();
    const std::string* url = attack["replay_url"].AsText();
    // The battle under "ahd" may be text that has to be parsed or already a JSON value. A url that
    // isn't text is passed on as no url, and the version falls back to -1.
    data->LoadObjectWorldWar(text ? Util::JsonDeserialize(*text) : attack["ahd"],
                             url ? std::optional(*url) : std::nullopt, attack["replay_version"].ToInt(-1),
                             attack["orvaneBonusNTGs"].ToInt());
    return data;
}

JsonValue ParseWarText(const JsonValue& text) {
    return text.AsText() ? Util::JsonDeserialize(*text.AsText()) : JsonValue();
}

}  // namespace

WorldWarDotData::WorldWarDotData() = default;

// --- loading

void WorldWarDotData::LoadObject(const JsonValue& record) {
    if (!record.IsMap()) throw ArgumentError("a participant of the war is no record");
    LoadMember(record);
    LoadBattles(record);
    LoadDonations(record);
    LoadMessage(record);
    const int32_t attackCount = NeedNumber(record, "total_attack_count");
    if (IsPlayer()) {
        WorldWarMgr::SetAttackCount(attackCount);
        LoadOwnTotals(record);
    }
    // These fields keep their last value when the record leaves them out, whereas the tag counts
    // below are replaced as a whole.
    TakeIfGiven(record, "goldAvailable", goldAvailable);
    TakeIfGiven(record, "foodAvailable", foodAvailable);
    TakeIfGiven(record, "oilAvailable", oilAvailable);
    TakeIfGiven(record, "rubiesAvailable", rubiesAvailable);
    TakeIfGiven(record, "successfulAttackXPAwarded", successfulAttackXPAwarded);
    TakeIfGiven(record, "totalXPEarned", allianceXPEarned);
    m_troopSpaceDeductions = ReadTagCounts(record["troop_space_deductions"]);
    TakeIfGiven(record, "parliamentLevel", parliamentLevel);
    activeCoalitions = ReadTagCounts(record["active_coalitions"]);
    LoadSpyData(record);
    AddToSides(attackCount);
}

void WorldWarDotData::LoadMember(const JsonValue& record) {
    clanMember.id.id = NeedNumber(record, "clan_member_user_id");
    clanMember.allianceId = NeedNumber(record, "clan_member_alliance_id");
    // Being in the war's record is itself proof of taking part, so both flags are set without
    // reading anything.
    clanMember.worldWarStatus = clanMember.worldWarPreference = true;
    clanMember.id.name = Util::TotallyUnEscape(NeedOfParticipant(record, "clan_member_name").ToText());
    clanMember.xp = NeedNumber(record, "level");
    const std::string nation = NeedOfParticipant(record, "nation").ToText();
    // A nation whose name has no tag becomes DEFAULT, so the member doesn't end up with NULL_TAG
    // as a nation.
    clanMember.nation = ToText(KnownTagOrNull(nation) == TagEnum::NULL_TAG ? TagEnum::DEFAULT : KnownTagOrNull(nation));
    clanMember.age = NeedNumber(record, "age");
    position = WorldWarMgr::GetTerritory(NeedOfParticipant(record, "position").ToText());
    offensiveLevel = NeedNumber(record, "offensive_level");
    defensiveLevel = NeedNumber(record, "defensive_level");
}

void WorldWarDotData::LoadBattles(const JsonValue& record) {
    bestAttackHistory = ReadWarAttack(ParseWarText(NeedOfParticipant(record, "best_attack_history")));
    bestAttackDamage = bestAttackHistory->damage;
    bestAttackPlayer = bestAttackHistory->attacker;
    stars = std::max(0, bestAttackHistory->starsWon);

    // Emptied first because the object is reused: otherwise each answer of the server would append
    // the same attacks again.
    attacksDone.clear();
    for (const JsonValue& text : NeedOfParticipant(record, "attack_histories").Items()) {
        const JsonValue attack = ParseWarText(text);
        // One unreadable attack is logged and left out; the participant and the other attacks
        // still load.
        if (!attack.IsMap()) {
            DBG::Log("attack_history_data_error: {0}", DBG::ERROR, DBG::World, "no record");
            continue;
        }
        attacksDone.push_back(ReadWarAttack(attack));
        WorldWarMgr::AddWarHistory(attacksDone.back());
    }
    // Sorts by attackTime, with attacks of equal time left in the order in which the server sent
    // them.
    std::ranges::stable_sort(attacksDone, {}, &AttackHistoryData::attackTime);
    totalDefenses = NeedNumber(record, "total_defenses");
    successfulDefenses = NeedNumber(record, "successful_defenses");
}

void WorldWarDotData::LoadDonations(const JsonValue& record) {
    currentDonatedTroops.clear();
    for (const JsonValue& save : record["territory_donated_defensive_troops"].Items()) {
        TroopModel troop;
        // Both tests are needed: the first drops a record that doesn't load, the second a troop
        // whose type is NULL_TAG.
        if (troop.LoadObject(save) && troop.troopType != TagEnum::NULL_TAG) currentDonatedTroops.push_back(troop);
    }
    TakeIfGiven(record, "territory_donated_defensive_troop_capacity", totalDonatedTroops);

    currentDonatedTroopSpells.clear();
    for (const JsonValue& donated : record["territory_donated_troop_tactics"].Items()) {
        const JsonValue& tactic = donated["troopTactic"];
        if (!tactic.IsMap()) continue;
        std::string name;
        Util::ParseInventoryKey(tactic["tacticName"].ToText(), name);
        currentDonatedTroopSpells.push_back({KnownTagOrNull(name), tactic["tacticCount"].ToInt()});
    }
    TakeIfGiven(record, "territory_donated_troop_tactic_capacity", totalDonatedTroopSpells);
}

void WorldWarDotData::LoadMessage(const JsonValue& record) {
    // A record with neither key leaves the earlier message alone. With both, the Base64 one wins.
    // A message that comes out empty is replaced by the standard request.
    if (!record.Has("donation_message64") && !record.Has("donation_message")) return;
    donateMessage =
        record.Has("donation_message64")
            ? Util::Base64Decode(record["donation_message64"].ToText())
            : Util::TotallyUnEscape(Util::ReplaceDoubleWithSingleQuotes(record["donation_message"].ToText()));
    if (donateMessage.empty()) donateMessage = MiscMessageMgr::GetWithLoc("chat_troop_request_message");
}

void WorldWarDotData::LoadOwnTotals(const JsonValue& record) const {
    constexpr std::pair<TagEnum, const char*> LOOT_KEYS[] = {{TagEnum::FOOD, "totalFoodEarned"},
                                                             {TagEnum::GOLD, "totalGoldEarned"},
                                                             {TagEnum::OIL, "totalOilEarned"},
                                                             {TagEnum::RUBIES, "totalRubiesEarned"}};
    constexpr std::pair<TagEnum, const char*> BONUS_KEYS[] = {{TagEnum::GOLD, "warLootGoldBonusPercentage"},
                                                              {TagEnum::FOOD, "warLootFoodBonusPercentage"},
                                                              {TagEnum::OIL, "warLootOilBonusPercentage"},
                                                              {TagEnum::RUBIES, "warLootRubyBonusPercentage"}};
    // A key that is absent doesn't touch the manager's value, so a partial record can't reset the
    // loot to 0.
    for (const auto& [resource, key] : LOOT_KEYS)
        if (record.Has(key)) WorldWarMgr::SetLoot(resource, record[key].ToInt());
    for (const auto& [resource, key] : BONUS_KEYS)
        if (record.Has(key)) WorldWarMgr::SetBonusPercentage(resource, record[key].ToInt());
}

void WorldWarDotData::LoadSpyData(const JsonValue& record) {
    // Without a map the earlier spy data stays. Otherwise a new object is made, so whoever still
    // holds the old pointer keeps the old data unchanged.
    if (!record["spyData"].IsMap()) return;
    spyData = std::make_shared<SpyData>();
    spyData->LoadData(record["spyData"], record["buildingLevels"], record["spyLevel"].ToInt());
}

// The attacks on this base were made by the other side.
void WorldWarDotData::AddToSides(int32_t attackCount) const {
    // The sums are added to, not set, so the sides have to start from zero before a round of
    // loading. With 5 defences of which 3 were successful, the other side gets 2 battles won and 3
    // lost; attackCount goes to the participant's own side.
    WorldWarSide &own = WorldWarMgr::Side(IsGoodGuy()), &attackers = WorldWarMgr::Side(!IsGoodGuy());
    own.attackCount += attackCount;
    attackers.battlesWon += totalDefenses - successfulDefenses;
    attackers.battlesLost += successfulDefenses;
    // The best attack on this base belongs to the side that made it; an id of -1 means there is
    // none to add.
    if (bestAttackPlayer.id != -1) attackers.bestAttacks.push_back(bestAttackHistory);
}

// --- who

std::string WorldWarDotData::Name() const {
    return UIMarkup::Escape(clanMember.id.name);
}

bool WorldWarDotData::IsGoodGuy() const {
    // False as long as there is no player model, in which case CanAttack is true for everybody.
    return Main::pm() && Main::pm()->GetClanId2() == clanMember.allianceId;
}

bool WorldWarDotData::IsPlayer() const {
    return Main::pm() && Main::pm()->id() == clanMember.id.id;
}

bool WorldWarDotData::HasMaxStars() const {
    return stars >= GlobalVars::MAX_VICTORY_STARS;
}

// --- coalitions

std::vector<TagEnum> WorldWarDotData::GetActiveCoalitions() const {
    return KeysOf(activeCoalitions);
}

int32_t WorldWarDotData::GetActiveCoalitionLevel(TagEnum coalition) const {
    const int32_t* level = activeCoalitions.Find(coalition);
    // Since an inactive coalition also gives 1, the result can't tell whether it is active;
    // GetActiveCoalitions can.
    return level ? *level : 1;
}

TagCounts WorldWarDotData::GetOffensiveCoalitionsAndLevels() const {
    return Filtered(activeCoalitions, Util::IsOffensiveCoalition);
}
TagCounts WorldWarDotData::GetDefensiveCoalitionsAndLevels() const {
    return Filtered(activeCoalitions, Util::IsDefensiveCoalition);
}
std::vector<TagEnum> WorldWarDotData::GetOffensiveCoalitions() const {
    return KeysOf(GetOffensiveCoalitionsAndLevels());
}
std::vector<TagEnum> WorldWarDotData::GetDefensiveCoalitions() const {
    return KeysOf(GetDefensiveCoalitionsAndLevels());
}

// --- donations and loot

int32_t WorldWarDotData::GetTroopSpaceDeduction(TagEnum troopType) const {
    const int32_t* deduction = m_troopSpaceDeductions.Find(troopType);
    return deduction ? *deduction : 0;
}

int32_t WorldWarDotData::GetRubiesLoot(int32_t ageGap, bool withBonus) const {
    // Limits the gap before it picks the multiplier and the divisor. If the limits were -2 and 3,
    // a gap of 5 would count as 3 and one of -6 as -2.
    const int32_t gap = std::max(GlobalVars::rubiesMinAgeDelta, std::min(ageGap, GlobalVars::rubiesMaxAgeDelta));
    return WorldWarMgr::GetRubiesFullWarLootValue(rubiesAvailable, GlobalVars::rubiesDeltaMultiplier(gap),
                                                  GlobalVars::rubiesDeltaDivisor(gap), withBonus);
}

}  // namespace game
