#pragma once

#include <memory>
#include <vector>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

struct ChatMessage;

struct AllianceRequestsModel {
    PENDING("alliances: the help that members ask of each other");
    void DoInitialSync() {}
    void SyncRequests(const JsonValue& /*requests*/) {}
    void Clear() {}
    std::vector<std::shared_ptr<ChatMessage>> GetRequestMessages() const { return {}; }  // for the chat
};

}  // namespace game
