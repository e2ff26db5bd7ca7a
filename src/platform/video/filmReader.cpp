/*
 * Decodes a Theora film from an Ogg file on a thread of its own and hands finished pictures to
 * whoever watches. work reads the headers, then decodes packet by packet, converts each new
 * picture to RGBA and queues it with put, which waits while three lie ahead. take removes the
 * pictures that are due and wakes it again. Both threads use the queue, the state, the end time
 * and allRead_, so these are touched only under guard_.
 */
#include "platform/video/inside/filmReader.h"
#include <cstdio>
#include <ogg/ogg.h>
#include <theora/theoradec.h>

filmReader::~filmReader() {
    thread_.request_stop();
    // The thread is joined when thread_ is destroyed after this body, so destruction waits for the
    // packet in hand.
    wake_.notify_all();
}
filmReader::states filmReader::state() const {
    const std::lock_guard lock(guard_);
    return state_;
}
void filmReader::set(states s) {
    const std::lock_guard lock(guard_);
    state_ = s;
}
bool filmReader::take(double time, image& into) {
    const std::lock_guard lock(guard_);
    bool any = false;
    // With pictures at 0, 0.04 and 0.08 a time of 0.05 yields the one at 0.04; the first is
    // overwritten, so a slow watcher skips pictures.
    for (; !ahead_.empty() && ahead_.front().at <= time; any = true) {
        into = std::move(ahead_.front().its);
        ahead_.pop_front();
    }
    if (any) wake_.notify_all();
    return any;
}
bool filmReader::isOver(double time) const {
    const std::lock_guard lock(guard_);
    // An empty queue alone may only mean that decoding is behind, and the last picture still has
    // its own length to stand.
    return allRead_ && ahead_.empty() && time >= end_;
}
void filmReader::put(picture p, std::stop_token stop) {
    constexpr std::size_t mostAhead = 3;
    std::unique_lock lock(guard_);
    // A stop request ends the wait too, even with a full queue. The picture is then still added,
    // and work leaves its loop at the next check.
    wake_.wait(lock, stop, [this] { return ahead_.size() < mostAhead; });
    ahead_.push_back(std::move(p));
}

namespace {

/// The packets of the first film in a file.
class packets {
public:
    explicit packets(const std::string& path) : file_(std::fopen(path.c_str(), "rb"), [](std::FILE* f) { return f ? std::fclose(f) : 0; }) { ogg_sync_init(&sync_); }
    ~packets() {
        if (found_) ogg_stream_clear(&stream_);
        ogg_sync_clear(&sync_);
    }
    packets(const packets&) = delete;
    // Takes what the stream has ready and reads another page when it has nothing or reports a gap.
    // The packet points into memory of the stream and is good only until the next call.
    bool next(ogg_packet& packet) {
        for (;;) {
            if (found_) if (const int got = ogg_stream_packetout(&stream_, &packet); got > 0) return true;
            if (!readPage()) return false;
        }
    }

private:
    bool readPage() {
        ogg_page page;
        // Feeds the file in pieces until a whole page has come together; a page may need several.
        // A file that could not be opened ends here like one that is used up.
        while (ogg_sync_pageout(&sync_, &page) != 1) {
            constexpr long piece = 16384;
            char* room = file_ ? ogg_sync_buffer(&sync_, piece) : nullptr;
            const std::size_t got = room ? std::fread(room, 1, piece, file_.get()) : 0;
            if (got == 0) return false;
            ogg_sync_wrote(&sync_, static_cast<long>(got));
        }
        if (!found_ && ogg_page_bos(&page)) {
            ogg_stream_init(&stream_, ogg_page_serialno(&page));
            ogg_stream_pagein(&stream_, &page);
            ogg_packet first;
            // The name follows one type byte, so seven bytes are needed. The packet is only peeked
            // at, because next must still deliver it as the first header.
            if (ogg_stream_packetpeek(&stream_, &first) == 1 && first.bytes > 6 && std::equal(first.packet + 1, first.packet + 7, "theora")) found_ = true;
            else ogg_stream_clear(&stream_);
        } else if (found_) ogg_stream_pagein(&stream_, &page);      // of other streams it takes nothing
        return true;
    }
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
    ogg_sync_state sync_;
    ogg_stream_state stream_;
    bool found_ = false;
};

struct headers {
    headers() { th_info_init(&info), th_comment_init(&comment); }
    // setup stays null until th_decode_headerin fills it, and th_setup_free accepts null.
    ~headers() { th_info_clear(&info), th_comment_clear(&comment), th_setup_free(setup); }
    headers(const headers&) = delete;
    th_info info;
    th_comment comment;
    th_setup_info* setup = nullptr;
};

std::uint8_t byte(int v) { return static_cast<std::uint8_t>(std::clamp(v >> 8, 0, 255)); }

/// The visible part, by BT.601 with its narrow range, in parts of 256.
image toImage(const th_info& info, const th_ycbcr_buffer& planes) {
    image made{static_cast<int>(info.pic_width), static_cast<int>(info.pic_height), {}};
    made.pixels.resize(static_cast<std::size_t>(made.width) * made.height * 4);
    // Shifts for the colour planes: 4:2:0 halves both directions, 4:2:2 only the width, 4:4:4
    // neither.
    const int across = info.pixel_fmt == TH_PF_444 ? 0 : 1, down = info.pixel_fmt == TH_PF_420 ? 1 : 0;
    std::uint8_t* to = made.pixels.data();
    for (int y = 0; y < made.height; ++y) {
        const int row = y + static_cast<int>(info.pic_y);
        const std::uint8_t *bright = planes[0].data + row * planes[0].stride, *blue = planes[1].data + (row >> down) * planes[1].stride, *red = planes[2].data + (row >> down) * planes[2].stride;
        for (int x = 0; x < made.width; ++x, to += 4) {
            // The 128 rounds to the nearest when byte divides by 256. Without colour, a brightness
            // of 16 gives 0 and 235 gives 255.
            const int column = x + static_cast<int>(info.pic_x), l = 298 * (bright[column] - 16) + 128, b = blue[column >> across] - 128, r = red[column >> across] - 128;
            to[0] = byte(l + 409 * r);
            to[1] = byte(l - 100 * b - 208 * r);
            to[2] = byte(l + 516 * b);
            to[3] = 255;
        }
    }
    return made;
}

}

