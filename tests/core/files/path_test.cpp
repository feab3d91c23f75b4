/*
 * Tests path functions that work on the text of a path, mostly with tables of inputs and expected
 * results. The cases fix how separators, `..`, the root, empty paths and letter case are treated,
 * and which bytes are refused as a path.
 */
#include "core/files/path.h"

#include "core/error/exception.h"

#include <gtest/gtest.h>

#include <filesystem>

namespace {

struct PathCase {
    VoString first;
    VoString second;
    const char* result;
};

// Calls the operation with both paths of each case and compares the result as UTF-8. Both inputs
// are added to a failure message, because the cases share one line of code.
void ExpectAll(std::initializer_list<PathCase> cases, auto&& operation) {
    for (const auto& [first, second, result] : cases)
        EXPECT_EQ(operation(first, second).ToUTF8(), result) << first.ToUTF8() << " and " << second.ToUTF8();
}

} // namespace

TEST(Path, ConvertsToAbsolutePaths) {
    const std::string current = std::filesystem::current_path();
    // A relative path is put behind the current folder, but `x/..` isn't resolved.
    EXPECT_EQ(VoGetAbsolutePath("x/../y").ToUTF8(), current + "/x/../y");
    const struct {
        VoString path;
        const char* result;
    } cases[] = {{"", ""}, {"/", "/"}, {"/a/b/", "/a/b"}, {"\\a\\b", "/a/b"}};
    for (const auto& [path, result] : cases)
        EXPECT_EQ(VoGetAbsolutePath(path).ToUTF8(), result);
}

TEST(Path, JoinsPathsWithParentFolders) {
    // Each leading `..` of the second path removes one folder from the first. A leading slash in
    // the second path doesn't make it absolute: "/a/b/" and "/c" give "/a/b/c".
    ExpectAll({{"/a/b", "../c", "/a/c"},
               {"/a/b/", "/c", "/a/b/c"},
               {"", "x", "x"},
               {"/a", "", "/a"},
               {"/a", "..", "/"},
               {"/", "x", "/x"},
               {"/a/b", "../../../c", "/../c"}, // the root has no parent folder
               {"a/b", "..c", "a/b/..c"},
               {"..", "../x", "../../x"},
               {"../a", "../..", "../.."}},
              VoJoinPath);
}

TEST(Path, ConvertsToRelativePaths) {
    // The second path is the folder to start from. From "/a/d" to "/a/b/c", the common part is
    // "/a", so one `..` leaves "d" and "b/c" follows.
    ExpectAll({{"/a/b/c", "/a/d", "../b/c"},
               {"/x/y", "/z", "../x/y"},
               {"/a", "/a", ""},
               {"/a", "/", "a"},
               {"/", "/a/b", "../.."},
               {"/A/b", "/a", "../A/b"}, // paths are case-sensitive
               {"a/b", "c", "a/b"},
               {"a", "/a/b", ".."}},
              VoGetRelativePath);
}

TEST(Path, SplitsIntoFolderNameAndExtension) {
    // A backslash takes precedence over a later slash, so "a/b\c/d" splits into "a/b" and "c/d".
    // The extension begins after the last dot of the file name; the dot in the folder "b.c"
    // doesn't count.
    const struct {
        VoString path;
        const char* directory;
        const char* fileName;
        const char* baseName;
        const char* extension;
    } cases[] = {
        {"/a/b.c/Kick.1.wav", "/a/b.c", "Kick.1.wav", "Kick.1", "wav"},
        {"/a", "/", "a", "a", ""},
        {"/", "", "", "", ""},
        {"a", "", "a", "a", ""},
        {"a/b\\c/d", "a/b", "c/d", "c/d", ""},
    };
    for (const auto& [path, directory, fileName, baseName, extension] : cases) {
        EXPECT_EQ(VoGetPathDirectory(path).ToUTF8(), directory);
        EXPECT_EQ(VoGetPathFileName(path).ToUTF8(), fileName);
        EXPECT_EQ(VoGetPathBaseName(path).ToUTF8(), baseName);
        EXPECT_EQ(VoGetPathExtension(path).ToUTF8(), extension);
    }
    ExpectAll({{"X/lib.dll", "vorf", "X/lib.vorf"},
               {"X.d/lib", "vorf", "X.d/lib.vorf"},
               {"lib", "vorf", "lib.vorf"}},
              VoSetPathExtension);
}

TEST(Path, RejectsInvalidUTF8) {
    EXPECT_EQ(VoDecodePath("a/Gr\u00f6\u00dfe").ToUTF8(), "a/Gr\u00f6\u00dfe");
    // 0x92 can't begin a character and 0xF6 doesn't occur in UTF-8. The last name starts with a
    // byte order mark, which is refused although it is well-formed.
    for (const char* bytes : {"Don\x92t.xml", "Gr\xF6\xDF.xml", "\xEF\xBB\xBF.xml"})
        EXPECT_THROW(VoDecodePath(bytes), VoException) << bytes;
}
