/*
 * Drives the desktop from text commands, one per line, in place of a user's mouse and keyboard.
 * `HandleNextInput` reads a line and passes it to `ExecuteLine`, which looks up the first word in
 * `commands_` and gives the command a stream with the rest. The commands parse their own arguments
 * with the helpers at the top, act on `desktop_`, and report bad input by throwing.
 * `HandleNextInput` catches these exceptions and keeps the first message, which ends the script;
 * the caller learns of it through `ThrowIfFailed` after the input loop.
 */
#include "host/window/script.h"

#include "core/error/exception.h"
#include "host/window/png_file.h"
#include "host/window/scrolling_column_layout.h"
#include "host/window/ui_elements.h"

#include <charconv>
#include <chrono>
#include <fstream>
#include <iostream>
#include <thread>

namespace {

// `[[noreturn]]` lets functions such as `ReadButton` and `ParseKey` end with this call instead of
// a return value.
[[noreturn]] void ThrowError(const std::string& message) {
    VoThrow(VoString::FromUTF8(message));
}

// Accepts a word only if all of it is a number that fits an `int`. "-5" gives -5, but "12px",
// "+5", an empty word and 99999999999 give `std::nullopt`.
std::optional<int> ParseNumber(const std::string& word) {
    int number = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), number);
    return error == std::errc() && end == word.data() + word.size() ? std::optional(number) : std::nullopt;
}

int ReadNumber(std::istringstream& arguments) {
    std::string word;
    arguments >> word;
    const std::optional<int> number = ParseNumber(word);
    if (!number)
        ThrowError(word.empty() ? "A number is missing." : "\"" + word + "\" isn't a number.");
    return *number;
}

// A missing word means the left button, so "click" and "click left" do the same.
VoClick ReadButton(std::istringstream& arguments) {
    std::string word;
    if (!(arguments >> word) || word == "left")
        return VoClick::kLeft;
    if (word == "right")
        return VoClick::kRight;
    if (word == "middle")
        return VoClick::kMiddle;
    ThrowError("There is no mouse button \"" + word + "\".");
}

/// Removes "Ctrl+", "Alt+" and "Shift+" from the start of the word and returns them as `VoModifier` bits. The
/// word may also contain only modifiers, such as "Ctrl+Shift".
std::uint8_t TakeModifiers(std::string& word) {
    constexpr std::pair<const char*, std::uint8_t> kModifiers[] = {
        {"Ctrl", kVoControlHeld}, {"Alt", kVoAltHeld}, {"Shift", kVoShiftHeld}};
    std::uint8_t held = 0;
    // Repeats until a pass finds nothing, so the modifiers may come in any order. "Shift+Ctrl+A"
    // becomes "Ctrl+A" in the first pass, because Ctrl was compared before Shift, and "A" in the
    // second.
    for (bool isFound = true; isFound;) {
        isFound = false;
        for (const auto& [name, bit] : kModifiers)
            if (word == name || word.starts_with(std::string(name) + "+")) {
                // The word may be the bare modifier, without a plus sign. For "Ctrl", the size 4
                // limits the start position 5, which would make `substr` throw.
                word = word.substr(std::min(word.size(), std::string(name).size() + 1));
                held |= bit;
                isFound = true;
            }
    }
    return held;
}

/// Reads the modifier keys of the commands "hold" and "letgo", such as "Ctrl+Shift" or "Ctrl Shift".
std::uint8_t ReadModifiers(std::istringstream& arguments) {
    std::uint8_t modifiers = 0;
    for (std::string word; arguments >> word;) {
        modifiers |= TakeModifiers(word);
        if (!word.empty())
            ThrowError("\"" + word + "\" isn't Ctrl, Alt or Shift.");
    }
    if (modifiers == 0)
        ThrowError("Ctrl, Alt or Shift is missing.");
    return modifiers;
}

