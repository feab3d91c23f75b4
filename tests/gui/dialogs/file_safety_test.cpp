/*
 * Plays a user who clicks, types and presses keys at random in file selectors and dialogs, and
 * fails if a file disappears without a confirmation. `RandomUser` is the desktop's input source:
 * before each step it compares the folders' contents with those it has recorded, and accepts a
 * loss below "root" only if the previous step used a control named "yes". `FileSafety` has to fill
 * the folders first, because `RandomUser` records their contents when it is constructed. The test
 * of an unreadable folder shares the fixture but uses no random input.
 */
#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/file_test.h"
#include "host/window/ui_elements.h"

#include <random>
#include <set>
#include <unistd.h>

namespace {

/// Returns the contents of all files in a folder and its subfolders, without their names. Each file has
/// different contents in these tests. If one of them is missing, a file was lost, and not just moved or
/// renamed.
std::multiset<std::string> ListContents(const fs::path& folder) {
    std::multiset<std::string> contents;
    // The iterator doesn't follow links to folders, so "loop", which points to its own folder,
    // can't make this endless. Links are tested first because `is_regular_file()` would look at
    // their target.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_symlink())
            contents.insert("link to " + fs::read_symlink(entry.path()).string());
        else if (entry.is_regular_file())
            contents.insert(ReadWholeFile(entry.path()));
        else
            contents.insert(entry.is_directory() ? "folder" : "pipe");
    return contents;
}

/// Clicks and types at random. Checks after every step whether a file is missing.
class RandomUser final : public VoHostInputSource {
public:
    /// `--gtest_shuffle --gtest_random_seed=7` selects another random sequence.
    RandomUser(VoHostDesktop& desktop, const fs::path& folder)
        : desktop_(desktop), root_(folder / "root"), outside_(folder / "outside"),
          random_(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed())) {}

    bool HasStepsLeft() const { return remainingSteps_ > 0 && !testing::Test::HasFailure(); }
    bool HandleNextInput() override {
        // Comes before the exit below, so the call that finds no steps left still checks the last
        // step. It also has to precede the reset of `confirmsDeletion_`, which still describes
        // that step.
        CheckForLostFiles();
        VoControl* const window = desktop_.GetActiveWindow();
        if (!window || !HasStepsLeft())
            return false;
        --remainingSteps_;
        confirmsDeletion_ = false;
        PerformRandomAction(*window);
        desktop_.ProcessEvents();
        return true;
    }
    int GetDeletionCount() const { return deletionCount_; }

private:
    template <class Choices>
    const auto& Pick(const Choices& choices) {
        // The bounds of the distribution are inclusive, so nine texts give an index from 0 to 8.
        // There must be at least one choice.
        return *(std::begin(choices) +
                 std::uniform_int_distribution<std::ptrdiff_t>(0, std::ssize(choices) - 1)(random_));
    }

    /// Called before each step, because a file may be deleted only after the step that has confirmed it.
    void CheckForLostFiles() {
        const std::multiset<std::string> inside = ListContents(root_);
        // Both sets are sorted, as `includes` requires, and equal contents are counted. New files
        // are allowed, but everything seen at the last check must still be there.
        if (!std::ranges::includes(inside, insideContents_)) {
            ++deletionCount_;
            // The printed number counts down from 1500, so 1499 means the first step.
            EXPECT_TRUE(confirmsDeletion_)
                << "a file was deleted without a question, step " << remainingSteps_;
        }
        // Replaces the old contents even after a loss, so that one deletion is counted once and
        // new files are watched too.
        insideContents_ = inside;
        EXPECT_EQ(ListContents(outside_), outsideContents_) << "step " << remainingSteps_;
    }

    void PerformRandomAction(VoControl& window) {
        static constexpr std::uint32_t kKeys[] = {kVoKeyEnter, kVoKeyTab,   kVoKeyDown,   kVoKeyUp,
                                                  kVoKeyHome,  kVoKeyEnd,   kVoKeyDelete, kVoKeySpace,
                                                  kVoKeyRight, kVoKeyEscape};
        static const std::string kTexts[] = {"a.wav", "..", "../outside/keep.wav", "/", "new", "link", "x/y",
                                             "Drums", " "};
        // 0 types a text, 1 and 2 press a key, 3 double-clicks, and 4 to 9 click once.
        const int kind = std::uniform_int_distribution(0, 9)(random_);
        if (kind == 0) {
            for (const char character : Pick(kTexts))
                desktop_.TypeCharacter(static_cast<char16_t>(character));
        } else if (kind <= 2) {
            const std::uint32_t key = Pick(kKeys);
            // Read before the key is pressed, because the key may close the question.
            confirmsDeletion_ = window.GetFocusedControl() && window.GetFocusedControl()->GetName() == "yes";
            desktop_.PressKey(key);
            desktop_.ProcessEvents();
            desktop_.ReleaseKey(key);
        } else {
            Click(window, kind == 3);
        }
    }

    void Click(VoControl& window, bool isDouble) {
        std::vector<VoUIElement> listed = VoListUIElements(desktop_);
        std::erase_if(listed, [&](const VoUIElement& entry) {
            return entry.window != &window || entry.states.starts_with("hidden");
        });
        const VoUIElement& target = Pick(listed);
        confirmsDeletion_ = target.control->GetName() == "yes";
        const VoRect& r = target.rectangle;
        desktop_.MoveMouse({(r.left + r.right) / 2, (r.top + r.bottom) / 2});
        desktop_.PressButton(VoClick::kLeft);
        desktop_.ProcessEvents();
        desktop_.ReleaseButton(VoClick::kLeft);
        if (!isDouble)
            return;
        desktop_.ProcessEvents();
        desktop_.PressButtonForDoubleClick(VoClick::kLeft);
        desktop_.ProcessEvents();
        desktop_.ReleaseButton(VoClick::kLeft);
    }

