/*
 * Feeds arbitrary bytes to VoReadTga: a VoException is a valid answer to damaged input, a crash
 * isn't.
 */
#include "core/error/exception.h"
#include "core/stream/memory_stream.h"
#include "graphics/image_reader.h"

extern "C" int LLVMFuzzerTestOneInput(const std::byte* data, std::size_t size) {
    VoMemoryStream stream;
    stream.AttachExternal({data, size});
    try {
        VoReadTga(stream);
    } catch (const VoException&) {
    }
    return 0;
}
