#pragma once

#include "core/stream/stream.h"
#include "platform/file.h"

/// The program's standard input, and its standard output. Neither is closed with the stream.
class VoConsoleStream final : public VoStream {
public:
    VoConsoleStream() : input_(0), output_(1) {}
    ~VoConsoleStream() override;

    void Write(std::span<const std::byte> bytes) override;
    std::size_t Read(std::span<std::byte> buffer) override;
    /// Where the input is a file.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    /// That of the input, which may not have begun at its start; -1 where it is no file.
    std::int64_t GetPosition() override { return input_.Seek(0, static_cast<int>(VoSeekOrigin::kCurrent)); }
    void Flush() override {}
    /// Known once the end was met.
    bool IsEndOfStream() override { return hasEnded_; }
    std::int64_t GetSize() override { return input_.GetSize(); }

private:
    VoSystemFile input_, output_;
    bool hasEnded_ = false;
};
