#pragma once

namespace game {

class PromoWinController;

// What the button of the open entry does that sells nothing: it leads to a place in the game or to a web page. The
// window closes unless the link leads to another of its entries.
void FollowOfferLink(PromoWinController& window);

}  // namespace game
