/*
 * Passes arbitrary bytes to the MPEG loader, where a `VoException` is an accepted result, unlike a
 * crash or another exception.
 */
#include "audio/files/audio_file.h"
#include "core/error/exception.h"
#include "core/stream/memory_stream.h"

extern "C" int LLVMFuzzerTestOneInput(const std::byte* data, std::size_t size) {
    VoMemoryStream stream;
    stream.AttachExternal({data, size});
    try {
        VoLoadMPEG(stream);
    } catch (const VoException&) {
    }
    return 0;
}
