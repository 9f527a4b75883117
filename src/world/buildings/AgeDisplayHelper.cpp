/*
 * Chooses a building's picture by its age, optionally in the style of its nation and in one of
 * several random variants. UpdateAgeDisplay builds the state name step by step, from level to
 * nation to variant number.
 */
#include "world/buildings/AgeDisplayHelper.h"

#include "config/bxml/UtilBXml.h"
#include "core/random/UtilRandom.h"
#include "player/nations/NationConfig.h"
#include "presentation/display/Display.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

AgeDisplayHelperConfig::AgeDisplayHelperConfig(const BXmlNode& node)
    : nationLevel(Util::BXmlInt(node, "nationLevel", 0)),
      nationSpecific(Util::BXmlBool(node, "nationSpecific", false)),
      randomAssetNumber(Util::BXmlInt(node, "randomAssetNumber", 0)) {}

const AgeDisplayHelperConfig& AgeDisplayHelper::Config() const {
    return *ec.c->ageDisplayHelperConfig;
}

void AgeDisplayHelper::UpdateAgeDisplay() {
    const int age = ec.GetAge();
    // Age 0 has no picture, so the current state is removed.
    if (age == 0) {
        if (ec.display) ec.display->RemoveCurrentState();
        return;
    }
    const AgeDisplayHelperConfig& config = Config();
    std::string state = "level_" + std::to_string(age);
    // With a nationLevel of 5, age 4 keeps the common "level_4" and age 5 takes the nation's name.
    if (config.nationSpecific && age >= config.nationLevel) state = NationConfig::GetStateName(ec, state);
    // The number is drawn even for kinds without variants. The highest one has no picture of its own and gives the
    // plain state.
    const int picture = Util::RandomRange(1, config.randomAssetNumber + 2);
    // If the variant can't be shown, the plain state below takes its place.
    if (config.randomAssetNumber > 1 && ec.ShowDisplayState(state + "_" + std::to_string(picture))) return;
    ec.ShowDisplayState(state);
}

REGISTER_HELPER(AgeDisplayHelper, AgeDisplayHelperConfig);

}  // namespace game
