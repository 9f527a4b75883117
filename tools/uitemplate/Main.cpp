/*
 * Prints a first template for the window of a given controller, or lists the controllers there
 * are. A name is turned into a live controller object, and the template is drafted from that
 * object. The listing uses the same way of making them, so it shows just the names that can be
 * drafted.
 */
#include <cstdio>
#include <set>
#include <string>

#include "engine/Report.h"
#include "engine/Scene.h"
#include "engine/ui/Templates.h"
#include "ui/manager/WindowTypes.h"

namespace {

using namespace engine;

// Controllers of windows are registered by window, all others by name.
constexpr struct {
    // The macro turns the class name into text, which is compared with the argument. Plain windows
    // expand to nothing and so have no row.
    const char* controller;
    game::WindowId window;
} WINDOWS[] = {
#define WINDOW(accessor, file, Controller, flags) {#Controller, game::WindowId::accessor},
#define PLAIN_WINDOW(accessor, file, flags)
#include "ui/manager/Windows.inc"
};

// Null for an unknown name, and for a component that isn't a controller.
Controller* MakeController(const std::string& name) {
    // Each call makes a new holder, so the controllers tried while listing don't share an object.
    SceneObject& holder = *SceneObject::CreateInactive("holder");
    for (const auto& [controller, window] : WINDOWS)
        if (name == controller)
            return dynamic_cast<Controller*>(game::WindowTypes::Get(window).take(holder).component.Get());
    return dynamic_cast<Controller*>(Templates::AddComponentByName(holder, name));
}

void ListControllers() {
    // The set sorts the names and drops those that occur both as a window's controller and as a
    // component.
    std::set<std::string> names;
    for (const auto& [controller, window] : WINDOWS) names.insert(controller);
    for (const std::string& name : Templates::ComponentNames()) names.insert(name);
    std::printf("uitemplate CONTROLLER [WINDOW] prints a first template for a window. Controllers:\n");
    for (const std::string& name : names)
        if (MakeController(name)) std::printf("  %s\n", name.c_str());
}

}  // namespace

// uitemplate [CONTROLLER [WINDOW]]
int main(int count, char** arguments) {
    SetReportSink([](Severity, const std::string&) {});  // the empty windows lack all widgets
    if (count < 2) {
        ListControllers();
        return 0;
    }
    const std::string name = arguments[1];
    const Controller* controller = MakeController(name);
    if (!controller) {
        std::fprintf(stderr, "There is no controller \"%s\"; without arguments, all are listed.\n", name.c_str());
        return 1;
    }
    // Without a second argument, the name is cut before its last "Controller": ShopController
    // gives Shop. A name without that word stays whole, since rfind then returns npos.
    const std::string window = count > 2 ? arguments[2] : name.substr(0, name.rfind("Controller"));
    std::fputs(Templates::Draft(*controller, window).c_str(), stdout);
    return 0;
}
