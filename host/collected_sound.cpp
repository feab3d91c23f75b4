/*
 * Collects sound in a temporary file without a name and gives it one only on request. `Begin`
 * makes the file and hands out a second descriptor for it, while the object keeps its own, so the
 * data can still be measured, dropped by `ForgetHeader` or named by `Keep`. The mutex guards the
 * file; the format is atomic and needs no lock.
 */
#include "host/collected_sound.h"

#include "core/files/path.h"
#include "core/files/system_folder.h"
#include "platform/nameless_file.h"

#include <fcntl.h>
#include <sndfile.h>
#include <unistd.h>

namespace {

VoSystemFile OpenTemporaryFolder() {
    // O_PATH is enough, since the folder serves just as a place for names and is not read.
    return VoSystemFile(
        ::open(VoGetSystemPath(VoSystemFolder::kTemp).ToUTF8().c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC));
}

VoSystemFile MakeUnnamedFile() {
    VoSystemFile file = VoMakeNamelessFile(OpenTemporaryFolder(), 0600);
    if (file.IsOpen())
        return file;
    // Used when the first way fails: a file with a name, which is removed at once. The data lives
    // on while a descriptor is open. `mkostemp` replaces the X's in `path`, so `unlink` gets the
    // real name.
    std::string path = VoJoinPath(VoGetSystemPath(VoSystemFolder::kTemp), "vohost-XXXXXX").ToUTF8();
    file = VoSystemFile(::mkostemp(path.data(), O_CLOEXEC));
    ::unlink(path.c_str());
    return file;
}

} // namespace

VoSystemFile VoCollectedSound::Begin() {
    const std::scoped_lock guard(mutex_);
    file_ = MakeUnnamedFile();
    // The duplicate refers to the same open file and shares its position. Closing it leaves
    // `file_` open.
    return VoSystemFile(::fcntl(file_.GetDescriptor(), F_DUPFD_CLOEXEC, 0));
}

bool VoCollectedSound::IsEmpty() const {
    const std::scoped_lock guard(mutex_);
    return !file_.IsOpen() || file_.GetSize() == 0;
}

bool VoCollectedSound::ForgetHeader() {
    constexpr std::int64_t kLongest = 1 << 14; // bytes
    const std::scoped_lock guard(mutex_);
    // Exactly 16384 bytes are still forgotten; 16385 are kept.
    if (file_.GetSize() > kLongest)
        return false;
    file_.Close();
    return true;
}

std::string VoCollectedSound::Keep() const {
    const std::scoped_lock guard(mutex_);
    if (!file_.IsOpen() || file_.GetSize() == 0)
        return {};
    // libsndfile looks up the extension for the main type. A WAV file becomes "vohost.wav", and an
    // unknown type "vohost.sound".
    SF_FORMAT_INFO kind{format_ & SF_FORMAT_TYPEMASK, nullptr, nullptr};
    ::sf_command(nullptr, SFC_GET_FORMAT_INFO, &kind, sizeof kind);
    const std::string wanted = std::string("vohost.") + (kind.format == SF_FORMAT_MPEG ? "mp3"
                                                         : kind.extension              ? kind.extension
                                                                                       : "sound");
    const VoSystemFile folder = OpenTemporaryFolder();
    // The lock is still held, so `Begin` can't replace the file while it gets its name.
    const std::string name =
        VoTakeFreeName(wanted, [&](const std::string& free) { return VoNameFile(file_, folder, free); });
    return name.empty()
               ? name
               : VoJoinPath(VoGetSystemPath(VoSystemFolder::kTemp), VoString::FromUTF8(name)).ToUTF8();
}
