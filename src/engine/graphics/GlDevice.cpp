/*
 * Opens the window and the OpenGL context and prepares the one shader program, the vertex layout
 * and the blending that all batches share. StartGlDevice runs the steps in order: video, window
 * and context, function pointers, program, buffers. Everything it obtains lives in s_device, and
 * the ready flag, set last, is what lets Gl() hand out the functions. StopGlDevice undoes it all,
 * also after a start that failed halfway, and the count of starts survives it.
 */
#include "engine/graphics/GlDevice.h"

#include <SDL.h>
#include <fmt/format.h>

#include <clocale>
#include <cstdlib>
#include <optional>
#include <string>
#include <string_view>

#include "engine/Report.h"
#include "engine/graphics/Gl.h"
#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

// The functions are stored by value, so the pointer that Gl() returns stays the same over
// restarts. A view of -1 is a location that OpenGL ignores.
struct GlDeviceState {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    GlFunctions functions;
    bool ready = false, isWithheld = false;
    uint32_t starts = 0;
    GLint view = -1;
};
GlDeviceState s_device;

// Textures hold colour times alpha. A vertex's glow is added in proportion to the texture's alpha, and glow.a = 1 takes
// the alpha out of the result, which turns the one blend function into an adding one.
constexpr const char* VERTEX_SHADER = R"(
uniform vec4 u_view;
attribute vec2 a_position;
attribute vec2 a_uv;
attribute vec4 a_color;
attribute vec4 a_glow;
varying vec2 v_uv;
varying vec4 v_color;
varying vec4 v_glow;
void main() {
    v_uv = a_uv;
    v_color = vec4(a_color.rgb * a_color.a, a_color.a * (1.0 - a_glow.a));
    v_glow = vec4(a_glow.rgb * a_color.a, 0.0);
    gl_Position = vec4(a_position * u_view.xy + u_view.zw, 0.0, 1.0);
})";

// Embedded OpenGL has no default float precision in fragment shaders and offers the high one only
// optionally, while the desktop's old shader language doesn't know the statement. The conditions
// let one source compile on both.
constexpr const char* FRAGMENT_SHADER = R"(
#ifdef GL_ES
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
#endif
uniform sampler2D u_texture;
varying vec2 v_uv;
varying vec4 v_color;
varying vec4 v_glow;
void main() {
    vec4 texel = texture2D(u_texture, v_uv);
    gl_FragColor = texel * v_color + texel.a * v_glow;
})";

