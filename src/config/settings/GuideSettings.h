/*
 * Hands Guide.inc to Declare.inc through SETTINGS, which must be defined first.
 */
#pragma once

#define SETTINGS "config/settings/Guide.inc"
#include "config/settings/Declare.inc"
