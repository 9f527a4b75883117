/*
 * Reads and writes the system's clipboard through SDL, and does nothing where SDL's video part
 * isn't running.
 */
#include "engine/Clipboard.h"

#include <SDL.h>

#include "engine/graphics/Renderer.h"

namespace engine {

std::string ClipboardText() {
    char* text = Renderer::Mode() == RenderMode::Window ? SDL_GetClipboardText() : nullptr;
    const std::string copy = text ? text : "";
    // SDL allocated the text, so SDL must free it.
    SDL_free(text);
    return copy;
}

void CopyToClipboard(const std::string& text) {
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

}  // namespace engine