std::uint32_t ParseKey(const std::string& word) {
    if (word.empty())
        ThrowError("A key is missing, such as A, Enter or Ctrl+Z.");
    constexpr std::pair<const char*, std::uint32_t> kKeys[] = {
        {"Enter", kVoKeyEnter},   {"Tab", kVoKeyTab},       {"Escape", kVoKeyEscape},
        {"Space", kVoKeySpace},   {"Delete", kVoKeyDelete}, {"Backspace", kVoKeyBackspace},
        {"Home", kVoKeyHome},     {"End", kVoKeyEnd},       {"PageUp", kVoKeyPageUp},
        {"Left", kVoKeyLeft},     {"Right", kVoKeyRight},   {"PageDown", kVoKeyPageDown},
        {"Up", kVoKeyUp},         {"Down", kVoKeyDown},     {"F1", kVoKeyF1},
        {"Insert", kVoKeyInsert},
    };
    std::string names;
    for (const auto& [name, code] : kKeys) {
        if (word == name)
            return code;
        names += std::string(", ") + name;
    }
    // Letters and digits are their own upper-case character codes, so "a" and "A" are both key 65.
    // A single digit means the key with this digit and never gets to the number check below.
    if (word.size() == 1 && std::isalnum(static_cast<unsigned char>(word[0])))
        return static_cast<std::uint32_t>(std::toupper(static_cast<unsigned char>(word[0])));
    // Longer numbers are taken as key codes, which reaches keys without a name in the table.
    if (const std::optional<int> code = ParseNumber(word); code && *code > 0)
        return static_cast<std::uint32_t>(*code);
    ThrowError("There is no key \"" + word + "\", only letters, digits" + names + ".");
}

/// Returns the character that a key types with these modifiers, or 0 if it types none.
char16_t GetCharacter(std::uint32_t key, std::uint8_t modifiers) {
    if ((modifiers & (kVoControlHeld | kVoAltHeld)) != 0)
        return 0;
    if (key == kVoKeySpace || (key >= '0' && key <= '9'))
        return static_cast<char16_t>(key);
    // Lower-case ASCII letters are 32 above the upper-case ones: key 65 gives 97, which is "a".
    if (key >= 'A' && key <= 'Z')
        return static_cast<char16_t>((modifiers & kVoShiftHeld) != 0 ? key : key + 32);
    return 0;
}

} // namespace

// Drops only one space, the one that separates the command from its text. Further spaces belong to
// the text, so "type" followed by two spaces and "a" types a space and "a".
std::string VoReadRestOfLine(std::istringstream& arguments) {
    std::string rest;
    if (arguments.peek() == ' ')
        arguments.get();
    std::getline(arguments, rest);
    return rest;
}

// Keeps references to `desktop` and `lines`, so both must outlive the script.
VoHostScript::VoHostScript(VoHostDesktop& desktop, std::istream& lines, std::string name)
    : desktop_(desktop), lines_(lines), name_(std::move(name)) {
    AddBuiltInCommands();
}

// The functions capture `this`, so they may only run while this object exists. `AddCommand`
// overwrites entries of the same name, so a command added later can replace one of these.
void VoHostScript::AddBuiltInCommands() {
    using Arguments = std::istringstream;
    AddCommand("move", [this](Arguments& arguments) { MoveMouse(arguments); });
    AddCommand("press", [this](Arguments& arguments) { desktop_.PressButton(ReadButton(arguments)); });
    AddCommand("release", [this](Arguments& arguments) { desktop_.ReleaseButton(ReadButton(arguments)); });
    AddCommand("click", [this](Arguments& arguments) {
        const VoClick button = ReadButton(arguments);
        desktop_.PressButton(button);
        // Delivers the events of the press before the release happens. `ExecuteLine` does the same
        // after the release.
        desktop_.ProcessEvents();
        desktop_.ReleaseButton(button);
    });
    AddCommand("doubleclick", [this](Arguments& arguments) {
        const VoClick button = ReadButton(arguments);
        for (const bool isSecond : {false, true}) {
            isSecond ? desktop_.PressButtonForDoubleClick(button) : desktop_.PressButton(button);
            desktop_.ProcessEvents();
            desktop_.ReleaseButton(button);
            desktop_.ProcessEvents();
        }
    });
    AddCommand("wheel", [this](Arguments& arguments) { desktop_.TurnWheel(ReadNumber(arguments)); });
    AddCommand("keydown", [this](Arguments& arguments) { SendKey(arguments, true, false); });
    AddCommand("keyup", [this](Arguments& arguments) { SendKey(arguments, false, true); });
    AddCommand("key", [this](Arguments& arguments) { SendKey(arguments, true, true); });
    // The modifiers stay held for the following commands until "letgo", because `SendKey` restores
    // them after each key.
    AddCommand("hold", [this](Arguments& arguments) {
        desktop_.SetModifierKeys(desktop_.GetModifierKeys() | ReadModifiers(arguments));
    });
    AddCommand("letgo", [this](Arguments& arguments) {
        desktop_.SetModifierKeys(
            static_cast<std::uint8_t>(desktop_.GetModifierKeys() & ~ReadModifiers(arguments)));
    });
    AddCommand("type", [this](Arguments& arguments) { TypeText(VoReadRestOfLine(arguments)); });
    AddCommand("wait", [this](Arguments& arguments) {
        const int time = std::max(ReadNumber(arguments), 0);
        if (waitCommandHandler_)
            waitCommandHandler_(time);
        // Also waits in real time, because worker threads don't use the desktop's clock. They may still have
        // to finish their work and request a repaint.
        constexpr int kMaxRealTime = 120;
        // Real time is capped, but the desktop's clock below advances by the full time. "wait
        // 1000" sleeps for 120 ms and advances the clock by 1000 ms.
        std::this_thread::sleep_for(std::chrono::milliseconds(std::min(time, kMaxRealTime)));
        desktop_.ProcessEvents();
        desktop_.AdvanceTime(time);
    });
    AddCommand("tree", [this](Arguments& arguments) {
        const std::string listing = VoFormatUIElements(desktop_), file = VoReadRestOfLine(arguments);
        if (file.empty()) {
            std::cout << listing << std::flush;
            return;
        }
        std::ofstream stream(file);
        // The flush makes a failed write show up in this check. Otherwise the text could still be
        // in the buffer and the error would go unnoticed.
        if (!(stream << listing << std::flush))
            ThrowError("The file \"" + file + "\" can't be written.");
    });
    AddCommand("picture", [this](Arguments& arguments) {
        VoWritePNGFile(VoReadRestOfLine(arguments),
                       desktop_.TakeScreenshot(desktop_.GetVisibleWindowBounds()));
    });
    AddCommand("resize", [this](Arguments& arguments) {
        // Separate declarators are evaluated from left to right, so the width is read first. Both
        // are read before the search for a window, so a missing number is an error even if no
        // window is visible.
        const int width = ReadNumber(arguments), height = ReadNumber(arguments);
        if (const auto visibleWindows = desktop_.GetVisibleWindows(); !visibleWindows.empty())
            desktop_.ResizeWindow(*visibleWindows.front(),
                                  VoMax(visibleWindows.front()->GetMinimalSize(), {width, height}));
    });
    // Does nothing, and reports no error, if no window is visible or the last one in the list
    // refuses to close.
    AddCommand("close", [this](Arguments&) {
        if (const auto visibleWindows = desktop_.GetVisibleWindows();
            !visibleWindows.empty() && visibleWindows.back()->CanClose())
            visibleWindows.back()->Close();
    });
}

