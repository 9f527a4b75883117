#include "config/settings/GlobalVars.h"

#include "config/tags/TagEnum.h"
#include "core/log/KRBStopWatch.h"

namespace game {

// The built-in values. They hold until the first load, and for all that no load touches.
#define BY_NAME(type, key, field, builtIn, ifAbsent) setting::type GlobalVars::field = builtIn;
#define BY_TAG(type, key, field, builtIn) setting::type GlobalVars::field = builtIn;
#define NODE_BY_NAME(form, key, field) setting::form GlobalVars::field;
#define NODE_BY_TAG(form, key, field) setting::form GlobalVars::field;
#define TOPIC(title)
#include "config/settings/All.inc"

std::vector<TagEnum> GlobalVars::CrownPackages;

void GlobalVars::Reset() {
#define BY_NAME(type, key, field, builtIn, ifAbsent) field = builtIn;
#define BY_TAG(type, key, field, builtIn) field = builtIn;
#define NODE_BY_NAME(form, key, field) field = {};
#define NODE_BY_TAG(form, key, field) field = {};
#define TOPIC(title)
#include "config/settings/All.inc"
    CrownPackages.clear();
}

GlobalVars::PersistenceError GlobalVars::inPersistenceError;

std::string GlobalVarsBuiltIns::FallbackStreamName = "om-fallback";
std::string GlobalVarsBuiltIns::PARTICLES_FILE_PATH = "Other/particles/";
TagEnum GlobalVarsBuiltIns::COALITION_SUMMON_ARMY_SPELL = TagEnum::summon_coalition_army;
std::string GlobalVarsBuiltIns::MAP_EDIT_KEY = "mapedit";

std::string GlobalVarsState::lastElapsedTimeString;
KRBStopWatch GlobalVarsState::gameInitStopwatch;
KRBStopWatch GlobalVarsState::sw;
std::string GlobalVarsState::CurrencyCode;
std::string GlobalVarsState::SupplyDropHash = "0";
std::string GlobalVarsState::EventId = "0";
std::string GlobalVarsState::EventInfoHash = "0";
std::string GlobalVarsState::AgeUpDealHash = "0";
std::string GlobalVarsState::AdvancementRewardHash = "0";
std::string GlobalVarsState::TravelingMerchantHash = "0";
std::vector<std::string> GlobalVarsState::PromoHashes;
std::vector<std::string> GlobalVarsState::SaleHashes;
std::vector<std::string> GlobalVarsState::ConditionalSaleHashes;
std::vector<std::string> GlobalVarsState::TreasurePassHashes;
std::vector<int32_t> GlobalVarsState::m_debugHashes;

}  // namespace game
