/*
 * Builds the data of an icon whose title is the message of the same id, with the remaining fields
 * at their defaults.
 */
#include "ui/overlays/ActionIconData.h"

#include "content/texts/MiscMessageMgr.h"

namespace game {

ActionIconData ActionIconData::Make(InternedText id, InternedText icon) {
    ActionIconData data;
    data.title = MiscMessageMgr::GetInterned(id.Text());
    data.id = id;
    data.icon = icon;
    return data;
}

}  // namespace game
