#include "host/window/script.h"

#include "core/error/exception.h"
#include "host/window/listing.h"
#include "host/window/picture_file.h"
#include "host/window/scrolled_column.h"

#include <charconv>
#include <chrono>
#include <fstream>
#include <iostream>
#include <thread>

namespace {

[[noreturn]] void Fail(const std::string& message) {
    VoThrow(VoString::FromUTF8(message));
}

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
        Fail(word.empty() ? "A number is missing." : "\"" + word + "\" is no number.");
    return *number;
}

VoClick ReadButton(std::istringstream& arguments) {
    std::string word;
    if (!(arguments >> word) || word == "left")
        return VoClick::kLeft;
    if (word == "right")
        return VoClick::kRight;
    if (word == "middle")
        return VoClick::kMiddle;
    Fail("There is no mouse button \"" + word + "\".");
}

/// Takes "Ctrl+", "Alt+" and "Shift+" off the front; what stands alone is a key to hold.
std::uint8_t TakeModifiers(std::string& word) {
    constexpr std::pair<const char*, std::uint8_t> kModifiers[] = {
        {"Ctrl", kVoControlHeld}, {"Alt", kVoAltHeld}, {"Shift", kVoShiftHeld}};
    std::uint8_t held = 0;
    for (bool isFound = true; isFound;) {
        isFound = false;
        for (const auto& [name, bit] : kModifiers)
            if (word == name || word.starts_with(std::string(name) + "+")) {
                word = word.substr(std::min(word.size(), std::string(name).size() + 1));
                held |= bit;
                isFound = true;
            }
    }
    return held;
}

std::uint32_t ParseKey(const std::string& word) {
    constexpr std::pair<const char*, std::uint32_t> kKeys[] = {
        {"Enter", kVoKeyEnter},   {"Tab", kVoKeyTab},       {"Escape", kVoKeyEscape},
        {"Space", kVoKeySpace},   {"Delete", kVoKeyDelete}, {"Backspace", kVoKeyBackspace},
        {"Home", kVoKeyHome},     {"End", kVoKeyEnd},       {"PageUp", kVoKeyPageUp},
        {"Left", kVoKeyLeft},     {"Right", kVoKeyRight},   {"PageDown", kVoKeyPageDown},
        {"Up", kVoKeyUp},         {"Down", kVoKeyDown},     {"F1", kVoKeyF1},
        {"Insert", kVoKeyInsert},
    };
    for (const auto& [name, code] : kKeys)
        if (word == name)
            return code;
    if (word.size() == 1 && std::isalnum(static_cast<unsigned char>(word[0])))
        return static_cast<std::uint32_t>(std::toupper(static_cast<unsigned char>(word[0])));
    if (const std::optional<int> code = ParseNumber(word); code && *code > 0)
        return static_cast<std::uint32_t>(*code);
    Fail("There is no key \"" + word + "\".");
}

/// What a key types by itself; 0 for nothing.
char16_t GetCharacter(std::uint32_t key, std::uint8_t modifiers) {
    if ((modifiers & (kVoControlHeld | kVoAltHeld)) != 0)
        return 0;
    if (key == kVoKeySpace || (key >= '0' && key <= '9'))
        return static_cast<char16_t>(key);
    if (key >= 'A' && key <= 'Z')
        return static_cast<char16_t>((modifiers & kVoShiftHeld) != 0 ? key : key + 32);
    return 0;
}

} // namespace

std::string VoReadRest(std::istringstream& arguments) {
    std::string rest;
    if (arguments.peek() == ' ')
        arguments.get();
    std::getline(arguments, rest);
    return rest;
}

VoHostScript::VoHostScript(VoHostDesktop& desktop, std::istream& lines, std::string name)
    : desktop_(desktop), lines_(lines), name_(std::move(name)) {
    AddCommands();
}