    VoHostDesktop& desktop_;
    const fs::path root_, outside_;
    std::mt19937 random_;
    // These initializers read `root_` and `outside_`, so both paths must be declared above them.
    std::multiset<std::string> insideContents_ = ListContents(root_);
    const std::multiset<std::string> outsideContents_ = ListContents(outside_);
    int remainingSteps_ = 1500;
    int deletionCount_ = 0;
    bool confirmsDeletion_ = false; ///< the last step answered "Yes" to a question
};

/// Adds circular and broken links, unusual names, and a folder that belongs to another user.
class FileSafety : public Files {
protected:
    FileSafety() {
        const fs::path at = folder / "root";
        fs::create_symlink(folder / "outside/keep.wav", at / "keep.wav");
        fs::create_directory_symlink(".", at / "loop");
        fs::create_symlink("nowhere", at / "dangling.wav");
        fs::create_directories(at / "a\\b");
        fs::create_directories(at / "a/b");
        // Each name is also the content, so `ListContents` can tell the files apart. A backslash
        // is an ordinary character here, which makes "a\b" one folder and "a/b" two. The literal
        // after "\x80" is split because the "a" would otherwise count as another hex digit.
        for (const char* name : {"a\\b/x.wav", "a/b/x.wav",
                                 "\x80"
                                 "a.xml",
                                 "line\nfeed.wav", " .wav", "-rf *", "..."})
            WriteWholeFile(at / name, name);
        fs::create_directories(at / "theirs/inner");
        WriteWholeFile(at / "theirs/song.wav", "theirs");
        if (!isRoot)
            return;
        // The iterator doesn't visit the top folder itself, so that one follows separately. The
        // user is switched last, because only root can give files away.
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder.GetPath()))
            if (entry.path().string().find("theirs") == std::string::npos)
                ChangeOwner(entry);
        ChangeOwner(folder.GetPath());
        SetEffectiveUser(kNobody);
    }
    // Runs before the base class destroys its members, so the temporary folder is destroyed under
    // the first user again.
    ~FileSafety() override { SetEffectiveUser(isRoot ? 0 : ::geteuid()); }

    // Changes a link itself and not its target, which "dangling.wav" doesn't have.
    static void ChangeOwner(const fs::path& path) { EXPECT_EQ(::lchown(path.c_str(), kNobody, kNobody), 0); }
    // Changes only the effective user, so a process started by root can switch back.
    static void SetEffectiveUser(unsigned user) { EXPECT_EQ(::seteuid(user), 0); }

    static constexpr unsigned kNobody = 65534;
    /// Root can write to all folders, so the tests switch to another user.
    const bool isRoot = ::geteuid() == 0;
};

} // namespace

TEST_F(FileSafety, FoldersBelowAnUnreadableFolderCanBeSelected) {
    // Only the owner or root may change the rights, so this returns to the first user for a
    // moment.
    const auto allow = [this](fs::perms rights) {
        SetEffectiveUser(isRoot ? 0 : ::geteuid());
        fs::permissions(folder / "root/theirs", rights);
        SetEffectiveUser(isRoot ? kNobody : ::geteuid());
    };
    // 0311 lets others enter the folder but not list it. The owner can't list it either, so the
    // test also works without root.
    allow(fs::perms{0311});
    VoFileSelector& selector = Show<VoFileSelector>(root);
    selector.SetPath("theirs/inner", {});
    EXPECT_EQ(selector.GetPath(), "theirs/inner");
    VoXMLItem state("state");
    selector.SaveState(state);
    selector.SetRootPath(root);
    selector.LoadState(state);
    EXPECT_EQ(selector.GetPath(), "theirs/inner");
    allow(fs::perms{0755});
}

TEST_F(FileSafety, RandomUseOfSelectorsLosesNoFiles) {
    Show<VoFileSelector>(root);
    RandomUser randomUser(desktop, folder.GetPath());
    desktop.SetInputSource(&randomUser);
    // The inner loop also ends when no window is active. The window is then shown again, until the
    // steps are used up or a check fails.
    while (randomUser.HasStepsLeft()) {
        window->Show();
        while (randomUser.HandleNextInput())
            ;
    }
    // The desktop outlives `randomUser`, so it must not keep the pointer.
    desktop.SetInputSource(nullptr);
    EXPECT_GT(randomUser.GetDeletionCount(), 0) << "no file was deleted, so the test proves nothing";
}

TEST_F(FileSafety, RandomUseOfDialogsLosesNoFiles) {
    RandomUser randomUser(desktop, folder.GetPath());
    desktop.SetInputSource(&randomUser);
    // All dialogs share the same 1500 steps, which reach them through the input source while
    // `ShowModal` runs.
    for (int run = 0; randomUser.HasStepsLeft(); ++run) {
        VoFileDialog dialog("files", run % 2 == 0, "Files", {{"Wave", {"wav"}}, {"All", {}}}, root);
        dialog.GetOptions().autoSaveState = false;
        dialog.ShowModal(window.get());
    }
    desktop.SetInputSource(nullptr);
}
