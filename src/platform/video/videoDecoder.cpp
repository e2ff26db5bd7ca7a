#include "platform/video/inside/videoDecoder.h"
#include <cstdio>
#include <ogg/ogg.h>
#include <theora/theoradec.h>

videoDecoder::~videoDecoder() {
    thread_.request_stop();
    wake_.notify_all();
}

videoDecoder::states videoDecoder::state() const {
    const std::lock_guard lock(mutex_);
    return state_;
}

void videoDecoder::setState(states s) {
    const std::lock_guard lock(mutex_);
    state_ = s;
}

bool videoDecoder::takeFrame(double time, image& into) {
    const std::lock_guard lock(mutex_);
    bool hasNewFrame = false;
    for (; !frames_.empty() && frames_.front().time <= time; hasNewFrame = true) {
        into = std::move(frames_.front().pixels);
        frames_.pop_front();
    }
    if (hasNewFrame) wake_.notify_all();
    return hasNewFrame;
}

bool videoDecoder::isOver(double time) const {
    const std::lock_guard lock(mutex_);
    return isFullyRead_ && frames_.empty() && time >= endTime_;
}

void videoDecoder::pushFrame(decodedFrame decoded, std::stop_token stop) {
    constexpr std::size_t maxQueuedFrames = 3;
    std::unique_lock lock(mutex_);
    wake_.wait(lock, stop, [this] { return frames_.size() < maxQueuedFrames; });
    frames_.push_back(std::move(decoded));
}

namespace {

/// The packets of the first film in a file.
class videoPacketReader {
public:
    explicit videoPacketReader(const std::string& path)
        : file_(std::fopen(path.c_str(), "rb"), [](std::FILE* f) { return f ? std::fclose(f) : 0; }) {
        ogg_sync_init(&sync_);
    }

    ~videoPacketReader() {
        if (hasStream_) ogg_stream_clear(&stream_);
        ogg_sync_clear(&sync_);
    }

    videoPacketReader(const videoPacketReader&) = delete;

    bool next(ogg_packet& packet) {
        for (;;) {
            if (hasStream_)
                if (const int got = ogg_stream_packetout(&stream_, &packet); got > 0) return true;
            if (!readPage()) return false;
        }
    }

private:
    bool readPage() {
        ogg_page page;
        while (ogg_sync_pageout(&sync_, &page) != 1) {
            constexpr long chunkSize = 16384;
            char* buffer = file_ ? ogg_sync_buffer(&sync_, chunkSize) : nullptr;
            const std::size_t bytesRead = buffer ? std::fread(buffer, 1, chunkSize, file_.get()) : 0;
            if (bytesRead == 0) return false;
            ogg_sync_wrote(&sync_, static_cast<long>(bytesRead));
        }
        if (!hasStream_ && ogg_page_bos(&page)) {
            ogg_stream_init(&stream_, ogg_page_serialno(&page));
            ogg_stream_pagein(&stream_, &page);
            ogg_packet first;
            if (ogg_stream_packetpeek(&stream_, &first) == 1 && first.bytes > 6 && std::equal(first.packet + 1, first.packet + 7, "theora"))
                hasStream_ = true;
            else ogg_stream_clear(&stream_);
        } else if (hasStream_) ogg_stream_pagein(&stream_, &page);  // of other streams it takes nothing
        return true;
    }

    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file_;
    ogg_sync_state sync_;
    ogg_stream_state stream_;
    bool hasStream_ = false;
};

struct theoraHeaders {
    theoraHeaders() { th_info_init(&info), th_comment_init(&comment); }

    ~theoraHeaders() { th_info_clear(&info), th_comment_clear(&comment), th_setup_free(setup); }

