#include "host/output_file.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/row_of.h"
#include "core/text/formatter.h"
#include "host/end_signals.h"
#include "host/settings_file.h"
#include "host/sound/sound_reader.h"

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

/// What Ctrl-C would leave behind on a disk without nameless files.
char unfinishedPath[PATH_MAX];

extern "C" void RemoveAndEnd(int signal) {
    ::unlink(unfinishedPath);
    VoEndBySignal(signal);
}

[[noreturn]] void Fail(const char* message, const std::string& path) {
    VoThrow(VoFormat(VoString::FromLiteral(message), VoString::FromUTF8(path)), kVoCannotOpen);
}

/// Whether a document is what is saved as settings, and not, say, the description of a window. Raises why nobody can tell.
bool HoldsSettings(const std::string& path) {
    try {
        VoXMLLines lines;
        return VoSameName(VoLoadDocument(VoGetPathText(path), lines).GetName(), "settings");
    } catch (const VoException& failure) {
        VoThrow(VoFormat("{0} \"{1}\" would be lost: name another one.", failure.GetMessage(),
                         VoString::FromUTF8(path)),
                failure.GetCode());
    }
}

/// Also one that is damaged or has only begun, if it was to be one like ours.
bool HoldsSound(const std::string& path) {
    const std::string start = VoReadFileStart(path).substr(0, 12);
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

/// Of a file that can't be made or replaced.
[[noreturn]] void ThrowCannotWrite(const std::string& path) {
    const std::error_code reason(errno, std::generic_category());
    std::error_code error;
    const fs::path folder = fs::path(path).parent_path();
    if (path.empty())
        Fail("A file without a name can't be written.", path);
    if (fs::is_directory(path, error))
        Fail("\"{0}\" is a folder: name a file in it.", path);
    if (!folder.empty() && !fs::is_directory(folder, error))
        Fail(fs::exists(folder, error) ? "\"{0}\" is no folder."
                                       : "There is no folder \"{0}\": make it first.",
             folder.string());
    if (reason == std::errc::permission_denied || reason == std::errc::operation_not_permitted)
        Fail("You have no right to write \"{0}\".", path);
    if (reason == std::errc::invalid_argument || reason == std::errc::filename_too_long)
        Fail("The disk takes no file of the name \"{0}\": choose another one.", path);
    ThrowWriteError(path, reason);
}

/// Whether a file, which is there or not, can be written. Only the disk knows which names it takes.
bool CanWrite(const std::string& path) {
    if (VoSystemFile(::open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600)).IsOpen())
        return ::unlink(path.c_str()) == 0;
    return errno == EEXIST && VoFileReplacement().Begin(path).IsOpen();
}

/// What people keep in files, and the one format that each is written in.
constexpr struct {
    const char* name;
    const char* format;
    const char* extension;
} kKinds[] = {{"sound", "WAVE", "wav"}, {"settings", "settings", "xml"}, {"picture", "PNG", "png"}};

/// Names that end like these promise one format.
constexpr const char* kExtensions[] = {"wav",  "flac", "mp3", "mp2",  "ogg",  "oga", "opus", "m4a",
                                       "aac",  "wma",  "aif", "aiff", "au",   "caf", "w64",  "vaf",
                                       "wv",   "ape",  "png", "jpg",  "jpeg", "gif", "bmp",  "tif",
                                       "tiff", "webp", "tga", "svg",  "pdf",  "ppm", "xml"};

} // namespace

VoOutputFile::VoOutputFile(const std::string& path, bool isLive) : path_(path), isLive_(isLive) {
    if (path == "-") {
        file_ = VoSystemFile(::dup(STDOUT_FILENO));
    } else {
        file_ = replacement_.Begin(path);
        std::snprintf(unfinishedPath, sizeof unfinishedPath, "%s", replacement_.GetTemporaryPath().c_str());
        VoAnswerEndSignals(RemoveAndEnd);
    }
    if (!file_.IsOpen())
        ThrowCannotWrite(path);
    start_ = file_.Seek(0, SEEK_CUR);
}

VoOutputFile::~VoOutputFile() {
    if (replacement_.IsKept())
        VoWarn(VoFormat("\"{0}\" holds the sound as far as it came.",
                        VoString::FromUTF8(replacement_.GetTemporaryPath())));
    replacement_.Discard();
}

void VoOutputFile::Write(std::span<const std::byte> bytes) {
    if (!file_.Write(bytes))
        ThrowWriteError(path_, {errno, std::generic_category()});
    if (isLive_)
        replacement_.Keep(file_);
}

bool VoOutputFile::CanRewrite() const {
    struct stat status {};
    return ::fstat(file_.GetDescriptor(), &status) == 0 && S_ISREG(status.st_mode) &&
           (::fcntl(file_.GetDescriptor(), F_GETFL) & O_APPEND) == 0;
}

void VoOutputFile::Rewrite(std::span<const std::byte> start) {
    if (!CanRewrite())
        return;
    const std::int64_t end = file_.Seek(0, SEEK_CUR);
    file_.Seek(start_, SEEK_SET);
    Write(start);
    file_.Seek(end, SEEK_SET);
}

void VoOutputFile::Close() {
    if (!replacement_.Commit(file_, isLive_))
        ThrowWriteError(path_, {errno, std::generic_category()});
}

void VoCheckOutput(const std::string& path, VoFileKind kind) {
    std::error_code error;
    const auto& written = VoRowOf(kKinds, kind);
    const VoString name = VoString::FromUTF8(path), ending = VoGetPathExtension(name);
    const bool isMisleading = !VoSameName(ending, VoString::FromLiteral(written.extension)) &&
                              std::ranges::any_of(kExtensions, [&](const char* extension) {
                                  return VoSameName(ending, VoString::FromLiteral(extension));
                              });
    if (isMisleading)
        VoThrow(VoFormat("\"{0}\" would be a {1} file all the same: name it \"{2}\".", name,
                         VoString::FromLiteral(written.format),
                         VoSetPathExtension(name, VoString::FromLiteral(written.extension))),
                kVoInvalidArgument);
    if (path == "-" && ::isatty(STDOUT_FILENO) != 0)
        VoThrow("\"-\" would fill this terminal: name a file, or send it on with \"|\".");
    if (path == "-")
        return;
    if (fs::is_other(path, error))
        return; // whoever reads a pipe would take this for its end
    if (!CanWrite(path))
        ThrowCannotWrite(path);
    const auto old = VoFindFileKind(path);
    if (old && (*old != kind || (kind == VoFileKind::kSettings && !HoldsSettings(path)) ||
                (kind == VoFileKind::kSound && !HoldsSound(path))))
        VoThrow(VoFormat("\"{0}\" is no {1} file, and would be lost: name another one.", name,
                         VoString::FromLiteral(written.name)),
                kVoInvalidArgument);
}
