/*
 * Connects the equalizer plug-in to a graph, a response curve and a row of controls for each band.
 * All of them work on the panel's own copy of the bands: ReadSettings fills it from the plug-in,
 * the controls and the graph change it in place, and ApplyBands hands the whole set back and
 * repaints. CreateControls prepares the contents for the filter types before it builds the rows,
 * because UpdateControls and the type menu look them up by the number of the type.
 */
#include "plugins/panels/equalizer_panel.h"

#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "data/values/typed_number.h"
#include "data/values/unit_text.h"
#include "data/values/value_kinds.h"
#include "graphics/alpha_mask.h"
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/icons.h"
#include "graphics/image_reader.h"
#include "gui/controls/color_box.h"
#include "gui/controls/menu.h"
#include "gui/controls/static_text.h"
#include "gui/editors/graph_editor.h"
#include "gui/layout/grid.h"
#include "gui/layout/stack.h"
#include "plugins/common/resources.h"
#include "plugins/panels/bound_value.h"

#include <cmath>

namespace {

/// The width of a band, displayed as its Q factor.
class QValue final : public VoValueNumber<double> {
public:
    // The stored number is the width from 0 to 1, so the slider moves evenly in width, and Q
    // appears only in the text.
    explicit QValue(double initialWidth) : VoValueNumber(initialWidth, 0.0, 1.0) {}

protected:
    VoString Format(double width) const override {
        // A temporary band does the conversion, which keeps the formula between width and Q in one
        // place. Parse uses the reverse direction.
        VoEqualizerBand band;
        band.width = width;
        return VoFormat(kPattern, band.GetQ());
    }
    std::optional<double> Parse(const VoString& text) const override {
        const auto q = VoParseTypedNumber<double>(text, kPattern);
        // Text that doesn't parse gives no value instead of a default.
        if (!q)
            return std::nullopt;
        VoEqualizerBand band;
        band.SetQ(*q);
        return band.width;
    }

private:
    static constexpr VoString kPattern = "Q = {0;.2}";
};

/// Returns the icon of a filter type in the text color, scaled for the screen of `control`. If the icon can't
/// be loaded, returns the name of the type.
VoContentData CreateTypeContent(VoFilterType type, const VoControl& control) {
    // The name serves as the fallback: an exception while the icon is loaded or scaled must not
    // keep the panel from opening.
    return VoCatchAll("VoEqualizerPanel::CreateTypeContent", VoContentData{.text = VoGetName(type)}, [&] {
        const VoBitmap icon = VoLoadTgaResource(VoGetGlobalResources().FindResource("eq" + VoGetName(type)));
        VoBitmap scaled(control.ScaleWidth(icon.GetWidth()), control.ScaleHeight(icon.GetHeight()));
        VoDrawerToVoBitmap(scaled, control.GetStyle())
            .DrawStretchedBitmap(scaled.GetBounds(), icon, icon.GetBounds(), 255, VoBlendMode::kCopy);
        auto shape = std::make_shared<VoAlphaMask>(scaled.GetWidth(), scaled.GetHeight());
        // Only the alpha of the icon is kept, as the coverage of a mask. Its own colors are
        // dropped, which lets the mask take on the text color of the style.
        for (int y = 0; y < scaled.GetHeight(); ++y)
            for (int x = 0; x < scaled.GetWidth(); ++x)
                shape->SetCoverage(x, y, scaled.GetPixel(x, y).alpha);
        return VoContentData{.image = std::shared_ptr<const VoAlphaMask>(shape),
                             .maskColor = VoStdColor::kText};
    });
}

} // namespace

VoEqualizerPanel::VoEqualizerPanel(VoEqualizerAudioEffectPlugin& plugin)
    : VoSettingsPanel(plugin), plugin_(plugin) {
    // The graph has already changed the shared bands when this runs. The sliders are bound to the
    // same fields but must be refreshed to show the new values.
    Connect(bandGraph_.GetChangeEvent(), [this] {
        ApplyBands();
        RefreshSliders();
    });
    // The graph isn't a control, so the parent of the panel's controls owns the menu.
    bandGraph_.GetContextMenuEvent().AddHandler({this, [this](VoOnItemParams<int>& params) {
                                                     ShowTypeMenu(static_cast<std::size_t>(params.item),
                                                                  GetParent());
                                                 }});
}

void VoEqualizerPanel::ReadSettings() {
    // Assigns in place, so the references that the graph and the sliders hold to the bands stay
    // valid. The drag ends because its band now has other values.
    bands_ = plugin_.GetBands();
    bandGraph_.EndDrag();
}

