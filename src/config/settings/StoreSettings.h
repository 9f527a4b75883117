/*
 * Selects Store.inc through SETTINGS for the shared Declare.inc included after it.
 */
#pragma once

#define SETTINGS "config/settings/Store.inc"
#include "config/settings/Declare.inc"
