#include "media/avpack/mp4packet/SampleEntries.h"

namespace Norvale::Avpack::Mp4 {
namespace {

void entryHead(BoxWriter& out) {
    out.zeros(6);
    out.put16(1);  // the media data is in this file
}

// All of a visual entry but its end.
void visualFields(BoxWriter& out, const Track& track) {
    constexpr uint32_t k72Dpi = 72 << 16;
    entryHead(out);
    out.zeros(16);
    out.put16(track.width);
    out.put16(track.height);
    out.put32(k72Dpi);
    out.put32(k72Dpi);
    out.zeros(4);
    out.put16(1);   // frame in a sample
    out.zeros(32);  // name of the encoder
    out.put16(24);  // bits per pixel
}

}  // namespace

void visualEntry(BoxWriter& out, const Track& track) {
    visualFields(out, track);
    out.put16(0xFFFF);
}

void privateEntry(BoxWriter& out, const Track& track) {
    visualFields(out, track);
    out.put8(0xFF);
}

void soundEntry(BoxWriter& out, const Track& track) {
    const bool isQuickTime = track.traits & kQuickTime;
    entryHead(out);
    out.put16(isQuickTime);  // version
    out.zeros(6);
    out.put16(track.channels);
    out.put16(track.bitsPerSample);
    out.put16(isQuickTime ? 0xFFFE : 0);  // -2: compressed, with a variable rate
    out.put16(0);
    out.put32(track.timeScale << 16);
    if (!isQuickTime) return;
    out.put32(1024);  // samples in a packet
    out.zeros(8);
    out.put32(2);  // bytes of a sample
}

void avcC(BoxWriter& out, const Track& track) {
    out.put(track.config);
}

void esds(BoxWriter& out, const Track& track) {
    constexpr uint8_t kStream = 3, kDecoder = 4, kDecoderInfo = 5, kSync = 6;
    out.put32(0);
    const size_t stream = out.openDescriptor(kStream);
    out.put16(track.codec->frameType);
    out.put8(0x10);
    const size_t decoder = out.openDescriptor(kDecoder);
    out.put8(track.codec->objectType);
    out.put8(track.traits & kVideo ? 0x11 : 0x15);
    out.zeros(3 + 4 + 4);  // sizes and rates are not known
    if (!track.config.empty()) {
        const size_t info = out.openDescriptor(kDecoderInfo);
        out.put(track.config);
        out.closeDescriptor(info);
    }
    out.closeDescriptor(decoder);
    const size_t sync = out.openDescriptor(kSync);
    out.put8(2);  // as in every MP4 file
    out.closeDescriptor(sync);
    out.closeDescriptor(stream);
}

void frma(BoxWriter& out, const Track&) {
    out.putCode("mp4a");
}

}  // namespace Norvale::Avpack::Mp4
