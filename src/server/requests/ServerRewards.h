#pragma once

#include <string>

#include "server/ServerHVMREST.h"

// Mail, boxes, expeditions and VIP offers; see docs/protocol/rewards.md, expeditions.md and store.md. The data is null
// after a failure.
namespace game::ServerHVMREST {

void DeleteMail(const std::string& id);

// Each answers "items" and the inventory's "mailbox", in which the items now lie.
void ClaimInventoryBox(const std::string& item, DataAction OnComplete);
void ClaimDrop(const std::string& id, DataAction OnComplete);  // an emissary's or an event's; or "alreadyTaken"
void ClaimPresent(int32_t uniqueId, DataAction OnComplete);
void ClaimWonderChest(const std::string& wonder, DataAction OnComplete);

// For what costs crowns: the player's record, with the price taken, is saved by the same request, also if the server
// declines. It owes the "spend" then (RefusedPayments.h). A request without an answer is carried out at the next login.
using PaidAction = std::function<void(const JsonValue& data, bool isDeclined)>;
void BuyMuseumChest(const JsonValue& spend, PaidAction OnComplete);
// Of a workshop, to be opened by ClaimPresent.
void BuyPresent(int32_t uniqueId, const JsonValue& spend, PaidAction OnComplete);

// The verb is the last part of the path; all answer "expeditions".
void ListExpeditions(DataAction OnComplete);
void AskPort(const std::string& verb, const JsonValue& request, DataAction OnComplete);
void PayPort(const std::string& verb, JsonValue request, const JsonValue& spend, PaidAction OnComplete);

// "userVIPData", "mailbox"
void ConfirmVipStorePurchase(const std::string& offer, const JsonValue& spend, PaidAction OnComplete);

}  // namespace game::ServerHVMREST
