#pragma once

#include <cstdint>

#include "app/Main.h"

namespace game::Main {

// Memory (MemoryMgr.cpp).
void NativeGC();
void ReturnHeap();  // gives much free memory back to the system, which takes a moment
void GCForAllLoadScreens();
void GCForFtueBattleLoadScreen();
void _GCINternal();
inline void SetLibGCDivisor(int32_t) {}
inline void ExpandHeap(int32_t) {}

}  // namespace game::Main
