#include "core/files/file_operations.h"
#include "core/files/path.h"
#include "core/module/module.h"
#include "core/stream/file_stream.h"
#include "core/text/formatter.h"
#include "data/xml/tokenizer.h"
#include "gui/control/window_part.h"

namespace {

/// A length in pixels that tells how fine the screen is.
constexpr int kMeasure = 100;

void WritePlace(const VoControl& window, VoXMLItem& state, const VoRect& place) {
    state.SetInteger("windowposx", place.left);
    state.SetInteger("windowposy", place.top);
    state.SetInteger("windowsizex", place.GetWidth());
    state.SetInteger("windowsizey", place.GetHeight());
    state.SetInteger("windowscale", window.ScaleWidth(kMeasure));
}

} // namespace

bool VoControl::SaveState(VoXMLItem& state) const {
    bool hasState = false;
    if (options_.isCollapsable && (isCollapsed_ || options_.startsCollapsed)) {
        state.SetInteger("collapsed", isCollapsed_);
        hasState = true;
    }
    for (const auto& button : captionButtons_)
        button->SaveState(state);
    if (windowPart_ && options_.saveWindowPosSize) {
        hasState = true;
        if (IsWindowMaximized()) {
            state.SetAttribute("maximized", "1");
            WritePlace(*this, state.GetOrCreateSubItem("normal"), VoGetWindowManager().GetNormalRect(*this));
        } else {
            state.RemoveAttribute("maximized");
            // People also maximize along one axis only.
            VoWindowManager* const manager = windowPart_->hasNativeWindow ? &VoGetWindowManager() : nullptr;
            const bool isNormal = !manager || manager->GetNormalRect(*this) == manager->GetWindowRect(*this);
            WritePlace(*this, state, isNormal ? VoRectAt(position_, size_) : manager->GetNormalRect(*this));
        }
    }
    if (!options_.saveSubControlState)
        return hasState;
    for (const auto& child : children_) {
        if (!child->options_.enableSaveState)
            continue;
        // Siblings of one name share an element.
        const VoString name = VoMakeXMLName(child->name_);
        VoXMLItem* own = state.FindSubItem(name);
        const bool isNew = !own;
        if (isNew)
            own = &state.AppendSubItem(name);
        if (child->SaveState(*own))
            hasState = true;
        else if (isNew)
            state.RemoveSubItems(name);
    }
    return hasState;
}

void VoControl::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    if (options_.isCollapsable)
        SetCollapsed(state.GetInteger("collapsed", 0) != 0);
    for (const auto& button : captionButtons_)
        button->LoadState(state);
    if (windowPart_ && options_.saveWindowPosSize)
        LoadWindowPlace(state);
    if (!options_.saveSubControlState)
        return;
    for (const auto& child : children_)
        if (child->options_.enableSaveState)
            if (const VoXMLItem* own = state.FindSubItem(VoMakeXMLName(child->name_)))
                child->LoadState(*own);
    if (windowPart_)
        UpdateLayout();
}

void VoControl::LoadWindowPlace(const VoXMLItem& state) {
    if (state.GetInteger("maximized", 0) == 0)
        return LoadNormalPlace(state);
    if (const VoXMLItem* normal = state.FindSubItem("normal"))
        LoadNormalPlace(*normal);
    if (GetOwner() && !windowPart_->hasRestoredPlace)
        MoveToScreenCenter(); // on which it is maximized
    Maximize();
    windowPart_->hasRestoredPlace = true;
}

/// Back to where the window was, but onto a screen that is there. One with an owner only gets its size back where the
/// owner is on another screen by now.
void VoControl::LoadNormalPlace(const VoXMLItem& state) {
    if (!state.FindAttribute("windowposx"))
        return;
    const VoPoint place = {state.GetInteger("windowposx", position_.x),
                           state.GetInteger("windowposy", position_.y)};
    const VoPoint stored = {state.GetInteger("windowsizex", size_.x),
                            state.GetInteger("windowsizey", size_.y)};
    const int scale = ScaleWidth(kMeasure), storedScale = std::max(state.GetInteger("windowscale", scale), 1);
    const VoRect area = VoGetWindowManager().GetScreenWorkArea(&place);
    const VoPoint room = area.GetSize();

    VoPoint position, size;
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        const std::int64_t first = VoAlong(place, axis);
        const std::int64_t extent =
            std::max<std::int64_t>(std::int64_t{VoAlong(stored, axis)} * scale / storedScale, 1);
        const std::int64_t last = first + extent - 1, most = VoAlong(room, axis);
        const VoRange range = VoAlong(area, axis);
        if (first < range.first - most || last >= range.first + 2 * most)
            return;
        VoAlong(position, axis) =
            static_cast<int>(std::max<std::int64_t>(std::min(first, range.last - extent + 1), range.first));
        VoAlong(size, axis) = static_cast<int>(std::min(extent, most));
    }
    const VoRect here = GetOwner() ? VoGetControlScreenWorkArea(GetOwner()) : area;
    if (here == area)
        position_ = position;
    size_ = VoMax({std::min(size.x, here.GetWidth()), std::min(size.y, here.GetHeight())}, minimalSize_);
    UpdateCollapsedSize();
    if (windowPart_->hasNativeWindow)
        SetWindowRect(VoRectAt(position_, GetShownSize()));
    windowPart_->hasRestoredPlace = here == area;
}

VoString VoControl::GetStateFilePath() const {
    // A name that isn't just a file's would lead out of the folder.
    const VoString name = VoFormat("{0}.winstate", window_->name_);
    if (name.Find(u'/') >= 0 || name.Find(u'\\') >= 0 || name.Find(u'\0') >= 0)
        VoThrow("This window keeps no state.");
    return VoJoinPath(VoGetWindowsConfiguration()->GetApplicationModule()->GetStateFolder(), name);
}

// A window shows and hides whether or not its state can be read and written.

void VoControl::SaveWindowState() const {
    VoGuarded("VoControl::SaveWindowState", 0, [this] {
        if (!VoGetWindowsConfiguration()->GetApplicationModule())
            return 0;
        VoXMLItem state("ControlState");
        SaveState(state);
        VoFileStream file(GetStateFilePath(), VoOpenMode::kCreate);
        state.Write(file);
        // A busy disk, on which somebody records, would hold up everybody who closes a window.
        constexpr bool kWaitsForDisk = false;
        file.Close(kWaitsForDisk);
        return 0;
    });
}

void VoControl::LoadWindowState() {
    VoGuarded("VoControl::LoadWindowState", 0, [this] {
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
