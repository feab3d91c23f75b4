#pragma once

#include "gui/control/control.h"

/// Stores presets for one kind of value in the user's settings folder, and displays them in a window. Presets
/// have previews instead of names. The editor of the value owns the manager.
class VoPresetManager : public VoEventTarget, public VoLinkTarget {
public:
    /// `eventSender` becomes the sender of the change event. `type` determines the name of the presets file:
    /// the presets of the type "vocolor" are in the file "vocolorpresets.xml".
    VoPresetManager(VoObject& eventSender, const VoString& type) : eventSender_(eventSender), type_(type) {}

    /// Adds a button to the caption of `control`. The button opens the window with the presets.
    void CreatePresetButton(VoControl& control);
    /// Opens the window with the presets. Returns whether the user has applied a preset. While the window is
    /// open, any control may be destroyed, and this object with it.
    bool ShowPresetWindow(VoControl* owner);

    /// Returns the event that is sent after a preset was applied.
    VoNotifyEvent& GetChangeEvent() { return changeEvent_; }

protected:
    /// Writes the current value to the XML element `preset`.
    virtual void SavePreset(VoXMLItem& preset) const = 0;
    virtual void ApplyPreset(const VoXMLItem& preset) = 0;
    /// Returns whether the preset can be applied to the current value. The window lists only applicable
    /// presets.
    virtual bool IsApplicable(const VoXMLItem&) const { return true; }
    /// Draws a preview of the preset in the style of `window`. All previews must have the same size.
    virtual std::shared_ptr<const VoBitmap> CreatePreview(const VoXMLItem& preset,
                                                          const VoControl& window) const = 0;

private:
    class PresetWindow;

    void ApplyAndNotify(const VoXMLItem& preset);

    VoObject& eventSender_;
    VoString type_;
    VoNotifyEvent changeEvent_;
};
