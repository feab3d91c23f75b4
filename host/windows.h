#pragma once

#include "core/clipboard/memory_clipboard.h"
#include "core/module/module.h"
#include "host/window/desktop.h"
#include "host/window/help_window.h"

/// The host's window system. Whoever makes it is the user-interface thread: it alone uses controls and delivers
/// events.
class VoHostWindows final : public VoWindowsConfiguration {
public:
    VoHostWindows();
    ~VoHostWindows() override;

    VoHostDesktop& GetDesktop() { return desktop_; }
    /// Controls can be made from now on.
    void SetDefaultStyle(std::unique_ptr<VoStyle> style) { style_ = std::move(style); }

    VoEmulatedSynchronizer& GetGuiLock() override { return guiLock_; }
    VoHostClipboard* GetClipboard() override { return clipboard_; }
    /// In place of one that no other program sees; null brings that back.
    void SetClipboard(VoHostClipboard* clipboard) { clipboard_ = clipboard ? clipboard : &ownClipboard_; }
    VoStyle* GetDefaultStyle() override { return style_.get(); }
    VoWindowManager* GetWindowManager() override { return &desktop_; }
    VoModule* GetApplicationModule() override;
    void ShowHelp(VoControl& control) override;
    void WakeUp() override { desktop_.WakeUp(); }

private:
    VoHostGuiLock guiLock_;
    VoMemoryClipboard ownClipboard_;
    VoHostClipboard* clipboard_ = &ownClipboard_;
    std::unique_ptr<VoStyle> style_;
    std::unique_ptr<VoModule> module_;
    VoHostDesktop desktop_{*this, guiLock_};
    std::unique_ptr<VoHostHelpWindow> help_; ///< the last one that was opened
};
