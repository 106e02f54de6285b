#pragma once

#include "media/avpack/mp4packet/BoxWriter.h"
#include "media/avpack/mp4packet/Track.h"

// What stands in the boxes of a sample description, which tells a decoder how a track is coded.
namespace Norvale::Avpack::Mp4 {

void visualEntry(BoxWriter& out, const Track& track);   // avc1, mp4v, jpeg
void privateEntry(BoxWriter& out, const Track& track);  // NVAV
void soundEntry(BoxWriter& out, const Track& track);    // mp4a
void avcC(BoxWriter& out, const Track& track);
void esds(BoxWriter& out, const Track& track);
void frma(BoxWriter& out, const Track& track);

}  // namespace Norvale::Avpack::Mp4
