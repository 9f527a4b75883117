#pragma once

#include <mutex>

#include "Database.h"

namespace gameserver {

// A client's lasting connection, until it ends: changes of objects, each as the batches have them.
void ServeMessages(int socket, Database& database, std::mutex& mutex);

}  // namespace gameserver
