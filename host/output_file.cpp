#include "host/output_file.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/table_row.h"
#include "core/text/formatter.h"
#include "host/settings_file.h"
#include "host/sound/sound_reader.h"
#include "host/termination_signals.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <cstdio>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

/// The path of the temporary file, which a signal handler deletes. Empty if the file has no name yet, because
/// the system deletes such a file itself.
char temporaryPath[PATH_MAX];

extern "C" void RemoveFileAndTerminate(int signal) {
    ::unlink(temporaryPath);
    VoTerminateBySignal(signal);
}

[[noreturn]] void ThrowCannotOpen(const char* message, const std::string& path) {
    VoThrow(VoFormat(VoString::FromLiteral(message), VoString::FromUTF8(path)), kVoCannotOpen);
}

/// Returns whether an XML file contains the settings of a plug-in. Other XML files contain, for example, the
/// description of a window. Throws if the file isn't valid XML.
bool IsSettingsFile(const std::string& path) {
    try {
        VoXMLLineNumbers lineNumbers;
        return VoNamesMatch(VoLoadXMLDocument(VoDecodePath(path), lineNumbers).GetName(), "settings");
    } catch (const VoException& failure) {
        VoThrow(VoFormat("{0} \"{1}\" isn't replaced: choose another name.", failure.GetMessage(),
                         VoString::FromUTF8(path)),
                failure.GetCode());
    }
}

/// Returns whether a file contains sound. Damaged and incomplete WAVE files count, too.
bool IsSoundFile(const std::string& path) {
    const std::string start = VoReadFirstBytes(path).substr(0, 12);
    if (start.ends_with("WAVE") || (start.starts_with("RIFF") && start.size() < 12))
        return true;
    try {
        VoSoundReader sound(path);
        return true;
    } catch (const VoException&) {
        return false;
    }
}

[[noreturn]] void ThrowWriteError(const std::string& path, std::error_code reason) {
    VoThrow(
        VoFormat("\"{0}\" can't be written: {1}.", VoString::FromUTF8(path), VoGetSystemErrorText(reason)),
        kVoBadData);
}

/// Throws an exception with the reason why a file couldn't be created or replaced. Must be called directly
/// after the failed system call, because it reads `errno`.
[[noreturn]] void ThrowCannotWrite(const std::string& path) {
    const std::error_code reason(errno, std::generic_category());
    std::error_code error;
    const fs::path folder = fs::path(path).parent_path();
    if (path.empty())
        ThrowCannotOpen("The name of the output file is empty.", path);
    if (fs::is_directory(path, error))
        ThrowCannotOpen("\"{0}\" is a folder: name a file in it.", path);
    const bool isFolderMissing =
        reason == std::errc::no_such_file_or_directory || reason == std::errc::not_a_directory;
    if (isFolderMissing && !folder.empty() && !fs::is_directory(folder, error))
        ThrowCannotOpen(fs::exists(folder, error) ? "\"{0}\" isn't a folder."
                                                  : "There is no folder \"{0}\": create it first.",
                        folder.string());
    if (reason == std::errc::permission_denied || reason == std::errc::operation_not_permitted)
        ThrowCannotOpen("You don't have permission to write \"{0}\".", path);
    if (reason == std::errc::invalid_argument || reason == std::errc::filename_too_long)
        ThrowCannotOpen("The disk doesn't allow the file name \"{0}\": choose another one.", path);
    ThrowWriteError(path, reason);
}

/// Returns whether a file can be created or replaced. Tries to create it, because the allowed names depend on
/// the file system. Leaves no new file behind. Opens the new file only for reading. Otherwise, programs that
/// watch the folder for written files would take it for the finished output.
bool CanWrite(const std::string& path) {
    if (VoSystemFile(::open(path.c_str(), O_RDONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600)).IsOpen())
        return ::unlink(path.c_str()) == 0;
    return errno == EEXIST && VoFileReplacement().Begin(path).IsOpen();
}

/// The name and the file format of each `VoFileKind`.
constexpr struct {
    const char* name;
    const char* format;
    const char* extension;
} kFileFormats[] = {{"sound", "WAVE", "wav"}, {"settings", "settings", "xml"}, {"picture", "PNG", "png"}};

