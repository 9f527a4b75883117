/*
 * Moves the event name and the action into the click handler, so they remain valid after the
 * caller's own variables are gone.
 */
#include "ui/toolkit/UtilTaps.h"

#include "core/log/DBG.h"
#include "engine/Callback.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

void Util::OnTap(engine::SceneObject* object, std::string historyEvent, std::function<void()> action) {
    Util::SetOnClick(object, engine::Callback<>([event = std::move(historyEvent), action = std::move(action)] {
                         DBG::AddEventHistory(event);
                         action();
                     }));
}

}  // namespace game
