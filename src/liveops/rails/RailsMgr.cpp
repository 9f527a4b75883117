#include "liveops/rails/RailsMgr.h"

#include "app/Main.h"
#include "player/PlayerModel.h"

namespace game {

void RailsMgr::Go(std::string_view railId, bool, EntityController*) {
    PENDING("guided sequences: none runs, so a new player is through with the first one at once");
    if (railId == FIRST_RAIL) Main::pm()->SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
}

}  // namespace game
