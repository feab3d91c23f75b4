#pragma once

#include "core/stream/stream.h"
#include "platform/file.h"

/// A stream that reads the standard input and writes the standard output. The destructor doesn't close them.
class VoConsoleStream final : public VoStream {
public:
    VoConsoleStream() : input_(0), output_(1) {}
    ~VoConsoleStream() override;

    void Write(std::span<const std::byte> bytes) override;
    std::size_t Read(std::span<std::byte> buffer) override;
    /// Works only if the input is a file.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    /// Returns the position in the input file, or -1 if the input isn't a file. The position isn't 0 at first
    /// if another program has already read the start of the file.
    std::int64_t GetPosition() override { return input_.Seek(0, static_cast<int>(VoSeekOrigin::kCurrent)); }
    void Flush() override {}
    /// Returns true only after a read has reached the end.
    bool IsEndOfStream() override { return hasEnded_; }
    std::int64_t GetSize() override { return input_.GetSize(); }

private:
    VoSystemFile input_, output_;
    bool hasEnded_ = false;
};
