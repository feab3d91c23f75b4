/*
 * Packs files into one block of bytes and prints it as a C++ array with a function that returns
 * it. CreatePack appends each file to a data block and notes its id, offset and size in an XML
 * index. The pack then holds a zero, the two lengths, the index and the data, in this order.
 */
#include "core/stream/memory_stream.h"
#include "data/xml/item.h"

#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>

// Usage: pack_resources OUTPUT FILE...
// Writes a C++ source file that contains the given files as one resource library. The file Eq/peak.tga
// becomes the resource "Eqpeak".

namespace {

std::string ReadFile(const std::filesystem::path& path) {
    std::ifstream file(path, std::ios::binary);
    // If the file couldn't be opened, failbit is already set and this line throws. An empty file
    // is accepted.
    file.exceptions(std::ios::badbit | std::ios::failbit);
    return {std::istreambuf_iterator<char>(file), {}};
}

VoMemoryStream CreatePack(std::span<char*> paths) {
    VoMemoryStream data;
    VoXMLItem index("resources");
    VoXMLItem& resources = index.AppendSubItem("resources");
    for (const std::filesystem::path path : paths) {
        const std::string group = path.parent_path().filename();
        const std::string content = ReadFile(path);
        VoXMLItem& resource = resources.AppendSubItem("resource" + VoString::FromUTF8(group));
        resource.SetAttribute("id", VoString::FromUTF8(group + path.stem().string()));
        // Must be read before the content is appended. Offsets count from the start of the data
        // block, so files of 100 and 50 bytes get 0 and 100.
        resource.SetInteger("offset", data.GetSize());
        resource.SetInteger("size", std::ssize(content));
        data.Write(std::as_bytes(std::span(content)));
    }
    VoMemoryStream text;
    index.Write(text, VoXMLLayout::kCompact);

    VoMemoryStream pack;
    pack.WriteNumber(std::uint32_t{0});
    pack.WriteNumber(static_cast<std::uint32_t>(text.GetSize()));
    pack.WriteNumber(static_cast<std::uint32_t>(data.GetSize()));
    pack.Write(text.GetBytes());
    pack.Write(data.GetBytes());
    return pack;
}

} // namespace

int main(int count, char** arguments) try {
    // Runs before the output is opened, so an unreadable input leaves an existing output file
    // untouched.
    const VoMemoryStream pack = CreatePack(std::span(arguments, static_cast<std::size_t>(count)).subspan(2));
    std::ofstream source;
    // Set before opening, so that a failure to open throws as well.
    source.exceptions(std::ios::badbit | std::ios::failbit);
    source.open(arguments[1]);
    source << "#include \"data/resources/resource_pack.h\"\n\n"
              "static const unsigned char pack[] = {";
    int column = 0;
    for (const std::byte byte : pack.GetBytes())
        source << (column++ % 24 ? "" : "\n    ") << std::to_integer<int>(byte) << ',';
    source << "\n};\n\n"
              "std::span<const std::byte> VoGetResourcePack() {\n"
              "    return std::as_bytes(std::span(pack));\n"
              "}\n";
} catch (const VoException& failure) {
    std::fprintf(stderr, "%s\n", failure.GetMessage().ToUTF8().c_str());
    return 1;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
    return 1;
}
