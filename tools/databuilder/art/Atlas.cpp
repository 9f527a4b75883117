/*
 * Packs drawings into textures and writes each page as PNG files with a JSON index. WritePages
 * hands each page to WritePage, which has the group drawn, cuts its pictures into runs and gives
 * each run to AddTexture. There the pictures are placed, pasted and freed, and their frames and
 * the texture are noted in PageFiles, which writes the index at the end. The order matters: a
 * frame takes its texture's number from the count of textures added before it. WriteTexture goes
 * round the packing for one picture that fills its texture.
 */
#include "art/Atlas.h"

#include <fmt/format.h>
#include <png.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <memory>
#include <span>
#include <utility>

#include "build/Parallel.h"

namespace databuilder {
namespace {

// Pixels with straight alpha. The colours of the edges continue into the transparent surroundings, because a scaled
// picture would get dark seams otherwise.
struct Texture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;

    void Paste(const Drawing& drawing, const Place& place) {
        // Cairo may still hold back drawing, so it is flushed before its memory is read directly.
        cairo_surface_flush(drawing.Surface());
        const unsigned char* data = cairo_image_surface_get_data(drawing.Surface());
        const int stride = cairo_image_surface_get_stride(drawing.Surface());
        for (int y = 0; y < drawing.Height(); y++) {
            const auto* row = reinterpret_cast<const uint32_t*>(data + size_t(y) * stride);
            uint8_t* to = &pixels[(size_t(place.y + y) * width + place.x) * 4];
            for (int x = 0; x < drawing.Width(); x++, to += 4) {
                const uint32_t alpha = row[x] >> 24;
                // Clear pixels stay all zero, which CarryEdgesOn takes as empty; skipping them
                // also keeps the code below from dividing by 0.
                if (!alpha) continue;
                // Cairo stores colours multiplied by alpha; this divides it out again, rounded. A
                // stored 64 at alpha 128 gives (64 * 255 + 64) / 128 = 128.
                const auto straight = [&](int shift) {
                    return uint8_t(std::min<uint32_t>(255, (((row[x] >> shift) & 255) * 255 + alpha / 2) / alpha));
                };
                to[0] = straight(16), to[1] = straight(8), to[2] = straight(0), to[3] = uint8_t(alpha);
            }
        }
    }

    // Reads the original lines: `above` and `here` are copies.
    void CarryEdgesOn() {
        const size_t stride = size_t(width) * 4;
        std::vector<uint8_t> above, here;
        for (int y = 0; y < height; y++) {
            uint8_t* line = &pixels[size_t(y) * stride];
            // The last line's copy moves to `above` before this line is copied. The line below
            // needs no copy, as it hasn't been changed yet.
            above.swap(here);
            here.assign(line, line + stride);
            const uint8_t* lines[] = {y > 0 ? above.data() : nullptr, here.data(),
                                      y + 1 < height ? line + stride : nullptr};
            for (int x = 0; x < width; x++) {
                uint8_t* pixel = line + size_t(x) * 4;
                // Only colours change and alpha stays 0, so the added border can't be seen. One
                // call reaches one pixel further, and pixels that an earlier call filled are
                // averaged again.
                if (pixel[3]) continue;
                int sum[3] = {}, count = 0;
                for (const uint8_t* near : lines)
                    for (int i = std::max(0, x - 1); near && i <= std::min(width - 1, x + 1); i++) {
                        const uint8_t* colour = near + size_t(i) * 4;
                        if (!colour[0] && !colour[1] && !colour[2] && !colour[3]) continue;
                        for (int c = 0; c < 3; c++) sum[c] += colour[c];
                        count++;
                    }
                for (int c = 0; count && c < 3; c++) pixel[c] = uint8_t(sum[c] / count);
            }
        }
    }

    // 64 steps a channel.
    void Coarsen() {
        // The first division cuts to a whole step from 0 to 63, so it doesn't cancel out with the
        // * 255: 100 becomes step 25 and then 101. Alpha is treated the same; 0 and 255 stay as
        // they are.
        for (auto& value : pixels) value = uint8_t((value * 63 + 127) / 255 * 255 / 63);
    }

