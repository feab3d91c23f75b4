#pragma once

#include "host/window/script.h"
#include "support/gui_test.h"
#include "support/temporary_folder.h"

#include <sys/stat.h>

namespace fs = std::filesystem;

/// A folder "root" with others and files in it, and a link that leads out of it.
class Files : public GuiTest {
protected:
    Files() {
        for (const char* name : {"root/Drums/Kicks", "root/drum", "root/Été", "root/Ete", "outside/inner"})
            fs::create_directories(folder / name);
        for (const char* name : {"root/b.wav", "root/Été.wav", "root/Ete.wav", "root/Song.WAV", "root/a.xml",
                                 "root/Drums/kick.wav", "root/Drums/Song.wav", "outside/keep.wav"})
            WriteWholeFile(folder / name, name);
        fs::create_directory_symlink(folder / "outside", folder / "root/link");
        EXPECT_EQ(::mkfifo((folder / "root/pipe.wav").c_str(), 0666), 0); // is never listed
    }

    /// Uses the windows as the script says. Its command "reads" compares the text that is being edited; "asks" looks for
    /// a part of the question; "swap" puts a folder in the place of a file below "root", as somebody else might meanwhile.
    void Use(const std::string& script) {
        UseWith(script, [](VoHostScript& person) {
            while (person.HandleNext())
                ;
            return 0;
        });
    }
    /// Shows a dialog and uses it as the script says. Answers its result.
    int UseModal(const std::string& script, VoControl& dialog) {
        return UseWith(script, [&](VoHostScript&) { return dialog.ShowModal(window.get()); });
    }
    template <class T, class... Arguments>
    T& Show(Arguments&&... arguments) {
        T& control = window->Add<T>("it", std::forward<Arguments>(arguments)...);
        window->SetClientControl(&control);
        window->Show();
        desktop.Settle();
        return control;
    }
    VoString GetTexts(const VoControl& control) {
        VoStringList texts;
        for (const VoControlRow& row : control.GetRows())
            texts.push_back(row.text);
        return VoJoinStrings(texts, "|");
    }

    template <class Run>
    int UseWith(const std::string& script, Run run) {
        std::istringstream lines(script);
        VoHostScript person(desktop, lines, "script");
        person.AddCommand("reads", [&](std::istringstream& arguments) {
            const std::string expected = VoReadRest(arguments);
            EXPECT_EQ(desktop.GetActiveWindow()->GetFocusedControl()->GetShownText().ToUTF8(), expected);
        });
        person.AddCommand("asks", [&](std::istringstream& arguments) {
            const std::string part = VoReadRest(arguments);
            const VoControl* const question = desktop.GetActiveWindow()->Find("Info");
            ASSERT_TRUE(question) << part;
            EXPECT_NE(question->GetShownText().ToUTF8().find(part), std::string::npos) << part;
        });
        person.AddCommand("swap", [&](std::istringstream& arguments) {
            const fs::path path = folder / "root" / VoReadRest(arguments);
            fs::remove(path);
            fs::create_directory(path);
        });
        desktop.SetInput(&person);
        const int result = run(person);
        desktop.SetInput(nullptr);
        try {
            person.ThrowFailure();
        } catch (const VoException& failure) {
            ADD_FAILURE() << failure.GetMessage().ToUTF8();
        }
        return result;
    }

    VoTemporaryFolder folder;
    const VoString root = PathOf(folder / "root");
    std::unique_ptr<VoWindow> window = MakeWindow("window", {400, 300});
};
