/*
 * Converts between pictures in memory and PNG or JPEG files. Decoding has two stages, both in
 * `imageDecoder`: its constructor reads no more than the header, and `decode` then fills a buffer
 * that the caller has sized from it. `decodeImage` checks the limits between the two, before
 * memory is taken for the pixels. Faults in a file end as a width of 0 or a false result, not as
 * exceptions.
 */
#include "platform/graphics/image.h"
#include <png.h>
#include <span>
#include <turbojpeg.h>

std::vector<std::uint8_t> encodePng(const image& picture) {
    std::vector<std::uint8_t> rgb, out;
    if (picture.width <= 0 || picture.height <= 0) return out;
    rgb.reserve(picture.pixels.size() / 4 * 3);
    // Alpha is left out, three bytes of each four are kept.
    for (std::size_t p = 0; p + 3 < picture.pixels.size(); p += 4) rgb.insert(rgb.end(), &picture.pixels[p], &picture.pixels[p] + 3);
    png_image png{.version = PNG_IMAGE_VERSION,
            .width = png_uint_32(picture.width),
            .height = png_uint_32(picture.height),
            .format = PNG_FORMAT_RGB,
            .flags = PNG_IMAGE_FLAG_FAST};
    // An upper bound for the file's size; the write puts the real one into `size`, to which the
    // buffer is then cut. A failed write gives an empty result.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(png);
    out.resize(size);
    out.resize(png_image_write_to_memory(&png, out.data(), &size, 0, rgb.data(), 0, nullptr) ? size : 0);
    return out;
}

namespace {
/// With libpng's older interface: the simplified one changes colours by the file's gamma, and mixes up rows of 16 bits that are interlaced.
class imageDecoder {
public:
    int width = 0, height = 0;  // as the file says; 0 when it is no picture

    explicit imageDecoder(const std::vector<std::uint8_t>& file) : file_(file), isPng_(file.size() > 8 && !png_sig_cmp(file.data(), 0, 8)) {
        int sampling, colourSpace;
        if (!isPng_) tjDecompressHeader3(jpeg_, file.data(), file.size(), &width, &height, &sampling, &colourSpace);
        else if (!setjmp(png_jmpbuf(png_))) {
            png_set_read_fn(png_, &unread_, [](png_struct* png, std::uint8_t* to, std::size_t size) {
                auto& unread = *static_cast<std::span<const std::uint8_t>*>(png_get_io_ptr(png));
                // Without this check a file that was cut short would be read past its end.
                if (size > unread.size()) png_error(png, "cut");
                std::copy_n(unread.data(), size, to);
                unread = unread.subspan(size);
            });
            png_set_keep_unknown_chunks(png_, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);  // texts and the like
            png_read_info(png_, info_);
            width = static_cast<int>(png_get_image_width(png_, info_)), height = static_cast<int>(png_get_image_height(png_, info_));
        }
    }

    // libpng holds the address of `unread_`, and the destructor frees the handles, so a copy would
    // share the first one's reading position and free everything twice.
    imageDecoder(const imageDecoder&) = delete;

    std::size_t pixelCount() const { return static_cast<std::size_t>(width) * height; }

    ~imageDecoder() { png_destroy_read_struct(&png_, &info_, nullptr), tjDestroy(jpeg_); }

    // `to` must hold four bytes for each pixel, all zero, and must not be empty: the JPEG branch
    // judges success by its last byte.
    bool decode(std::vector<std::uint8_t>& to) {
        if (!isPng_) {
            const int errorCode =
                    tjDecompress2(jpeg_, file_.data(), file_.size(), to.data(), width, 0, height, TJPF_RGBA, TJFLAG_LIMITSCANS);
            const bool isTruncated =
                    errorCode && std::string_view(tjGetErrorStr2(jpeg_)).starts_with("Premature end");  // others are harmless
            return to.back() && !isTruncated;  // read to the last pixel, which is opaque then
        }
        // A new jump target is needed, since the constructor that set the last one has returned.
        if (setjmp(png_jmpbuf(png_))) return false;
        // Brings every kind of PNG to four bytes a pixel: palettes and few bits are expanded, 16
        // bits cut to 8, grey spread to three channels, and an alpha of 255 added where there is
        // none.
        png_set_expand(png_), png_set_strip_16(png_), png_set_gray_to_rgb(png_), png_set_add_alpha(png_, 255, PNG_FILLER_AFTER);
        // Interlaced files take several passes over the same rows, each filling in more pixels, so
        // the buffer must stay as it is between them.
        for (int passes = png_set_interlace_handling(png_); passes--;)
            for (std::size_t rowStart = 0; rowStart < to.size(); rowStart += to.size() / height) png_read_row(png_, &to[rowStart], nullptr);
        return true;
    }
private:
    // Held by reference, so the file must outlive the decoder. The order of these fields matters:
    // `unread_` is made from `file_`, and `info_` from `png_`.
    const std::vector<std::uint8_t>& file_;
    std::span<const std::uint8_t> unread_ = file_;
    bool isPng_;
    png_struct* png_ = png_create_read_struct(
            PNG_LIBPNG_VER_STRING, nullptr, [](png_struct* png, const char*) { png_longjmp(png, 1); }, [](png_struct*, const char*) {});
    png_info* info_ = png_create_info_struct(png_);
    tjhandle jpeg_ = tjInitDecompress();
};
}

std::size_t pixelCountOf(const std::vector<std::uint8_t>& file) { return imageDecoder(file).pixelCount(); }

std::optional<image> decodeImage(const std::vector<std::uint8_t>& file, std::size_t maxPixels, std::string* fault) {
    const auto refuse = [fault](const char* why) {
        if (fault) *fault = why;
        return std::nullopt;
    };
    imageDecoder decoder(file);
    // Both limits apply: 16384 by 4096 is exactly the default number of pixels and passes, while
    // 20000 by 1 is refused for its side.
    if (decoder.pixelCount() > maxPixels || std::max(decoder.width, decoder.height) > 16384) return refuse("it is too large");
    image r{decoder.width, decoder.height, std::vector<std::uint8_t>(decoder.pixelCount() * 4)};
    // What is no picture has no pixels and stops here, before `decode` would look at the last byte
    // of an empty buffer.
    if (r.pixels.empty() || !decoder.decode(r.pixels)) return refuse("it is damaged, or neither PNG nor JPEG");
    return r;
}
