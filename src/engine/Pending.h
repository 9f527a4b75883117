#pragma once

// Marks the one place where an operation answers neutrally because what it needs isn't built yet.
// It costs nothing at run time; tools/pending lists them all.
#define PENDING(what) static_assert(true, what)