void VoEqualizerPanel::CreateControls(VoControl& parent) {
    // The position in this list must equal the numeric value of the filter type, so it has to
    // start empty each time the controls are created.
    typeContents_.clear();
    for (int type = 0; type < std::ssize(VoGetNameTable(VoFilterType{})); ++type)
        typeContents_.emplace_back(CreateTypeContent(static_cast<VoFilterType>(type), parent));
    auto& editor = parent.Add<VoGraphEditor>("shapeeditor");
    editor.AddGraph(responseGraph_);
    editor.AddGraph(bandGraph_);
    editor.SetFormatter(VoAxis::kHorizontal, VoFrequencyLogText);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextDecibels);
    editor.SetAxisRenderer(VoAxis::kHorizontal, frequencyAxis_);
    editor.SetAxisRenderer(VoAxis::kVertical, gainAxis_);
    editor.SetHelp(VoTranslate("<name>Equalizer shape graph</name> defines the frequency response. You can "
                               "use it to edit each eq band or you can use the separate editors underneath. "
                               "Click on a band point using the right mouse button to change its type."));
    editor.SetMinimalClientSize({500, 280}); // large enough for all axis labels
    parent.SetClientControl(&editor);

    auto& rows = parent.Add<VoContainer>("editors");
    parent.AddLayout<VoLayoutSide>(VoSide::kBottom).Place(rows);
    CreateBandRows(rows);
}

void VoEqualizerPanel::CreateBandRows(VoContainer& rows) {
    // Six columns match what CreateBandRow places: color box, enable button, type button,
    // frequency, Q and gain. The first three have no header, so their cells are skipped. A new
    // column needs a change in all these places.
    auto& grid = rows.AddLayout<VoLayoutGrid>(6);
    for (int cell = 0; cell < 3; ++cell)
        grid.NextCell();
    for (const auto& [name, text] :
         {std::pair("headerfreq", "Frequency"), {"headerq", "Q"}, {"headergain", "Gain"}}) {
        constexpr std::uint8_t kCentered = kVoTextCentered | kVoTextMiddle;
        grid.Place(rows.Add<VoStaticMultiLine>(VoString::FromLiteral(name),
                                               VoTranslate(VoString::FromLiteral(text)), kCentered));
    }
    for (std::size_t i = 0; i < bands_.size(); ++i)
        CreateBandRow(rows, grid, i);
}

// The controls keep references to this band or capture its index, so the bands must stay where
// they are while the controls exist.
void VoEqualizerPanel::CreateBandRow(VoContainer& rows, VoLayout& grid, std::size_t bandIndex) {
    VoEqualizerBand& band = bands_[bandIndex];
    const VoString number = VoString::FromUInt64(bandIndex + 1);
    const auto applyBands = [this] { ApplyBands(); };
    // A ratio of 0 keeps a control from taking spare width. The three sliders all get 100 and
    // share it equally.
    const auto place = [&](VoControl& control, int ratio) {
        grid.Place(control);
        control.GetLayoutHints().stretchFactor.x = ratio;
    };

    auto& box = rows.Add<VoColorBox>();
    box.SetColor(VoGetBandColor(bandIndex));
    box.SetInsetAndCornerRadius(box.ScaleWidth(1), box.ScaleWidth(8));
    box.SetMinimalClientSize({20, 0});
    VoContentDataRef digit(
        {.text = number, .textFlags = kVoTextCentered | kVoTextMiddle, .borders = VoContentData::Borders{}});
    // The color is set only if the style's text color can't be read on the band. Otherwise the
    // label keeps using the style.
    const VoColor text = box.GetStyleValue(VoStdColor::kText);
    if (const VoColor readable = VoGetReadableTextColor(text); readable != text)
        digit.Edit().textColor = readable.ToARGB();
    auto& label = box.Add<VoStatic>("label", digit);
    label.SetFont(VoStdFont::kLarge1);
    label.GetLayoutHints().alignment = VoAlignment::kCenter;
    box.SetClientControl(&label);
    place(box, 0);

    place(AddToggleButton(rows, "enable" + number, VoStdIcon::kEnable, band.isEnabled, {}, applyBands), 0);
    // The handler looks up the button when it is clicked, since the link is set only after
    // AddButton has returned.
    VoButton& type = AddButton(rows, "type" + number, VoContentDataRef(), {},
                               [this, bandIndex] { ShowTypeMenu(bandIndex, typeButtons_[bandIndex]); });
    typeButtons_[bandIndex] = &type;
    place(type, 0);

    // Supplies the initial frequency and width of the sliders, which are separate from the current
    // values in the bound fields. The gain starts from 0 dB instead.
    const VoEqualizerBand initial = VoGetInitialBands()[bandIndex];
    constexpr double kRange = VoEqualizerBand::kMaxGain;
    VoValueNumber<double> gain(0.0, -kRange, kRange);
    gain.format = "{0;.02}dB";
    // Names consist of the kind and the number of the band counted from 1, such as "freq1". The
    // callback gets no value and just passes on the bands, so it relies on the binding having
    // stored the new value in its field.
    const auto addSlider = [&](const VoString& name, std::shared_ptr<VoValue> value) {
        place(AddSlider(rows, name + number, std::move(value), {}, applyBands), 100);
    };
    addSlider("freq", VoBindValue(VoValueFrequencyLog(initial.logFrequency, VoEqualizerBand::kMinLogFrequency,
                                                      VoEqualizerBand::kMaxLogFrequency),
                                  band.logFrequency));
    addSlider("q", VoBindValue(QValue(initial.width), band.width));
    addSlider("gain", VoBindValue(gain, band.gain));
}

