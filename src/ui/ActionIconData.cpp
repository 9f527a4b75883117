/*
 * Builds an action's icon data from two strings, and looks up the title before the id is moved
 * away.
 */
#include "ui/ActionIconData.h"

#include <utility>

#include "content/MiscMessageMgr.h"

namespace game {

ActionIconData ActionIconData::Make(std::string id, std::string icon) {
    ActionIconData data;
    data.title = MiscMessageMgr::GetWithLoc(id);
    data.id = std::move(id);
    data.icon = std::move(icon);
    return data;
}

}  // namespace game
