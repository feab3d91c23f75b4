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

/// The width of a band, shown as its Q.
class QValue final : public VoValueNumber<double> {
public:
    explicit QValue(double initialWidth) : VoValueNumber(initialWidth, 0.0, 1.0) {}

protected:
    VoString Format(double width) const override {
        VoEqualizerBand band;
        band.width = width;
        return VoFormat(kPattern, band.GetQ());
    }
    std::optional<double> Parse(const VoString& text) const override {
        const auto q = VoReadTyped<double>(text, kPattern);
        if (!q)
            return std::nullopt;
        VoEqualizerBand band;
        band.SetQ(*q);
        return band.width;
    }

private:
    static constexpr VoString kPattern = "Q = {0;.2}";
};

/// The type's picture in the colour of texts, as large as the control's screen wants it; without one, its name.
VoContentData LoadContent(VoFilterType type, const VoControl& control) {
    return VoGuarded("VoEqualizerPanel::LoadContent", VoContentData{.text = VoNameOf(type)}, [&] {
        const VoBitmap icon = VoLoadTgaResource(VoGetGlobalResources().FindResource("eq" + VoNameOf(type)));
        VoBitmap scaled(control.ScaleWidth(icon.GetWidth()), control.ScaleHeight(icon.GetHeight()));
        VoDrawerToVoBitmap(scaled, control.GetStyle())
            .DrawStretchedBitmap(scaled.GetBounds(), icon, icon.GetBounds(), 255, VoBlendMode::kCopy);
        auto shape = std::make_shared<VoAlphaMask>(scaled.GetWidth(), scaled.GetHeight());
        for (int y = 0; y < scaled.GetHeight(); ++y)
            for (int x = 0; x < scaled.GetWidth(); ++x)
                shape->SetValue(x, y, scaled.GetPixel(x, y).alpha);
        return VoContentData{.image = std::shared_ptr<const VoAlphaMask>(shape),
                             .maskColor = VoStdColor::kText};
    });
}

} // namespace

VoEqualizerPanel::VoEqualizerPanel(VoEqualizerAudioEffectPlugin& plugin)
    : VoSettingsPanel(plugin), plugin_(plugin) {
    Connect(points_.GetChangeEvent(), [this] {
        PassOn();
        ShowValues();
    });
    points_.GetMenuEvent().AddHandler({this, [this](VoOnItemParams<int>& asked) {
                                           ChooseType(static_cast<std::size_t>(asked.item), GetParent());
                                       }});
}

void VoEqualizerPanel::ReadSettings() {
    bands_ = plugin_.GetBands();
    points_.EndDrag();
}

void VoEqualizerPanel::Build(VoControl& parent) {
    types_.clear();
    for (int type = 0; type < std::ssize(VoNamesOf(VoFilterType{})); ++type)
        types_.emplace_back(LoadContent(static_cast<VoFilterType>(type), parent));
    auto& editor = parent.Add<VoGraphEditor>("shapeeditor");
    editor.AddGraph(response_);
    editor.AddGraph(points_);
    editor.SetFormatter(VoAxis::kHorizontal, VoFrequencyLogText);
    editor.SetFormatter(VoAxis::kVertical, VoGraphTextDecibels);
    editor.SetAxisRenderer(VoAxis::kHorizontal, frequencies_);
    editor.SetAxisRenderer(VoAxis::kVertical, gains_);
    editor.SetHelp(VoTranslate("<name>Equalizer shape graph</name> defines the frequency response. You can "
                               "use it to edit each eq band or you can use the separate editors underneath. "
                               "Click using the right mouse button to a band point to change its type."));
    editor.SetMinimalClientSize({500, 280}); // room for every label
    parent.SetClientControl(&editor);

    auto& rows = parent.Add<VoContainer>("editors");
    parent.AddLayout<VoLayoutSide>(VoSide::kBottom).Place(rows);
    BuildRows(rows);
}

void VoEqualizerPanel::BuildRows(VoContainer& rows) {
    auto& grid = rows.AddLayout<VoLayoutGrid>(6);
    for (int cell = 0; cell < 3; ++cell)
        grid.NextCell();
    for (const auto& [name, text] :
         {std::pair("headerfreq", "Frequency"), {"headerq", "Q"}, {"headergain", "Gain"}}) {
        constexpr std::uint8_t kCentred = kVoTextCentred | kVoTextMiddle;
        grid.Place(rows.Add<VoStaticMultiLine>(VoString::FromLiteral(name),
                                               VoTranslate(VoString::FromLiteral(text)), kCentred));
    }
    for (std::size_t i = 0; i < bands_.size(); ++i)
        BuildRow(rows, grid, i);
}

