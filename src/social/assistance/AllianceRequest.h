#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "config/tags/ResourceEnum.h"
#include "social/assistance/AllianceSpeedupType.h"

namespace game {

class JsonValue;

// One member's help on a request.
struct AllianceRequestFulfillment {
    int32_t UserId = 0;
    std::string Username;
    bool HasBeenApplied = false;   // to the requester's job
    bool ApplicationSeen = false;  // by the requester

    void LoadData(const JsonValue& record);
    bool operator==(const AllianceRequestFulfillment& other) const = default;
};

// A call for help to the whole alliance. Names and messages are those of other players: they are plain text, which
// labels have to escape.
class AllianceRequest {
  public:
    enum class Type : int32_t { UNKNOWN, SPEEDUP_REQUEST };

    struct MessageData {
        std::string Message, Username;
        int32_t UserAge = -1, UserLevel = -1;

        static MessageData GetFromServer(const JsonValue& record);
        JsonValue GetSaveData() const;
    };

    std::string Id;  // the server's
    int32_t UserId = 0;
    double ExpirationTime = 0;  // seconds on the server's clock
    MessageData Message;
    std::vector<AllianceRequestFulfillment> Fulfillments;

    virtual ~AllianceRequest() = default;
    virtual Type RequestType() const = 0;
    virtual bool IsFulfilledToMax() const = 0;
    virtual void LoadData(const JsonValue& record);

    bool IsExpired() const;
    bool FulfillmentsEqual(const AllianceRequest& other) const;  // in any order

    // Records of an unknown type are passed over.
    static std::vector<std::shared_ptr<AllianceRequest>> GetManyFromServer(const JsonValue& records);
};

// Asks the alliance to shorten a running job.
class AllianceSpeedupRequest final : public AllianceRequest {
  public:
    ResourceEnum AssistResourceType = ResourceEnum::NONE;  // that helping costs
    AllianceSpeedupType SpeedupType = AllianceSpeedupType::UNKNOWN;
    std::string TargetId;
    std::string TargetType;  // "building", "wonder", "library" or "university"
    int32_t LawLevel = 0;    // when it was made: later levels don't change it
    double JobSeconds = 0;   // that were left then; only in the player's own new request

    Type RequestType() const override { return Type::SPEEDUP_REQUEST; }
    bool IsFulfilledToMax() const override;
    void LoadData(const JsonValue& record) override;

    int32_t GetCapacity() const;        // the most who can help
    int32_t GetSecondsPerHelp() const;  // 0: nothing is known of that help
    // The price for a helper of that age. Below 1 there is none, and the player can't help.
    int32_t GetAssistCost(int32_t playerAge) const;

    static std::shared_ptr<AllianceSpeedupRequest> GetFromServer(const JsonValue& record);  // null if it is no map
};

}  // namespace game
