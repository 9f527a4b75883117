/*
 * Declares the settings listed in Army.inc by including Declare.inc.
 */
#pragma once

#define SETTINGS "config/settings/Army.inc"
#include "config/settings/Declare.inc"
