#include "core/error/exception.h"

#include "core/text/formatter.h"

#include <atomic>
#include <mutex>

namespace {

constinit std::atomic<VoFailureListener> failureListener = nullptr;

/// The library starts before its host can tell it who listens. No text, which would need an end.
struct UnheardReport {
    std::mutex mutex;
    char text[1024] = "";
};
constinit UnheardReport unheard;

void Tell(const VoString& report) {
    const std::string text = report.ToUTF8();
    VoFailureListener listener = failureListener;
    if (!listener) {
        const std::scoped_lock guard(unheard.mutex);
        listener = failureListener; // whoever has come meanwhile has looked here already
        if (!listener && unheard.text[0] == 0)
            unheard.text[text.copy(unheard.text, sizeof(unheard.text) - 1)] = 0;
    }
    if (listener)
        listener(text.c_str());
}

} // namespace

void VoInstallFailureListener(VoFailureListener listener) {
    failureListener = listener;
    const std::scoped_lock guard(unheard.mutex);
    if (!listener || unheard.text[0] == 0)
        return;
    listener(unheard.text);
    unheard.text[0] = 0;
}

VoFailureListener VoGetFailureListener() {
    return failureListener;
}

const char* VoException::what() const noexcept {
    try {
        what_ = message_.ToUTF8();
        return what_.c_str();
    } catch (...) {
        return "VoException";
    }
}

void VoThrow(const VoString& message, std::uint32_t code) {
    throw VoException({}, message, code);
}

void VoThrowNotImplemented(const VoString& operation) {
    VoThrow(VoFormat(VoTranslate("Service \"{0}\" is not implemented."), operation), kVoNotImplemented);
}

void VoThrowIndexOutOfRange() {
    VoThrow("Index out of range.");
}

void VoThrowInvalidFile(const VoString& detail) {
    VoThrow(VoTranslate("Invalid file contents. ") + VoTranslate(detail), kVoBadData);
}

VoString VoDescribeCurrentFailure(const VoString& context) {
    try {
        throw;
    } catch (const VoException& failure) {
        return VoFormat("Structured exception from '{1}' catched at '{0}' ('{2}')", context,
                        failure.GetSource(), failure.GetMessage());
    } catch (...) {
        return VoFormat("SYSTEM EXCEPTION! {0}", context);
    }
}

void VoReportFailure(const VoString& context) noexcept {
    try {
        Tell(VoDescribeCurrentFailure(context));
    } catch (...) {
        // There is no memory for a text.
    }
}

void VoWarn(const VoString& sentence) {
    Tell(sentence);
}
