#pragma once

// Windows that open over the city without being asked for.
#include "liveops/events/windows/WinMgrEvents.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "ui/manager/WinMgr.h"
