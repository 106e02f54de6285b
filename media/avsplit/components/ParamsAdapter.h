#pragma once

#include <string_view>

#include "media/avsplit/include/AvsplitComponents.h"

namespace Norvale::Avsplit {

using CAvsplitDataImpl = Component::CComponentData;

// Turns the records and codes of the C interface into those of the components. What has no
// counterpart becomes the "unknown" value.
struct CParamsAdapter {
    static bool TransRetVal(int code) { return code == SP_SUCCESS; }
    static int TransErrorID(int code);
    static int TransFrameType(int frameType);
    static int TransFrameSubType(int frameSubType);
    static int TransEncodeType(int frameType, int encodeType);
    static int TransStreamType(int streamType);
    static int TransErrorFlags(int errorFlags);
    static int TransDeinterlace(int deinterlace);

    // The SP_STREAM_TYPE of a format's name; 0, which means detection, for any other text.
    static int RevTransStringStreamType(std::string_view name);

    // Adds to the map what the frame says of itself, and its place when `index` is given. Gives the
    // frame's bytes.
    static CAvsplitDataImpl TransDataStruct(const SP_FRAME_INFO& frame, const SP_INDEX_INFO* index,
                                            AttrMap& map);
};

}  // namespace Norvale::Avsplit
