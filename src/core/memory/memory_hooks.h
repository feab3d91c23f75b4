#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <limits>
#include <new>
#include <span>
#include <vector>

/// The functions of the host's heap, which the host passes to the library. They must be thread-safe. If the
/// host replaces the table, the new functions must use the same heap, because they free the existing blocks.
///
/// `allocate` and `reallocate` may return null if there isn't enough memory. `reallocate` allocates a new
/// block if `block` is null. If the size is 0, it frees the block and returns null.
struct VoHostMemoryTable {
    void* (*allocate)(std::size_t size);
    void (*free)(void* block);
    void* (*reallocate)(void* block, std::size_t size);
    void (*reserved0)();
    void (*reserved1)();
};
static_assert(sizeof(VoHostMemoryTable) == 40);

/// Returns the memory functions that the library uses. These are the `VoDefault…` functions until the host
/// installs its own table.
const VoHostMemoryTable& VoGetMemoryTable();
void VoInstallMemoryTable(const VoHostMemoryTable& table);

/// The default functions of the table, which use the heap of the C library. They throw "Out of memory." on
/// failure. `VoDefaultFree` throws "NULL cannot be released." for null.
void* VoDefaultAllocate(std::size_t size);
void VoDefaultFree(void* block);
void* VoDefaultReallocate(void* block, std::size_t size);

/// Throws "Out of memory." if the computer doesn't have `size` bytes of free memory. Call this function
/// before you load a sound. Otherwise the allocation would succeed even without enough memory, and Linux
/// would end the program as soon as it uses the memory. Don't call this function on the audio thread, because
/// it reads files.
void VoRequireFreeMemory(std::int64_t size);
/// Allocates memory on the host's heap. Throws "Out of memory." on failure. Returns null only if `size` is 0.
void* VoAllocateMemory(std::size_t size);
/// Frees a block. Does nothing if `block` is null.
void VoFreeMemory(void* block) noexcept;
/// Changes the size of a block. If the size is 0, frees the block and returns null. If it throws "Out of
/// memory.", the old block stays valid.
void* VoReallocateMemory(void* block, std::size_t size);

/// Base class whose `new` and `delete` use the host's heap. So the host can delete objects that the library
/// created, and vice versa. Subclasses must not need an alignment of more than 16 bytes, because the heap
/// doesn't guarantee it.
class VoHostAllocated {
public:
    static void* operator new(std::size_t size) { return VoAllocateMemory(size); }
    static void* operator new(std::size_t, void* address) noexcept { return address; }
    static void operator delete(void* block) noexcept { VoFreeMemory(block); }
    static void operator delete(void*, void*) noexcept {}
    static void* operator new[](std::size_t) = delete;
};

/// The root of the framework's class hierarchy.
class VoObject : public VoHostAllocated {
public:
    VoObject() = default;
    VoObject(const VoObject&) = default;
    VoObject& operator=(const VoObject&) = default;
    virtual ~VoObject() = default;
};

/// A standard allocator that uses the host's heap.
template <class T>
struct VoAllocator {
    using value_type = T;

    VoAllocator() = default;
    template <class U>
    VoAllocator(const VoAllocator<U>&) noexcept {}

    T* allocate(std::size_t count) {
        if (count > std::numeric_limits<std::size_t>::max() / sizeof(T))
            throw std::bad_array_new_length();
        return static_cast<T*>(VoAllocateMemory(count * sizeof(T)));
    }
    void deallocate(T* items, std::size_t) noexcept { VoFreeMemory(items); }

    friend bool operator==(const VoAllocator&, const VoAllocator&) { return true; }
};

/// A vector on the host's heap, so that the host and the library can both change and free it.
template <class T>
using VoVector = std::vector<T, VoAllocator<T>>;

/// A buffer of bytes, for example the content of a memory stream, clipboard data or encoded text.
using VoByteBuffer = VoVector<std::byte>;

/// Compares two byte sequences. A shorter sequence comes before a longer one.
std::strong_ordering VoCompareBytes(std::span<const std::byte> a, std::span<const std::byte> b);
