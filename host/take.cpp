#include "host/take.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"

#include <csignal>

VoSoundReader& VoTake::Open() {
    try {
        return input_.emplace(from_, &collected_);
    } catch (const VoException& failure) {
        if (collected_.IsEmpty())
            throw;
        live_.Secure();
        Keep(failure, false);
    }
}

std::int64_t VoTake::Save(std::optional<std::int64_t> length,
                          const std::function<std::int64_t(VoWaveWriter&)>& send,
                          std::function<std::string()> saveSettings) {
    saveSettings_ = std::move(saveSettings);
    std::optional<std::int64_t> written; // all of it
    if (!collected_.IsEmpty())
        std::signal(SIGPIPE, SIG_IGN); // who reads the result may fail: then that is all there is
    try {
        output_.emplace(to_, input_->GetChannelCount(), input_->GetSampleRate(), length);
        written = send(*output_);
        live_.Secure();
        if (input_->EndsByFailure() || (IsLive() && input_->IsCut() && output_->ReplacesSomething()))
            VoThrow(input_->GetWarning(), kVoBadData);
        output_->Close(IsLive());
    } catch (const VoException& failure) {
        live_.Secure();
        if (!IsLive())
            throw;
        Keep(failure, written.has_value());
    }
    return *written;
}

void VoTake::Keep(const VoException& failure, bool isAllWritten) {
    const std::string kept = output_ ? output_->KeepBeginning() : "";
    const bool isDoubtful = output_ && output_->IsDoubtful();
    const std::string collected = isAllWritten && !kept.empty() && !isDoubtful ? "" : collected_.Keep();
    VoString message = failure.GetMessage();
    const auto add = [&](const char* sentence, const std::string& path) {
        if (!path.empty())
            message += VoFormat(VoString::FromLiteral(sentence), VoString::FromUTF8(path));
    };
    add(isDoubtful ? " Perhaps \"{0}\" holds what came before." : " \"{0}\" holds what came before.", kept);
    add(" \"{0}\" holds what came, as it was sent.", collected);
    try {
        add(" \"{0}\" holds the settings.", saveSettings_ && !kept.empty() ? saveSettings_() : "");
    } catch (const VoException& other) {
        message += " " + other.GetMessage();
    }
    if (VoLiveInput::HasSignal()) { // which also ends a script that called this
        VoWarn(message);
        VoLiveInput::HandOnSignal();
    }
    VoThrow(message, failure.GetCode());
}
