/*
 * Adds the link type "alliancegate" to the registry of link actions when the program's statics are
 * set up. Its condition keeps the link waiting until a gate exists, which is why the action uses
 * the gate without a null test.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "services/platform/DeepLinkHandler.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// The places that links lead to.
namespace game {

namespace {

void OpenAllianceGate(const DeepLinkParameters&) {
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    if (Main::pm()->IsInAlliance())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_you_are_in_alliance"));
    // The camera moves before the test for construction, so that a player whose gate isn't
    // finished sees the building that the message names.
    Util::CenterCameraOnIsoPosition(gate->isobody->position());
    if (!gate->IsConstructed())
        return GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("global_requires_constructed_building", gate->GetDisplayName()));
    WinMgr::CloseUIs(true, true);
    WinMgr::ShowAllianceUpsellWin();
}

const DeepLinkActions FEATURE_LINKS = {
    {"alliancegate", OpenAllianceGate,
     [](const DeepLinkParameters&) { return bool{TagQuery::First(TagEnum::alliance_gate)}; }},
};

}  // namespace

}  // namespace game
