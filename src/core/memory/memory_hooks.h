#pragma once

#include <compare>
#include <cstddef>
#include <limits>
#include <new>
#include <span>
#include <vector>

/// The host's heap, as the host passes it to the library. Every function must work on any thread, and all
/// tables that one process ever passes must stand for the same heap: blocks outlive a change of table.
/// `allocate` and `reallocate` may answer null when there is no memory. `reallocate` allocates for a null
/// block, and frees for size 0 and then answers null.
struct VoHostMemoryTable {
    void* (*allocate)(std::size_t size);
    void (*free)(void* block);
    void* (*reallocate)(void* block, std::size_t size);
    void (*reserved0)();
    void (*reserved1)();
};
static_assert(sizeof(VoHostMemoryTable) == 40);

/// The table that the operations below use: the runtime heap until a host's table is installed.
const VoHostMemoryTable& VoGetMemoryTable();
void VoInstallMemoryTable(const VoHostMemoryTable& table);

/// The entries of the table before a host's is installed. They raise "Out of memory.", and for a null block
/// to free "NULL cannot be released.".
void* VoDefaultAllocate(std::size_t size);
void VoDefaultFree(void* block);
void* VoDefaultReallocate(void* block, std::size_t size);

/// Never null for a size above 0: raises "Out of memory." instead.
void* VoAllocateMemory(std::size_t size);
/// Ignores null.
void VoFreeMemory(void* block) noexcept;
/// Size 0 frees and answers null. When it raises "Out of memory.", the old block is as it was.
void* VoReallocateMemory(void* block, std::size_t size);

/// Gives a class its `new` and `delete` on the host's heap, so that either side of the library's boundary may
/// delete what the other made. Such a class has no member that wants more than 16-byte alignment.
class VoHostAllocated {
public:
    static void* operator new(std::size_t size) { return VoAllocateMemory(size); }
    static void* operator new(std::size_t, void* place) noexcept { return place; }
    static void operator delete(void* block) noexcept { VoFreeMemory(block); }
    static void operator delete(void*, void*) noexcept {}
    static void* operator new[](std::size_t) = delete;
};

/// Root of the framework's polymorphic classes.
class VoObject : public VoHostAllocated {
public:
    VoObject() = default;
    VoObject(const VoObject&) = default;
    VoObject& operator=(const VoObject&) = default;
    virtual ~VoObject() = default;
};

/// Standard allocator over the host's heap.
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

/// A vector that the host and the library may both change and free.
template <class T>
using VoVector = std::vector<T, VoAllocator<T>>;

/// Plain bytes: the contents of memory streams, clipboard data, encoded text.
using VoByteBuffer = VoVector<std::byte>;

/// Order of blocks: shorter ones first, then by their bytes.
std::strong_ordering VoCompareBlocks(std::span<const std::byte> a, std::span<const std::byte> b);
