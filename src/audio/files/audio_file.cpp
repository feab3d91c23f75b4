/*
 * Opens a sound file and hands it, through a buffer, to the loader that its extension selects. Any
 * other extension ends at the VAF loader, which checks the header itself.
 */
#include "audio/files/audio_file.h"

#include "core/files/path.h"
#include "core/stream/buffered_stream.h"
#include "core/stream/file_stream.h"

VoSampleBuffer VoLoadAudioFile(const VoString& path) {
    VoFileStream file(path, VoOpenMode::kReadRegularFile);
    VoBufferedStream stream(file);
    const VoString extension = VoGetPathExtension(path);
    if (VoNamesMatch(extension, "mp3"))
        return VoLoadMPEG(stream);
    if (VoNamesMatch(extension, "wav"))
        return VoLoadWAVE(stream);
    return VoLoadVAF(stream);
}
