#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/files.h"
#include "host/window/listing.h"

#include <random>
#include <set>
#include <unistd.h>

namespace {

/// What is in a folder, wherever it lies there. Files hold what no other one does.
std::multiset<std::string> TakeStock(const fs::path& folder) {
    std::multiset<std::string> stock;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_symlink())
            stock.insert("link to " + fs::read_symlink(entry.path()).string());
        else if (entry.is_regular_file())
            stock.insert(ReadWholeFile(entry.path()));
        else
            stock.insert(entry.is_directory() ? "folder" : "pipe");
    return stock;
}

/// Clicks and types whatever comes to hand, and looks after every step whether anything is missing.
class Monkey final : public VoHostInput {
public:
    /// `--gtest_shuffle --gtest_random_seed=7` makes it another one.
    Monkey(VoHostDesktop& desktop, const fs::path& folder)
        : desktop_(desktop), root_(folder / "root"), outside_(folder / "outside"),
          random_(static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed())) {}

    bool HasTime() const { return steps_ > 0 && !testing::Test::HasFailure(); }
    bool HandleNext() override {
        LookAround();
        VoControl* const window = desktop_.GetActiveWindow();
        if (!window || !HasTime())
            return false;
        --steps_;
        saysYes_ = false;
        Act(*window);
        desktop_.Settle();
        return true;
    }
    int GetDeletions() const { return deletions_; }

private:
    template <class Choices>
    const auto& Pick(const Choices& choices) {
        return *(std::begin(choices) +
                 std::uniform_int_distribution<std::ptrdiff_t>(0, std::ssize(choices) - 1)(random_));
    }

    /// What an answer brings about has happened by the next step only.
    void LookAround() {
        const std::multiset<std::string> inside = TakeStock(root_);
        if (!std::ranges::includes(inside, inside_)) {
            ++deletions_;
            EXPECT_TRUE(saysYes_) << "nobody was asked, step " << steps_;
        }
        inside_ = inside;
        EXPECT_EQ(TakeStock(outside_), around_) << "step " << steps_;
    }

    void Act(VoControl& window) {
        static constexpr std::uint32_t kKeys[] = {kVoKeyEnter, kVoKeyTab,   kVoKeyDown,   kVoKeyUp,
                                                  kVoKeyHome,  kVoKeyEnd,   kVoKeyDelete, kVoKeySpace,
                                                  kVoKeyRight, kVoKeyEscape};
        static const std::string kTexts[] = {"a.wav", "..", "../outside/keep.wav", "/", "new", "link", "x/y",
                                             "Drums", " "};
        const int kind = std::uniform_int_distribution(0, 9)(random_);
        if (kind == 0) {
            for (const char character : Pick(kTexts))
                desktop_.TypeCharacter(static_cast<char16_t>(character));
        } else if (kind <= 2) {
            const std::uint32_t key = Pick(kKeys);
            saysYes_ = window.GetFocusedControl() && window.GetFocusedControl()->GetName() == "yes";
            desktop_.PressKey(key);
            desktop_.Settle();
            desktop_.ReleaseKey(key);
        } else {
            Click(window, kind == 3);
        }
    }

    void Click(VoControl& window, bool isDouble) {
        std::vector<VoHostListed> listed = VoListControls(desktop_);
        std::erase_if(listed, [&](const VoHostListed& entry) {
            return entry.window != &window || entry.states.starts_with("hidden");
        });
        const VoHostListed& target = Pick(listed);
        saysYes_ = target.control->GetName() == "yes";
        const VoRect& r = target.rectangle;
        desktop_.MoveMouse({(r.left + r.right) / 2, (r.top + r.bottom) / 2});
        desktop_.PressButton(VoClick::kLeft);
        desktop_.Settle();
        desktop_.ReleaseButton(VoClick::kLeft);
        if (!isDouble)
            return;
        desktop_.Settle();
        desktop_.DoubleClickButton(VoClick::kLeft);
        desktop_.Settle();
        desktop_.ReleaseButton(VoClick::kLeft);
    }

    VoHostDesktop& desktop_;
    const fs::path root_, outside_;
    std::mt19937 random_;
    std::multiset<std::string> inside_ = TakeStock(root_);
    const std::multiset<std::string> around_ = TakeStock(outside_);
    int steps_ = 1500;
    int deletions_ = 0;
    bool saysYes_ = false; ///< the last step did, to a question
};

/// Links in circles and into nowhere, names that are hardly any, and a folder that belongs to somebody else.
class FileSafety : public Files {
protected:
    FileSafety() {
        const fs::path at = folder / "root";
        fs::create_symlink(folder / "outside/keep.wav", at / "keep.wav");
        fs::create_directory_symlink(".", at / "loop");
        fs::create_symlink("nowhere", at / "dangling.wav");
        fs::create_directories(at / "a\\b");
        fs::create_directories(at / "a/b");
        for (const char* name : {"a\\b/x.wav", "a/b/x.wav",
                                 "\x80"
                                 "a.xml",
                                 "line\nfeed.wav", " .wav", "-rf *", "..."})
            WriteWholeFile(at / name, name);
        fs::create_directories(at / "theirs/inner");
        WriteWholeFile(at / "theirs/song.wav", "theirs");
        if (!isRoot)
            return;
        for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder.GetPath()))
            if (entry.path().string().find("theirs") == std::string::npos)
                GiveAway(entry);
        GiveAway(folder.GetPath());
        SetUser(kNobody);
    }
    ~FileSafety() override { SetUser(isRoot ? 0 : ::geteuid()); }

    static void GiveAway(const fs::path& path) { EXPECT_EQ(::lchown(path.c_str(), kNobody, kNobody), 0); }
    static void SetUser(unsigned user) { EXPECT_EQ(::seteuid(user), 0); }

    static constexpr unsigned kNobody = 65534;
    /// Who may write everywhere.
    const bool isRoot = ::geteuid() == 0;
};

} // namespace

TEST_F(FileSafety, FoldersAreReachedThroughThoseThatCanOnlyBeEntered) {
    const auto allow = [this](fs::perms rights) {
        SetUser(isRoot ? 0 : ::geteuid());
        fs::permissions(folder / "root/theirs", rights);
        SetUser(isRoot ? kNobody : ::geteuid());
    };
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

TEST_F(FileSafety, NothingIsLostWhateverIsClickedInSelectors) {
    Show<VoFileSelector>(root);
    Monkey monkey(desktop, folder.GetPath());
    desktop.SetInput(&monkey);
    while (monkey.HasTime()) {
        window->Show();
        while (monkey.HandleNext())
            ;
    }
    desktop.SetInput(nullptr);
    EXPECT_GT(monkey.GetDeletions(), 0) << "nothing was tried";
}

TEST_F(FileSafety, NothingIsLostWhateverIsClickedInDialogs) {
    Monkey monkey(desktop, folder.GetPath());
    desktop.SetInput(&monkey);
    for (int run = 0; monkey.HasTime(); ++run) {
        VoFileDialog dialog("files", run % 2 == 0, "Files", {{"Wave", {"wav"}}, {"All", {}}}, root);
        dialog.Options().autoSaveState = false;
        dialog.ShowModal(window.get());
    }
    desktop.SetInput(nullptr);
}
