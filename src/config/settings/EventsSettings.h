/*
 * Declares the settings listed in Events.inc by including Declare.inc.
 */
#pragma once

#define SETTINGS "config/settings/Events.inc"
#include "config/settings/Declare.inc"
