/*
 * Passes reads and writes directly to the descriptors 0 and 1, and turns their failures into
 * exceptions.
 */
#include "core/stream/console_stream.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"

VoConsoleStream::~VoConsoleStream() {
    // Gives up the descriptors before the members are destroyed, so that they stay open for the
    // process.
    input_.Release();
    output_.Release();
}

void VoConsoleStream::Write(std::span<const std::byte> bytes) {
    if (!output_.Write(bytes))
        VoThrow(
            VoFormat(VoTranslate("Error writing to file \"{0}\". Probably disk full."), "standard output"),
            kVoBadData);
}

std::size_t VoConsoleStream::Read(std::span<std::byte> buffer) {
    std::size_t count = 0;
    if (!input_.Read(buffer, count))
        VoThrow(VoFormat(VoTranslate("Error reading from file \"{0}\"."), "standard input"), kVoBadData);
    // A read that gets exactly the remaining bytes leaves this false. The next one gets 0 bytes
    // and sets it.
    hasEnded_ = count < buffer.size();
    return count;
}

void VoConsoleStream::Seek(std::int64_t offset, VoSeekOrigin origin) {
    if (input_.Seek(offset, static_cast<int>(origin)) < 0)
        VoThrow(VoTranslate("Could not perform file seek."), kVoBadData);
    hasEnded_ = false;
}