    theoraHeaders(const theoraHeaders&) = delete;
    th_info info;
    th_comment comment;
    th_setup_info* setup = nullptr;
};

std::uint8_t fixedPointToByte(int v) { return static_cast<std::uint8_t>(std::clamp(v >> 8, 0, 255)); }

/// The visible part, by BT.601 with its narrow range, in parts of 256.
image toImage(const th_info& info, const th_ycbcr_buffer& planes) {
    image picture{static_cast<int>(info.pic_width), static_cast<int>(info.pic_height), {}};
    picture.pixels.resize(static_cast<std::size_t>(picture.width) * picture.height * 4);
    const int chromaShiftX = info.pixel_fmt == TH_PF_444 ? 0 : 1, chromaShiftY = info.pixel_fmt == TH_PF_420 ? 1 : 0;
    std::uint8_t* pixel = picture.pixels.data();
    for (int y = 0; y < picture.height; ++y) {
        const int row = y + static_cast<int>(info.pic_y);
        const std::uint8_t *luma = planes[0].data + row * planes[0].stride, *cb = planes[1].data + (row >> chromaShiftY) * planes[1].stride,
                           *cr = planes[2].data + (row >> chromaShiftY) * planes[2].stride;
        for (int x = 0; x < picture.width; ++x, pixel += 4) {
            const int column = x + static_cast<int>(info.pic_x), scaledLuma = 298 * (luma[column] - 16) + 128,
                      blueDifference = cb[column >> chromaShiftX] - 128, redDifference = cr[column >> chromaShiftX] - 128;
            pixel[0] = fixedPointToByte(scaledLuma + 409 * redDifference);
            pixel[1] = fixedPointToByte(scaledLuma - 100 * blueDifference - 208 * redDifference);
            pixel[2] = fixedPointToByte(scaledLuma + 516 * blueDifference);
            pixel[3] = 255;
        }
    }
    return picture;
}

}

void videoDecoder::decode(const std::string& path, std::stop_token stop) {
    videoPacketReader reader(path);
    theoraHeaders theora;
    ogg_packet packet;
    bool hasPacket = reader.next(packet);
    int headerResult = 1;
    while (hasPacket && (headerResult = th_decode_headerin(&theora.info, &theora.comment, &theora.setup, &packet)) > 0)
        hasPacket = reader.next(packet);
    constexpr ogg_uint32_t maxSide = 4096;
    const bool hasAllHeaders = hasPacket && headerResult == 0 && theora.setup,
               hasFrameRate = theora.info.fps_numerator > 0 && theora.info.fps_denominator > 0;
    const auto isValidSide = [](ogg_uint32_t pixels) { return pixels > 0 && pixels <= maxSide; };
    const bool isPictureSizeValid = isValidSide(theora.info.pic_width) && isValidSide(theora.info.pic_height);
    const bool isFrameSizeValid = isValidSide(theora.info.frame_width) && isValidSide(theora.info.frame_height);  // with its margins
    const bool isSupported = hasAllHeaders && hasFrameRate && isPictureSizeValid && isFrameSizeValid;
    const std::unique_ptr<th_dec_ctx, void (*)(th_dec_ctx*)> decoder(isSupported ? th_decode_alloc(&theora.info, theora.setup) : nullptr,
            [](th_dec_ctx* d) { th_decode_free(d); });
    if (!decoder) return setState(states::failed);
    setState(states::open);
    const double frameDuration = static_cast<double>(theora.info.fps_denominator) / theora.info.fps_numerator;
    ogg_int64_t granule = -1;
    for (; hasPacket && !stop.stop_requested(); hasPacket = reader.next(packet)) {
        const int result = th_decode_packetin(decoder.get(), &packet, &granule);
        if (result != 0 && result != TH_DUPFRAME) continue;  // a damaged picture is left out
        const double endTime = th_granule_time(decoder.get(), granule);
        th_ycbcr_buffer planes;
        if (result == 0 && th_decode_ycbcr_out(decoder.get(), planes) == 0)
            pushFrame({endTime - frameDuration, toImage(theora.info, planes)}, stop);
        const std::lock_guard lock(mutex_);
        endTime_ = std::max(endTime_, endTime);
    }
    const std::lock_guard lock(mutex_);
    isFullyRead_ = true;
}