    bool Write(const std::filesystem::path& path) const {
        const std::unique_ptr<FILE, int (*)(FILE*)> file(std::fopen(path.c_str(), "wb"), std::fclose);
        if (!file) return false;
        png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop info = png_create_info_struct(png);
        // libpng reports errors by jumping back to here, as if setjmp had returned a second time.
        // The file is closed by its pointer on each way out.
        if (setjmp(png_jmpbuf(png))) {
            png_destroy_write_struct(&png, &info);
            return false;
        }
        png_init_io(png, file.get());
        png_set_compression_level(png, 9);
        png_set_filter(png, 0, PNG_FILTER_NONE);  // smallest for flat colours, and by far the fastest
        png_set_IHDR(png, info, png_uint_32(width), png_uint_32(height), 8, PNG_COLOR_TYPE_RGBA, PNG_INTERLACE_NONE,
                     PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        png_write_info(png, info);
        for (int y = 0; y < height; y++) png_write_row(png, &pixels[size_t(y) * width * 4]);
        png_write_end(png, nullptr);
        png_destroy_write_struct(&png, &info);
        // Buffered bytes may fail to reach the disk only now, for example if it is full; the
        // result of fclose is dropped.
        return std::fflush(file.get()) == 0;
    }
};

std::string FrameText(const Drawing& drawing, const Place& place, size_t texture, double pixelsPerUnit) {
    std::string text =
        fmt::format(R"({{"name":"{}","x":{},"y":{},"w":{},"h":{},"originX":{:.6g},"originY":{:.6g})", drawing.name,
                    place.x, place.y, drawing.Width(), drawing.Height(), drawing.originX, drawing.originY);
    if (texture) text += fmt::format(R"(,"texture":{})", texture);
    // The page's scale holds for full detail, so a picture drawn at half of PIXELS_PER_UNIT gets
    // 50 on a page with 100.
    if (drawing.pixelsPerUnit != PIXELS_PER_UNIT)
        text += fmt::format(R"(,"pixelsPerUnit":{:.6g})", drawing.pixelsPerUnit / PIXELS_PER_UNIT * pixelsPerUnit);
    const auto& border = drawing.border;
    if (border != std::array<int, 4>{})
        text += fmt::format(R"(,"border":[{},{},{},{}])", border[0], border[1], border[2], border[3]);
    if (!drawing.anchors.empty()) {
        std::string places;
        for (const auto& [name, at] : drawing.anchors)
            places += fmt::format(R"({}"{}":[{:.6g},{:.6g}])", places.empty() ? "" : ",", name, at[0], at[1]);
        text += fmt::format(R"(,"anchors":{{{}}})", places);
    }
    return text + "}";
}

std::string ClipText(const Clip& clip) {
    std::string frames;
    for (const auto& frame : clip.frames) frames += (frames.empty() ? "\"" : ",\"") + frame + "\"";
    return fmt::format(R"({{"name":"{}","fps":{:.6g},"wrap":"{}","frames":[{}]}})", clip.name, clip.framesPerSecond,
                       clip.wrap, frames);
}

// An index and its textures.
class PageFiles {
  public:
    PageFiles(std::string name, double pixelsPerUnit, Output& output, Problems& problems)
        : m_name(std::move(name)), m_pixelsPerUnit(pixelsPerUnit), m_output(output), m_problems(problems) {}

    void Add(const Texture& texture) {
        // The first texture has the page's own name, the next ones get -2, -3 and so on. The index
        // names the files without their folder.
        const std::string name = m_name + (m_textures.empty() ? "" : fmt::format("-{}", m_textures.size() + 1));
        m_textures.push_back(fmt::format(R"("texture":"{}.png","width":{},"height":{})",
                                         std::filesystem::path(name).filename().string(), texture.width,
                                         texture.height));
        const auto picture = m_output.New(name + ".png");
        if (!texture.Write(picture)) ReportUnwritten(picture);
    }
    void AddFrame(const Drawing& drawing, const Place& place) {  // call it before the texture is added
        m_frames += (m_frames.empty() ? "\n" : ",\n") + FrameText(drawing, place, m_textures.size(), m_pixelsPerUnit);
    }
    void WriteIndex(const std::vector<Clip>& list) const {
        std::string more, clips;
        // The first texture is described in the index itself and the others in a list, so at least
        // one must have been added before.
        for (size_t i = 1; i < m_textures.size(); i++)
            more += fmt::format("{}{{{}}}", more.empty() ? "" : ",", m_textures[i]);
        if (!more.empty()) more = fmt::format("\"moreTextures\":[{}],\n", more);
        for (const Clip& clip : list) clips += (clips.empty() ? "\n" : ",\n") + ClipText(clip);
        const auto path = m_output.New(m_name + ".json");
        std::ofstream index(path);
        index << fmt::format("{{{},\"pixelsPerUnit\":{:.6g},\n{}\"frames\":[{}],\n\"clips\":[{}]}}\n",
                             m_textures.front(), m_pixelsPerUnit, more, m_frames, clips);
        if (!index.flush()) ReportUnwritten(path);
    }

  private:
    void ReportUnwritten(const std::filesystem::path& path) const {
        m_problems.Add(path.string(), "", "could not be written");
    }