void VoEqualizerPanel::UpdateControls() {
    // A link is empty when its button doesn't exist, so this can run without controls.
    for (std::size_t i = 0; i < bands_.size(); ++i)
        if (typeButtons_[i])
            typeButtons_[i]->SetContent(typeContents_[static_cast<std::size_t>(bands_[i].type)]);
}

// Sends all bands even if a single value changed. The repaint is needed for the response curve,
// which is computed from the bands, and is skipped while the panel has no parent control.
void VoEqualizerPanel::ApplyBands() {
    EditSettings([this] { plugin_.SetBands(bands_); });
    if (GetParent())
        GetParent()->Repaint();
}

void VoEqualizerPanel::ShowTypeMenu(std::size_t bandIndex, VoControl* owner) {
    if (!owner)
        return; // the panel was closed after the click
    VoMenu menu;
    // The command of an item is the number of its type, which is cast back after the choice. Items
    // show the name in addition to the icon, unlike the buttons.
    for (std::size_t type = 0; type < typeContents_.size(); ++type) {
        VoContentDataRef content = typeContents_[type];
        content.Edit().text = VoGetName(static_cast<VoFilterType>(type));
        content.Edit().borders = VoContentData::Borders{};
        menu.AddItem(content, static_cast<int>(type));
    }
    // Marks the current type without a notification, as nothing has been chosen yet.
    menu.SetSelected(static_cast<int>(bands_[bandIndex].type), VoNotify::kNo);
    // The panel may be destroyed while the modal menu is open. The link tells, and it must be
    // checked before any member is used again.
    const VoLink<VoSettingsPanel> self(this);
    if (menu.ShowModal(owner) != 1 || !self)
        return;
    bands_[bandIndex].type = static_cast<VoFilterType>(menu.GetChosenCommand());
    UpdateControls();
    ApplyBands();
}

// Uses the same limits as the frequency and gain sliders. Only the reference is stored here,
// because the panel is still being constructed at this point.
VoEqualizerPanel::ResponseGraph::ResponseGraph(const VoEqualizerPanel& panel)
    : VoFunctionGraph({VoEqualizerBand::kMinLogFrequency, VoEqualizerBand::kMaxLogFrequency},
                      {-VoEqualizerBand::kMaxGain, VoEqualizerBand::kMaxGain}),
      panel_(panel) {}

void VoEqualizerPanel::ResponseGraph::ComputeValues(std::span<const double> xValues,
                                                    std::span<double> yValues) const {
    // Designs the filters from the panel's copy of the bands, so the curve follows an edit
    // directly. This is done once per call and not for each x value.
    const VoEqualizer::Filters filters = panel_.plugin_.DesignFilters(panel_.bands_);
    for (std::size_t i = 0; i < xValues.size(); ++i) {
        // The x axis is logarithmic: x = 3 stands for 1000 Hz.
        const double frequency = std::pow(10.0, xValues[i]);
        double magnitude = 1;
        // The filters act one after the other, so their magnitudes multiply. Empty entries are
        // skipped and count as 1. Magnitudes of 2 and 0.5 give 1, which is 0 dB, and a total of 10
        // gives 20 dB.
        for (const auto& filter : filters)
            if (filter)
                magnitude *= filter->MagnitudeAt(frequency);
        yValues[i] = 20 * std::log10(magnitude);
    }
}
