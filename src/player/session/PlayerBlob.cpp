/*
 * Defines the saved player as one table, in which each entry joins a key to a function that writes
 * the value from a ClientModel and one that reads it back. Simple fields use the Plain template,
 * while values with conditions have their own pair of functions above the table. Several of these
 * treat the home player, compared by address with Main::pm(), differently from other players,
 * because the home player's live values are held elsewhere. The occasion tells writers whether the
 * player id is wanted and whether the record is for a world war. Code that saves or loads gets at
 * the table through Entries and Find.
 */
#include "player/session/PlayerBlob.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/io/SaveDataUtil.h"
#include "core/io/UtilEncoding.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerBlobValues.h"
#include "services/platform/SocialNetworkMgr.h"
#include "social/war/WorldWarMgr.h"
#include "world/rules/UtilItemKinds.h"

namespace game {

namespace {

using Occasion = PlayerBlob::Occasion;

using PlayerBlobValues::FromSaved;
using PlayerBlobValues::SomeToSaved;
using PlayerBlobValues::ToSaved;

// The field is a template argument, not a function argument, because the lambdas must convert to
// plain function pointers and so cannot capture anything. The true at the end marks the entry as
// written even when its value is null.
template <auto Field>
constexpr PlayerBlob::Entry Plain(const char* key) {
    return {key, [](const ClientModel& model, Occasion) { return ToSaved(model.*Field); },
            [](ClientModel& model, const JsonValue& saved) { return FromSaved(saved, model.*Field); }, true};
}

// Totals for people who inspect the record; the game never reads them.
template <TagEnum Resource>
constexpr PlayerBlob::Entry Total(const char* key) {
    return {key, [](const ClientModel& model, Occasion) { return JsonValue(model.GetTotalStat(Resource)); }, nullptr};
}

// Unlike Plain, this leaves isAlwaysWritten false, so a null value need not appear in the record.
// Reading reports damage when PopupInfo::LoadObject returns false.
template <auto Infos>
constexpr PlayerBlob::Entry Views(const char* key) {
    return {key, [](const ClientModel& model, Occasion) { return PopupInfo::GetSaveObject(model.*Infos); },
            [](ClientModel& model, const JsonValue& saved) { return PopupInfo::LoadObject(model.*Infos, saved); }};
}

// --- entries with a rule of their own

// Other programs that read the record recognize times by their fraction.
constexpr double TIME_MARK = 0.0001;

// Null when there is no valid collect time. Otherwise a time of 1000 is saved as 1000.0001.
JsonValue WriteTollTime(const ClientModel& model, Occasion) {
    return model.ValidTollCollectTime() ? JsonValue(model.GetTollCollectTime() + TIME_MARK) : JsonValue();
}

JsonValue WriteMapEditTimes(const ClientModel& model, Occasion) {
    JsonValue saved = JsonValue::MakeList();
    // Only whole times get the mark: 1700 becomes 1700.0001, while 1700.5 stays. A time that was
    // loaded with its mark is no longer whole, so saving it again does not add a second one.
    for (const double time : model.m_mapEditTimes) saved.Append(time == std::floor(time) ? time + TIME_MARK : time);
    return saved;
}

// As many as there are layouts now.
bool ReadMapEditTimes(ClientModel& model, const JsonValue& saved) {
    const auto& times = saved.Items();
    // Stops at the shorter of the two lists. With 3 saved times and 2 layouts the third time is
    // ignored; with 1 saved time the second layout keeps the value it had.
    for (size_t i = 0; i < std::min(times.size(), model.m_mapEditTimes.size()); ++i)
        model.m_mapEditTimes[i] = times[i].ToDouble();
    return true;
}

JsonValue WriteCurrencyCode(const ClientModel&, Occasion) {
    // Away from the peaceful home nothing is reported. At home the store's own answer comes first,
    // then the code loaded earlier, and null if neither is there.
    if (!Main::IsAtPeacefulHome()) return {};
    if (PurchaseMgr::StoreDataReceived()) return PurchaseMgr::GetItemDescription(0).currencyCode;
    return GlobalVars::CurrencyCode.empty() ? JsonValue() : JsonValue(GlobalVars::CurrencyCode);
}

bool ReadCurrencyCode(ClientModel& model, const JsonValue& saved) {
    // The code is global, so loading some other player's record must not overwrite it.
    if (&model == Main::pm()) GlobalVars::CurrencyCode = saved.ToText();
    return true;
}

// The home player's values are kept on this device. Other players have only the loaded values.
JsonValue WriteNetworks(const ClientModel& model, Occasion) {
    // The address is compared, not the id: a second model of the same player counts as another
    // player and gives back its loaded values.
    return &model == Main::pm() ? SocialNetworkMgr::GetSaveObject() : model.networkPreferences;
}

bool ReadNetworks(ClientModel& model, const JsonValue& saved) {
    // For the home player the values go to SocialNetworkMgr, and the entry is not reported as
    // damaged.
    if (&model == Main::pm()) {
        SocialNetworkMgr::Load(saved);
        return true;
    }
    // Kept just as it was loaded, so that WriteNetworks can return it unchanged. Anything but a
    // map is reported as damaged.
    model.networkPreferences = saved;
    return saved.IsMap();
}

// Bags are keyed by the tag's serialized name, which ReadMarbleBags turns back into a tag.
// Renaming a tag would therefore cut saved bags off from their source.
JsonValue WriteMarbleBags(const ClientModel& model, Occasion) {
    JsonValue saved = JsonValue::MakeMap();
    for (const auto& [source, bag] : model.m_marbleBags)
        saved.Set(Util::GetSerializedTagName(source), bag.GetSaveData());
    return saved;
}

bool ReadMarbleBags(ClientModel& model, const JsonValue& saved) {
    for (const auto& [name, record] : saved.Entries()) {
        MarbleBag bag;
        bag.LoadData(record);
        // A bag already held for the same source is replaced, while bags for sources that the
        // record does not name stay.
        model.m_marbleBags.Set(Tag::GetTagFromString(name), bag);
    }
    return saved.IsMap();
}

JsonValue WriteBookmarks(const ClientModel& model, Occasion) {
    JsonValue saved = JsonValue::MakeList();
    for (const AllianceBookmarkData& bookmark : model.allianceBookmarks) saved.Append(bookmark.GetSaveData());
    return saved;
}

// An alliance without members is gone.
bool ReadBookmarks(ClientModel& model, const JsonValue& saved) {
    for (const JsonValue& record : saved.Items()) {
        AllianceBookmarkData bookmark;
        bookmark.LoadData(record);
        // The limit applies only on loading: a saved bookmark with a member count of 0 is dropped
        // here, and one with 1 is kept. WriteBookmarks saves the whole list without this test.
        if (bookmark.allianceMemberCount >= 1) model.allianceBookmarks.push_back(std::move(bookmark));
    }
    return true;
}

// The home player's values come from the server. Other players have only the loaded values.
JsonValue WriteDefensiveCoalitions(const ClientModel& model, Occasion occasion) {
    // In a world war the levels come from the participant's entry in the war, even for the home
    // player, so this test must come before the one for home. A player who takes no part gives
    // null.
    if (occasion.isWorldWar) {
        const WorldWarDotData* participant = WorldWarMgr::GetDot(model.id());
        return participant ? SomeToSaved(participant->GetActiveCoalitionLevels(), Util::IsDefensiveCoalition)
                           : JsonValue();
    }
    const PlayerModel* home = Main::pm();
    // Loaded data is passed on whole. The live lists hold other coalitions too, so they are
    // filtered down to the defensive ones.
    if (&model != home) return ToSaved(model.m_defensiveCoalitionData);
    return SomeToSaved(home->sm.GetActiveCoalitionsAndLevels(), Util::IsDefensiveCoalition);
}

// World-war donations belong to the war: only the record of a battle keeps it, and only a replay reads it.
JsonValue WriteWarDefenders(const ClientModel& model, Occasion occasion) {
    // The optional tells "no donations known" from "an empty list": the first gives null, the
    // second an empty list in the record.
    if (!occasion.isWorldWar || !model.m_donatedWorldWarDefenders) return {};
    JsonValue saved = JsonValue::MakeList();
    for (const TroopModel& troop : *model.m_donatedWorldWarDefenders) saved.Append(troop.GetSaveObject());
    return saved;
}

bool ReadWarDefenders(ClientModel& model, const JsonValue& saved) {
    // Outside a replay the value is skipped without being called damaged, since a battle record
    // may rightly contain it. The same goes for a value that is not a list.
    if (!Main::IsInReplay() || !saved.IsList()) return true;
    // Emplacing starts a new, empty list, so reading a second record does not add to the troops of
    // the first.
    std::vector<TroopModel>& troops = model.m_donatedWorldWarDefenders.emplace();
    // A record that fails to load, or that has no troop type, is left out, and the others are
    // still kept.
    for (const JsonValue& record : saved.Items())
        if (TroopModel troop; troop.LoadObject(record) && troop.troopType != TagEnum::NULL_TAG) troops.push_back(troop);
    return true;
}

JsonValue WriteWarTactics(const ClientModel& model, Occasion occasion) {
    if (!occasion.isWorldWar || !model.m_donatedWorldWarDefenders) return {};
    return SpellBucket::GetSaveObject(model.m_donatedWorldWarTroopSpells);
}

bool ReadWarTactics(ClientModel& model, const JsonValue& saved) {
    if (!Main::IsInReplay()) return true;
    // Cleared first so that tactics from a replay loaded before do not remain. Outside a replay
    // the return above leaves the list untouched.
    model.m_donatedWorldWarTroopSpells.clear();
    SpellBucket::LoadObject(model.m_donatedWorldWarTroopSpells, saved);
    return true;
}

// Always reports success, so a problem in this entry does not mark the player as damaged.
bool ReadConditionals(ClientModel& model, const JsonValue& saved) {
    ConditionalInfo::LoadObject(model.m_conditionalInfos, saved);
    return true;
}

// Anything but a list of numbers is passed over.
bool ReadSaleIds(ClientModel& model, const JsonValue& saved) {
    // A failed read may leave part of a list behind, so the ids are emptied. The entry still
    // counts as read.
    if (!FromSaved(saved, model.saleIds)) model.saleIds.clear();
    return true;
}

// clang-format off
constexpr PlayerBlob::Entry ENTRIES[] = {
    {"name64", [](const ClientModel& m, Occasion) { return JsonValue(Util::Base64Encode(m.GetPlayerName())); }, nullptr},
    {"id", [](const ClientModel& m, Occasion o) { return o.savePlayerId ? JsonValue(m.id()) : JsonValue(); },
     [](ClientModel& m, const JsonValue& saved) { return FromSaved(saved, m.m_id.id); }},
    {"stats", [](const ClientModel& m, Occasion) { return m.m_stats.GetSaveObject(); }, nullptr},
    Plain<&ClientModel::m_lifetimeQuestStats>("lifetimeQuestStats"),
    {"ftueStats2", [](const ClientModel& m, Occasion) {
         // The cast is not checked at run time, so this entry may only be written for a model that
         // really is a PlayerModel.
         return m.m_ftueStats.GetSaveObject(static_cast<const PlayerModel&>(m)); }, nullptr},
    {"attribs", [](const ClientModel& m, Occasion) {
         return ClientModel::TestSerializeAndReturn(m.attribs.GetSaveData()); }, nullptr},
    Plain<&ClientModel::battleConsumptionHistory>("battleConsumptionHistory"),
    {"networks", WriteNetworks, ReadNetworks},
    {"m_spellInventory", [](const ClientModel& m, Occasion) { return ToSaved(m.m_spellInventory); }, nullptr},
    {"m_spellLevels", [](const ClientModel& m, Occasion) { return ToSaved(m.m_spellLevels); }, nullptr},
    {"m_tollCollectTimes", WriteTollTime, nullptr},
    Plain<&ClientModel::m_leagueBoatLastSpawnTime>("m_leagueBoatLastSpawnTime"),
    Plain<&ClientModel::m_league>("m_league"),
    Plain<&ClientModel::m_lifetimeQuestStatResetPoints>("m_lifetimeQuestStatResetPoints"),
    {"m_marbleBags", WriteMarbleBags, ReadMarbleBags},
    Plain<&ClientModel::m_playerLevel>("m_playerLevel"),
    Plain<&ClientModel::m_boostInventory>("m_boostInventory"),
    Plain<&ClientModel::m_unseenDefenseHistories>("m_unseenDefenseHistories"),
    Plain<&ClientModel::m_unseenAttackHistories>("m_unseenAttackHistories"),
    Plain<&ClientModel::m_unseenBattleNotifs>("m_unseenBattleNotifs"),
    Total<TagEnum::GOLD>("g"),
    Total<TagEnum::FOOD>("f"),
    Total<TagEnum::OIL>("o"),
    Plain<&ClientModel::m_currentBaseLayout>("m_currentBaseLayout"),
    Plain<&ClientModel::m_currentWorldWarLayout>("m_currentWorldWarLayout"),
    Plain<&ClientModel::m_treasurePassIdsSeen>("treasurePassIdsSeen"),
    Plain<&ClientModel::m_currentSpecialDealIndex>("specialDealIndex"),
    Plain<&ClientModel::m_currentSpecialDealExpireTime>("specialDealExpireTime"),
    Plain<&ClientModel::m_specialDealCooldownTimes>("specialDealCooldownTimes"),
    Views<&ClientModel::m_promoInfos>("promoInfos"),
    Views<&ClientModel::m_saleInfos>("saleInfos"),
    Plain<&ClientModel::m_lastSeenSpecialDeal>("lastSeenSpecialDeal"),
    Plain<&ClientModel::m_lastPurchasedAgeUpDeal>("lastPurchasedAgeUpDeal"),
    Plain<&ClientModel::m_lastSeenTravelingMerchantPopup>("lastSeenTravelingMerchantPopup"),
    {"conditionalInfos", [](const ClientModel& m, Occasion) {
         return ConditionalInfo::GetSaveObject(m.m_conditionalInfos); }, ReadConditionals},
    Plain<&ClientModel::challengeString>("challengeString"),
    Plain<&ClientModel::m_retrainVideosWatched>("retrainVideosWatched"),
    Plain<&ClientModel::m_retrainVideoResetTime>("retrainVideoResetTime"),
    Plain<&ClientModel::m_speedupVideosWatched>("speedupVideosWatched"),
    Plain<&ClientModel::m_speedupVideoResetTime>("speedupVideoResetTime"),
    Plain<&ClientModel::m_artifactVideosWatched>("artifactVideosWatched"),
    Plain<&ClientModel::m_artifactVideoResetTime>("artifactVideoResetTime"),
    Plain<&ClientModel::m_lastDailyVideosWatchedResetTime>("lastDailyVideosWatchedResetTime"),
    Plain<&ClientModel::m_dailyVideosWatched>("dailyVideosWatched"),
    Plain<&ClientModel::travelingMerchantNumLogins>("travelingMerchantNumLogins"),
    Plain<&ClientModel::travelingMerchantLoginResetTime>("travelingMerchantLoginResetTime"),
    Plain<&ClientModel::m_lastTravelingMerchantHashSeen>("lastTravelingMerchantHashSeen"),
    Plain<&ClientModel::m_vipStoreLastSeenTime>("vipStoreLastSeenTime"),
    Plain<&ClientModel::m_lastLawContributionPromptTime>("lastLawContributionPromptTime"),
    Plain<&ClientModel::m_eventPassPipLastSeenTime>("eventPassPipLastSeenTime"),
    Plain<&ClientModel::m_lastReviewTimeIOS>("lastReviewTimeIOS"),
    Plain<&ClientModel::m_lastReviewTimeAND>("lastReviewTimeAND"),
    Plain<&ClientModel::m_timedQuestTimestamp>("timedQuestTimestamp"),
    Plain<&ClientModel::m_showedDailyPopupTimeStamp>("showedDailyPopupTimeStamp"),
    Plain<&ClientModel::m_showedEventGhostBarPopupTimeStamp>("showedEventGhostBarPopupTimeStamp"),
    Plain<&ClientModel::m_hasSentPostFTUENextActionEvent>("m_hasSentPostFTUENextActionEvent"),
    {"currencyCode", WriteCurrencyCode, ReadCurrencyCode},
    {"allianceBookmarks", WriteBookmarks, ReadBookmarks},
    {"m_donatedWorldWarDefenders", WriteWarDefenders, ReadWarDefenders},
    {"m_donatedWorldWarTroopSpells", WriteWarTactics, ReadWarTactics},
    {"saleIds", [](const ClientModel& m, Occasion) { return ToSaved(m.saleIds); }, ReadSaleIds},
    {"promoWinViewsData", [](const ClientModel& m, Occasion) { return ToSaved(m.GetPromoWinViewCountsData()); },
     [](ClientModel& m, const JsonValue& saved) { return m.LoadPromoWinViewCountsData(saved); }},
    {"libraryResearchTouchedByArtifactMods", [](const ClientModel& m, Occasion) {
         return ToSaved(m.GetLibraryResearchTouchedByArtifactModsData()); },
     [](ClientModel& m, const JsonValue& saved) { return m.LoadLibraryResearchTouchedByArtifactMods(saved); }},
    {"retrainData", [](const ClientModel& m, Occasion) { return m.GetRetrainSaveData(); },
     [](ClientModel& m, const JsonValue& saved) { return m.LoadRetrainData(saved); }},
    Plain<&ClientModel::m_replayShareTime>("m_replayShareTime"),
    Plain<&ClientModel::m_challengeRequestTime>("m_challengeRequestTime"),
    Plain<&ClientModel::m_adDailyEventResetTime>("m_adDailyEventResetTime"),
    Plain<&ClientModel::m_hasSentAdDailyEvent>("m_hasSentAdDailyEvent"),
    {"m_mapEditTimes", WriteMapEditTimes, ReadMapEditTimes},
    {"m_defensiveCoalitionData", WriteDefensiveCoalitions,
     [](ClientModel& m, const JsonValue& saved) { return FromSaved(saved, m.m_defensiveCoalitionData); }},
    Plain<&ClientModel::m_notification_preference>("m_notification_preference"),
    Plain<&ClientModel::m_notification_settings>("m_notification_settings"),
    {"objblob_ver", [](const ClientModel& m, Occasion) { return JsonValue(m.GetObjectBlobVersion()); }, nullptr},
    {"contentVersion", [](const ClientModel&, Occasion) { return JsonValue(SaveDataUtil::CONTENT_VERSION); }, nullptr},
    {"LastIdfaPopupTimestamp", [](const ClientModel& m, Occasion) {
         // Turned into a JsonValue and then into text, so the record holds a string here, not a
         // number. Since the form of saved values is fixed, a change of the field's type must keep
         // this text form.
         return JsonValue(JsonValue(m.LastIdfaPopupTimestamp).ToText()); },
     [](ClientModel& m, const JsonValue& saved) { return FromSaved(saved, m.LastIdfaPopupTimestamp); }},
    // Keys written by older clients and by replays.
    {"name", nullptr, nullptr},
    {"ftueStats", nullptr, nullptr},
    {"promoHash", nullptr, nullptr},
    {"promoWinLastSeenTime", nullptr, nullptr},
    {"m_attackBlessings", nullptr,
     [](ClientModel& m, const JsonValue& saved) { return FromSaved(saved, m.m_attackBlessings); }},
    {"m_offensiveCoalitionData", nullptr,
     [](ClientModel& m, const JsonValue& saved) { return FromSaved(saved, m.m_offensiveCoalitionData); }},
};
// clang-format on

}  // namespace

// The span covers a constant table that lives as long as the program, so callers may keep it and
// pointers to its entries. Its order is the order of the table above, and a moved entry changes
// the order of writing.
std::span<const PlayerBlob::Entry> PlayerBlob::Entries() {
    return ENTRIES;
}

// Null means that the key is unknown. A key that is known but ignored, such as "promoHash", gives
// an entry whose read and write are both null, so callers must test those pointers before a call.
const PlayerBlob::Entry* PlayerBlob::Find(std::string_view key) {
    // The search goes through the table from the start and compares the text of the keys, not
    // their addresses. If a key were listed twice, only the first entry would be found, so keys
    // must stay unique.
    const auto found =
        std::find_if(std::begin(ENTRIES), std::end(ENTRIES), [key](const Entry& e) { return key == e.key; });
    return found == std::end(ENTRIES) ? nullptr : found;
}

}  // namespace game
