#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

// Below the folder that is served: configs/BRANCH/MAJOR_MINOR.bxml.gz and Loc/BRANCH/LANGUAGE/LANGUAGE_VERSION.csv.gz.
Reply GetTextFileInfo(Call& call);
// Tells a login about newer files than the client has.
void AddContentVersions(Call& call, JsonValue& reply);

// Returns the path of the file, or an empty text if it isn't a file below the folder.
std::string ResolveServedFile(const std::string& folder, const std::string& path);

}  // namespace gameserver
