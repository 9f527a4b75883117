/*
 * Declares the settings listed in City.inc by including Declare.inc.
 */
#pragma once

#define SETTINGS "config/settings/City.inc"
#include "config/settings/Declare.inc"
