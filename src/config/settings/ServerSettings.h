/*
 * Selects Server.inc through SETTINGS for the shared Declare.inc included after it.
 */
#pragma once

#define SETTINGS "config/settings/Server.inc"
#include "config/settings/Declare.inc"
