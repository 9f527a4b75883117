#pragma once

#include <string>

namespace engine {
struct HttpResponse;
}

namespace game {

struct ServerTransportData;

// Encodes the bodies of requests and decodes those of replies. docs/server-protocol.md describes them.
namespace ServerTransportHelper {

// The content type and the bytes to send. Large JSON bodies are packed.
struct EncodedBody {
    std::string contentType, bytes;
};
EncodedBody Encode(const ServerTransportData& request);

// Unpacks an answer and reads it into the request's record. False: it can't be used, and Error tells why. When the
// server is in maintenance, the screen that says so opens.
bool CheckForServerMaintenanceAndDecompressData(const engine::HttpResponse& response, ServerTransportData& request);

}  // namespace ServerTransportHelper
}  // namespace game
