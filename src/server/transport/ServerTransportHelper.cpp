/*
 * Translates between a request's record and what travels over HTTP. On the way out, Encode picks a
 * content type and packs large JSON. On the way back, the reply passes a chain of checks, from the
 * connection through unpacking and JSON to the envelope's status code, and the first that fails
 * ends it with a text in Error. The result only says whether the reply is usable; the caller
 * decides whether to try again.
 */
#include "server/transport/ServerTransportHelper.h"

#include <ctime>
#include <optional>

#include "config/settings/ServerSettings.h"
#include "core/ApplicationHooks.h"
#include "core/io/JsonText.h"
#include "core/io/JsonTrace.h"
#include "core/io/UtilCompression.h"
#include "core/text/TextFormat.h"
#include "engine/net/Http.h"
#include "server/ServerHooks.h"
#include "server/transport/ServerContentTypes.h"
#include "server/transport/ServerTransportData.h"

namespace game::ServerTransportHelper {
namespace {

// Packs only plain JSON, and only between the two limits, both included: with limits of 1000 and
// 50000, a body of 1000 bytes is packed and one of 50001 isn't. Forms and texts keep their kind.
ServerBody KindToSend(const ServerTransportData& request) {
    const auto size = static_cast<int64_t>(request.Body.size());
    const bool isWorthPacking = size >= GlobalVars::Network_MinPOSTDataCompressionSize &&
                                size <= GlobalVars::Network_MaxPOSTDataCompressionSize;
    return request.BodyKind == ServerBody::JSON && isWorthPacking ? ServerBody::JSON_GZIP : request.BodyKind;
}

// After a temporary error of the server, a save or another change is sent again.
bool IsRepeated(const ServerTransportData& request, int32_t status) {
    return (request.IsSave || request.IsForLogin) &&
           (status == ServerStatus::SERVER_ERROR || status == ServerStatus::SERVER_EXCEPTION);
}

// Always false, so that a check can note its reason and leave in one statement.
bool Fail(ServerTransportData& request, std::string error) {
    request.Error = std::move(error);
    return false;
}

// Takes milliseconds since 1970 and gives the hour and minute in the device's time zone, such as
// "18:30". When the time can't be converted, the text stays empty.
std::string LocalShortTime(int64_t milliseconds) {
    const std::time_t seconds = milliseconds / 1000;
    std::tm local{};
    char text[16] = "";
    if (localtime_r(&seconds, &local)) std::strftime(text, sizeof text, "%H:%M", &local);
    return text;
}

// Without a positive end time, the reply's own message is shown instead of the game's text.
bool ShowMaintenance(const JsonValue& reply) {
    if (reply["status_code"].ToInt() != ServerStatus::MAINTENANCE) return false;
    const int64_t end = reply["time"].ToLong();
    ServerLayer().ShowServerMaintenanceScreen(
        end > 0 ? TextFormat::Format(Application().GetMessageText("server_maintenance_message"), LocalShortTime(end))
                : reply["message"].ToText());
    return true;
}

}  // namespace

// The request keeps its unpacked body; the packed bytes exist only in the result.
EncodedBody Encode(const ServerTransportData& request) {
    switch (KindToSend(request)) {
        case ServerBody::NONE:
            return {};
        case ServerBody::FORM:
            return {ContentType::FORM, request.Body};
        case ServerBody::TEXT:
            return {ContentType::FORM_UTF8, request.Body};
        case ServerBody::JSON:
            return {ContentType::JSON, request.Body};
        case ServerBody::JSON_GZIP:
            return {ContentType::JSON_GZIP, Util::CompressGZIP(request.Body)};
        case ServerBody::JSON_GZIP_BASE64:
            return {ContentType::JSON_GZIP_BASE64, ContentType::PackAsBase64(request.Body)};
    }
    return {};
}

// Writes into the same record on every try, so the status is reset before anything can fail. A
// status code other than OK still gives true: the server has answered, and the caller of the
// operation has to look at it.
bool CheckForServerMaintenanceAndDecompressData(const engine::HttpResponse& response, ServerTransportData& request) {
    request.HttpStatus = response.status;
    request.StatusCode = ServerStatus::NO_ANSWER;  // an earlier try may have got one
    if (!response.error.empty()) return Fail(request, response.error);
    if (!response.IsOk()) return Fail(request, "HTTP status " + std::to_string(response.status));
    std::optional<std::string> text = ContentType::Unpack(response.Header("content-type"), response.body);
    if (!text) return Fail(request, "the answer can't be unpacked");
    request.StringData = std::move(*text);
    // Other services answer in their own ways, but in maintenance with the envelope.
    const bool mayBeEnvelope = request.StringData.starts_with('{');
    // A reply such as "Success" ends here, without an attempt to parse it.
    if (!request.HasEnvelope && !mayBeEnvelope) return true;
    JsonValue reply;
    std::string error;
    if (!ReadJson(request.StringData, reply, error)) {
        // For such a service, text that merely begins with a brace is a good answer too.
        if (!request.HasEnvelope) return true;
        constexpr size_t ENOUGH_TO_TELL = 200;
        Application().RecordErrorEvent(
            "network_connection_error",
            "Attempted to deserialize non-JSON text: " + request.StringData.substr(0, ENOUGH_TO_TELL),
            "Non-JSON returned");
        return Fail(request, error);
    }
    // Comes before the test for an envelope, so that maintenance is noticed with every kind of
    // request. It counts as a failure, so the retries go on.
    if (ShowMaintenance(reply)) return Fail(request, "the server is in maintenance");
    if (!request.HasEnvelope) return true;
    const JsonValue& status = reply["status_code"];
    if (!status.IsInteger()) return Fail(request, "the answer has no status code");
    // Leaves before StatusCode is set, so the record still says NO_ANSWER while the request waits
    // for its next try.
    if (IsRepeated(request, status.ToInt())) return Fail(request, "status " + status.ToText());
    request.StatusCode = status.ToInt(ServerStatus::SERVER_ERROR);
    request.ServerTime = reply["server_time"].ToDouble();
    if (JsonValue* data = reply.Find("data")) request.Data = std::move(*data);
    if (JsonTrace::isOn) JsonTrace::Follow(request.Data, request.Path);
    return true;
}

}  // namespace game::ServerTransportHelper
