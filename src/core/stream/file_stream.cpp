/*
 * Reads and writes a file on disk without a buffer, and puts a newly created file in place only
 * when it is closed. `Open` chooses how to open the file by the mode, and `Close` commits the
 * replacement. A failed write or truncation sets `isIncomplete_`, which makes `Close` discard the
 * new file and throw.
 */
#include "core/stream/file_stream.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"

void VoFileStream::Open(const VoString& path, VoOpenMode mode) {
    // This may throw because of the previous file. The new one isn't opened then.
    Close();
    if (!path.IsEmpty())
        path_ = path;
    isIncomplete_ = false;
    const bool create = mode == VoOpenMode::kCreate;
    if (create)
        file_ = replacement_.Begin(path_.ToUTF8());
    else if (mode == VoOpenMode::kReadRegularFile)
        file_.OpenRegularFile(path_.ToUTF8());
    else
        file_.Open(path_.ToUTF8(), mode == VoOpenMode::kUpdate);
    if (!file_.IsOpen())
        VoThrow(VoFormat(create ? VoTranslate("File \"{0}\" could not be created. Make sure there is no "
                                              "write-protected file already existing.")
                                : VoTranslate("File \"{0}\" could not be open. Make sure it exists."),
                         path_),
                kVoCannotOpen);
    sizeAtOpening_ = file_.GetSize();
}

void VoFileStream::Close(bool waitsForDisk) {
    if (!file_.IsOpen())
        return;
    // The discard must come before `Commit`, so that an incomplete file doesn't replace the old
    // one.
    if (isIncomplete_)
        replacement_.Discard();
    const bool isCommitted = replacement_.Commit(file_, waitsForDisk);
    replacement_.Discard();
    // The file is closed before the throw, so a second `Close` has nothing left to do.
    file_.Close();
    if (!isCommitted || isIncomplete_)
        ThrowWriteError();
}

void VoFileStream::ThrowIfClosed() const {
    if (!file_.IsOpen())
        VoThrow(VoTranslate("File stream is not initialized."), kVoNotOpen);
}

void VoFileStream::ThrowWriteError() {
    // Set before the throw, so that `Close` knows of the failure even if the caller has caught
    // this exception.
    isIncomplete_ = true;
    VoThrow(VoFormat(VoTranslate("Error writing to file \"{0}\". Probably disk full."), path_), kVoBadData);
}

void VoFileStream::Write(std::span<const std::byte> bytes) {
    ThrowIfClosed();
    if (!file_.Write(bytes))
        ThrowWriteError();
}

std::size_t VoFileStream::Read(std::span<std::byte> buffer) {
    ThrowIfClosed();
    std::size_t count = 0;
    if (!file_.Read(buffer, count))
        VoThrow(VoFormat(VoTranslate("Error reading from file \"{0}\"."), path_), kVoBadData);
    return count;
}

void VoFileStream::Seek(std::int64_t offset, VoSeekOrigin origin) {
    ThrowIfClosed();
    if (file_.Seek(offset, static_cast<int>(origin)) < 0)
        VoThrow(VoTranslate("Could not perform file seek."), kVoBadData);
}

std::int64_t VoFileStream::GetPosition() {
    ThrowIfClosed();
    return file_.Seek(0, static_cast<int>(VoSeekOrigin::kCurrent));
}

void VoFileStream::Truncate() {
    // `GetPosition` also throws if the file is closed.
    if (!file_.SetSize(GetPosition()))
        ThrowWriteError();
}

std::int64_t VoFileStream::GetSize() {
    ThrowIfClosed();
    return file_.GetSize();
}
