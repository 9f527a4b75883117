#pragma once

#include <functional>

#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

// Base of the windows' controllers. A window made with the template part `frame` has a title and a button that closes
// it; while the window shows, the back key closes it too, and touches don't reach what is behind it.
//
//     class VaultWinController : public WindowController {
//       public:
//         engine::Bound<engine::Label> bodyLabel{this, "bodyLabel"};
//         void Init() override;   // calls WindowController::Init()
//     };
class WindowController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "titleLabel", engine::Need::Optional};
    engine::Bound<engine::SceneObject> closeButton{this, "closeButton", engine::Need::Optional};

    virtual void Init();   // once, after the window was loaded
    virtual void Close();  // by its button and by the back key: hides it

    bool IsShown() const;
    void SetTitle(std::string_view text);

    void OnEnable() override;
    void OnDisable() override;

    // For windows whose set-up runs as a task: a pause ends the task, and the next use starts it again.
    bool IsInitialized() const { return m_isInitialized; }
    bool IsInitializing() const { return m_isInitializing; }
    void CancelInit() { m_isInitializing = false; }

  protected:
    void SetInitializing() { m_isInitializing = true; }
    void SetInitialized() { m_isInitializing = false, m_isInitialized = true; }

  private:
    bool m_isInitialized = false, m_isInitializing = false;
};

}  // namespace game
