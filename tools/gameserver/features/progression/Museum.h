#pragma once

#include <optional>
#include <string>

#include "Service.h"

namespace gameserver {

// The museum's record for its owner, who logs in: restorations that are due have ended, and what the player has paid
// for is there.
JsonValue OpenMuseum(Call& call, int64_t player);
JsonValue DescribeMuseum(Call& call, int64_t player);  // for others

// An item that becomes an artifact has been claimed; the artifact is made when the client asks for it.
void CreditFoundArtifacts(Call& call, const std::string& item, int64_t count);

// Describes the legendary artifact that an item in boxes and in the inventory stands for; empty if it stands for none.
std::string DescribeLegend(const std::string& item);

// Returns the new end of the restoration; none: it can't be sped up with these items.
std::optional<int64_t> SpeedUpArtifact(Call& call, const JsonValue& use);

}  // namespace gameserver
