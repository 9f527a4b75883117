#include "world/land/DebrisHelperConfig.h"

#include "world/entity/HelperTypes.h"

namespace game {

REGISTER_HELPER_CONFIG(DebrisHelperConfig);

}  // namespace game
