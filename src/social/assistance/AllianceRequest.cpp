/*
 * Turns the server's JSON records of alliance help requests into objects, and answers how far a
 * request is fulfilled, what one help is worth and what it costs. GetManyFromServer picks the
 * records whose type it knows and hands them to AllianceSpeedupRequest::GetFromServer, whose
 * LoadData lets the base class read the shared fields first. Capacity, seconds per help and price
 * are not stored: they are worked out at the time of the call from the loaded type, resource and
 * law level.
 */
#include "social/assistance/AllianceRequest.h"

#include <algorithm>

#include "app/Main.h"
#include "core/io/JsonValue.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "social/laws/AllianceLawConfig.h"
#include "world/items/ConsumableConfig.h"

namespace game {

void AllianceRequestFulfillment::LoadData(const JsonValue& record) {
    UserId = record["fulfillerUserID"].ToInt();
    Username = Util::Base64Decode(record["fulfillerUsername"].ToText());
    HasBeenApplied = record["hasBeenApplied"].ToBool();
    ApplicationSeen = record["applicationSeen"].ToBool();
}

// Message and name travel as Base64; GetSaveData encodes them again under the same keys. Age and
// level use -1 for unknown.
AllianceRequest::MessageData AllianceRequest::MessageData::GetFromServer(const JsonValue& record) {
    return {Util::Base64Decode(record["message"].ToText()), Util::Base64Decode(record["username"].ToText()),
            record["age"].ToInt(-1), record["level"].ToInt(-1)};
}

JsonValue AllianceRequest::MessageData::GetSaveData() const {
    return JsonValue::MakeMap({{"message", Util::Base64Encode(Message)},
                               {"username", Util::Base64Encode(Username)},
                               {"age", UserAge},
                               {"level", UserLevel}});
}

void AllianceRequest::LoadData(const JsonValue& record) {
    Id = record["id"].ToText(Id);
    UserId = record["userID"].ToInt(UserId);
    // The record counts in milliseconds, the field in seconds: 1700000000000 becomes 1700000000.
    // Without the key the old value stays, which in a new object is 0 and so counts as expired.
    if (record.Has("expirationTime")) ExpirationTime = record["expirationTime"].ToDouble() / 1000;
    Message = MessageData::GetFromServer(record["message"]);
    // Appends without clearing, so LoadData expects a fresh object; a second load would keep the
    // helps of the first.
    for (const JsonValue& help : record["fulfillments"].Items()) Fulfillments.emplace_back().LoadData(help);
}

bool AllianceRequest::IsExpired() const {
    return ExpirationTime <= Main::getUnwarpedTime();
}

bool AllianceRequest::FulfillmentsEqual(const AllianceRequest& other) const {
    // Whole helps are compared, flags included, so a help that has merely become applied makes the
    // lists differ and lets a sync notice it.
    return std::ranges::is_permutation(Fulfillments, other.Fulfillments);
}

std::vector<std::shared_ptr<AllianceRequest>> AllianceRequest::GetManyFromServer(const JsonValue& records) {
    std::vector<std::shared_ptr<AllianceRequest>> requests;
    for (const JsonValue& record : records.Items()) {
        if (RVGUtil::EqualsIgnoringCase(record["type"].ToText(), "SPEEDUP_REQUEST"))
            requests.push_back(AllianceSpeedupRequest::GetFromServer(record));
        else
            DBG::Log("[AllianceRequest] Received alliance request from server of an unknown type. Ignoring...",
                     DBG::WARN, DBG::Player);
    }
    return requests;
}

std::shared_ptr<AllianceSpeedupRequest> AllianceSpeedupRequest::GetFromServer(const JsonValue& record) {
    if (!record.IsMap()) return nullptr;
    const auto request = std::make_shared<AllianceSpeedupRequest>();
    request->LoadData(record);
    return request;
}

void AllianceSpeedupRequest::LoadData(const JsonValue& record) {
    AllianceRequest::LoadData(record);
    AssistResourceType = RVGUtil::ParseEnumDefault(record["assistResourceType"].ToText(), ResourceEnum::NONE);
    SpeedupType = RVGUtil::ParseEnumDefault(record["speedupType"].ToText(), AllianceSpeedupType::UNKNOWN);
    TargetId = record["targetID"].ToText();
    TargetType = record["targetType"].ToText();
    LawLevel = record["lawLevel"].ToInt();
}

int32_t AllianceSpeedupRequest::GetCapacity() const {
    return AllianceSpeedupRequestUtility::GetMaxNumAssists(SpeedupType, LawLevel);
}

bool AllianceSpeedupRequest::IsFulfilledToMax() const {
    // A capacity of 3 is reached with the third help. With a capacity of 0 even a request without
    // helps counts as full.
    return std::ssize(Fulfillments) >= GetCapacity();
}

int32_t AllianceSpeedupRequest::GetSecondsPerHelp() const {
    const ConsumableConfig* help = AllianceSpeedupRequestUtility::GetConsumableConfig(SpeedupType);
    return help ? help->GetLevelAmount(AllianceSpeedupRequestUtility::GetConsumableLevel(SpeedupType, LawLevel)) : 0;
}

int32_t AllianceSpeedupRequest::GetAssistCost(int32_t playerAge) const {
    const auto* price = AllianceLawDataConfig::Current().GetSpeedupAssistCostConfig(AssistResourceType);
    // The price depends on the seconds that one help takes off, not on the length of the job. A
    // missing price and one without a resource both give 0, which callers treat as "can't help".
    return price && price->Resource != ResourceEnum::NONE ? price->GetCost(playerAge, GetSecondsPerHelp()) : 0;
}

}  // namespace game
