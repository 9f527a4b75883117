/*
 * Puts a player's own state back to its beginning: saved progress first, then the values that
 * differ from plain defaults.
 */
#include "player/client/ClientModel.h"

#include "app/Main.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/MerchantSettings.h"
#include "player/PlayerModel.h"
#include "social/chat/ChatMgr.h"

namespace game {

bool ClientModel::IsHomePlayer() const {
    return &pm == Main::pm();
}

void ClientModel::ClientModelReset() {
    // Assigns only the PlayerProgress base, so the session part and pm stay. It has to come first,
    // or it would wipe progress set below.
    static_cast<PlayerProgress&>(*this) = {};
    m_stats.Set(TagEnum::unique_id_counter, 0);
    m_stats.Set(TagEnum::time_warp_time, 0);
    m_mapEditTimes.resize(static_cast<size_t>(GlobalVars::numLayouts + GlobalVars::numWorldWarLayouts));
    travelingMerchantLoginResetTime = Main::getUnwarpedTime() + GlobalVars::TravelingMerchantLoginReset;
    m_lastTravelingMerchantHashSeen = "";
    UnlockTroop(TagEnum::soldier);

    // attribs lies outside that base, so keys not named here keep their values.
    attribs.Set(ATTRIB_ALLIANCE_ID, "-1");
    attribs.Set(ATTRIB_AGE, "1");
    attribs.Set(ATTRIB_STARTED_AGE, "1");
    attribs.Set(ATTRIB_NATION, "DEFAULT");
    attribs.Remove(ATTRIB_DESIRED_NATION);
    attribs.Set(ATTRIB_CURRENT_STORE_TAB, "treasure");
    if (IsHomePlayer()) ChatMgr::Reset();  // models of opponents and replays come and go while the player chats
}

}  // namespace game
