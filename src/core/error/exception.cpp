#include "core/error/exception.h"

#include "core/text/formatter.h"

#include <atomic>

namespace {

constinit std::atomic<VoFailureListener> failureListener = nullptr;

void CallListener(const VoString& report) {
    if (const VoFailureListener listener = failureListener)
        listener(report.ToUTF8().c_str());
}

} // namespace

void VoInstallFailureListener(VoFailureListener listener) {
    failureListener = listener;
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

VoString VoDescribeCurrentException(const VoString& context) {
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
        CallListener(VoDescribeCurrentException(context));
    } catch (...) {
        // Ignore the error, because there isn't enough memory for the text of the report.
    }
}

void VoWarn(const VoString& message) {
    CallListener(message);
}
