#include "plugins/common/missing_sound.h"

#include "core/files/file_operations.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "platform/file_system.h"

VoString VoExplainMissingSound(const VoString& folder, const VoString& file, const VoString& kind,
                               const VoString& suggestion) {
    if (file.IsEmpty())
        return VoFormat(VoTranslate("There is no {0} in \"{1}\" yet."), kind, folder);
    const std::error_code error = VoTestReadAccess(file.ToUTF8());
    if (error == std::errc::no_such_file_or_directory || error == std::errc::not_a_directory)
        return VoFormat(VoTranslate("\"{0}\" doesn't exist."), file);
    if (error)
        return VoFormat(VoTranslate("\"{0}\" can't be read: {1}."), file, VoGetSystemErrorText(error));
    const VoString reason = VoFormat(VoTranslate("\"{0}\" can't be played: it is no {1}."), file, kind);
    return suggestion.IsEmpty() ? reason : reason + " " + suggestion;
}
