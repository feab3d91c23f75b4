#include "plugins/common/sample_import.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/error/exception.h"
#include "core/files/copy_file.h"
#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/text/formatter.h"
#include "platform/file_system.h"

#include <algorithm>

namespace {

/// Returns whether a path contains "..", which could lead out of its folder.
bool ContainsParentFolder(const VoString& path) {
    VoStringList parts;
    VoSplitString(path, u'/', parts);
    return std::ranges::find(parts, VoString("..")) != parts.end();
}

void ThrowIfContainsParentFolder(const VoString& path) {
    if (ContainsParentFolder(path))
        VoThrow(VoFormat(VoTranslate("\"{0}\" isn't a path in the sample folder."), path),
                kVoInvalidArgument);
}

/// Returns the volume number of the system disk, or an empty text if the disk has no number.
VoString VoSystemVolumeSerialText() {
    const std::uint64_t number = VoGetVolumeNumber("/");
    return number == 0 ? VoString() : VoString::FromUInt64(number);
}

} // namespace

std::optional<VoString> VoGetPathInSampleFolder(const VoString& folder) {
    const VoString samples = VoGetAbsolutePath(VoAudioPluginsConfiguration::GetInstance()->GetSampleFolder());
    const VoString relativePath = VoGetRelativePath(VoGetAbsolutePath(folder), samples);
    if (ContainsParentFolder(relativePath))
        return {};
    return relativePath;
}

VoString VoCopyToSampleFolder(const VoString& source, const VoString& subPath, const VoString& fileName) {
    ThrowIfContainsParentFolder(subPath);
    ThrowIfContainsParentFolder(fileName);
    VoAudioPluginsConfiguration& configuration = *VoAudioPluginsConfiguration::GetInstance();
    VoCreatePath(VoJoinPath(configuration.GetSampleFolder(), subPath));
    const VoString copy = configuration.SamplePath(subPath, fileName, false);
    VoCopyFile(source, copy);
    return copy;
}

VoString VoGetImportedSubPath(const VoString& subPath) {
    ThrowIfContainsParentFolder(subPath); // `VoJoinPath` could otherwise remove "Imported" from the result
    VoString folder = subPath;
    folder.ReplaceChar(u':', "-");
    return VoJoinPath(VoJoinPath("Imported", VoSystemVolumeSerialText()), folder);
}
