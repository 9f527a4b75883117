#pragma once

#include "engine/ui/Bound.h"

namespace game {

// One tab's contents in the live event's window.
class EventPage : public engine::Controller {
  public:
    virtual void Init() {}
    virtual void Open() = 0;     // its tab was chosen: it shows the event from the start
    virtual void Refresh() = 0;  // something in it may have changed
    virtual void Close() {}      // the window hides
    bool IsShown() const { return Object().IsActive(); }
};

}  // namespace game
