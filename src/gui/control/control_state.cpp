#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/module/module.h"
#include "core/stream/file_stream.h"
#include "core/text/formatter.h"
#include "data/xml/tokenizer.h"
#include "gui/control/window_data.h"

namespace {

/// A length in unscaled pixels. Its length on the screen is saved with the window bounds, so that the bounds
/// can be converted for a screen with another scale.
constexpr int kScaleReference = 100;

void WriteWindowBounds(const VoControl& window, VoXMLItem& state, const VoRect& bounds) {
    state.SetInteger("windowposx", bounds.left);
    state.SetInteger("windowposy", bounds.top);
    state.SetInteger("windowsizex", bounds.GetWidth());
    state.SetInteger("windowsizey", bounds.GetHeight());
    state.SetInteger("windowscale", window.ScaleWidth(kScaleReference));
}

} // namespace

bool VoControl::SaveState(VoXMLItem& state) const {
    bool hasState = false;
    if (options_.isCollapsible && (isCollapsed_ || options_.startsCollapsed)) {
        state.SetInteger("collapsed", isCollapsed_);
        hasState = true;
    }
    for (const auto& button : captionButtons_)
        button->SaveState(state);
    if (windowData_ && options_.savesWindowBounds) {
        hasState = true;
        if (IsWindowMaximized()) {
            state.SetAttribute("maximized", "1");
            WriteWindowBounds(*this, state.GetOrCreateSubItem("normal"),
                              VoGetWindowManager().GetRestoredRect(*this));
        } else {
            state.RemoveAttribute("maximized");
            // `IsWindowMaximized` returns false for a window that is maximized on one axis only. Save the
            // unmaximized bounds of such a window, too.
            VoWindowManager* const manager = windowData_->hasNativeWindow ? &VoGetWindowManager() : nullptr;
            const bool isNormal =
                !manager || manager->GetRestoredRect(*this) == manager->GetWindowRect(*this);
            WriteWindowBounds(*this, state,
                              isNormal ? VoMakeRectAt(position_, size_) : manager->GetRestoredRect(*this));
        }
    }
    if (!options_.savesChildStates)
        return hasState;
    for (const auto& child : children_) {
        if (!child->options_.savesState)
            continue;
        // Siblings with equal names save their states in the same XML element.
        const VoString name = VoToValidXMLName(child->name_);
        VoXMLItem* childState = state.FindSubItem(name);
        const bool isNew = !childState;
        if (isNew)
            childState = &state.AppendSubItem(name);
        if (child->SaveState(*childState))
            hasState = true;
        else if (isNew)
            state.RemoveSubItems(name);
    }
    return hasState;
}

void VoControl::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    if (options_.isCollapsible)
        SetCollapsed(state.GetInteger("collapsed", 0) != 0);
    for (const auto& button : captionButtons_)
        button->LoadState(state);
    if (windowData_ && options_.savesWindowBounds)
        LoadWindowBounds(state);
    if (!options_.savesChildStates)
        return;
    for (const auto& child : children_)
        if (child->options_.savesState)
            if (const VoXMLItem* childState = state.FindSubItem(VoToValidXMLName(child->name_)))
                child->LoadState(*childState);
    if (windowData_)
        UpdateLayout();
}

void VoControl::LoadWindowBounds(const VoXMLItem& state) {
    if (state.GetInteger("maximized", 0) == 0)
        return LoadUnmaximizedBounds(state);
    if (const VoXMLItem* normal = state.FindSubItem("normal"))
        LoadUnmaximizedBounds(*normal);
    if (GetOwner() && !windowData_->hasRestoredBounds)
        MoveToScreenCenter(); // chooses the screen on which the window is maximized
    Maximize();
    windowData_->hasRestoredBounds = true;
}

/// Restores the saved bounds and moves them onto an existing screen if necessary. Ignores bounds that are far
/// from every screen. If the owner is on another screen now, only restores the size.
void VoControl::LoadUnmaximizedBounds(const VoXMLItem& state) {
    if (!state.FindAttribute("windowposx"))
        return;
    const VoPoint storedPosition = {state.GetInteger("windowposx", position_.x),
                                    state.GetInteger("windowposy", position_.y)};
    const VoPoint storedSize = {state.GetInteger("windowsizex", size_.x),
                                state.GetInteger("windowsizey", size_.y)};
    const int scale = ScaleWidth(kScaleReference),
              storedScale = std::max(state.GetInteger("windowscale", scale), 1);
    const VoRect area = VoGetWindowManager().GetScreenWorkArea(&storedPosition);
    const VoPoint areaSize = area.GetSize();

    VoPoint position, size;
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        const std::int64_t first = VoGetComponent(storedPosition, axis);
        const std::int64_t extent =
            std::max<std::int64_t>(std::int64_t{VoGetComponent(storedSize, axis)} * scale / storedScale, 1);
        const std::int64_t last = first + extent - 1, maxExtent = VoGetComponent(areaSize, axis);
        const VoRange range = VoGetComponent(area, axis);
        if (first < range.first - maxExtent || last >= range.first + 2 * maxExtent)
            return;
        VoGetComponent(position, axis) =
            static_cast<int>(std::max<std::int64_t>(std::min(first, range.last - extent + 1), range.first));
        VoGetComponent(size, axis) = static_cast<int>(std::min(extent, maxExtent));
    }
    const VoRect targetArea = GetOwner() ? VoGetControlScreenWorkArea(GetOwner()) : area;
    if (targetArea == area)
        position_ = position;
    size_ = VoMax({std::min(size.x, targetArea.GetWidth()), std::min(size.y, targetArea.GetHeight())},
                  minimalSize_);
    UpdateCollapsedSize();
    if (windowData_->hasNativeWindow)
        SetWindowRect(VoMakeRectAt(position_, GetCurrentSize()));
    windowData_->hasRestoredBounds = targetArea == area;
}

VoString VoControl::GetStateFilePath() const {
    // Rejects names that would lead to a file outside the folder.
    const VoString name = VoFormat("{0}.winstate", window_->name_);
    if (name.Find(u'/') >= 0 || name.Find(u'\\') >= 0 || name.Find(u'\0') >= 0)
        VoThrow("This window keeps no state.");
    return VoJoinPath(VoGetWindowsConfiguration()->GetApplicationModule()->GetStateFolder(), name);
}

// Errors while saving or loading a window state are reported but don't prevent the window from opening or
// closing.

void VoControl::SaveWindowState() const {
    VoCatchAll("VoControl::SaveWindowState", 0, [this] {
        if (!VoGetWindowsConfiguration()->GetApplicationModule())
            return 0;
        VoXMLItem state("ControlState");
        SaveState(state);
        VoFileStream file(GetStateFilePath(), VoOpenMode::kCreate);
        state.Write(file, VoXMLLayout::kCompact);
        // Waiting until the disk has written the file could block the user interface for seconds, for example
        // during a recording.
        constexpr bool kWaitsForDisk = false;
        file.Close(kWaitsForDisk);
        return 0;
    });
}

void VoControl::LoadWindowState() {
    VoCatchAll("VoControl::LoadWindowState", 0, [this] {
        if (!VoGetWindowsConfiguration()->GetApplicationModule())
            return 0;
        const VoString path = GetStateFilePath();
        if (VoPathExists(path)) {
            VoXMLItem state;
            state.LoadFromFile(path);
            LoadState(state);
        }
        return 0;
    });
}
