#include "host/output_file.h"

#include "core/error/exception.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "core/row_of.h"
#include "core/text/formatter.h"
#include "host/end_signals.h"
#include "host/settings_file.h"
#include "host/sound_reader.h"

#include <algorithm>
#include <cerrno>
#include <climits>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace fs = std::filesystem;

namespace {

/// What is to go when the program is ended meanwhile. Files without a name vanish by themselves.
char unfinishedPath[PATH_MAX];

void RemoveWhenEnded(const std::string& path) {
    if (path.empty() || path.size() >= sizeof unfinishedPath)
        return;
    std::strcpy(unfinishedPath, path.c_str());
    VoAnswerEndSignals(SIG_DFL, VoEndBySignal);
}

void StopWatching() {
    if (unfinishedPath[0] == '\0')
        return;
    VoAnswerEndSignals(VoEndBySignal, SIG_DFL);
    unfinishedPath[0] = '\0';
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

/// Only the disk knows which names it takes. It is asked in a new folder, where nobody else's file can bear the name; where
/// there can be none, nothing speaks against it.
bool TakesName(const fs::path& path) {
    std::string place = path.parent_path() / ".voXXXXXX";
    if (!::mkdtemp(place.data()))
        return true;
    const VoSystemFile folder(::open(place.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
    const std::string name = path.filename();
    // Some disks give new folders to somebody else.
    const bool isOurs = ::faccessat(AT_FDCWD, place.c_str(), W_OK | X_OK, AT_EACCESS) == 0;
    const bool isTaken = !isOurs || VoSystemFile(::openat(folder.GetDescriptor(), name.c_str(),
                                                          O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600))
                                        .IsOpen();
    int error = isTaken ? 0 : errno;
    ::unlinkat(folder.GetDescriptor(), name.c_str(), 0);
    if (::rmdir(place.c_str()) != 0 && error == 0)
        error = errno; // nor could a finished file get its name
    errno = error;
    return error == 0;
}

/// Whether a file, which is there or not, can be written.
bool CanWrite(const std::string& path) {
    const VoSignalPause leavesNothing(path);
    struct stat status {};
    return VoFileReplacement().Begin(path).IsOpen() &&
           (::lstat(path.c_str(), &status) == 0 || (errno == ENOENT && TakesName(path)));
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

void VoEndBySignal(int signal) {
    ::unlink(unfinishedPath);
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

VoOutputFile::VoOutputFile(const std::string& path) : path_(path) {
    if (path == "-") {
        file_ = VoSystemFile(::dup(STDOUT_FILENO));
    } else {
        const VoSignalPause leavesNothing(path);
        file_ = replacement_.Begin(path);
        RemoveWhenEnded(replacement_.GetTemporaryPath());
    }
    if (!file_.IsOpen())
        ThrowCannotWrite(path);
    start_ = file_.Seek(0, SEEK_CUR);
}

VoOutputFile::~VoOutputFile() {
    replacement_.Discard();
    StopWatching();
}

void VoOutputFile::Write(std::span<const std::byte> bytes) {
    if (!file_.Write(bytes))
        ThrowWriteError(path_, {errno, std::generic_category()});
}

bool VoOutputFile::CanRewrite() const {
    struct stat status {};
    return ::fstat(file_.GetDescriptor(), &status) == 0 && S_ISREG(status.st_mode) &&
           (::fcntl(file_.GetDescriptor(), F_GETFL) & O_APPEND) == 0;
}

void VoOutputFile::Rewrite(std::span<const std::byte> start) {
    if (CanRewrite() && !file_.WriteAt(start_, start))
        ThrowWriteError(path_, {errno, std::generic_category()});
}

/// Of a disk that fails the system tells only once what it has lost.
bool VoOutputFile::Arrives() {
    if (::fsync(file_.GetDescriptor()) == 0 || errno == EINVAL) // a pipe has no disk
        return true;
    isDoubtful_ = true;
    return false;
}

void VoOutputFile::Close(bool waitsForDisk) {
    if ((waitsForDisk && !Arrives()) || !replacement_.Commit(file_, waitsForDisk))
        ThrowWriteError(path_, {errno, std::generic_category()});
}

std::string VoOutputFile::Keep(bool isLastTry) {
    Arrives();
    if (!ReplacesSomething() && replacement_.Commit(file_, false))
        return path_;
    const std::string path =
        replacement_.CommitBeside(file_, VoGetSystemPath(VoSystemFolder::kTemp).ToUTF8(), isLastTry);
    if (path.empty())
        ThrowWriteError(path_, {errno, std::generic_category()});
    return path;
}

std::string VoOutputFile::KeepAtOnce() {
    if (path_ == "-")
        return path_;
    VoSystemFile same; // that nobody else moves
    if (!same.Open("/proc/self/fd/" + std::to_string(file_.GetDescriptor()), true))
        same = VoSystemFile(::fcntl(file_.GetDescriptor(), F_DUPFD_CLOEXEC, 0));
    return replacement_.CommitBeside(same, VoGetSystemPath(VoSystemFolder::kTemp).ToUTF8(), true);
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

void VoCheckTwoOutputs(const std::string& first, const std::string& second) {
    std::error_code error;
    const auto getPlace = [&](const std::string& path) {
        return fs::weakly_canonical(fs::absolute(path, error), error);
    };
    const bool isOne = fs::equivalent(first, second, error) || getPlace(first) == getPlace(second);
    if (isOne && first != "-" && !fs::is_other(first, error))
        VoThrow(VoFormat("\"{0}\" is named for two files to be written: one would replace the other.",
                         VoString::FromUTF8(second)),
                kVoInvalidArgument);
}
