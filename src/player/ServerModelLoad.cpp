/*
 * Takes the player's server-held state out of replies. LoadServerModelData hands one reply to the
 * coalition, currency and ledger loaders in turn; the video tip and emissary loaders are entered
 * separately. Coalitions and ledger check the form of a nested text's result before they replace
 * anything.
 */
#include "config/GlobalVars.h"
#include "core/DBG.h"
#include "core/UtilJson.h"
#include "player/ServerModel.h"

// What the server sends of the player's state.
namespace game {

namespace {

// Many entries are JSON texts within the reply. Null for anything else.
JsonValue ReadServerText(const JsonValue& data, std::string_view key) {
    const std::string* text = data[key].AsText();
    return text ? Util::JsonDeserialize(*text) : JsonValue();
}

}  // namespace

void ServerModel::LoadServerModelData(const JsonValue& data, bool) {
    if (!data.IsMap()) return;
    PENDING("university, expeditions, standing as a valued customer and treasure passes in the server's replies");
    LoadCoalitionData(data);
    LoadCurrency(data);
    LoadCitizenLedger(data);
}

void ServerModel::LoadCoalitionData(const JsonValue& data) {
    if (data["user_coalitions"].IsText()) {
        // A text under this key wins: if it doesn't yield a map, activeCoalitions isn't tried and
        // the old data stay.
        const JsonValue coalitions = ReadServerText(data, "user_coalitions");
        if (coalitions.IsMap()) m_coalitionData.LoadData(coalitions);
    } else if (data["activeCoalitions"].IsMap()) {
        m_coalitionData.LoadData(data);
    }
}

// While jobs run, this client knows better than a reply that was under way.
void ServerModel::LoadCitizenLedger(const JsonValue& data) {
    if (!data.Has("ledger")) return;
    // A ledger with records is replaced only during a reset; an empty one takes whatever list the
    // reply brings.
    if (!m_ledger.empty() && !GlobalVars::isResetting && !GlobalVars::isInSoftReset) return;
    DBG::Log("[CITSEC] Loading ledger");
    const JsonValue records = ReadServerText(data, "ledger");
    if (records.IsList()) {
        // Cleared only once a list has been read, so anything else leaves the old records; an
        // empty list ends with none.
        m_ledger.clear();
        for (const JsonValue& record : records.Items()) m_ledger.push_back(CitizenLedgerInfo::FromServer(record));
    }
    DBG::Log("[CITSEC] Ledger loaded; there are {0} tasks using citizens right now.", m_ledger.size());
}

void ServerModel::VideoTipPlayerSync(const JsonValue& data) {
    m_videoTipSeenCount = data["videoTipSeenCount"].ToInt(m_videoTipSeenCount);
    m_firstVideoTipTimeStamp = data["firstVideoTipTimeStamp"].ToLong(m_firstVideoTipTimeStamp);
}

void ServerModel::SyncAvailableFTUEEmissaryRewards(const JsonValue& data) {
    if (!data["availableRewards"].IsText()) return;
    const JsonValue rewards = ReadServerText(data, "availableRewards");
    for (const JsonValue& reward : rewards.Items()) {
        if (!reward.Has("ftueEmissary")) continue;
        // The first reward with this key is taken and the rest are skipped; if its value isn't
        // text, the stored data become null.
        m_availableFTUEEmissaryRewardData = ReadServerText(reward, "ftueEmissary");
        break;
    }
    PENDING("the first emissary, who brings that reward");
}

}  // namespace game
