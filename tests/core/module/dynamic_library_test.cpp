#include "core/module/dynamic_library.h"

#include "support/expect_error.h"
#include "support/temporary_folder.h"

#include <cstddef>
#include <elf.h>

namespace {

/// A minimal ELF file that the system can load as a library. Like in some old libraries, its addresses begin
/// at `kStart` instead of 0.
struct ForeignLibrary {
    static constexpr Elf64_Addr kStart = 0x100000;

    ForeignLibrary() {
        // Copy the header of this program, because it contains the type of the processor.
        std::ifstream("/proc/self/exe", std::ios::binary)
            .read(reinterpret_cast<char*>(&header), sizeof header);
        header.e_type = ET_DYN;
        header.e_phoff = offsetof(ForeignLibrary, segments);
        header.e_phnum = std::size(segments);
    }

    Elf64_Ehdr header;
    Elf64_Phdr segments[3] = {
        {PT_LOAD, PF_R | PF_W, 0, kStart, kStart, sizeof(ForeignLibrary), sizeof(ForeignLibrary), 0x10000},
        {PT_DYNAMIC, PF_R | PF_W, offsetof(ForeignLibrary, entries),
         kStart + offsetof(ForeignLibrary, entries), 0, sizeof entries, sizeof entries, 8},
        {PT_GNU_STACK, PF_R | PF_W, 0, 0, 0, 0, 0, 16}};
    Elf64_Dyn entries[5] = {{DT_STRTAB, {kStart + offsetof(ForeignLibrary, names)}},
                            {DT_SYMTAB, {kStart + offsetof(ForeignLibrary, symbol)}},
                            {DT_STRSZ, {sizeof names}},
                            {DT_SYMENT, {sizeof symbol}},
                            {DT_NULL, {}}};
    Elf64_Sym symbol = {};
    char names[8] = {};
};

TEST(DynamicLibrary, RejectsOtherLibraries) {
    const VoTemporaryFolder folder;
    const ForeignLibrary library;
    WriteWholeFile(folder / "foreign.so", {reinterpret_cast<const char*>(&library), sizeof library});
    ExpectError([&] { VoDynamicLibrary(ToVoPath(folder / "foreign.so")); },
                "The library does not support Vornhold service access.");
}

} // namespace