void VoHostScript::AddCommands() {
    using Arguments = std::istringstream;
    AddCommand("move", [this](Arguments& arguments) { Move(arguments); });
    AddCommand("press", [this](Arguments& arguments) { desktop_.PressButton(ReadButton(arguments)); });
    AddCommand("release", [this](Arguments& arguments) { desktop_.ReleaseButton(ReadButton(arguments)); });
    AddCommand("click", [this](Arguments& arguments) {
        const VoClick button = ReadButton(arguments);
        desktop_.PressButton(button);
        desktop_.Settle();
        desktop_.ReleaseButton(button);
    });
    AddCommand("doubleclick", [this](Arguments& arguments) {
        const VoClick button = ReadButton(arguments);
        for (const bool isSecond : {false, true}) {
            isSecond ? desktop_.DoubleClickButton(button) : desktop_.PressButton(button);
            desktop_.Settle();
            desktop_.ReleaseButton(button);
            desktop_.Settle();
        }
    });
    AddCommand("wheel", [this](Arguments& arguments) { desktop_.TurnWheel(ReadNumber(arguments)); });
    AddCommand("keydown", [this](Arguments& arguments) { Key(arguments, true, false); });
    AddCommand("keyup", [this](Arguments& arguments) { Key(arguments, false, true); });
    AddCommand("key", [this](Arguments& arguments) { Key(arguments, true, true); });
    AddCommand("hold", [this](Arguments& arguments) {
        std::string keys = VoReadRest(arguments);
        const std::uint8_t held = TakeModifiers(keys);
        desktop_.HoldKeys(desktop_.GetModifierKeys() | held);
    });
    AddCommand("letgo", [this](Arguments& arguments) {
        std::string keys = VoReadRest(arguments);
        const std::uint8_t held = TakeModifiers(keys);
        desktop_.HoldKeys(static_cast<std::uint8_t>(desktop_.GetModifierKeys() & ~held));
    });
    AddCommand("type", [this](Arguments& arguments) { Type(VoReadRest(arguments)); });
    AddCommand("wait", [this](Arguments& arguments) {
        const int time = std::max(ReadNumber(arguments), 0);
        if (passTime_)
            passTime_(time);
        // Repaints that workers ask for come on the machine's own time.
        constexpr int kWorkersTime = 120;
        std::this_thread::sleep_for(std::chrono::milliseconds(std::min(time, kWorkersTime)));
        desktop_.Settle();
        desktop_.PassTime(time);
    });
    AddCommand("tree", [this](Arguments& arguments) {
        const std::string listing = VoDescribeControls(desktop_), file = VoReadRest(arguments);
        if (file.empty()) {
            std::cout << listing << std::flush;
            return;
        }
        std::ofstream stream(file);
        if (!(stream << listing << std::flush))
            Fail("The file \"" + file + "\" can't be written.");
    });
    AddCommand("picture", [this](Arguments& arguments) {
        VoWritePicture(VoReadRest(arguments), desktop_.TakePicture(desktop_.GetShownRect()));
    });
    AddCommand("resize", [this](Arguments& arguments) {
        const int width = ReadNumber(arguments), height = ReadNumber(arguments);
        if (const auto shown = desktop_.GetShownWindows(); !shown.empty())
            desktop_.ResizeWindow(*shown.front(), VoMax(shown.front()->GetMinimalSize(), {width, height}));
    });
    AddCommand("close", [this](Arguments&) {
        if (const auto shown = desktop_.GetShownWindows(); !shown.empty() && shown.back()->CanClose())
            shown.back()->Close();
    });
}

