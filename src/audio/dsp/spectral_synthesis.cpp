#include "audio/dsp/spectral_synthesis.h"

#include "audio/dsp/real_fft.h"
#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <vector>

void VoSynthesizeFromSpectra(float* out, int frames, int size,
                             const std::function<void(int index, float* spectrum)>& getSpectrum) {
    constexpr int kFadeInLength = 16;
    const int half = size / 2;
    std::vector<float> sound(static_cast<std::size_t>(size));
    std::vector<float> previousTail(static_cast<std::size_t>(half));
    for (int done = 0, index = 0; done < frames; ++index) {
        getSpectrum(index, sound.data());
        VoRealFFTInverse(size, sound.data());
        VoVectorScaleInPlace(sound.data(), size, 2.0f / static_cast<float>(size));
        if (done == 0)
            for (int i = 0; i < std::min(kFadeInLength, half); ++i)
                sound[i] *= static_cast<float>(i) / kFadeInLength;
        else
            VoVectorLinearCrossFade(sound.data(), previousTail.data(), sound.data(), half);
        std::copy_n(sound.data() + half, half, previousTail.data());

        // Outputs only the first half, because the second half crossfades into the next spectrum's sound. The
        // last spectrum has no successor, so its second half is also used.
        const int remaining = frames - done;
        const int count = remaining <= size ? remaining : half;
        std::copy_n(sound.data(), count, out + done);
        done += count;
    }
}