void VoEqualizerPanel::BuildRow(VoContainer& rows, VoLayout& grid, std::size_t index) {
    VoEqualizerBand& band = bands_[index];
    const VoString number = VoString::FromUInt64(index + 1);
    const auto passOn = [this] { PassOn(); };
    const auto place = [&](VoControl& control, int ratio) {
        grid.Place(control);
        control.Hints().ratio.x = ratio;
    };

    auto& box = rows.Add<VoColorBox>();
    box.SetColor(VoGetBandColor(index));
    box.SetShape(box.ScaleWidth(1), box.ScaleWidth(8));
    box.SetMinimalClientSize({20, 0});
    VoContentDataRef digit(
        {.text = number, .textFlags = kVoTextCentred | kVoTextMiddle, .borders = VoContentData::Borders{}});
    const VoColor text = box.GetStyleValue(VoStdColor::kText);
    if (const VoColor readable = VoGetBandTextColor(text); readable != text)
        digit.Edit().textColor = readable.ToARGB();
    auto& label = box.Add<VoStatic>("label", digit);
    label.SetFont(VoStdFont::kLarge1);
    label.Hints().alignment = VoAlignment::kCenter;
    box.SetClientControl(&label);
    place(box, 0);

    place(AddSwitch(rows, "enable" + number, VoStdIcon::kEnable, band.isEnabled, {}, passOn), 0);
    VoButton& type = AddButton(rows, "type" + number, VoContentDataRef(), {},
                               [this, index] { ChooseType(index, typeButtons_[index]); });
    typeButtons_[index] = &type;
    place(type, 0);

    const VoEqualizerBand initial = VoMakeInitialBands()[index];
    constexpr double kRange = VoEqualizerBand::kHighestGain;
    VoValueNumber<double> gain(0.0, -kRange, kRange);
    gain.format = "{0;.02}dB";
    const auto addTracker = [&](const VoString& name, std::shared_ptr<VoValue> value) {
        place(AddTracker(rows, name + number, std::move(value), {}, passOn), 100);
    };
    addTracker("freq", VoBindValue(VoValueFrequencyLog(initial.pitch, VoEqualizerBand::kLowestPitch,
                                                       VoEqualizerBand::kHighestPitch),
                                   band.pitch));
    addTracker("q", VoBindValue(QValue(initial.width), band.width));
    addTracker("gain", VoBindValue(gain, band.gain));
}

void VoEqualizerPanel::ShowSettings() {
    for (std::size_t i = 0; i < bands_.size(); ++i)
        if (typeButtons_[i])
            typeButtons_[i]->SetContent(types_[static_cast<std::size_t>(bands_[i].type)]);
}

void VoEqualizerPanel::PassOn() {
    Edit([this] { plugin_.SetBands(bands_); });
    if (GetParent())
        GetParent()->Repaint();
}

void VoEqualizerPanel::ChooseType(std::size_t index, VoControl* owner) {
    if (!owner)
        return; // closed since the click
    VoMenu menu;
    for (std::size_t type = 0; type < types_.size(); ++type) {
        VoContentDataRef content = types_[type];
        content.Edit().text = VoNameOf(static_cast<VoFilterType>(type));
        content.Edit().borders = VoContentData::Borders{};
        menu.AddItem(content, static_cast<int>(type));
    }
    menu.SetSelected(static_cast<int>(bands_[index].type), VoNotify::kNo);
    const VoLink<VoSettingsPanel> self(this);
    if (menu.ShowModal(owner) != 1 || !self)
        return;
    bands_[index].type = static_cast<VoFilterType>(menu.GetChosenCommand());
    ShowSettings();
    PassOn();
}

VoEqualizerPanel::Response::Response(const VoEqualizerPanel& panel)
    : VoFunctionGraph({VoEqualizerBand::kLowestPitch, VoEqualizerBand::kHighestPitch},
                      {-VoEqualizerBand::kHighestGain, VoEqualizerBand::kHighestGain}),
      panel_(panel) {}

void VoEqualizerPanel::Response::Compute(std::span<const double> places, std::span<double> values) const {
    const VoEqualizer::Filters filters = panel_.plugin_.MakeFilters(panel_.bands_);
    for (std::size_t i = 0; i < places.size(); ++i) {
        const double frequency = std::pow(10.0, places[i]);
        double magnitude = 1;
        for (const auto& filter : filters)
            if (filter)
                magnitude *= filter->MagnitudeAt(frequency);
        values[i] = 20 * std::log10(magnitude);
    }
}
