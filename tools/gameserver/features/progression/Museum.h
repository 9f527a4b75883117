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

// What a legendary artifact is, for its item in boxes and in the inventory; empty: the item is none.
std::string DescribeLegend(const std::string& item);

// Returns the new end of the restoration; none: it can't be sped up with these items.
std::optional<int64_t> SpeedUpArtifact(Call& call, const JsonValue& use);

}  // namespace gameserver
