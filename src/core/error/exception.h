#pragma once

#include "core/text/string.h"
#include "core/text/translation.h"

#include <cstdint>
#include <exception>
#include <new>
#include <string>
#include <utility>

/// What a failure was about.
enum VoErrorCode : std::uint32_t {
    kVoGeneralFailure = 0,
    kVoNotImplemented = 1, ///< the class doesn't supply the operation
    kVoInvalidArgument = 2,
    kVoBadData = 256,    ///< missing or bad data in a stream or file
    kVoCannotOpen = 257, ///< a file or a compressor can't be opened
    kVoNotOpen = 258,    ///< a stream used before it was opened
    kVoNoNetwork = 512,
    kVoDrawingFailed = 768, ///< by the system
};

/// The one exception type that leaves the library. Its message is shown to the user.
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
    /// The message in UTF-8, for those who know no `VoException`.
    const char* what() const noexcept override;

private:
    VoString source_;
    VoString message_;
    std::uint32_t code_;
    mutable std::string what_; ///< made when somebody asks
};

/// Throws a `VoException` without a source.
[[noreturn]] void VoThrow(const VoString& message, std::uint32_t code = kVoGeneralFailure);
/// For operations that a subclass must supply: "Service \"{0}\" is not implemented."
[[noreturn]] void VoThrowNotImplemented(const VoString& operation);
[[noreturn]] void VoThrowIndexOutOfRange();
/// For readers of files and documents: "Invalid file contents. " and what is wrong with them.
[[noreturn]] void VoThrowInvalidFile(const VoString& detail);

/// Hears of every failure that went no further and that nobody else tells the user, in UTF-8. It is called on any
/// thread and under any lock: it writes down what it hears, and calls nothing of the library.
using VoFailureListener = void (*)(const char* report);
/// Null lets nobody hear.
void VoInstallFailureListener(VoFailureListener listener);
VoFailureListener VoGetFailureListener();

/// Text of a failure that reached a boundary. Must be called inside a catch block.
VoString VoDescribeCurrentFailure(const VoString& context);
/// Tells the listener what a boundary swallowed. `context` names the place. Must be called inside a catch block.
void VoReportFailure(const VoString& context) noexcept;
/// Tells the listener a sentence for the user about what hinders nobody from going on.
void VoWarn(const VoString& sentence);

/// Runs `function` at a boundary that no exception may cross. A failure gives `fallback`.
template <class Result, class Function>
Result VoGuarded(const VoString& context, Result fallback, Function&& function) noexcept {
    try {
        return function();
    } catch (...) {
        VoReportFailure(context);
        return fallback;
    }
}

/// Runs `function` at a boundary that only `VoException` may cross: every other exception goes on as one with
/// its text.
template <class Function>
decltype(auto) VoOnlyVoExceptions(Function&& function) {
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