    std::string m_name;
    double m_pixelsPerUnit;
    Output& m_output;
    Problems& m_problems;
    std::vector<std::string> m_textures;
    std::string m_frames;
};

// Packs the pictures into one texture, and frees them. Returns false if they are too many.
bool AddTexture(std::span<Drawing> pictures, Colours colours, PageFiles& files) {
    std::vector<std::pair<int, int>> sizes;
    for (const Drawing& picture : pictures) sizes.emplace_back(picture.Width(), picture.Height());
    std::vector<Place> places;
    if (!PackRectangles(sizes, places)) return false;
    Texture texture;
    for (size_t i = 0; i < pictures.size(); i++) {
        // Sizes are rounded up to multiples of 4 after the padding: a picture that ends at 111
        // needs 113, and gets 116.
        texture.width = std::max(texture.width, (places[i].x + pictures[i].Width() + ATLAS_PADDING + 3) & ~3);
        texture.height = std::max(texture.height, (places[i].y + pictures[i].Height() + ATLAS_PADDING + 3) & ~3);
    }
    texture.pixels.assign(size_t(texture.width) * texture.height * 4, 0);
    for (size_t i = 0; i < pictures.size(); i++) {
        texture.Paste(pictures[i], places[i]);
        // The frame is noted while the picture still has its name and size; the next line empties
        // it to free memory early.
        files.AddFrame(pictures[i], places[i]);
        pictures[i] = {};
    }
    // Each pass carries the colours one pixel on, so it takes as many passes as there are pixels
    // of padding.
    for (int i = 0; i < ATLAS_PADDING; i++) texture.CarryEdgesOn();
    if (colours == Colours::Coarse) texture.Coarsen();
    files.Add(texture);
    return true;
}

size_t AreaOf(const Drawing& picture) {
    return size_t(picture.Width() + 2 * ATLAS_PADDING) * (picture.Height() + 2 * ATLAS_PADDING);
}

void WritePage(const std::string& name, PictureGroup group, Colours colours, double pixelsPerUnit, Output& output,
               Problems& problems) {
    PageFiles files(name, pixelsPerUnit, output, problems);
    size_t left = 0;
    for (const Drawing& picture : group.pictures) left += AreaOf(picture);
    // Textures of about the same size, with the pictures in their order: a clip's are beside each other.
    size_t textures = group.inOneTexture ? 1 : left / TEXTURE_AREA + 1;
    std::span<Drawing> rest = group.pictures;
    do {
        // Each run takes pictures until it reaches its share of what is left, and the last takes
        // the rest. Ten pictures of 180000 make 1800000 / 786432 + 1 = 3 textures: the first share
        // is 600000, reached with 4 pictures, then 540000 with 3, and 3 remain.
        size_t count = 0, area = 0;
        for (; count < rest.size() && (textures == 1 || area < left / textures); count++) area += AreaOf(rest[count]);
        left -= area;
        if (!AddTexture(rest.first(count), colours, files))
            return problems.Add(name, "",
                                fmt::format("a group of pictures is too big for {} × {}", ATLAS_SIZE, HIGHEST_ATLAS));
        rest = rest.subspan(count);
        textures -= textures > 1;
    } while (!rest.empty());
    files.WriteIndex(group.clips);
}

}  // namespace

std::string PageName(const std::string& atlas, size_t page) {
    return page > 1 ? fmt::format("{}_{}", atlas, page) : atlas;
}

void WritePages(const std::vector<AtlasPage>& pages, Colours colours, double pixelsPerUnit, Output& output,
                Problems& problems) {
    // Each group is drawn inside its own task. Output and Problems are shared by the tasks, so
    // both must stand calls from several threads.
    InParallel(pages.size(),
               [&](size_t i) { WritePage(pages[i].name, pages[i].draw(), colours, pixelsPerUnit, output, problems); });
}

void WriteAtlases(const std::string& name, std::vector<PictureGroup> groups, Colours colours, double pixelsPerUnit,
                  Output& output, Problems& problems) {
    std::vector<AtlasPage> pages;
    // Empty groups don't use up a number: if the second of three is empty, the third is page 2.
    // The functions move their group out of `groups`, so each can be called once, and before this
    // function returns.
    for (PictureGroup& group : groups)
        if (!group.pictures.empty())
            pages.push_back({PageName(name, pages.size() + 1), [&group] { return std::move(group); }});
    WritePages(pages, colours, pixelsPerUnit, output, problems);
}

void WriteTexture(const Drawing& drawing, double pixelsPerUnit, Output& output, Problems& problems,
                  const std::string& folder) {
    // No padding, rounding or carried edges, since the picture has to meet the texture's borders
    // exactly.
    Texture texture{drawing.Width(), drawing.Height(), {}};
    texture.pixels.assign(size_t(texture.width) * texture.height * 4, 0);
    texture.Paste(drawing, {});
    PageFiles files(folder + drawing.name, pixelsPerUnit, output, problems);
    files.AddFrame(drawing, {});
    files.Add(texture);
    files.WriteIndex({});
}

}  // namespace databuilder
