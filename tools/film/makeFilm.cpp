// makeFilm OUT.ogv PICTURES_A_SECOND FRAME.png …: joins pictures of the game, `antipode --film FOLDER`, into a film of half their size.
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <memory>
#include <png.h>
#include <string>
#include <theora/theoraenc.h>
#include <vector>

struct picture {
    int width = 0, height = 0;
    std::vector<unsigned char> pixels;
};

static picture readPng(const char* path) {
    png_image from{};
    from.version = PNG_IMAGE_VERSION;
    picture made;
    if (!png_image_begin_read_from_file(&from, path)) return made;
    from.format = PNG_FORMAT_RGB;
    made.pixels.resize(PNG_IMAGE_SIZE(from));
    if (!png_image_finish_read(&from, nullptr, made.pixels.data(), 0, nullptr)) return {};
    made.width = static_cast<int>(from.width) / 2, made.height = static_cast<int>(from.height) / 2;
    std::vector<unsigned char> half(made.width * made.height * 3);
    for (int y = 0; y < made.height; ++y)
        for (int x = 0; x < made.width * 3; ++x) {
            const unsigned char* c = &made.pixels[(y * 2 * from.width + x / 3 * 2) * 3 + x % 3];
            half[y * made.width * 3 + x] = static_cast<unsigned char>((c[0] + c[3] + c[from.width * 3] + c[from.width * 3 + 3]) / 4);
        }
    made.pixels = std::move(half);
    return made;
}

int main(int count, char** words) {
    if (count < 4) return std::fputs("makeFilm OUT.ogv PICTURES_A_SECOND FRAME.png ...\n", stderr), 2;
    const picture first = readPng(words[3]);
    if (first.width < 16) return std::fprintf(stderr, "%s is no picture\n", words[3]), 1;
    const int width = (first.width + 15) / 16 * 16, height = (first.height + 15) / 16 * 16;  // the encoder wants whole blocks
    th_info info;
    th_info_init(&info);
    info.frame_width = width, info.frame_height = height;
    info.pic_width = first.width, info.pic_height = first.height;
    info.fps_numerator = std::atoi(words[2]), info.fps_denominator = 1;
    info.pixel_fmt = TH_PF_420;
    info.quality = 40;
    info.keyframe_granule_shift = 6;
    const std::unique_ptr<th_enc_ctx, void (*)(th_enc_ctx*)> encoder(th_encode_alloc(&info), th_encode_free);
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> out(std::fopen(words[1], "wb"), std::fclose);
    if (!encoder || !out) return std::fputs("the film can't be made\n", stderr), 1;
    ogg_stream_state stream;
    ogg_stream_init(&stream, 1);
    const auto write = [&](bool all) {
        for (ogg_page page; all ? ogg_stream_flush(&stream, &page) : ogg_stream_pageout(&stream, &page);) {
            std::fwrite(page.header, 1, page.header_len, out.get());
            std::fwrite(page.body, 1, page.body_len, out.get());
        }
    };
    th_comment comment;
    th_comment_init(&comment);
    ogg_packet packet;
    for (bool isFirst = true; th_encode_flushheader(encoder.get(), &comment, &packet) > 0; isFirst = false) {
        ogg_stream_packetin(&stream, &packet);
        if (isFirst) write(true);
    }
    write(true);
    std::vector<unsigned char> luma(width * height), cb(width * height / 4), cr(width * height / 4);
    for (int n = 3; n < count; ++n) {
        const picture p = n == 3 ? first : readPng(words[n]);
        if (p.width != first.width || p.height != first.height) return std::fprintf(stderr, "%s has another size\n", words[n]), 1;
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x) {
                const unsigned char* c = &p.pixels[(std::min(y, p.height - 1) * p.width + std::min(x, p.width - 1)) * 3];
                luma[y * width + x] = static_cast<unsigned char>(16 + (66 * c[0] + 129 * c[1] + 25 * c[2] + 128) / 256);
                if (x % 2 || y % 2) continue;
                cb[y / 2 * (width / 2) + x / 2] = static_cast<unsigned char>(128 + (-38 * c[0] - 74 * c[1] + 112 * c[2] + 128) / 256);
                cr[y / 2 * (width / 2) + x / 2] = static_cast<unsigned char>(128 + (112 * c[0] - 94 * c[1] - 18 * c[2] + 128) / 256);
            }
        th_ycbcr_buffer planes = {{width, height, width, luma.data()}, {width / 2, height / 2, width / 2, cb.data()},
                {width / 2, height / 2, width / 2, cr.data()}};
        th_encode_ycbcr_in(encoder.get(), planes);
        while (th_encode_packetout(encoder.get(), n + 1 == count, &packet) > 0) ogg_stream_packetin(&stream, &packet), write(false);
    }
    write(true);
    ogg_stream_clear(&stream);
    th_comment_clear(&comment);
    th_info_clear(&info);
}