// Needs a current context, since the addresses may depend on it. One missing function makes the
// whole result false, so callers never have to test a single pointer.
bool LoadGlFunctions(GlFunctions& functions) {
    bool complete = true;
#define ENGINE_GL_LOAD(type, name)                                              \
    functions.name = reinterpret_cast<type>(SDL_GL_GetProcAddress("gl" #name)); \
    complete = complete && functions.name;
    ENGINE_GL_FUNCTIONS(ENGINE_GL_LOAD)
#undef ENGINE_GL_LOAD
    return complete;
}

// Returns 0 on failure, which OpenGL never uses for a shader. The log starts out empty in case the
// driver writes nothing, and is cut to fit its buffer.
GLuint CompileGlShader(GLenum kind, const char* source) {
    const GlFunctions& gl = s_device.functions;
    const GLuint shader = gl.CreateShader(kind);
    gl.ShaderSource(shader, 1, &source, nullptr);
    gl.CompileShader(shader);
    GLint compiled = 0;
    gl.GetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled) return shader;
    char log[1024] = "";
    gl.GetShaderInfoLog(shader, sizeof log, nullptr, log);
    Report(Severity::Error, fmt::format("A shader doesn't compile: {}", log));
    return 0;
}

bool StartGlProgram() {
    const GlFunctions& gl = s_device.functions;
    const GLuint vertex = CompileGlShader(GL_VERTEX_SHADER, VERTEX_SHADER);
    const GLuint fragment = CompileGlShader(GL_FRAGMENT_SHADER, FRAGMENT_SHADER);
    if (!vertex || !fragment) return false;
    const GLuint program = gl.CreateProgram();
    gl.AttachShader(program, vertex);
    gl.AttachShader(program, fragment);
    // The places 0 to 3 must match those in StartGlBuffers. Binding them takes effect only at
    // linking, so it has to come first.
    GLuint place = 0;
    for (const char* name : {"a_position", "a_uv", "a_color", "a_glow"}) gl.BindAttribLocation(program, place++, name);
    gl.LinkProgram(program);
    GLint linked = 0;
    gl.GetProgramiv(program, GL_LINK_STATUS, &linked);
    if (!linked) return false;
    // Uniforms are set on the program in use, so this precedes the next line, which points the
    // sampler at texture unit 0. The program stays in use for SetGlView.
    gl.UseProgram(program);
    gl.Uniform1i(gl.GetUniformLocation(program, "u_texture"), 0);
    s_device.view = gl.GetUniformLocation(program, "u_view");
    return true;
}

void StartGlBuffers() {
    const GlFunctions& gl = s_device.functions;
    GLuint buffers[2];
    gl.GenBuffers(2, buffers);
    // Both buffers stay bound and their names aren't kept. An attribute pointer records the array
    // buffer bound at that moment, so the binding must precede the calls below, whose offsets then
    // count from the buffer's start.
    gl.BindBuffer(GL_ARRAY_BUFFER, buffers[0]);
    gl.BindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers[1]);
    const auto attribute = [&](GLuint place, GLint count, GLenum type, GLboolean normalized, size_t offset) {
        gl.EnableVertexAttribArray(place);
        gl.VertexAttribPointer(place, count, type, normalized, sizeof(Vertex), reinterpret_cast<const void*>(offset));
    };
    attribute(0, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, position));
    attribute(1, 2, GL_FLOAT, GL_FALSE, offsetof(Vertex, uv));
    // Normalized bytes reach the shader as 0 to 1: 255 becomes 1.0.
    attribute(2, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, color));
    attribute(3, 4, GL_UNSIGNED_BYTE, GL_TRUE, offsetof(Vertex, glow));
    gl.Enable(GL_BLEND);
    // The colours already contain their alpha, so the source isn't multiplied again. White at half
    // alpha arrives as 0.5 in all channels and adds 0.5 to half of what is there.
    gl.BlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    // By default rows are padded to multiples of 4 bytes: a row of 5 one-byte pixels would be
    // taken for 8 bytes.
    gl.PixelStorei(GL_UNPACK_ALIGNMENT, 1);
    gl.PixelStorei(GL_PACK_ALIGNMENT, 1);
}

// Tries one kind of context, embedded 2.0 or desktop 2.1. The attributes must be set before the
// window is created. On failure both handles are null again, so that the caller can try the other
// kind from a clean state.
bool CreateGlWindow(const RendererOptions& options, bool embedded) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, embedded ? SDL_GL_CONTEXT_PROFILE_ES : 0);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, embedded ? 0 : 1);
    Uint32 flags = SDL_WINDOW_OPENGL;
    if (options.mode == RenderMode::Window) flags |= SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI;
    if (options.fullscreen) flags |= SDL_WINDOW_FULLSCREEN_DESKTOP;
    s_device.window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                       options.width, options.height, flags);
    if (s_device.window) s_device.context = SDL_GL_CreateContext(s_device.window);
    if (s_device.context && LoadGlFunctions(s_device.functions)) return true;
    if (s_device.context) SDL_GL_DeleteContext(s_device.context);
    if (s_device.window) SDL_DestroyWindow(s_device.window);
    s_device.context = nullptr;
    s_device.window = nullptr;
    return false;
}

bool IsLocaleInstalled() {
    // Copied, because the next setlocale call may overwrite the string that this one returns.
    const std::string current = std::setlocale(LC_ALL, nullptr);
    const bool isInstalled = std::setlocale(LC_ALL, "") != nullptr;
    std::setlocale(LC_ALL, current.c_str());
    return isInstalled;
}

