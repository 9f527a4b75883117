/*
 * Declares the settings listed in Checks.inc by including Declare.inc.
 */
#pragma once

#define SETTINGS "config/settings/Checks.inc"
#include "config/settings/Declare.inc"
