/*
 * Rebuilds the player from a saved JSON map. PrivateLoadData clears the model, reads the stats and
 * attributes, passes the other entries to the readers listed in PlayerBlob, and then loads
 * tactics, toll times and derived values. The derived values come last because they use
 * attributes, stats and entries read before. Damage in a required part ends the load with false,
 * and m_loadComplete records the outcome. The same code reads other players' records, so changes
 * to global settings and music are limited to the home player.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/ChecksSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/GuideSettings.h"
#include "config/settings/MerchantSettings.h"
#include "config/tags/Tag.h"
#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerBlob.h"
#include "player/session/PlayerBlobValues.h"
#include "presentation/audio/AudioMgr.h"

// Reading the player.
namespace game {

bool ClientModel::LoadData(const JsonValue& blob) {
    // A model whose record couldn't be read must never be saved over it.
    m_loadComplete = PrivateLoadData(blob);
    // Validation needs a complete model, so it is skipped after a failed load.
    if (m_loadComplete && GlobalVars::ValidatePlayerModel) ValidatePlayerModel();
    return m_loadComplete;
}

// Returns false so that a caller can log the damage and give up in one statement.
static bool ReportDamage(std::string_view key) {
    DBG::Log("The saved player can't be read: {0} is missing or damaged.", DBG::ERROR, DBG::Player, key);
    return false;
}

bool ClientModel::PrivateLoadData(const JsonValue& blob) {
    ClientModelReset();
    if (!blob.IsMap()) return ReportDamage("everything");
    // Stats and attributes are required: a record without them is rejected, while a null value
    // among the other entries is just skipped.
    if (!m_stats.LoadObject(blob["stats"])) return ReportDamage("stats");
    if (!blob["attribs"].IsMap()) return ReportDamage("attribs");
    attribs.LoadData(blob["attribs"]);

    for (const auto& [key, saved] : blob.Entries()) {
        // Unknown keys are kept in m_unreadEntries instead of being dropped. A known entry without
        // a reader is passed over here.
        const PlayerBlob::Entry* entry = PlayerBlob::Find(key);
        if (!entry)
            m_unreadEntries.Set(key, saved);
        else if (entry->read && !saved.IsNull() && !entry->read(*this, saved))
            return ReportDamage(key);
    }
    if (!LoadSpellData(blob)) return ReportDamage("m_spellInventory or m_spellLevels");
    LoadTollCollectTime(blob["m_tollCollectTimes"]);
    m_loadComplete = true;  // LoadDerivedState may save the player
    LoadDerivedState(blob);
    return true;
}

// Older clients remembered one offer only, without its sort.
void ClientModel::LoadOldOfferView(const JsonValue& blob) {
    const std::string hash = blob["promoHash"].ToText();
    if (hash.empty()) return;
    PopupInfo info;
    info.lastSeenTime = blob["promoWinLastSeenTime"].ToDouble(info.lastSeenTime);
    // As the sort is unknown, the offer is entered both as a promotion and as a sale.
    m_promoInfos.Set(hash, info);
    m_saleInfos.Set(hash, info);
    // The lists of hashes are global and belong to the home player, so another player's record
    // must not add to them.
    if (!IsHomePlayer()) return;
    for (auto* hashes : {&GlobalVars::PromoHashes, &GlobalVars::SaleHashes, &GlobalVars::ConditionalSaleHashes})
        hashes->push_back(hash);
}

// Values derived from several entries, or from attributes.
void ClientModel::LoadDerivedState(const JsonValue& blob) {
    if (blob.Has("name64") || blob.Has("name")) m_id.name = Util::RetrieveUserGeneratedData(blob, "name64", "name");

    // The entry ftueStats wins if both exist. If neither does, the milestones are converted
    // instead.
    const char* milestones = blob.Has("ftueStats") ? "ftueStats" : "ftueStats2";
    if (blob.Has(milestones))
        m_ftueStats.LoadObject(blob[milestones], pm);
    else
        ConvertFtueStats();
    if (GlobalVars::RemoveFtueStats) RemoveFtueStatsFromRegularStats();

    // The attribute is put in capitals before the lookup, and a name without a tag becomes
    // DEFAULT, so m_nation is never NULL_TAG after loading.
    m_nation = Tag::GetTagFromString(ToUpperLetters(attribs.Get(ATTRIB_NATION)));
    if (m_nation == TagEnum::NULL_TAG) m_nation = TagEnum::DEFAULT;
    m_desiredNation =
        HasSelectedDesiredNation() ? Tag::GetTagFromString(attribs.Get(ATTRIB_DESIRED_NATION)) : TagEnum::NULL_TAG;

    m_lastTroopRequestTime = attribs.GetNumber(ATTRIB_LAST_TROOP_REQUEST_TIME);
    m_lastMessageSeenTime = attribs.GetNumber(ATTRIB_LAST_MESSAGE_SEEN_TIME);
    m_eventFirstSeenTime = attribs.GetNumber(ATTRIB_EVENT_FIRST_SEEN_TIME);
    m_lastMailSeenTime = attribs.GetNumber(ATTRIB_LAST_MAIL_SEEN_TIME);

    // These come from any player's record, and are used as indices.
    if (m_currentBaseLayout < 0 || m_currentBaseLayout >= GlobalVars::numLayouts) m_currentBaseLayout = 0;
    if (m_currentWorldWarLayout < 0 || m_currentWorldWarLayout >= GlobalVars::numWorldWarLayouts)
        m_currentWorldWarLayout = 0;

    LoadOldOfferView(blob);
    // This login is counted first, and then the count starts over at 1 if the reset time has
    // passed. The order matters: the other way round, the login that opens a new period could be
    // counted twice.
    if (blob.Has("travelingMerchantNumLogins")) AddLogin();
    if (blob.Has("travelingMerchantLoginResetTime") && Main::getUnwarpedTime() > travelingMerchantLoginResetTime) {
        travelingMerchantNumLogins = 1;
        travelingMerchantLoginResetTime = Main::getUnwarpedTime() + GlobalVars::TravelingMerchantLoginReset;
    }

    m_objectBlobVersion = blob["objblob_ver"].ToInt();
    if (blob.Has("objblob_ver"))
        DBG::Log("PM={0} ClientModel:objblob_ver={1}", DBG::INFO, DBG::Player, id(), m_objectBlobVersion);
    // A start time of 0 means that the record has none yet, so the player's clock starts now.
    if (m_stats.Get(TagEnum::initial_start_time) == 0) InitStartTime();

    // What follows changes global settings and the music, which must not happen when another
    // player is loaded.
    if (!IsHomePlayer()) return;
    if (m_stats.Get(TagEnum::force_disable_idle) >= 1) GlobalVars::ForceDisableIdle = true;
    AudioMgr::Stream(GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1 ? TagEnum::ftue_home_music
                                                                           : TagEnum::home_music);
}

bool ClientModel::LoadSpellData(const JsonValue& blob) {
    // Once an inventory has been loaded, further calls change nothing and still report success.
    if (m_spellDataLoaded || !blob.IsMap()) return true;
    const JsonValue &inventory = blob["m_spellInventory"], &levels = blob["m_spellLevels"];
    // A missing part is fine, but one of the wrong kind counts as damage.
    if ((!inventory.IsNull() && !inventory.IsMap()) || (!levels.IsNull() && !levels.IsMap())) return false;
    // An unknown tactic is logged and skipped, an unreadable amount fails the load, and an amount
    // below 1 leaves no entry behind.
    for (const auto& [name, saved] : inventory.Entries()) {
        const TagEnum tactic = Tag::GetTagFromString(name);
        if (tactic == TagEnum::NULL_TAG)
            DBG::Log("Tried to load NULL spell into spell inventory: {0}", DBG::ERROR, DBG::Player, name);
        else if (!PlayerBlobValues::FromSaved(saved, m_spellInventory.GetOrAdd(tactic)))
            return false;
        else if (m_spellInventory.At(tactic) < 1)
            m_spellInventory.Remove(tactic);
    }
    // Without a saved inventory the flag stays false, so a later call can still load one.
    m_spellDataLoaded = !inventory.IsNull();
    for (const auto& [name, saved] : levels.Entries()) {
        const SpellConfig* config = SpellConfig::Get(Tag::GetTagFromString(name));
        if (!config) continue;
        const auto level = saved.To<int32_t>();
        if (!level) return false;
        // A saved level above the maximum is lowered to it: 12 becomes 10 if the configuration
        // ends at 10.
        SetSpellLevel(config->name, std::min(*level, config->GetMaxLevel()));
    }
    return true;
}

// The old counts are cleared first, so a value that is no map leaves them empty and isn't treated
// as damage.
bool ClientModel::LoadPromoWinViewCountsData(const JsonValue& counts) {
    ResetPromoWinViews();
    return !counts.IsMap() || PlayerBlobValues::FromSaved(counts, m_promoWinViewCounts);
}

bool ClientModel::LoadLibraryResearchTouchedByArtifactMods(const JsonValue& amounts) {
    return !amounts.IsMap() || PlayerBlobValues::FromSaved(amounts, m_libraryResearchTouchedByArtifactMods);
}

// The saved value is a time, or a list of times from older clients. If the home player has bought roads but has no
// time, the tolls count as waiting for long.
void ClientModel::LoadTollCollectTime(const JsonValue& saved) {
    constexpr double LONG_AGO = 1000000.0001;
    // Of a list, only the first time is used.
    const JsonValue& time = saved.IsList() ? saved[0] : saved;
    if (time.IsNumber()) {
        SetTollCollectTime(time.ToDouble());
    } else if (saved.IsList()) {
        DBG::Log("Player never built roads pre-6.5 in LoadTollCollectTime!", DBG::INFO, DBG::Player);
    } else if (!saved.IsNull()) {
        DBG::Log("Unknown format for m_tollCollectTimes (or never built roads pre-6.5) in LoadTollCollectTime: {0}",
                 DBG::INFO, DBG::Player, saved.ToText(saved.KindName()));
    } else if (const PlayerModel* home = Main::pm(); home && home->GetLifetimeQuestStat(TagEnum::purchase_road) >= 1) {
        // Only a value that is missing altogether leads here; an empty list or an unknown format
        // is logged and leaves the time as it is.
        DBG::Log("Missing m_tollCollectTimes in LoadTollCollectTime!", DBG::INFO, DBG::Player);
        SetTollCollectTime(Main::getTime() - LONG_AGO);
    }
}

}  // namespace game
