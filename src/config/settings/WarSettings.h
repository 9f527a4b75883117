/*
 * Selects War.inc through SETTINGS for the shared Declare.inc included after it.
 */
#pragma once

#define SETTINGS "config/settings/War.inc"
#include "config/settings/Declare.inc"
