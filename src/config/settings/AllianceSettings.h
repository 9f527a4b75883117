/*
 * Declares the settings listed in Alliance.inc by including Declare.inc.
 */
#pragma once

#define SETTINGS "config/settings/Alliance.inc"
#include "config/settings/Declare.inc"
