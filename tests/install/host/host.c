/* Packs a block of sound and reads it back. */
#include <Nalkit.h>
#include <avremux.h>
#include <avsplit.h>
#include <sg_api.h>
#include <stdio.h>
#include <string.h>
#include <zelk_api.h>

static unsigned char file[4096];
static int written;

static void keep(SGOutputData* output, void* user) {
    (void)user;
    if (written + output->data_size > (int)sizeof file) return;
    memcpy(file + written, output->data_pointer, output->data_size);
    written += output->data_size;
}

static void drop(unsigned char* data, int length, void* user) {
    (void)data, (void)length, (void)user;
}

static int pack(unsigned char* sound, unsigned length) {
    SGCreateParam param = {.struct_size = sizeof param, .sg_datacb = keep};
    SGFrameInfo frame = {.struct_size = sizeof frame,
                         .frame_pointer = sound,
                         .frame_size = length,
                         .frame_type = SG_FRAME_TYPE_AUDIO,
                         .frame_encode = SG_ENCODE_AUDIO_G711A,
                         .sample_rate = 8000,
                         .bit_per_sample = 8,
                         .channels = 1};
    void* writer = SG_CreateHandle(SG_STREAM_TYPE_NAV, &param);
    int packed = SG_CreateHeader(writer, NULL) == SG_ERR_NOERR &&
                 SG_InputFrame(writer, &frame) == SG_ERR_NOERR;
    return SG_DestroyHandle(writer) == SG_ERR_NOERR && packed;
}

int main(void) {
    unsigned char sound[160];
    SP_FRAME_INFO frame;
    void* parser = SP_CreateAvsplitEx(SP_STREAM_TYPE_NVSTD, 1 << 20);
    void* h264 = H264_Parser_Open();
    SCHANDLE converter = NULL;
    int same, converts;

    memset(sound, 0x55, sizeof sound);
    same = pack(sound, sizeof sound) && SP_ParseData(parser, file, written) == SP_SUCCESS &&
           SP_GetOneFrame(parser, &frame) == SP_SUCCESS && frame.streamLen == sizeof sound &&
           memcmp(frame.streamPointer, sound, sizeof sound) == 0;
    SP_Destroy(parser);
    converts = SC_Open(SC_TS, drop, NULL, &converter) == SCERR_NoError &&
               SC_Close(converter) == SCERR_NoError;
    H264_Parser_Close(h264);
    if (!same) printf("The block of sound did not come back from %d bytes.\n", written);
    return same && h264 && converts && !isZELKBucketHandleValid(NULL) ? 0 : 1;
}
