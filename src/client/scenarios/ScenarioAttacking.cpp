
#include "app/Main.h"
#include "battle/campaign/CampaignMgr.h"
#include "client/scenarios/ScenarioScript.h"
#include "player/session/PlayerStatusModel.h"

// Conditions about campaigns and attacks on other players.
namespace client {
namespace {

Answer AskCampaignStars(const Scenario&, const Words& words) {
    using game::CampaignMgr;
    return Compare(CampaignMgr::GetStars(CampaignMgr::GetCurrentCampaign(), std::atoi(words[1].c_str())), words[2],
                   words[3]);
}

Answer AskOwnRating(const Scenario&, const Words& words) {
    if (!game::Main::psm()) return {false, "there is no player"};
    return Compare(static_cast<int32_t>(game::Main::psm()->rating), words[1], words[2]);
}

const Conditions ATTACKING_CONDITIONS = {
    {"dot-stars DOT =|>=|<= N", AskCampaignStars},
    {"rating =|>=|<= N", AskOwnRating},
};

}  // namespace
}  // namespace client
