#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <utility>

/// An open file of the operating system. The destructor closes it. The functions return false on failure.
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

    /// Opens an existing file. Fails for folders.
    bool Open(const std::string& path, bool writable);
    /// Opens an existing file for reading. Fails for folders, pipes and devices, so it never waits for
    /// another program.
    bool OpenRegularFile(const std::string& path);
    /// Opens a folder and locks it until this file is closed or the program ends. Returns false if another
    /// thread or program holds the lock for longer than `timeout`.
    ///
    /// Returns true without a lock if the file system doesn't support locks, or if the folder can't be
    /// opened, for example because it doesn't exist. If it can't be opened, `IsOpen` returns false.
    bool LockFolder(const std::string& path, std::chrono::milliseconds timeout);
    /// Closes the file. Returns false if an earlier write failed and the file system reports it only now.
    bool Close();
    /// Gives up the ownership of the descriptor without closing it.
    void Release() { descriptor_ = -1; }
    bool IsOpen() const { return descriptor_ >= 0; }
    int GetDescriptor() const { return descriptor_; }

    bool Write(std::span<const std::byte> bytes);
    /// Reads until the buffer is full or the file ends. `count` receives the number of bytes read.
    bool Read(std::span<std::byte> buffer, std::size_t& count);
    /// Changes the position like `lseek`. Returns the new position, or -1 on failure.
    std::int64_t Seek(std::int64_t offset, int whence);
    std::int64_t GetSize() const;
    bool SetSize(std::int64_t size);

private:
    int descriptor_ = -1;
};
