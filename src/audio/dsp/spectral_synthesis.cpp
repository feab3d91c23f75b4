#include "audio/dsp/spectral_synthesis.h"

#include "audio/dsp/real_fft.h"
#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <vector>

void VoSynthesizeFromSpectra(float* out, int frames, int size,
                             const std::function<void(int index, float* spectrum)>& getSpectrum) {
    constexpr int kAttack = 16;
    const int half = size / 2;
    std::vector<float> sound(static_cast<std::size_t>(size));
    std::vector<float> fading(static_cast<std::size_t>(half));
    for (int done = 0, index = 0; done < frames; ++index) {
        getSpectrum(index, sound.data());
        VoRealFFTInverse(size, sound.data());
        VoVectorScaleInPlace(sound.data(), size, 2.0f / static_cast<float>(size));
        if (done == 0)
            for (int i = 0; i < std::min(kAttack, half); ++i)
                sound[i] *= static_cast<float>(i) / kAttack;
        else
            VoVectorFade(sound.data(), fading.data(), sound.data(), half);
        std::copy_n(sound.data() + half, half, fading.data());

        // The last spectrum sounds on to its end.
        const int rest = frames - done;
        const int count = rest <= size ? rest : half;
        std::copy_n(sound.data(), count, out + done);
        done += count;
    }
}
