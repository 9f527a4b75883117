#pragma once

namespace game {

class PromoWinController;

// Follows the link button of an entry that sells nothing, to a place in the game or to a web page. The window closes
// unless the link opens another of its entries.
void FollowOfferLink(PromoWinController& window);

}  // namespace game
