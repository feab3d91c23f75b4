#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <utility>

/// An open file of the operating system, closed with the object. Operations answer false when the system
/// refuses.
class VoSystemFile {
public:
    VoSystemFile() = default;
    explicit VoSystemFile(int descriptor) : descriptor_(descriptor) {}
    VoSystemFile(VoSystemFile&& other) noexcept : descriptor_(std::exchange(other.descriptor_, -1)) {}
    VoSystemFile& operator=(VoSystemFile&& other) noexcept {
        std::swap(descriptor_, other.descriptor_);
        return *this;
    }
    ~VoSystemFile() { Close(); }

    /// Opens an existing file, no folder.
    bool Open(const std::string& path, bool writable);
    /// Opens an existing file for reading, no folder, pipe or device. Never waits for somebody else.
    bool OpenRegular(const std::string& path);
    /// Opens a folder and locks it until it is closed, even by the end of the process. False when somebody else, in this
    /// process or another, keeps it for longer than one is ready to wait. Where the system has no locks there is none,
    /// and where there is no folder the file isn't open.
    bool LockFolder(const std::string& path, std::chrono::milliseconds patience);
    /// Some file systems report a failed write only here.
    bool Close();
    /// Leaves the file open for others that use its descriptor.
    void Release() { descriptor_ = -1; }
    bool IsOpen() const { return descriptor_ >= 0; }
    int GetDescriptor() const { return descriptor_; }

    /// Writes all of the bytes.
    bool Write(std::span<const std::byte> bytes);
    /// `count` receives fewer bytes than asked only at the end of the file.
    bool Read(std::span<std::byte> buffer, std::size_t& count);
    /// `whence` as for lseek. Answers the new position, or -1.
    std::int64_t Seek(std::int64_t offset, int whence);
    std::int64_t GetSize() const;
    bool SetSize(std::int64_t size);

private:
    int descriptor_ = -1;
};
