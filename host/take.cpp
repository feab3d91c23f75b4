/*
 * Carries a recording from its input to its output file and saves what it can when something
 * fails. Open makes the input and must succeed before Save, which lets send fill the writer.
 * Failures of a live take end in Keep, which adds the names of the kept files to the message.
 * KeepAtOnce does similar work while Save may still be running; begun_ and isWritten_ tell it how
 * far Save got.
 */
#include "host/take.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"

#include <csignal>

namespace {

constexpr const char *kBeginning = "\"{0}\" holds what came before.",
                     *kCollected = "\"{0}\" holds what came, as it was sent.";

/// Nothing of a file that isn't there.
VoString Describe(const char* sentence, const std::string& path) {
    return path.empty() ? VoString() : VoFormat(VoString::FromLiteral(sentence), VoString::FromUTF8(path));
}

} // namespace

bool VoTake::MayBeRecorded() const {
    return !collected_.IsEmpty() && Clock::now() - start_ > std::chrono::seconds(1);
}

VoSoundReader& VoTake::Open() {
    try {
        input_.emplace(from_, &collected_);
        if (MayBeRecorded())
            std::signal(SIGPIPE, SIG_IGN); // who reads the result may fail: then that is all there is
        return *input_;
    } catch (const VoException& failure) {
        if (!MayBeRecorded())
            throw;
        live_.Secure();
        Keep(failure);
    }
}

std::int64_t VoTake::Save(std::optional<std::int64_t> length,
                          const std::function<std::int64_t(VoWaveWriter&)>& send,
                          std::function<std::string()> saveSettings) {
    saveSettings_ = std::move(saveSettings);
    std::int64_t written = 0;
    try {
        output_.emplace(to_, input_->GetChannelCount(), input_->GetSampleRate(), length);
        // Set only when the writer is complete, because KeepAtOnce works through this pointer and
        // not through output_.
        begun_ = &*output_;
        written = VoOnlyVoExceptions([&] { return send(*output_); });
        isWritten_ = true;
        live_.Secure();
        // Throwing before Close keeps a live sound that was cut off from replacing an existing
        // file.
        if (input_->EndsByFailure() || (IsLive() && input_->IsCut() && output_->ReplacesSomething()))
            VoThrow(input_->GetWarning(), kVoBadData);
        output_->Close(IsLive());
    } catch (const VoException& failure) {
        live_.Secure();
        if (!IsLive())
            throw;
        Keep(failure);
    }
    return written;
}

VoString VoTake::SaveSettings() {
    // A failure here becomes a sentence, so that it doesn't hide the one being reported.
    try {
        return Describe("\"{0}\" holds the settings.", saveSettings_());
    } catch (const VoException& failure) {
        return failure.GetMessage();
    }
}

void VoTake::Keep(const VoException& failure) {
    // Open may come here before there is an output_; then kept is empty and saveSettings_, which
    // Save sets, isn't called.
    const std::string kept = output_ ? output_->KeepBeginning() : "";
    const bool isDoubtful = output_ && output_->IsDoubtful();
    // The collected input is left out only if all was written, the output was kept and it isn't
    // doubtful.
    const std::string collected = isWritten_ && !kept.empty() && !isDoubtful ? "" : collected_.Keep();
    VoString message = failure.GetMessage();
    for (const VoString& sentence :
         {Describe(isDoubtful ? "Perhaps \"{0}\" holds what came before." : kBeginning, kept),
          Describe(kCollected, collected), kept.empty() ? VoString() : SaveSettings()})
        message += sentence.IsEmpty() ? sentence : " " + sentence;
    if (VoLiveInput::HasSignal()) { // which also ends a script that called this
        VoWarn(message);
        VoLiveInput::HandOnSignal();
    }
    VoThrow(message, failure.GetCode());
}

void VoTake::KeepAtOnce() {
    bool isTold = false;
    const auto tell = [&](const VoString& sentence) {
        if (!sentence.IsEmpty())
            VoWarn(sentence);
        isTold |= !sentence.IsEmpty();
    };
    try {
        const std::string collected = collected_.Keep(); // first what may lie on another disk
        tell(Describe(kCollected, collected));
        VoWaveWriter* const output = begun_;
        const std::string kept = output ? output->KeepBeginningAtOnce() : "";
        tell(Describe(kBeginning, kept));
        // Waits at most 50 times 10 ms, half a second, and not at all if the collected input was
        // kept. WriteLength comes afterwards, so that the length can cover what was written
        // meanwhile.
        if (!kept.empty()) {
            // A disk that stood still may just have gone on: then the last seconds come from memory.
            for (int i = 0; i < 50 && !isWritten_ && collected.empty(); ++i)
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            output->WriteLength();
            tell(SaveSettings());
        }
    } catch (...) { // it ends in any case
    }
    if (isTold)
        VoWaitUntilTold();
}
