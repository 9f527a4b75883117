/*
 * Builds one-off analytics records. Apart from ErrorEvent, which passes its arguments to a
 * separate event object, a method creates an OmniataCall under its record name, sets the fields
 * and calls Send. The user, network, shield and memory records also get player data from
 * AddPlayerInfo, after their own fields; the others go without. Nothing is kept here between
 * calls.
 */
#include "app/Main.h"
#include "content/texts/LocMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/AddPlayerInfo.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/AnalyticsCall.h"
#include "services/analytics/DeviceInfo.h"
#include "services/analytics/events/LoadEvents.h"
#include "social/alliance/AllianceModel.h"

namespace game {

void Analytics::ErrorEvent(std::string_view type, std::string_view source, std::string_view detail) {
    // The game:: prefix is needed: inside this class the plain name ErrorEvent finds the method
    // itself, not the event type.
    GetEvent<game::ErrorEvent>().Error(type, source, detail);
}

void Analytics::FTUEEvent(std::string_view step) {
    OmniataCall call("om_funnel_ftue");
    call.Set("ftue_step", step);
    call.Send();
}

void Analytics::UserEvent(std::string_view milestone) {
    const PlayerModel* player = Main::pm();
    OmniataCall call("om_user");
    call.Set({{"eventType", milestone}, {"device_id", ""}});
    // The milestone decides which extra fields are set. A milestone not named here, or one that
    // needs a player while there is none, still sends the record with the common fields. So
    // "event_nation" without a player goes out with no nation.
    if (milestone == "event_capchange" && player) {
        call.Set({{"food_cap", player->GetTotalMaxStat(TagEnum::FOOD)},
                  {"gold_cap", player->GetTotalMaxStat(TagEnum::GOLD)},
                  {"oil_cap", player->GetTotalMaxStat(TagEnum::OIL)}});
    } else if (milestone == "event_nation" && player) {
        call.Set("nation", player->GetDesiredNation());
    } else if (milestone == "change_language") {
        call.Set({{"app_store", ""}, {"language", LocMgr::GetCurrentLanguage()}});
    } else if (milestone == "event_nameplayer" && player) {
        call.Set("name", player->GetPlayerID().name);
    }
    AddPlayerInfo(call, player);
    call.Send();
}

void Analytics::AllianceEvent(const Clan2& alliance) {
    OmniataCall call("om_alliance");
    call.Set({{"alliance_id", alliance.clanId},
              {"clean_language_only", alliance.clean},
              {"description", alliance.motto},
              {"invite_rules", alliance.privacy},
              {"language_spoken", alliance.language},
              {"minimum_trophies", alliance.ratingRequirement},
              {"name", alliance.clanName},
              {"rank", alliance.rating},
              {"member_count", alliance.memberCount}});
    call.Send();
}

void Analytics::NetworkEvent(std::string_view network, std::string_view id, std::string_view name,
                             std::string_view email, std::string_view gender) {
    OmniataCall call("om_user_network");
    call.Set({{"network", network}, {"network_uid", id}, {"name", name}, {"email", email}, {"gender", gender}});
    AddPlayerInfo(call, Main::pm());
    call.Send();
}

void Analytics::ShieldEvent(std::string_view state, std::string_view action, double seconds,
                            const PlayerModel* alternatePlayer) {
    OmniataCall call("om_shield");
    call.Set({{"state", state}, {"action", action}, {"duration", seconds}});
    // With an alternate player the record is marked with that player's id, and the player data
    // below comes from the same model, so the two agree. A null pointer means the current player.
    if (alternatePlayer) call.SetAlternatePlayer(alternatePlayer->id());
    AddPlayerInfo(call, alternatePlayer ? alternatePlayer : Main::pm());
    call.Send();
}

void Analytics::MemoryEvent(std::string_view device, int32_t totalPages, int32_t freePages) {
    OmniataCall call("om_memory_error");
    call.Set({{"device", device}, {"total_pages", totalPages}, {"free_pages", freePages}});
    AddPlayerInfo(call, Main::pm());
    // Asks for immediate sending, as does UidAssignedEvent; the other records here use the default
    // flags.
    call.Send({.immediate = true});
}

void Analytics::UidAssignedEvent() {
    OmniataCall call("om_uid");
    call.Set("device", DeviceModelForRecords());
    call.Send({.immediate = true});
}

}  // namespace game
