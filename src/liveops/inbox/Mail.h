#pragma once

#include <string>

#include "player/session/PlayerInventory.h"

namespace game {

// A message of the inbox as it is shown. Its texts come from other players and from the server: they are never markup.
struct Mail {
    using Type = PlayerInventory::MailType;

    std::string id;
    Type type = Type::SYSTEM;
    double time = 0;
    std::string title, body;
    std::string sender;  // empty for the game itself
    std::string link;    // https, or into the game; any other is dropped
    std::string passId;  // of a treasure pass that is on offer
    int32_t allianceId = -1;

    static Mail Of(const JsonValue& record);
    std::string Picture() const;
    std::string ActionLabel() const;  // a message id; empty: the message only wants to be read
    void Act() const;                 // accepts the invitation, follows the link, or shows the offer
    void Read() const;                // shows all of it, where the inbox has no room
    void Delete() const;
};

}  // namespace game
