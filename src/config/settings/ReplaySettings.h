/*
 * Selects Replay.inc through SETTINGS for the shared Declare.inc included after it.
 */
#pragma once

#define SETTINGS "config/settings/Replay.inc"
#include "config/settings/Declare.inc"
