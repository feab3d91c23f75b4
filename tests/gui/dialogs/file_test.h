#pragma once

#include "host/window/script.h"
#include "support/gui_test.h"
#include "support/temporary_folder.h"

#include <sys/stat.h>

namespace fs = std::filesystem;

/// A folder "root" with subfolders and files, and with a link to a folder outside of it.
class Files : public GuiTest {
protected:
    Files() {
        for (const char* name : {"root/Drums/Kicks", "root/drum", "root/Été", "root/Ete", "outside/inner"})
            fs::create_directories(folder / name);
        for (const char* name : {"root/b.wav", "root/Été.wav", "root/Ete.wav", "root/Song.WAV", "root/a.xml",
                                 "root/Drums/kick.wav", "root/Drums/Song.wav", "outside/keep.wav"})
            WriteWholeFile(folder / name, name);
        fs::create_directory_symlink(folder / "outside", folder / "root/link");
        EXPECT_EQ(::mkfifo((folder / "root/pipe.wav").c_str(), 0666), 0); // pipes are never listed
    }

    /// Controls the windows by a script, which has these additional commands:
    /// - "reads" compares the text in the focused edit.
    /// - "asks" checks that the question contains a text.
    /// - "swap" replaces a file below "root" by a folder, as another program might do.
    void RunScript(const std::string& script) {
        RunWithScript(script, [](VoHostScript& scriptRunner) {
            while (scriptRunner.HandleNextInput())
                ;
            return 0;
        });
    }
    /// Shows a dialog, controls it by a script, and returns its result.
    int RunDialog(const std::string& script, VoControl& dialog) {
        return RunWithScript(script, [&](VoHostScript&) { return dialog.ShowModal(window.get()); });
    }
    template <class T, class... Arguments>
    T& Show(Arguments&&... arguments) {
        T& control = window->Add<T>("it", std::forward<Arguments>(arguments)...);
        window->SetClientControl(&control);
        window->Show();
        desktop.ProcessEvents();
        return control;
    }
    VoString GetTexts(const VoControl& control) {
        VoStringList texts;
        for (const VoControlRow& row : control.GetVisibleRows())
            texts.push_back(row.text);
        return VoJoinStrings(texts, "|");
    }

    template <class Run>
    int RunWithScript(const std::string& script, Run run) {
        std::istringstream lines(script);
        VoHostScript scriptRunner(desktop, lines, "script");
        scriptRunner.AddCommand("reads", [&](std::istringstream& arguments) {
            const std::string expected = VoReadRestOfLine(arguments);
            EXPECT_EQ(desktop.GetActiveWindow()->GetFocusedControl()->GetDisplayText().ToUTF8(), expected);
        });
        scriptRunner.AddCommand("asks", [&](std::istringstream& arguments) {
            const std::string part = VoReadRestOfLine(arguments);
            const VoControl* const question = desktop.GetActiveWindow()->Find("Info");
            ASSERT_TRUE(question) << part;
            EXPECT_NE(question->GetDisplayText().ToUTF8().find(part), std::string::npos) << part;
        });
        scriptRunner.AddCommand("swap", [&](std::istringstream& arguments) {
            const fs::path path = folder / "root" / VoReadRestOfLine(arguments);
            fs::remove(path);
            fs::create_directory(path);
        });
        const std::size_t windowCount = desktop.GetVisibleWindows().size();
        scriptRunner.SetFinishHandler(
            [&] { EXPECT_EQ(desktop.GetVisibleWindows().size(), windowCount) << "a dialog is still open"; });
        desktop.SetInputSource(&scriptRunner);
        const int result = run(scriptRunner);
        desktop.SetInputSource(nullptr);
        try {
            scriptRunner.ThrowIfFailed();
        } catch (const VoException& failure) {
            ADD_FAILURE() << failure.GetMessage().ToUTF8();
        }
        return result;
    }

    VoTemporaryFolder folder;
    const VoString root = ToVoPath(folder / "root");
    std::unique_ptr<VoWindow> window = MakeWindow("window", {400, 300});
};
