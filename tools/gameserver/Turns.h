#pragma once

#include <string_view>

#include "Database.h"
#include "Listener.h"

namespace gameserver {

inline constexpr std::string_view LOG_PATH = "/services/receivers/simple";

// Who is served before whom, and how much may be asked: docs/server-protocol.md. The database is only read, so nobody
// waits here.
size_t MostBytes(Database& database, const HttpRequest& head);  // how long the request's body may be
Turn AssignTurn(Database& database, const HttpRequest& request);

}  // namespace gameserver
