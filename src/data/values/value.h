#pragma once

#include "data/content/content.h"
#include "data/storable.h"

#include <functional>

/// A quantity that controls show and edit, and that is stored as one attribute. It has a text in its own
/// unit, a position from 0 to 1 for sliders, steps for wheels and keys, and items for menus.
///
/// What answers a `bool` tells whether the value changed.
class VoValue : public VoStorable {
public:
    /// Shows the value in words of its own for an empty text, and reads any other into the value.
    using TextFunction = std::function<VoString(VoValue& value, const VoString& text)>;
    /// Takes the place of the value's own texts where it is shown and typed.
    TextFunction textFunction;

    /// Takes over what an element of a panel description says about the value: its name, range and so on.
    virtual void Configure(const VoXMLItem& item) = 0;

    virtual VoString GetDisplayText() const = 0;
    VoContentDataRef GetDisplayContent() const { return GetDisplayText(); }
    /// What the value would show at another position, for scales.
    virtual VoContentDataRef GetContentAtPosition(double position) const = 0;
    /// Reads what somebody typed. A text that doesn't fit leaves the value as it is.
    virtual bool SetDisplayText(const VoString& text) = 0;

    /// Moves the value into its range. Loading doesn't: what is stored comes back as it was.
    virtual void Clamp() = 0;
    virtual bool Step(int count) = 0;
    /// Every level doubles the step, up to the large one.
    virtual bool StepAccelerated(int count, int level) = 0;
    virtual double GetNormalized() const = 0;
    /// The position of 0, when the range has values on both sides of it.
    virtual std::optional<double> GetZeroPosition() const = 0;
    virtual bool SetNormalized(double position) = 0;

    /// Values that a menu offers.
    virtual int GetCount() const = 0;
    virtual VoContentDataRef GetItemContent(int index) const = 0;
    virtual bool SetByIndex(int index) = 0;
    /// The item that the value is, or that comes closest to it.
    virtual int GetIndex() const = 0;
    /// In how many columns the menu shows them; 0 leaves it to the menu.
    virtual int GetColumnCount() const { return 0; }
};
