#include "plugins/common/missing_sound.h"

#include "core/files/file_operations.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"

VoString VoExplainMissingSound(const VoString& folder, const VoString& file, const VoString& kind) {
    if (file.IsEmpty())
        return VoFormat(VoTranslate("There is no {0} in \"{1}\" yet."), kind, folder);
    if (!VoPathExists(file))
        return VoFormat(VoTranslate("\"{0}\" doesn't exist."), file);
    return VoFormat(VoTranslate("\"{0}\" can't be played: it is no {1}."), file, kind);
}
