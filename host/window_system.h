#pragma once

#include "core/clipboard/memory_clipboard.h"
#include "core/module/module.h"
#include "host/window/desktop.h"
#include "host/window/help_window.h"

/// The host's window system: the desktop, the GUI lock, the clipboard and the default style. The thread that
/// creates it is the user-interface thread. Only this thread may use controls and deliver events.
class VoHostWindowSystem final : public VoWindowsConfiguration {
public:
    VoHostWindowSystem();
    ~VoHostWindowSystem() override;

    VoHostDesktop& GetDesktop() { return desktop_; }
    /// Sets the style of all controls. It must be set before the first control is created.
    void SetDefaultStyle(std::unique_ptr<VoStyle> style) { defaultStyle_ = std::move(style); }

    VoEmulatedSynchronizer& GetGuiLock() override { return guiLock_; }
    VoHostClipboard* GetClipboard() override { return clipboard_; }
    /// Sets the clipboard. If it is null, uses a clipboard in memory, which other programs can't access.
    void SetClipboard(VoHostClipboard* clipboard) { clipboard_ = clipboard ? clipboard : &memoryClipboard_; }
    VoStyle* GetDefaultStyle() override { return defaultStyle_.get(); }
    VoWindowManager* GetWindowManager() override { return &desktop_; }
    VoModule* GetApplicationModule() override;
    void ShowHelp(VoControl& control) override;
    void WakeUp() override { desktop_.WakeUp(); }

private:
    VoHostGuiLock guiLock_;
    VoMemoryClipboard memoryClipboard_;
    VoHostClipboard* clipboard_ = &memoryClipboard_;
    std::unique_ptr<VoStyle> defaultStyle_;
    std::unique_ptr<VoModule> applicationModule_;
    VoHostDesktop desktop_{*this, guiLock_};
    std::unique_ptr<VoHostHelpWindow> helpWindow_; ///< the newest help window; it may be closed already
};
