/*
 * Draws one-coloured emblems from SVG fragments. The constructor reads them from a JSON file and
 * is the one place that changes the map, so Draw can look them up from several threads without a
 * lock. ParsedEmblem wraps a fragment in a whole SVG document and keeps the parsed result.
 */
#include "art/Emblems.h"

#include <fmt/format.h>
#include <librsvg/rsvg.h>
#include <rapidjson/document.h>
#include <rapidjson/istreamwrapper.h>

#include <fstream>
#include <memory>

namespace databuilder {
namespace {

using Handle = std::shared_ptr<RsvgHandle>;

// Parsed drawings are kept per thread, because a handle serves one thread at a time.
Handle ParsedEmblem(const std::string& name, const std::string& body, Rgb colour) {
    // The key holds name, colour and opacity but not the body, so within a run a name must stand
    // for one body.
    static thread_local std::map<std::string, Handle> parsed;
    const std::string tint = fmt::format("#{:02x}{:02x}{:02x}", int(colour.r * 255 + 0.5), int(colour.g * 255 + 0.5),
                                         int(colour.b * 255 + 0.5));
    Handle& handle = parsed[name + tint + fmt::format("{:.2f}", colour.a)];
    if (!handle) {
        // The fragments paint in currentColor, which they inherit from this group.
        const std::string svg = fmt::format(
            R"(<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512"><g color="{}" opacity="{:.2f}">{}</g></svg>)",
            tint, colour.a, body);
        handle.reset(rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(svg.data()), svg.size(), nullptr),
                     [](RsvgHandle* old) {
                         // A shared_ptr calls its deleter for a null pointer too, which a failed
                         // parse leaves here.
                         if (old) g_object_unref(old);
                     });
    }
    return handle;
}

}  // namespace

Emblems::Emblems(const std::string& file, Problems& problems) {
    std::ifstream stream(file);
    rapidjson::IStreamWrapper wrapper(stream);
    rapidjson::Document document;
    document.ParseStream(wrapper);
    // The order matters, as HasMember needs an object. After a failure the map stays empty, even
    // without the cross.
    if (document.HasParseError() || !document.IsObject() || !document.HasMember("icons")) {
        problems.Add(file, "", "expected a JSON icon set with \"icons\" (tools/databuilder/emblems.py makes it)");
        return;
    }
    for (const auto& icon : document["icons"].GetObject())
        if (icon.value.HasMember("body") && icon.value["body"].IsString())
            m_bodies[icon.name.GetString()] = icon.value["body"].GetString();
    // A plain cross reads better at the size of a window's corner than the set's brush strokes.
    m_bodies["cross"] =
        R"(<path fill="none" stroke="currentColor" stroke-width="88" stroke-linecap="round" d="M128 128L384 384M384 128L128 384"/>)";
}

void Emblems::Draw(cairo_t* pen, const std::string& name, double x, double y, double size, Rgb colour) const {
    const auto body = m_bodies.find(name);
    if (body == m_bodies.end()) return;
    const Handle handle = ParsedEmblem(name, body->second, colour);
    if (!handle) return;
    cairo_save(pen);
    // The drawing's corner goes to the square's corner: size 64 at x 100 starts at 68, scaled by
    // 0.125.
    cairo_translate(pen, x - size / 2, y - size / 2);
    cairo_scale(pen, size / 512, size / 512);
    const RsvgRectangle viewport{0, 0, 512, 512};
    rsvg_handle_render_document(handle.get(), pen, &viewport, nullptr);
    cairo_restore(pen);
}

}  // namespace databuilder
