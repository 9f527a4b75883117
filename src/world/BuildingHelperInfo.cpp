#include "engine/Pending.h"
#include "world/BuildingHelper.h"

namespace game {

void BuildingHelper::FillInfoBarDataList(std::vector<InfoBarData>&, bool, bool) {
    PENDING("InfoBarData: the health rows of the info window");
}

void BuildingHelper::FillNextLevelDataList(std::vector<InfoBarData>&) {
    PENDING("InfoBarData: the health rows of the upgrade window");
}

}  // namespace game
