/*
 * Drives a running server as three players and reduces its answers to what a test compares: a
 * status code, a rank or the synchronised data. Act wraps one change in a batch and returns that
 * action's own result; Found uses it to set up an alliance and yields the number that later
 * requests put into their paths. The players are built from the server of the base fixture, so
 * they exist before members of a derived fixture, which may already found alliances in their
 * initialisers.
 */
#pragma once

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "core/io/UtilEncoding.h"
#include "gameserver/ServerFixture.h"
#include "server/requests/ServerAllianceStatus.h"

namespace gameserver {

// Players who talk to the server without the game.
class AllianceServerTest : public ServerTest {
  protected:
    struct Member : OtherPlayer {
        using OtherPlayer::OtherPlayer;
        // Only the status code within the JSON answer is returned, not the HTTP status.
        int32_t Do(const std::string& path, const std::string& body = "{}") const {
            return Ask(path, body)["status_code"].ToInt();
        }
        // For operation "kick" on alliance 7 this posts to alliance/7/kick. The other player's id
        // goes in without quotes, so it must read as a JSON number.
        int32_t Do(const std::string& alliance, const char* operation, const OtherPlayer& other) const {
            return Do("alliance/" + alliance + '/' + operation, R"({"member_id":)" + other.id + "}");
        }
        JsonValue Sync() const { return Ask("users/" + id + "/sync")["data"]; }
        // The fallback of -1 keeps a missing rank apart from 0, the lowest rank a member has.
        int32_t Rank() const { return Sync()["allianceRank"].ToInt(-1); }
    };

    // A set of values that the server accepts as it is. Tests replace single keys in it, so a
    // refusal can be traced to that one key.
    static JsonValue Settings(const std::string& name, const char* privacy = "PUBLIC") {
        return JsonValue::MakeMap({{"clanName64", game::Util::Base64Encode(name)},
                                   {"crest", 5},
                                   {"motto64", ""},
                                   {"desc64", ""},
                                   {"ratingRequirement", 0},
                                   {"privacy", privacy},
                                   {"language", "English"},
                                   {"clean", true}});
    }
    // An action of the player's own batch.
    static JsonValue Act(const OtherPlayer& who, const char* topic, const JsonValue& change) {
        // The topic appears twice, as the value of subType and as the key of the change itself.
        const JsonValue data = JsonValue::MakeMap({{"subType", topic}, {topic, change}});
        const JsonValue action =
            JsonValue::MakeMap({{"type", "serverDataModel"}, {"action", "update"}, {"key", ""}, {"data", data}});
        // The batch holds a single action, so its answer is the first result.
        return who.Ask("users/" + who.id + "/batch",
                       ToJson(JsonValue::MakeMap({{"actions", JsonValue::MakeList({action})}})))["data"]["results"][0];
    }
    // Its number; empty when it was refused.
    static std::string Found(const OtherPlayer& leader, const JsonValue& settings) {
        return Act(leader, "allianceFounding", settings)["data"]["alliance"]["id"].ToText();
    }

    Member ada{*server, "ada"}, bob{*server, "bob"}, cleo{*server, "cleo"};
};

}  // namespace gameserver
