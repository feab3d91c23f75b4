#pragma once

#include "data/content/content.h"
#include "data/storable.h"

#include <functional>

/// A quantity that the user can see and change in a control. It is saved as one attribute. It has a text with
/// a unit, a position from 0 to 1 for sliders, steps for the mouse wheel and the keyboard, and items for
/// menus.
///
/// Functions that return a `bool` return true if the value has changed.
class VoValue : public VoStorable {
public:
    /// Returns the display text of the value if `text` is empty. Otherwise parses `text` and changes the
    /// value.
    using TextFunction = std::function<VoString(VoValue& value, const VoString& text)>;
    /// If set, replaces the value's own formatting and parsing of display texts.
    TextFunction textFunction;

    /// Reads the name, the range and other properties of the value from an element of a panel description.
    virtual void Configure(const VoXMLItem& item) = 0;

    virtual VoString GetDisplayText() const = 0;
    VoContentDataRef GetDisplayContent() const { return GetDisplayText(); }
    /// Returns what the value would display at another slider position, for the labels of scales.
    virtual VoContentDataRef GetContentAtPosition(double position) const = 0;
    /// Parses a text that the user has typed, and changes the value. If the text is invalid, only clamps the
    /// value. Always returns true if `textFunction` is set and `text` isn't empty.
    virtual bool SetDisplayText(const VoString& text) = 0;

    /// Clamps the value to its range. Loading doesn't clamp, so that stored values are saved again unchanged.
    virtual void Clamp() = 0;
    virtual bool Step(int count) = 0;
    /// Changes the value by `count` steps. At level 0 these are small steps, and each further level doubles
    /// their size, up to the large step.
    virtual bool StepAccelerated(int count, int level) = 0;
    virtual double GetNormalized() const = 0;
    /// Returns the slider position of the number 0, or nothing if the range doesn't contain both negative and
    /// positive numbers.
    virtual std::optional<double> GetZeroPosition() const = 0;
    virtual bool SetNormalized(double position) = 0;

    /// Returns the number of values that a menu offers.
    virtual int GetCount() const = 0;
    virtual VoContentDataRef GetItemContent(int index) const = 0;
    virtual bool SetByIndex(int index) = 0;
    /// Returns the index of the menu item that equals the value or is closest to it.
    virtual int GetCurrentItemIndex() const = 0;
    /// Returns the number of columns of the menu, or 0 if the menu decides.
    virtual int GetColumnCount() const { return 0; }
};
