/*
 * Declares the settings listed in Device.inc by including Declare.inc.
 */
#pragma once

#define SETTINGS "config/settings/Device.inc"
#include "config/settings/Declare.inc"
