#pragma once

#include <string>

namespace engine {
struct HttpResponse;
}

namespace game {

class JsonValue;
struct ServerTransportData;

// The forms that bodies take on their way. docs/server-protocol.md describes them.
namespace ServerTransportHelper {

// The content type and the bytes to send. Large JSON bodies are packed.
struct EncodedBody {
    std::string contentType, bytes;
};
EncodedBody Encode(const ServerTransportData& request);

// Unpacks and reads an answer into the request's record. False: it can't be used, and Error tells why.
bool Decode(const engine::HttpResponse& response, ServerTransportData& request);

// Shows the maintenance screen when this is what the reply says. True if so.
bool CheckForServerMaintenance(const JsonValue& reply);

}  // namespace ServerTransportHelper
}  // namespace game