// Takes either two desktop coordinates, as in "move 10 20", or the name of a control, optionally
// followed by a point in it. A name with spaces needs quotation marks, as in "move "Save as" 5 7".
void VoHostScript::MoveMouse(std::istringstream& arguments) {
    const std::string rest = VoReadRestOfLine(arguments);
    std::istringstream words(rest);
    std::string name;
    if (rest.starts_with('"')) {
        const std::size_t end = rest.find('"', 1);
        if (end == std::string::npos)
            ThrowError("The closing quotation mark is missing.");
        // The quotation marks stay part of the name that is passed to `VoFindUIElement`. They also
        // keep a quoted number from being read as a coordinate below.
        name = rest.substr(0, end + 1);
        words.seekg(static_cast<std::streamoff>(end + 1));
    } else {
        words >> name;
    }
    if (const std::optional<int> x = ParseNumber(name)) {
        desktop_.MoveMouse({*x, ReadNumber(words)});
        return;
    }
    // Lists the elements anew on each call and returns a copy, because the list is destroyed when
    // the function returns.
    const auto findTarget = [&] {
        const std::vector<VoUIElement> elements = VoListUIElements(desktop_);
        const VoUIElement* const target = VoFindUIElement(elements, name);
        if (!target)
            ThrowError("There is no control " + (name.starts_with('"') ? name : "\"" + name + "\"") +
                       ": the script command \"tree\" lists all controls.");
        return *target;
    };
    VoUIElement target = findTarget();
    const VoRect targetArea = target.mouseArea.IsEmpty() ? target.rectangle : target.mouseArea;
    VoPoint pointInTarget = {(targetArea.GetWidth() - 1) / 2, (targetArea.GetHeight() - 1) / 2};
    // Skips trailing spaces, so that they don't count as the start of a point and cause an error
    // about a missing number.
    words >> std::ws;
    if (!words.eof()) {
        pointInTarget.x = ReadNumber(words);
        pointInTarget.y = ReadNumber(words);
    }
    // Scrolls to the target first if it isn't visible, as the user would.
    constexpr int kMargin = 20;
    // The row is relative to the window's top. With a target at 500, a point at 10 and a window at
    // 100, it is 410, and the rows 390 to 430 are to become visible.
    const int row = target.rectangle.top + pointInTarget.y - desktop_.GetWindowRect(*target.window).top;
    // Scrolling moves the target, so its old rectangle can't be used any more.
    if (VoScrollIntoView(*target.control, {row - kMargin, row + kMargin}))
        target = findTarget();
    desktop_.MoveMouse(VoPoint{target.rectangle.left, target.rectangle.top} + pointInTarget);
}

