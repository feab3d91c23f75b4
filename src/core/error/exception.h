#pragma once

#include "core/text/string.h"
#include "core/text/translation.h"

#include <cstdint>
#include <exception>
#include <new>
#include <string>
#include <utility>

/// The cause of a `VoException`.
enum VoErrorCode : std::uint32_t {
    kVoGeneralFailure = 0,
    kVoNotImplemented = 1, ///< the class doesn't support this operation
    kVoInvalidArgument = 2,
    kVoBadData = 256,    ///< a stream or file has missing or invalid data
    kVoCannotOpen = 257, ///< a file or a compressed stream can't be opened
    kVoNotOpen = 258,    ///< a stream was used before it was opened
    kVoNoNetwork = 512,
    kVoDrawingFailed = 768, ///< the system failed to draw
};

/// The only type of exception that the library throws to its callers. Its message is shown to the user.
class VoException : public std::exception {
public:
    VoException(VoString source, VoString message, std::uint32_t code)
        : source_(std::move(source)), message_(std::move(message)), code_(code) {}
    ~VoException() override = default;
    VoException(const VoException&) = default;
    VoException& operator=(const VoException&) = default;

    const VoString& GetSource() const { return source_; }
    const VoString& GetMessage() const { return message_; }
    std::uint32_t GetCode() const { return code_; }
    /// Returns the message in UTF-8.
    const char* what() const noexcept override;

private:
    VoString source_;
    VoString message_;
    std::uint32_t code_;
    mutable std::string what_; ///< holds the text that `what` returns
};

[[noreturn]] void VoThrow(const VoString& message, std::uint32_t code = kVoGeneralFailure);
/// Throws "Service \"{0}\" is not implemented.". Used by base classes for optional operations.
[[noreturn]] void VoThrowNotImplemented(const VoString& operation);
[[noreturn]] void VoThrowIndexOutOfRange();
/// Throws "Invalid file contents. " followed by `detail`. Used by readers of files and documents.
[[noreturn]] void VoThrowInvalidFile(const VoString& detail);

/// A function of the host that receives reports as UTF-8 text. The library reports warnings, and all
/// exceptions that it catches and doesn't show to the user in another way. The function may be called on any
/// thread and while locks are held. So it must only store or print the text, and must not call the library.
using VoFailureListener = void (*)(const char* report);
/// Sets the function that receives the reports. Null removes it.
void VoInstallFailureListener(VoFailureListener listener);
VoFailureListener VoGetFailureListener();

/// Returns a description of the exception that is being handled. Call it only inside a catch block.
VoString VoDescribeCurrentException(const VoString& context);
/// Reports the exception that is being handled to the failure listener. `context` says where it was caught or
/// what has failed, for example "VoPlugin::CallHost". Call this function only inside a catch block.
void VoReportFailure(const VoString& context) noexcept;
/// Sends a message to the failure listener about a problem that doesn't stop the current operation.
void VoWarn(const VoString& message);

/// Calls a function and returns its result. If the function throws, reports the exception to the failure
/// listener and returns `fallback`. Used where exceptions must not reach the caller.
template <class Result, class Function>
Result VoCatchAll(const VoString& context, Result fallback, Function&& function) noexcept {
    try {
        return function();
    } catch (...) {
        VoReportFailure(context);
        return fallback;
    }
}

/// Calls a function and returns its result. If the function throws a standard exception, such as
/// `std::bad_alloc`, throws a `VoException` instead.
template <class Function>
decltype(auto) VoConvertExceptions(Function&& function) {
    try {
        return function();
    } catch (const VoException&) {
        throw;
    } catch (const std::bad_alloc&) {
        VoThrow(VoTranslate("Out of memory."));
    } catch (const std::exception& failure) {
        VoThrow(VoString::FromUTF8(failure.what()));
    }
}
