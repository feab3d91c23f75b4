#pragma once

#include "gui/control/control.h"

/// Keeps values of one kind in a file of the user's, and shows them in a window to choose from. Presets have no
/// names: their pictures tell them apart. The manager belongs to whoever edits such a value.
class VoPresetManager : public VoEventTarget, public VoLinkTarget {
public:
    /// `edited` sends the change event. `type` begins the name of the file: "vocolor".
    VoPresetManager(VoObject& edited, const VoString& type) : edited_(edited), type_(type) {}

    /// Adds a button to the caption of a control that shows the window.
    void CreatePresetButton(VoControl& control);
    /// Answers whether a preset was applied. Any control may have ended meanwhile, and this with it.
    bool ShowPresetWindow(VoControl* owner);

    /// A preset was applied.
    VoNotifyEvent& GetChangeEvent() { return changed_; }

protected:
    /// Writes the present value into an element.
    virtual void SavePreset(VoXMLItem& preset) const = 0;
    virtual void ApplyPreset(const VoXMLItem& preset) = 0;
    /// Whether the preset is one of those that can be applied here.
    virtual bool IsListed(const VoXMLItem&) const { return true; }
    /// All pictures have one size, and the look of `window`.
    virtual std::shared_ptr<const VoBitmap> DrawPreview(const VoXMLItem& preset,
                                                        const VoControl& window) const = 0;

private:
    class PresetWindow;

    void Apply(const VoXMLItem& preset);

    VoObject& edited_;
    VoString type_;
    VoNotifyEvent changed_;
};
