#include "plugins/panels/subsample_panel.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "gui/layout/grid.h"
#include "gui/layout/stack.h"
#include "plugins/panels/bound_value.h"

namespace {

constexpr const char* kBandNames[] = {"Subbass 1", "Subbass 2", "Bass 1", "Bass 2",       "Middle 1",
                                      "Middle 2",  "High 1",    "High 2", "Ultra high 1", "Ultra high 2"};
/// How far each band may be moved either way.
constexpr std::int32_t kOffsetRanges[] = {16, 16, 32, 32, 32, 64, 128, 256, 512, 512};

} // namespace

VoSubSamplePanel::VoSubSamplePanel(VoSubSampleSynthesizerAudioStreamPlugin& plugin)
    : VoInstrumentPanel(plugin, VoTranslate("subsample library")), plugin_(plugin) {
    for (std::size_t i = 0; i < bands_.size(); ++i) {
        VoSubSampleBand& band = generator_.bands[i];
        bands_[i] = {VoBindValue(VoValueNumber<float>(0.0F, 0.0F, 0.0F, 0.1F, 0.1F), band.colour),
                     VoBindValue(VoValueNumber<std::int32_t>(0, -kOffsetRanges[i], kOffsetRanges[i], 1, 1),
                                 band.offsetModification),
                     VoBindValue(VoValueVolume(), band.volume)};
        bands_[i].volume->smallStep = 0.01;
        bands_[i].volume->largeStep = 0.1;
    }
}

void VoSubSamplePanel::ReadSettings() {
    VoInstrumentPanel::ReadSettings();
    generator_ = plugin_.GetBands();
    spread_ = plugin_.GetSpread();
    volumeDeviance_ = static_cast<double>(plugin_.deviances.volume);
    offsetDeviance_ = static_cast<double>(plugin_.deviances.offset);
    const std::shared_ptr<VoSubSampleLibrary>& library = plugin_.GetLibrary();
    for (std::size_t i = 0; i < bands_.size(); ++i) {
        const std::size_t count = library ? library->GetGroup(static_cast<int>(i)).records.size() : 0;
        bands_[i].color->maximum = static_cast<float>(std::max<std::size_t>(count, 1) - 1);
    }
}

/// An instrument that found no library keeps the name of the first one in its settings.
bool VoSubSamplePanel::IsFileChosen() const {
    const bool isOffered = GetSelector() && !GetSelector()->GetSelectedFileName().IsEmpty();
    const VoSoundFile initial = VoSubSampleSynthesizerAudioStreamPlugin::GetInitialFile();
    return VoInstrumentPanel::IsFileChosen() &&
           (isOffered || file_.name != initial.name || file_.subPath != initial.subPath);
}

void VoSubSamplePanel::Build(VoControl& parent) {
    auto& column = parent.Add<VoContainer>("controls");
    column.SetMinimalClientSize({440, 0}); // its grid doesn't reckon with rows that take both columns
    parent.SetClientControl(&column);
    auto& grid = column.AddLayout<VoLayoutGrid>(2);
    grid.SetVerticalFill(true);
    constexpr int kRows = 6;
    grid.PlaceRow(AddSelector(
        column, "libraryselector", VoAudioPluginsConfiguration::Get()->GetSubSampleLibraryFolder(),
        {{VoTranslate("SubSample libraries"), {"kdSubSampleLib"}}},
        kVoDirectoryIcons | kVoFileIcons | kVoNoSameFileIcons, kRows,
        VoTranslate("<name>File selector</name> provides source subsample library selection.")));

    constexpr int kHeight = 120;
    grid.PlaceRow(AddVolumeEditor(column, "envelope", kHeight));

    auto& random = column.Add<VoContainer>("random");
    random.Hints().ratio.y = 0;
    VoLayout& row = random.AddLayout<VoLayoutClient>(VoAxis::kHorizontal);
    VoButton& randomize = AddButton(
        random, "randomize", VoTranslate("Randomize"),
        VoTranslate("<name>Randomize button</name> configures random settings, hence a different sound."),
        [this] { Randomize(); });
    randomize.Hints().ratio = {0, 0};
    randomize.Hints().alignment = VoAlignment::kLeftTop; // beside the caption
    randomize.Hints().border.y = 5;
    row.Place(randomize);
    auto& randomization = random.Add<VoPanel>("randomizationpanel", false);
    BuildRandomization(randomization);
    row.Place(randomization);
    grid.PlaceRow(random);

    for (std::size_t i = 0; i < bands_.size(); ++i) {
        auto& panel = column.Add<VoPanel>("panel" + VoString::FromUInt64(i));
        BuildBand(panel, i);
        grid.Place(panel);
    }
    ReadFileOnOpening();
}

