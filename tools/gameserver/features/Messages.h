#pragma once

#include "HttpMessages.h"
#include "Service.h"

// A client's lasting connection: changes of objects, each as the batches have them.
namespace gameserver {

HttpAnswer OpenSocket(const HttpRequest& request);
void ApplyMessage(Call& call, const JsonValue& message);

}  // namespace gameserver
