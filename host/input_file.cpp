/*
 * Checks whether an input file can be read, and tells its kind from its first bytes. The check
 * turns a system error into a message for the user, whereas the detection treats a file that can't
 * be opened like an empty one and returns nothing.
 */
#include "host/input_file.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/text/formatter.h"
#include "platform/file.h"

#include <algorithm>
#include <cerrno>
#include <filesystem>
#include <span>
#include <string_view>
#include <unistd.h>

void VoValidateInputFile(const std::string& path) {
    std::error_code error;
    const char* message = "\"{0}\" is a folder: name a file in it.";
    if (!std::filesystem::is_directory(path, error)) {
        if (::access(path.c_str(), R_OK) == 0)
            return;
        // Replaces what `is_directory` has left in `error`. This has to happen before another call
        // changes `errno`.
        error.assign(errno, std::generic_category());
        message = errno == ENOENT || errno == ENOTDIR ? "There is no file \"{0}\"."
                  : errno == EACCES                   ? "You don't have permission to read \"{0}\"."
                                                      : "\"{0}\" can't be read: {1}.";
    }
    VoThrow(VoFormat(VoString::FromLiteral(message), VoString::FromUTF8(path), VoGetSystemErrorText(error)),
            kVoCannotOpen);
}

std::optional<VoFileKind> VoDetectFileKind(const std::string& path) {
    const std::string bytes = VoReadFirstBytes(path);
    std::string_view start = bytes;
    if (start.empty())
        return {};
    if (start.starts_with("\x89PNG"))
        return VoFileKind::kPicture;
    if (start.starts_with("\xFF\xFE<"))
        return VoFileKind::kSettings; // XML in UTF-16
    if (start.starts_with("\xEF\xBB\xBF"))
        start.remove_prefix(3);
    // If there are only blanks, the search returns `npos`, and the limit keeps the view from being
    // cut beyond its end. The empty rest then counts as sound.
    start.remove_prefix(std::min(start.find_first_not_of(" \t\r\n"), start.size()));
    return start.starts_with('<') ? VoFileKind::kSettings : VoFileKind::kSound;
}

std::string VoReadFirstBytes(const std::string& path) {
    VoSystemFile file;
    std::string bytes(64, '\0');
    std::size_t count = 0;
    if (file.OpenRegularFile(path))
        file.Read(std::as_writable_bytes(std::span(bytes)), count);
    // `count` is still 0 if the file wasn't opened, which makes the result empty.
    bytes.resize(count);
    return bytes;
}
