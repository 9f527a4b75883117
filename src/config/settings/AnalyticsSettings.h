/*
 * Declares the settings listed in Analytics.inc by including Declare.inc.
 */
#pragma once

#define SETTINGS "config/settings/Analytics.inc"
#include "config/settings/Declare.inc"