/// File name extensions that stand for a certain format. The host doesn't write another format under such a
/// name, because this would mislead the user and other programs.
constexpr const char* kKnownExtensions[] = {"wav", "flac", "mp3",  "mp2", "ogg", "oga", "opus", "m4a",  "aac",
                                            "wma", "aif",  "aiff", "au",  "caf", "w64", "vaf",  "wv",   "ape",
                                            "png", "jpg",  "jpeg", "gif", "bmp", "tif", "tiff", "webp", "tga",
                                            "svg", "pdf",  "ppm",  "xml", "raw", "pcm"};

} // namespace

VoOutputFile::VoOutputFile(const std::string& path, bool isLiveSound)
    : path_(path), isLiveSound_(isLiveSound) {
    if (path == "-") {
        file_ = VoSystemFile(::dup(STDOUT_FILENO));
    } else {
        file_ = replacement_.Begin(path);
        std::snprintf(temporaryPath, sizeof temporaryPath, "%s", replacement_.GetTemporaryPath().c_str());
        VoSetTerminationSignalHandler(RemoveFileAndTerminate);
    }
    if (!file_.IsOpen())
        ThrowCannotWrite(path);
    headerOffset_ = file_.Seek(0, SEEK_CUR);
}

VoOutputFile::~VoOutputFile() {
    if (replacement_.KeepsUnfinishedFile())
        VoWarn(VoFormat("\"{0}\" contains the sound up to the error.",
                        VoString::FromUTF8(replacement_.GetTemporaryPath())));
    replacement_.Discard();
}

void VoOutputFile::Write(std::span<const std::byte> bytes) {
    if (!file_.Write(bytes))
        ThrowWriteError(path_, {errno, std::generic_category()});
    if (isLiveSound_)
        replacement_.KeepUnfinishedFile(file_);
}

bool VoOutputFile::CanRewriteHeader() const {
    struct stat status {};
    return ::fstat(file_.GetDescriptor(), &status) == 0 && S_ISREG(status.st_mode) &&
           (::fcntl(file_.GetDescriptor(), F_GETFL) & O_APPEND) == 0;
}

void VoOutputFile::RewriteHeader(std::span<const std::byte> bytes) {
    if (!CanRewriteHeader())
        return;
    const std::int64_t endOffset = file_.Seek(0, SEEK_CUR);
    file_.Seek(headerOffset_, SEEK_SET);
    Write(bytes);
    file_.Seek(endOffset, SEEK_SET);
}

void VoOutputFile::Close() {
    if (!replacement_.Commit(file_, isLiveSound_))
        ThrowWriteError(path_, {errno, std::generic_category()});
}

void VoValidateOutputFile(const std::string& path, VoFileKind kind) {
    std::error_code error;
    const auto& fileFormat = VoGetTableRow(kFileFormats, kind);
    const VoString name = VoString::FromUTF8(path), extension = VoGetPathExtension(name);
    const bool isMisleading = !VoNamesMatch(extension, VoString::FromLiteral(fileFormat.extension)) &&
                              std::ranges::any_of(kKnownExtensions, [&](const char* knownExtension) {
                                  return VoNamesMatch(extension, VoString::FromLiteral(knownExtension));
                              });
    if (isMisleading)
        VoThrow(VoFormat("\"{0}\" can only be written as a {1} file: name it \"{2}\".", name,
                         VoString::FromLiteral(fileFormat.format),
                         VoSetPathExtension(name, VoString::FromLiteral(fileFormat.extension))),
                kVoInvalidArgument);
    if (path == "-" && ::isatty(STDOUT_FILENO) != 0)
        VoThrow("\"-\" would write binary data to the terminal: name a file, or add \"| PROGRAM\".");
    if (path == "-")
        return;
    if (fs::is_other(path, error))
        return; // opening and closing a pipe would end the data for the program that reads it
    if (!CanWrite(path))
        ThrowCannotWrite(path);
    const auto oldKind = VoDetectFileKind(path);
    if (oldKind && (*oldKind != kind || (kind == VoFileKind::kSettings && !IsSettingsFile(path)) ||
                    (kind == VoFileKind::kSound && !IsSoundFile(path))))
        VoThrow(VoFormat("\"{0}\" exists and isn't a {1} file, so it isn't replaced: choose another name.",
                         name, VoString::FromLiteral(fileFormat.name)),
                kVoInvalidArgument);
}
