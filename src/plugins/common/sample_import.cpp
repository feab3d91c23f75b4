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

/// Whether a path has a part that leads out of the folder before it.
bool LeadsUpwards(const VoString& path) {
    VoStringList parts;
    VoSplitString(path, u'/', parts);
    return std::ranges::find(parts, VoString("..")) != parts.end();
}

/// The number of the system's disk; empty when it has none.
VoString VoSystemVolumeSerialText() {
    const std::uint64_t number = VoGetVolumeNumber("/");
    return number == 0 ? VoString() : VoString::FromUInt64(number);
}

} // namespace

std::optional<VoString> VoFindInSampleFolder(const VoString& folder) {
    const VoString samples = VoGetAbsolutePath(VoAudioPluginsConfiguration::Get()->GetSampleFolder());
    const VoString way = VoGetRelativePath(VoGetAbsolutePath(folder), samples);
    if (LeadsUpwards(way))
        return {};
    return way;
}

VoString VoCopyToSampleFolder(const VoString& source, const VoString& subPath, const VoString& fileName) {
    if (LeadsUpwards(subPath) || LeadsUpwards(fileName))
        VoThrow(VoFormat(VoTranslate("\"{0}\" is no place in the folder of samples."),
                         VoJoinPath(subPath, fileName)),
                kVoInvalidArgument);
    VoAudioPluginsConfiguration& configuration = *VoAudioPluginsConfiguration::Get();
    VoCreatePath(VoJoinPath(configuration.GetSampleFolder(), subPath));
    const VoString copy = configuration.SamplePath(subPath, fileName, false);
    VoCopyFile(source, copy);
    return copy;
}

VoString VoGetImportedSubPath(const VoString& subPath) {
    VoString folder = subPath;
    folder.ReplaceChar(u':', "-");
    return VoJoinPath(VoJoinPath("Imported", VoSystemVolumeSerialText()), folder);
}
