#include "engine/graphics/PngRows.h"

#include <png.h>

#include <csetjmp>
#include <cstring>

namespace engine {
namespace {

struct PngSource {
    const uint8_t* next;
    size_t left;
};

void ReadPngBytes(png_structp png, png_bytep to, png_size_t count) {
    auto* source = static_cast<PngSource*>(png_get_io_ptr(png));
    if (count > source->left) png_error(png, "the file ends early");
    std::memcpy(to, source->next, count);
    source->next += count;
    source->left -= count;
}

// The decoder that is tried next reports what is wrong.
void FailSilently(png_structp png, png_const_charp) {
    png_longjmp(png, 1);
}
void IgnoreWarning(png_structp, png_const_charp) {}

}  // namespace

// An error jumps back into this function, past all that libpng has on the stack: it has no object with a destructor.
bool ReadPngRows(std::span<const uint8_t> bytes, std::span<uint8_t* const> rows) {
    PngSource source{bytes.data(), bytes.size()};
    png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, FailSilently, IgnoreWarning);
    png_infop info = png ? png_create_info_struct(png) : nullptr;
    if (!info || setjmp(png_jmpbuf(png))) {
        png_destroy_read_struct(&png, &info, nullptr);
        return false;
    }
    png_set_read_fn(png, &source, ReadPngBytes);
    png_read_info(png, info);
    png_set_strip_16(png);
    png_set_expand(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 255, PNG_FILLER_AFTER);
    png_set_interlace_handling(png);
    png_read_update_info(png, info);
    const bool fits = png_get_image_height(png, info) == rows.size() &&
                      png_get_rowbytes(png, info) == size_t{png_get_image_width(png, info)} * 4;
    if (fits) png_read_image(png, const_cast<png_bytepp>(rows.data()));
    png_destroy_read_struct(&png, &info, nullptr);
    return fits;
}

}  // namespace engine
