#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "HttpMessages.h"
#include "Service.h"

// The alliances' chat. Members read and write it through a service of its own, whose requests come with a login by HTTP
// Digest; the game's requests post their lines from here. docs/protocol/chat.md.
namespace gameserver {

// `extras` has the further fields of the message's kind. Returns the message's number.
int64_t PostToChat(Call& call, int64_t alliance, int64_t sender, std::string_view type, std::string_view text = {},
                   const JsonValue& extras = {});
struct ChatEntry {
    int64_t number = 0;
    JsonValue extras;
    explicit operator bool() const { return number > 0; }
};
ChatEntry FindInChat(Database& database, int64_t alliance, int64_t sender, std::string_view type,
                     std::string_view time = {});           // empty: any time
int64_t BringUpInChat(Database& database, int64_t number);  // sends it to the readers again; returns its new number
void DeleteFromChat(Database& database, int64_t number);    // the readers are told
void DeleteFromChat(Database& database, int64_t sender, std::string_view type, int64_t alliance = -1);  // -1: any

// More than anybody types. Without a limit one member could fill the history, and hold up the others' clients.
bool WritesTooMuch(Call& call);

std::string NameOf(Database& database, int64_t player);

constexpr size_t LONGEST_CHAT_TEXT = 500;  // UTF-16 units

constexpr std::string_view CHAT_PREFIX = "/chat/chat/";
// Finds the caller by the session, and checks the login. Returns the refusal, if there is one.
std::optional<HttpAnswer> AdmitToChat(Call& call, const HttpRequest& request);
std::optional<JsonValue> AnswerInChat(Call& call, const HttpRequest& request);  // none: refused

}  // namespace gameserver
