/*
 * Declares the settings listed in Battle.inc by including Declare.inc.
 */
#pragma once

#define SETTINGS "config/settings/Battle.inc"
#include "config/settings/Declare.inc"