void VoHostScript::SendKey(std::istringstream& arguments, bool isPress, bool isRelease) {
    std::string word;
    arguments >> word;
    const std::uint8_t oldModifiers = desktop_.GetModifierKeys();
    const std::uint8_t modifiers = oldModifiers | TakeModifiers(word);
    // Parsed before the desktop is changed, so an unknown key leaves the modifiers as they were.
    const std::uint32_t key = ParseKey(word);
    desktop_.SetModifierKeys(modifiers);
    if (isPress) {
        desktop_.PressKey(key);
        desktop_.ProcessEvents();
        if (const char16_t character = GetCharacter(key, modifiers))
            desktop_.TypeCharacter(character);
        desktop_.ProcessEvents();
    }
    if (isRelease)
        desktop_.ReleaseKey(key);
    // Goes back to what "hold" has set. While Ctrl is held, "key Shift+A" is sent with Ctrl and
    // Shift, and afterwards only Ctrl remains.
    desktop_.SetModifierKeys(oldModifiers);
}

// Leaves the modifier keys alone, so "A" and "a" press the same key and differ only in the typed
// character. Characters other than ASCII letters, digits and spaces are typed without a key press.
void VoHostScript::TypeText(const std::string& text) {
    const VoString characters = VoString::FromUTF8(text);
    for (int i = 0; i < characters.GetLength(); ++i) {
        const char16_t character = characters[i];
        // The range check must come first, because `std::isalnum` is undefined for values that
        // don't fit an `unsigned char`.
        const bool hasKey = character < 128 && std::isalnum(character);
        const auto key = static_cast<std::uint32_t>(hasKey              ? std::toupper(character)
                                                    : character == u' ' ? ' '
                                                                        : 0);
        if (key != 0)
            desktop_.PressKey(key);
        desktop_.TypeCharacter(character);
        if (key != 0)
            desktop_.ReleaseKey(key);
        desktop_.ProcessEvents();
    }
}

void VoHostScript::ExecuteLine(const std::string& line) {
    std::istringstream words(line);
    std::string name;
    // Skips empty lines and comments. A "#" later in the line is part of the arguments.
    if (!(words >> name) || name.starts_with('#'))
        return;
    const auto command = commands_.find(name);
    if (command == commands_.end()) {
        std::string names;
        for (const auto& [knownName, function] : commands_)
            names += (names.empty() ? "" : ", ") + knownName;
        ThrowError("There is no command \"" + name + "\", only " + names + ".");
    }
    command->second(words);
    desktop_.ProcessEvents();
}

bool VoHostScript::HandleNextInput() {
    // Stores errors for `ThrowIfFailed` instead of throwing them. The script may continue in a dialog that an
    // event handler has opened. An exception would then only end this event handler.
    std::string line, place;
    try {
        if (!errorMessage_.empty() || !std::getline(lines_, line)) {
            // Clears the handler before calling it, so that it can't run twice if it leads to
            // another call of this function. `HasFinished` is true from here on.
            if (const auto finish = std::exchange(finishHandler_, nullptr))
                VoConvertExceptions(finish);
            return false;
        }
        // `place` is local, because a command may open a dialog that executes further lines. An
        // error of the outer command is then still reported with its own line number.
        place = name_ + ":" + std::to_string(++lineNumber_) + ": ";
        // Lines may end with CR and LF. "type" would otherwise type the CR, and file names would
        // contain it.
        if (line.ends_with('\r'))
            line.pop_back();
        if (lineNumber_ == 1 && line.starts_with("\xEF\xBB\xBF"))
            line.erase(0, 3); // the byte order mark that some editors write
        VoConvertExceptions([&] { ExecuteLine(line); });
    } catch (const VoException& failure) {
        // Keeps the first error. A nested call may already have stored one before the outer
        // command fails too.
        if (errorMessage_.empty())
            errorMessage_ = place + failure.GetMessage().ToUTF8();
        // Dropping the handler keeps it from running after an error and makes `HasFinished` return
        // true.
        finishHandler_ = nullptr;
    }
    // Also false if the command itself succeeded but a nested call has failed meanwhile.
    return errorMessage_.empty();
}

void VoHostScript::ThrowIfFailed() const {
    if (!errorMessage_.empty())
        ThrowError(errorMessage_);
}
