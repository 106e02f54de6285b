#pragma once

#include "media/avpack/mp4packet/BoxWriter.h"
#include "media/avpack/mp4packet/Track.h"

namespace Norvale::Avpack::Mp4 {

// Writes the movie box, the index of a file: its tracks, and where each of their samples stands.
void writeMovie(BoxWriter& out, const Movie& movie);

}  // namespace Norvale::Avpack::Mp4
