/*
 * Registers the controller of the copyable interface pieces as a window.
 */
#include "ui/toolkit/UITemplateFactory.h"

#include "ui/manager/WindowTypes.h"

namespace game {

REGISTER_WINDOW(UITemplateFactory);

}  // namespace game
