/*
 * Opens font files with FreeType on first use and answers questions about single characters from
 * them: which face has a glyph, how wide it is, how a pair is kerned, and what it looks like as a
 * bitmap. All functions share s_fonts and reach the faces through Faces(), which loads them
 * lazily. A Glyph names its face by position in that list, so it only has meaning until
 * SetFontFiles replaces the list. Callers that keep results compare Generation() to notice this.
 */
#include "engine/text/FontFace.h"

#include <fmt/format.h>
#include <ft2build.h>

#include <unordered_map>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H

#include "engine/Report.h"
#include "engine/text/Font.h"

namespace engine {
namespace {

struct FontState {
    FontFiles files;
    FT_Library library = nullptr;
    std::vector<FT_Face> faces;  // regular, bold, then the fall-backs; a missing one is null
    // Index 0 holds the regular glyphs and index 1 the bold ones. Characters that no font has are
    // kept too, so they are searched for only once.
    std::unordered_map<char32_t, FontFaces::Glyph> glyphs[2];
    bool loaded = false;
    uint32_t generation = 1;
};
FontState s_fonts;

FT_Face OpenFace(const std::string& path) {
    FT_Face face = nullptr;
    if (FT_New_Face(s_fonts.library, path.c_str(), 0, &face) == 0 && FT_IS_SCALABLE(face)) return face;
    // A face that opened but holds only bitmaps is refused, and has to be closed here because
    // nobody else gets the pointer.
    if (face) FT_Done_Face(face);
    Report(Severity::Error, fmt::format("Can't read the font \"{}\"", path));
    return nullptr;
}

const std::vector<FT_Face>& Faces() {
    if (s_fonts.loaded) return s_fonts.faces;
    // Set before anything can fail, so a missing library or file is reported once and not tried
    // again for each character. SetFontFiles clears it.
    s_fonts.loaded = true;
    if (!s_fonts.library && FT_Init_FreeType(&s_fonts.library) != 0) {
        Report(Severity::Error, "Can't start the font library");
        return s_fonts.faces;
    }
    // A file that fails still takes its place as null. That keeps regular at 0, bold at 1 and the
    // fall-backs from 2 on.
    s_fonts.faces = {OpenFace(s_fonts.files.regular), OpenFace(s_fonts.files.bold)};
    for (const std::string& path : s_fonts.files.fallbacks) s_fonts.faces.push_back(OpenFace(path));
    return s_fonts.faces;
}

FontFaces::Glyph MakeGlyph(uint16_t face, uint32_t index) {
    FT_Fixed advance = 0;
    const FT_Face font = Faces()[face];
    // Without scaling the advance comes in font units: 1024 of 2048 units to the em give 0.5. If
    // loading fails the glyph has no width.
    if (FT_Load_Glyph(font, index, FT_LOAD_NO_SCALE) == 0) advance = font->glyph->metrics.horiAdvance;
    return {face, index, static_cast<float>(advance) / static_cast<float>(font->units_per_EM)};
}

FontFaces::Glyph SearchGlyph(char32_t code, bool bold) {
    const auto& faces = Faces();
    const auto search = [&](uint16_t face) { return faces[face] ? FT_Get_Char_Index(faces[face], code) : 0; };
    const uint16_t first = bold ? 1 : 0;
    for (size_t i = 0; i < faces.size(); ++i) {
        // For bold, the exclusive or swaps the first two faces, so the order is 1, 0, 2, 3 and so
        // on. A character missing in bold is thus taken from the regular face before any
        // fall-back.
        const auto face = static_cast<uint16_t>(i < 2 ? i ^ first : i);
        if (const uint32_t index = search(face)) return MakeGlyph(face, index);
    }
    // The font's own sign for a missing character.
    for (const uint16_t face : {first, static_cast<uint16_t>(first ^ 1)})
        if (face < faces.size() && faces[face]) return MakeGlyph(face, 0);
    // Neither main face is open. The half em keeps some room for the character, and Render gives
    // an empty bitmap for it.
    return {0, 0, 0.5f};
}

GlyphBitmap CopyBitmap(const FT_BitmapGlyph glyph) {
    const FT_Bitmap& bitmap = glyph->bitmap;
    GlyphBitmap result{static_cast<int>(bitmap.width), static_cast<int>(bitmap.rows), glyph->left, glyph->top, {}};
    result.coverage.resize(static_cast<size_t>(result.width) * result.height);
    // FreeType may pad its rows, so the pitch can differ from the width. Copying row by row drops
    // the padding.
    for (int y = 0; y < result.height; ++y)
        std::copy_n(bitmap.buffer + static_cast<ptrdiff_t>(y) * bitmap.pitch, result.width,
                    result.coverage.begin() + static_cast<ptrdiff_t>(y) * result.width);
    return result;
}

void WidenGlyph(FT_Glyph& glyph, float pixels) {
    FT_Stroker stroker = nullptr;
    if (FT_Stroker_New(s_fonts.library, &stroker) != 0) return;
    FT_Stroker_Set(stroker, static_cast<FT_Fixed>(pixels * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    // Takes the outer border and replaces the glyph with it, destroying the old one. If this or
    // the stroker fails, the glyph keeps its plain shape.
    FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
    FT_Stroker_Done(stroker);
}

}  // namespace

const FontFiles& CurrentFontFiles() {
    return s_fonts.files;
}

void SetFontFiles(const FontFiles& files) {
    for (const FT_Face face : s_fonts.faces)
        if (face) FT_Done_Face(face);
    s_fonts.faces.clear();
    // Cached glyphs hold positions in the old face list, so they must go together with the faces.
    for (auto& glyphs : s_fonts.glyphs) glyphs.clear();
    s_fonts.files = files;
    s_fonts.loaded = false;
    ++s_fonts.generation;
}

namespace FontFaces {

const Glyph& Find(char32_t code, bool bold) {
    // Later insertions don't move the elements of an unordered_map, so the returned reference
    // stays good until SetFontFiles clears the map.
    const auto [place, isNew] = s_fonts.glyphs[bold].try_emplace(code);
    if (isNew) place->second = SearchGlyph(code, bold);
    return place->second;
}

float Kerning(const Glyph& left, const Glyph& right) {
    // Glyph indices mean something only within their own face, so pairs from two faces aren't
    // kerned.
    if (left.face != right.face || left.face >= Faces().size()) return 0;
    const FT_Face face = Faces()[left.face];
    FT_Vector distance{0, 0};
    if (!face || !FT_HAS_KERNING(face)) return 0;
    FT_Get_Kerning(face, left.index, right.index, FT_KERNING_UNSCALED, &distance);
    return static_cast<float>(distance.x) / static_cast<float>(face->units_per_EM);
}

float Ascender() {
    const FT_Face face = Faces().empty() ? nullptr : Faces()[0];
    return face ? static_cast<float>(face->ascender) / static_cast<float>(face->units_per_EM) : 0.93f;
}

float LineHeight() {
    const FT_Face face = Faces().empty() ? nullptr : Faces()[0];
    return face ? static_cast<float>(face->height) / static_cast<float>(face->units_per_EM) : 1.16f;
}

GlyphBitmap Render(const Glyph& glyph, float pixelSize, float shift, float outline) {
    // The size below is given in 1/64 points at 72 dots per inch, where a point is a pixel: 20.5
    // pixels become 1312.
    const FT_Face face = glyph.face < Faces().size() ? Faces()[glyph.face] : nullptr;
    FT_Glyph shape = nullptr;
    // Light hinting moves points up and down only: rows are sharp, and widths stay what the layout counted on.
    if (!face || FT_Set_Char_Size(face, 0, static_cast<FT_F26Dot6>(pixelSize * 64), 72, 72) != 0 ||
        FT_Load_Glyph(face, glyph.index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) != 0 ||
        FT_Get_Glyph(face->glyph, &shape) != 0)
        return {};
    // This must come before the conversion to a bitmap, since the stroker works on outlines.
    if (outline > 0) WidenGlyph(shape, outline);
    GlyphBitmap bitmap;
    FT_Vector origin{static_cast<FT_Pos>(shift * 64), 0};
    // On success the bitmap takes the place of the outline in `shape`, on failure the outline
    // stays. Either way one glyph is left to free.
    if (FT_Glyph_To_Bitmap(&shape, FT_RENDER_MODE_NORMAL, &origin, true) == 0)
        bitmap = CopyBitmap(reinterpret_cast<FT_BitmapGlyph>(shape));
    FT_Done_Glyph(shape);
    return bitmap;
}

uint32_t Generation() {
    return s_fonts.generation;
}

}  // namespace FontFaces
}  // namespace engine
