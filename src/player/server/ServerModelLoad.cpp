/*
 * Spreads the server's replies over the player's state. Many sections are JSON text inside a JSON
 * map and are parsed a second time; where a section is handed to another object, it must first
 * turn out to be a map, so that a bad one leaves the held data alone. LoadServerModelData handles
 * the general reply, while museum, video tip and emissary data come in through calls of their own.
 * Login passes can be loaded afresh or merged into those already owned.
 */
#include <utility>

#include "app/Main.h"
#include "app/simulation/MainFeatureObjects.h"
#include "config/settings/GlobalVars.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "liveops/events/passes/DailyLoginBonusData.h"
#include "liveops/expeditions/ExpeditionData.h"
#include "liveops/rails/MainFirstTime.h"
#include "player/server/ServerModel.h"
#include "progression/collections/CoalitionData.h"
#include "progression/library/LibraryHelper.h"
#include "progression/museum/MuseumData.h"
#include "progression/university/MasteryData.h"

// Loads the server-held player state.
namespace game {

namespace {

// Many entries are JSON texts within the reply. Null for anything else.
JsonValue ReadServerText(const JsonValue& data, std::string_view key) {
    const std::string* text = data[key].AsText();
    return text ? Util::JsonDeserialize(*text) : JsonValue();
}

}  // namespace

void ServerModel::LoadServerModelData(const JsonValue& data, bool shouldProcessTree) {
    if (!data.IsMap()) return;
    LoadUniversityData(data, shouldProcessTree);
    LoadExpeditionData(data);
    LoadCoalitionData(data);
    LoadCurrency(data);
    LoadVIPData(data);
    LoadCitizenLedger(data);
    // Passing false asks for a fresh load, which drops the passes held so far once the reply
    // proves to have a list.
    LoadAllDailyLoginBonusData(data, false);
}

void ServerModel::LoadUniversityData(const JsonValue& data, bool shouldProcessTree) {
    const JsonValue university = ReadServerText(data, "university");
    if (university.IsMap()) m_masteryData->LoadData(university, shouldProcessTree);
}

void ServerModel::LoadExpeditionData(const JsonValue& data) {
    const JsonValue expeditions = ReadServerText(data, "expeditions");
    if (expeditions.IsMap()) m_expeditionData->LoadData(expeditions);
}

void ServerModel::LoadVIPData(const JsonValue& data) {
    // The record isn't const, so that it can be moved into vipData.
    JsonValue record = ReadServerText(data, "userVIPData");
    if (record.IsMap()) vipData.LoadObject(std::move(record));
}

void ServerModel::LoadMuseumData(const JsonValue& data) {
    if (!data.IsMap()) return;
    // The reset comes after the map check and before the load, so a bad reply changes neither the
    // flags nor the museum.
    LibraryHelper::ResetLocalArtifactStorageBonusFlags();
    m_museumData->LoadData(data);
}

void ServerModel::LoadDailyMuseumData(const JsonValue& data) {
    if (data.IsMap()) m_museumData->LoadDailyData(data);
}

void ServerModel::LoadCoalitionData(const JsonValue& data) {
    // Two shapes are accepted: text that must be parsed first, or a map with activeCoalitions at
    // its top level, for which the whole reply is handed over. Text that doesn't parse to a map
    // ends the matter; the second shape isn't tried then.
    if (data["user_coalitions"].IsText()) {
        const JsonValue coalitions = ReadServerText(data, "user_coalitions");
        if (coalitions.IsMap()) m_coalitionData->LoadData(coalitions);
    } else if (data["activeCoalitions"].IsMap()) {
        m_coalitionData->LoadData(data);
    }
}

// While jobs run, this client's ledger is newer than a reply that was already under way.
void ServerModel::LoadCitizenLedger(const JsonValue& data) {
    if (!data.Has("ledger")) return;
    // A soft reset lifts this guard, so the server's list can then replace a ledger that still has
    // tasks.
    if (!m_ledger.empty() && !GlobalVars::isInSoftReset()) return;
    DBG::Log("[CITSEC] Loading ledger");
    const JsonValue records = ReadServerText(data, "ledger");
    // An empty list clears the ledger, but unreadable text keeps it.
    if (records.IsList()) {
        m_ledger.clear();
        for (const JsonValue& record : records.Items()) m_ledger.push_back(CitizenLedgerInfo::FromServer(record));
    }
    DBG::Log("[CITSEC] Ledger loaded; there are {0} tasks using citizens right now.", m_ledger.size());
}

void ServerModel::LoadAllDailyLoginBonusData(const JsonValue& data, bool update) {
    const JsonValue passes = ReadServerText(data, "daily_login_bonuses");
    if (!passes.IsList()) return;
    if (!update) ClearDailyLoginBonuses();
    for (const JsonValue& record : passes.Items()) LoadDailyLoginBonusData(record, update);
}

void ServerModel::LoadDailyLoginBonusData(const JsonValue& record, bool update) {
    if (!record.IsMap()) return;
    // With update set, an owned pass is changed in place. A pass that isn't owned yet, or a record
    // without an id, goes on to become a new object.
    if (update && record.Has("id"))
        if (DailyLoginBonusData* owned = GetDailyLoginBonus(record["id"].ToText()))
            return owned->UpdateFromServer(record);
    DailyLoginBonusData bonus = DailyLoginBonusData::LoadData(record);
    // The id is copied first because the next line moves the bonus away.
    const std::string id = bonus.id;
    m_dailyLoginBonuses.Set(id, std::make_shared<DailyLoginBonusData>(std::move(bonus)));
}

void ServerModel::VideoTipPlayerSync(const JsonValue& data) {
    // The present values serve as fallbacks for fields that the reply lacks.
    m_videoTipSeenCount = data["videoTipSeenCount"].ToInt(m_videoTipSeenCount);
    m_firstVideoTipTimeStamp = data["firstVideoTipTimeStamp"].ToLong(m_firstVideoTipTimeStamp);
}

void ServerModel::SyncAvailableFTUEEmissaryRewards(const JsonValue& data) {
    if (!data["availableRewards"].IsText()) return;
    const JsonValue rewards = ReadServerText(data, "availableRewards");
    for (const JsonValue& reward : rewards.Items()) {
        if (!reward.Has("ftueEmissary")) continue;
        // The first reward with this entry wins; the break leaves later ones unread.
        m_availableFTUEEmissaryRewardData = ReadServerText(reward, "ftueEmissary");
        break;
    }
    // This runs even if no reward matched, and the reward data from before is then still in place.
    Main::DoEmissaryFtue();
}

}  // namespace game
