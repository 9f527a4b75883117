/*
 * Gives the global settings their storage and puts them back to their starting values. The lists
 * All.inc and State.inc are expanded with different macros, once as definitions and once as
 * assignments in Reset, so both take the same value from one entry.
 */
#include "config/settings/GlobalVars.h"

#include "config/settings/AllSettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/TagEnum.h"
#include "core/log/KRBStopWatch.h"

namespace game {

// The built-in values, which settings have until a load changes them.
#define BY_NAME(type, key, field, builtIn, ifAbsent) setting::type GlobalVars::field = builtIn;
#define BY_TAG(type, key, field, builtIn) setting::type GlobalVars::field = builtIn;
// Settings read from a node have no built-in value; they start empty, and Reset assigns {} to
// them.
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
#define STATE(type, name, start) name = start;
#define STATE_OBJECT(type, name, start) name = start;
#include "config/settings/State.inc"
#undef STATE
#undef STATE_OBJECT
    // Neither list defines these two, so they need lines of their own.
    CrownPackages.clear();
    inPersistenceError = false;
}

GlobalVars::PersistenceError GlobalVars::inPersistenceError;

std::string GlobalVars::FallbackStreamName = "om-fallback";
std::string GlobalVars::PARTICLES_FILE_PATH = "Other/particles/";
TagEnum GlobalVars::COALITION_SUMMON_ARMY_SPELL = TagEnum::summon_coalition_army;
std::string GlobalVars::MAP_EDIT_KEY = "mapedit";

// Entries under STATE expand to nothing here; only those under STATE_OBJECT get their definition
// in this file.
#define STATE(type, name, start)
#define STATE_OBJECT(type, name, start) type GlobalVars::name = start;
#include "config/settings/State.inc"

}  // namespace game
