/*
 * Spreads one sync reply over the alliance's shared record, its laws, its requests and the
 * player's own standing. Without an alliance the first three are emptied; a reply that names an
 * alliance but brings no record for it leaves them as they were.
 */
#include "social/alliance/AllianceModel.h"

#include "config/settings/AllianceSettings.h"
#include "core/io/UtilJson.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

// Laws and requests arrive as JSON packed into a string, so they need a second parse. A value that
// isn't text gives an empty JsonValue.
JsonValue ReadJsonText(const JsonValue& text) {
    return text.IsText() ? Util::JsonDeserialize(*text.AsText()) : JsonValue();
}

}  // namespace

void AllianceModel::LoadData(const JsonValue& reply, int32_t allianceId, bool isFirstSync) {
    if (allianceId == -1) {
        SharedData.reset();
        ResearchData.Clear();
        RequestData.Clear();
    } else if (reply["alliance"].IsMap()) {
        // Clan2::LoadData keeps the fields that a record lacks, so another alliance needs a fresh
        // record, or the old one's values would show through.
        if (!SharedData || SharedData->clanId != allianceId) SharedData.emplace();
        SharedData->LoadData(reply["alliance"]);
        if (GlobalVars::EnableAllianceLaws && reply.Has("allianceLawData"))
            ResearchData.Load(ReadJsonText(reply["allianceLawData"]), isFirstSync);
        if (GlobalVars::EnableAllianceRequests && reply.Has("allianceRequests"))
            RequestData.LoadData(ReadJsonText(reply["allianceRequests"]));
        else
            RequestData.Clear();
    }
    PlayerData.LoadData(reply, isFirstSync);
}

bool AllianceModel::IsPlayerCurrentAllianceLoaded() const {
    return SharedData && SharedData->clanId == m_owner.GetClanId2();
}

}  // namespace game
