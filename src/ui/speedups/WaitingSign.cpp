#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "engine/ui/Templates.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

// Covers a job while the server handles its speed-up. A tap shows a message that says so.
class WaitingSign : public engine::Component {
  public:
    void Awake() override {
        Util::OnTap(&Object(), "speed_up_waiting_click",
                    [] { GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait")); });
    }
};

const engine::TemplateComponent<WaitingSign> s_waitingSign("WaitingSign");

}  // namespace
}  // namespace game