void VoHostScript::Move(std::istringstream& arguments) {
    const std::string rest = VoReadRest(arguments);
    std::istringstream words(rest);
    std::string name;
    if (rest.starts_with('"')) {
        const std::size_t end = rest.find('"', 1);
        if (end == std::string::npos)
            Fail("The text has no end.");
        name = rest.substr(0, end + 1);
        words.seekg(static_cast<std::streamoff>(end + 1));
    } else {
        words >> name;
    }
    if (const std::optional<int> x = ParseNumber(name)) {
        desktop_.MoveMouse({*x, ReadNumber(words)});
        return;
    }
    const auto find = [&] {
        const std::vector<VoHostListed> listed = VoListControls(desktop_);
        const VoHostListed* const target = VoFindListed(listed, name);
        if (!target)
            Fail("There is no control " + (name.starts_with('"') ? name : "\"" + name + "\"") + ".");
        return *target;
    };
    VoHostListed target = find();
    const VoRect aim = target.mouse.IsEmpty() ? target.rectangle : target.mouse;
    VoPoint inside = {(aim.GetWidth() - 1) / 2, (aim.GetHeight() - 1) / 2};
    words >> std::ws;
    if (!words.eof()) {
        inside.x = ReadNumber(words);
        inside.y = ReadNumber(words);
    }
    // Like a person, it scrolls first to what is out of view.
    constexpr int kAround = 20;
    const int row = target.rectangle.top + inside.y - desktop_.GetWindowRect(*target.window).top;
    if (VoScrollIntoView(*target.control, {row - kAround, row + kAround}))
        target = find();
    desktop_.MoveMouse(VoPoint{target.rectangle.left, target.rectangle.top} + inside);
}

void VoHostScript::Key(std::istringstream& arguments, bool isPress, bool isRelease) {
    std::string word;
    arguments >> word;
    const std::uint8_t before = desktop_.GetModifierKeys();
    const std::uint8_t held = before | TakeModifiers(word);
    const std::uint32_t key = ParseKey(word);
    desktop_.HoldKeys(held);
    if (isPress) {
        desktop_.PressKey(key);
        desktop_.Settle();
        if (const char16_t character = GetCharacter(key, held))
            desktop_.TypeCharacter(character);
        desktop_.Settle();
    }
    if (isRelease)
        desktop_.ReleaseKey(key);
    desktop_.HoldKeys(before);
}

void VoHostScript::Type(const std::string& text) {
    const VoString characters = VoString::FromUTF8(text);
    for (int i = 0; i < characters.GetLength(); ++i) {
        const char16_t character = characters[i];
        const bool isOfKey = character < 128 && std::isalnum(character);
        const auto key = static_cast<std::uint32_t>(isOfKey             ? std::toupper(character)
                                                    : character == u' ' ? ' '
                                                                        : 0);
        if (key != 0)
            desktop_.PressKey(key);
        desktop_.TypeCharacter(character);
        if (key != 0)
            desktop_.ReleaseKey(key);
        desktop_.Settle();
    }
}

void VoHostScript::Run(const std::string& line) {
    std::istringstream words(line);
    std::string name;
    if (!(words >> name) || name.starts_with('#'))
        return;
    const auto command = commands_.find(name);
    if (command == commands_.end()) {
        std::string names;
        for (const auto& [known, act] : commands_)
            names += (names.empty() ? "" : ", ") + known;
        Fail("There is no command \"" + name + "\", only " + names + ".");
    }
    command->second(words);
    desktop_.Settle();
}

bool VoHostScript::HandleNext() {
    std::string line;
    if (!failure_.empty() || !std::getline(lines_, line)) {
        if (const auto finish = std::exchange(finish_, nullptr))
            finish();
        return false;
    }
    const int number = ++line_;
    if (line.ends_with('\r'))
        line.pop_back();
    // A handler that opened a dialog may lie between here and whoever started the script: the failure waits.
    try {
        Run(line);
    } catch (const VoException& failure) {
        if (failure_.empty())
            failure_ = name_ + ":" + std::to_string(number) + ": " + failure.GetMessage().ToUTF8();
        finish_ = nullptr;
    }
    return failure_.empty();
}

void VoHostScript::ThrowFailure() const {
    if (!failure_.empty())
        Fail(failure_);
}