void VoSubSamplePanel::BuildRandomization(VoPanel& panel) {
    panel.SetCaption(VoTranslate("Randomization"));
    panel.SetHelp(VoTranslate("<name>Randomization panel</name> contains randomization parameters."));
    panel.Hints().ratio.y = 0;
    panel.AddLayout<VoLayoutGrid>(2);
    const auto keepDeviances = [this] {
        EditQuietly([this] {
            plugin_.deviances = {static_cast<float>(volumeDeviance_), static_cast<float>(offsetDeviance_)};
        });
    };
    AddTracker(
        panel, VoTranslate("Volume deviance"), "volumedeviance",
        VoBindValue(VoValuePercents(0.1), volumeDeviance_),
        VoTranslate("<name>Volume deviance</name> defines how much can separate bands distinguish in volume "
                    "when randomized."),
        keepDeviances);
    AddTracker(
        panel, VoTranslate("Offset deviance"), "offsetdeviance",
        VoBindValue(VoValuePercents(), offsetDeviance_),
        VoTranslate("<name>Offset deviance</name> determines how much can separate bands distinguish in "
                    "offset when randomized. Note that this can usually cause weird effects because of "
                    "phase subtraction, so you will probably leave this zero."),
        keepDeviances);
    AddTracker(
        panel, VoTranslate("Color offset between channels"), "coloroffset",
        VoBindValue(VoValueNumber<float>(0.2F, 0.0F, 1.0F, 0.01F, 0.01F), spread_),
        VoTranslate("<name>Color offset between channels</name> affects colors of all bands depending on "
                    "channel. So this is a cool way to provide some sort of stereo expansion. Higher "
                    "number causes bigger differences and therefore more stereo sound."),
        [this] { Render(); });
    panel.AdaptSize();
}

void VoSubSamplePanel::BuildBand(VoPanel& panel, std::size_t index) {
    const VoString number = VoString::FromUInt64(index);
    panel.SetCaption(VoString::FromLiteral(kBandNames[index]), VoCaptionType::kSmall);
    panel.Hints().ratio.y = 0;
    panel.AddLayout<VoLayoutGrid>(2);
    const auto render = [this] { Render(); };
    AddTracker(
        panel, VoTranslate("Color"), "color" + number, bands_[index].color,
        VoTranslate("<name>Color</name> defines color of the band. There is no simple system in this, so you "
                    "can change this randomly."),
        render);
    AddTracker(
        panel, VoTranslate("Offset"), "offset" + number, bands_[index].offset,
        VoTranslate("<name>Offset</name> can shift the position of subsample to higher or lower frequencies. "
                    "Note that this can usually cause weird effects because of phase subtraction so you "
                    "will probably leave this zero."),
        render);
    AddTracker(
        panel, VoTranslate("Volume"), "volume" + number, bands_[index].volume,
        VoTranslate("<name>Volume</name> defines volume of the band. You can consider this an equalizer."),
        render);
    panel.AdaptSize();
}

void VoSubSamplePanel::Randomize() {
    Edit([this] { plugin_.Randomize(); });
    OnSettingsLoaded();
}

void VoSubSamplePanel::Render() {
    Edit([this] { plugin_.SetBands(generator_, spread_); });
    OnSettingsLoaded();
}