void filmReader::work(const std::string& path, std::stop_token stop) {
    packets from(path);
    headers its;
    ogg_packet packet;
    bool hasPacket = from.next(packet);
    // The result is positive for each header and 0 at the first packet of picture data. That
    // packet stays in place, and the decoding loop starts with it.
    int read = 1;
    while (hasPacket && (read = th_decode_headerin(&its.info, &its.comment, &its.setup, &packet)) > 0) hasPacket = from.next(packet);
    constexpr ogg_uint32_t most = 4096;
    const bool isWhole = hasPacket && read == 0 && its.setup, hasPace = its.info.fps_numerator > 0 && its.info.fps_denominator > 0;
    // Checked before anything is allocated from these numbers: at 4096 by 4096 a converted picture
    // takes 64 MiB.
    const auto isSize = [](ogg_uint32_t pixels) { return pixels > 0 && pixels <= most; };
    const bool isSeen = isSize(its.info.pic_width) && isSize(its.info.pic_height);
    const bool isHeld = isSize(its.info.frame_width) && isSize(its.info.frame_height);     // with its margins
    const bool makesSense = isWhole && hasPace && isSeen && isHeld;
    const std::unique_ptr<th_dec_ctx, void (*)(th_dec_ctx*)> decoder(makesSense ? th_decode_alloc(&its.info, its.setup) : nullptr, [](th_dec_ctx* d) { th_decode_free(d); });
    // allRead_ stays false on this way out, so isOver never becomes true for a damaged film; state
    // has to be asked.
    if (!decoder) return set(states::damaged);
    set(states::open);
    const double length = static_cast<double>(its.info.fps_denominator) / its.info.fps_numerator;
    ogg_int64_t place = -1;
    for (; hasPacket && !stop.stop_requested(); hasPacket = from.next(packet)) {
        const int got = th_decode_packetin(decoder.get(), &packet, &place);
        if (got != 0 && got != TH_DUPFRAME) continue;      // a damaged picture is left out
        // This is the time at which the picture ends, so its start lies one length earlier: at 25
        // pictures a second the first runs from 0 to 0.04.
        const double until = th_granule_time(decoder.get(), place);
        th_ycbcr_buffer planes;
        if (got == 0 && th_decode_ycbcr_out(decoder.get(), planes) == 0) put({until - length, toImage(its.info, planes)}, stop);
        // Taken only after put has returned, as put locks the same mutex. A repeated picture
        // queues nothing but still moves the end.
        const std::lock_guard lock(guard_);
        end_ = std::max(end_, until);
    }
    const std::lock_guard lock(guard_);
    allRead_ = true;
}
