/*
 * Creates files with `O_TMPFILE`, links them into a folder later, and searches for a name that is
 * still free. Both the linking and the test whether it will be possible go through the
 * descriptor's entry in /proc.
 */
#include "platform/nameless_file.h"

#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <unistd.h>

namespace {

/// Only /proc leads to a file without a name.
std::string PathOf(const VoSystemFile& file) {
    return "/proc/self/fd/" + std::to_string(file.GetDescriptor());
}

/// A letter may have several bytes.
void RemoveLastLetter(std::string& text) {
    // Removes the continuation bytes (10xxxxxx) of a UTF-8 letter first, then its lead byte. The
    // text must not be empty.
    while (text.size() > 1 && (text.back() & 0xC0) == 0x80)
        text.pop_back();
    text.pop_back();
}

} // namespace

VoSystemFile VoMakeNamelessFile(const VoSystemFile& folder, mode_t mode) {
    VoSystemFile file(::openat(folder.GetDescriptor(), ".", O_TMPFILE | O_RDWR | O_CLOEXEC, mode));
    return file.IsOpen() && ::access(PathOf(file).c_str(), F_OK) == 0 ? std::move(file) : VoSystemFile();
}

bool VoNameFile(const VoSystemFile& file, const VoSystemFile& folder, const std::string& name) {
    // The entry in /proc is a symbolic link, so `linkat` has to follow it to reach the file
    // itself.
    return ::linkat(AT_FDCWD, PathOf(file).c_str(), folder.GetDescriptor(), name.c_str(),
                    AT_SYMLINK_FOLLOW) == 0;
}

std::string VoTakeFreeName(const std::string& wanted, const std::function<bool(const std::string&)>& take) {
    constexpr std::size_t kLongestEnding = 8; // more is no format, but the rest of a sentence
    std::string name = wanted, ending = std::filesystem::path(wanted).extension();
    if (ending.size() > kLongestEnding)
        ending.clear();
    std::string stem = wanted.substr(0, wanted.size() - ending.size());
    // `take` must set `errno` when it fails, because that decides between the next number, a
    // shorter stem and giving up.
    for (int number = 1; !take(name);) {
        if (errno == EEXIST)
            ++number;
        else if (errno == ENAMETOOLONG)
            RemoveLastLetter(stem);
        else
            return {};
        if (stem.empty())
            return {};
        name = stem + (number > 1 ? " " + std::to_string(number) : "") + ending;
    }
    return name;
}
