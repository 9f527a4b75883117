#include <cstdio>

#include "engine/Scene.h"
#include "engine/ui/Templates.h"

// uitemplate [CONTROLLER [WINDOW]]
int main(int count, char** arguments) {
    using namespace engine;
    if (count < 2) {
        std::printf("uitemplate CONTROLLER [WINDOW] prints a first template for a window. Controllers:\n");
        for (const std::string& name : Templates::ComponentNames()) std::printf("  %s\n", name.c_str());
        return 0;
    }
    const std::string name = arguments[1];
    SceneObject* holder = SceneObject::CreateInactive("holder");
    auto* controller = dynamic_cast<Controller*>(Templates::AddComponentByName(*holder, name));
    if (!controller) {
        std::fprintf(stderr, "There is no controller \"%s\"; without arguments, all are listed.\n", name.c_str());
        return 1;
    }
    std::string window = count > 2 ? arguments[2] : name.substr(0, name.rfind("Controller"));
    std::fputs(Templates::Draft(*controller, window).c_str(), stdout);
    return 0;
}
