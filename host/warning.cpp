/*
 * Passes a sentence as UTF-8 to the failure listener, and drops it when there is none.
 */
#include "host/warning.h"

#include "core/error/exception.h"

void VoWarn(const VoString& sentence) {
    if (const VoFailureListener listener = VoGetFailureListener())
        listener(sentence.ToUTF8().c_str());
}