// SDL looks up the user's locale when it opens the keyboard. If that isn't installed, X11 would pass on ASCII letters
// only, so C.UTF-8 stands in for it.
bool StartVideo() {
    constexpr const char* VARIABLE = "LC_ALL";
    if (IsLocaleInstalled()) return SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    const char* set = std::getenv(VARIABLE);
    // Copied before setenv, which may invalidate the pointer from getenv. The optional keeps a
    // variable that wasn't set apart from one that is set but empty, so that the environment ends
    // up exactly as it was.
    const std::optional<std::string> before = set ? std::optional<std::string>(set) : std::nullopt;
    setenv(VARIABLE, "C.UTF-8", 1);
    const bool started = SDL_InitSubSystem(SDL_INIT_VIDEO) == 0;
    before ? setenv(VARIABLE, before->c_str(), 1) : unsetenv(VARIABLE);
    return started;
}

// Without a display SDL opens a window that nobody sees.
bool HasDisplay() {
    // Valid only once video has started, as the name is null before that. StartGlDevice therefore
    // checks its started flag first.
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    // Whoever names a driver in the environment gets it, even one without a visible window.
    if (std::getenv("SDL_VIDEODRIVER") || (driver != "offscreen" && driver != "dummy")) return true;
    // Puts the reason where StartGlDevice's report picks it up.
    SDL_SetError("there is no display");
    return false;
}

}  // namespace

const GlFunctions* Gl() {
    return s_device.ready ? &s_device.functions : nullptr;
}
uint32_t GlDevice() {
    return s_device.starts;
}
SDL_Window* GlWindow() {
    return s_device.window;
}

void WithholdGlDevice(bool isWithheld) {
    s_device.isWithheld = isWithheld;
}

bool StartGlDevice(const RendererOptions& options) {
    // Success without a device: ready stays false, so Gl() keeps returning nullptr and callers
    // must cope with that.
    if (s_device.isWithheld) return true;
    // The hints have to be set before StartVideo, which is when SDL chooses its driver.
    if (options.mode == RenderMode::Offscreen) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    // Keeps SDL from also reporting touches as mouse events, and the reverse.
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    const bool started = StartVideo();
    const bool isSeen = started && (options.mode == RenderMode::Offscreen || HasDisplay());
    // The desktop context is tried only if the embedded one fails.
    if (!isSeen || (!CreateGlWindow(options, true) && !CreateGlWindow(options, false))) {
        Report(
            Severity::Error,
            fmt::format("Nothing can be drawn: {}. A display and OpenGL (Debian package libgl1-mesa-dri) are needed.",
                        SDL_GetError()));
        if (started) SDL_QuitSubSystem(SDL_INIT_VIDEO);
        return false;
    }
    // Raised as soon as there is a new context, so that handles from an earlier one can be told
    // apart.
    ++s_device.starts;
    if (!StartGlProgram()) {
        // The window exists by now, so this cleans up fully although ready was never set.
        StopGlDevice();
        return false;
    }
    StartGlBuffers();
    SDL_GL_SetSwapInterval(options.waitForDisplay && options.mode == RenderMode::Window ? 1 : 0);
    s_device.ready = true;
    return true;
}

void StopGlDevice() {
    // Makes a second call, or one after a withheld or failed start, do nothing.
    if (!s_device.window) return;
    s_device.ready = false;
    SDL_GL_DeleteContext(s_device.context);  // and with it everything that was made in it
    SDL_DestroyWindow(s_device.window);
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
    s_device.context = nullptr;
    s_device.window = nullptr;
}

// Needs a started device, because it calls the function without testing ready. For a view 800 wide
// that starts at 0, a scale of 0.0025 and an offset of -1 map 0 to -1 and 800 to 1.
void SetGlView(float scaleX, float scaleY, float offsetX, float offsetY) {
    s_device.functions.Uniform4f(s_device.view, scaleX, scaleY, offsetX, offsetY);
}

std::string GlText(unsigned name) {
    // Without a device, or for a name that the driver rejects, the result is an empty string.
    const GLubyte* text = s_device.ready ? s_device.functions.GetString(name) : nullptr;
    return text ? reinterpret_cast<const char*>(text) : "";
}

}  // namespace engine

#if __has_feature(address_sanitizer)
// The graphics driver never frees some of its memory. If SDL could unload the driver, the leak sanitizer would report
// that memory, and no suppression could match it by the driver's name.
extern "C" int dlclose(void*) noexcept {
    // Zero tells the caller that closing succeeded, though the library stays loaded.
    return 0;
}
#endif
