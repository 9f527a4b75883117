#include "liveops/offers/PromoConfig.h"

#include "app/Main.h"

namespace game {

bool PromoConfig::IsRunning() const {
    return endDate > Main::GetUnwarpedDateTime();
}

}  // namespace game
