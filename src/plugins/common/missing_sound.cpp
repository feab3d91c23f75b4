#include "plugins/common/missing_sound.h"

#include "core/files/file_operations.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "platform/file_system.h"

VoString VoExplainMissingSound(const VoString& folder, const VoString& file, const VoString& kind,
                               const VoString& suggestion) {
    const VoString& path = file.IsEmpty() ? folder : file;
    if (VoIsMissing(path.ToUTF8()))
        return VoFormat(VoTranslate("\"{0}\" doesn't exist."), path);
    if (const std::error_code error = VoTestReadAccess(path.ToUTF8()))
        return VoFormat(VoTranslate("\"{0}\" can't be read: {1}."), path, VoGetSystemErrorText(error));
    if (file.IsEmpty())
        return VoFormat(VoTranslate("There is no {0} in \"{1}\" yet."), kind, folder);
    const VoString reason = VoFormat(
        VoTranslate("\"{0}\" can't be played: it is no {1}, or too long for the free memory."), file, kind);
    return suggestion.IsEmpty() ? reason : reason + " " + suggestion;
}
