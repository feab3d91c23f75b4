/*
 * Lets the user choose a subsample library, draw a volume curve, and adjust or randomize the bands
 * of the sound. The sliders work on the panel's own copies of the generator, the color spread and
 * the deviances. `ReadSettings` fills these copies from the plug-in, and the callbacks of the
 * sliders write them back. Each band slider sends the complete generator, so the copies must be up
 * to date before the user moves one.
 */
#include "plugins/panels/subsample_panel.h"

#include "audio/library/audio_plugins_configuration.h"
#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "gui/layout/grid.h"
#include "gui/layout/stack.h"
#include "plugins/panels/bound_value.h"

namespace {

// Both tables are indexed by the band number and need an entry for each element of `bandValues_`.
// Their sizes come from the initializers, so the compiler doesn't report a missing entry.
constexpr const char* kBandNames[] = {"Subbass 1", "Subbass 2", "Bass 1", "Bass 2",       "Middle 1",
                                      "Middle 2",  "High 1",    "High 2", "Ultra high 1", "Ultra high 2"};
/// The maximum number of floats by which the user can shift each band up or down in the spectrum.
constexpr std::int32_t kMaxOffsets[] = {16, 16, 32, 32, 32, 64, 128, 256, 512, 512};

} // namespace

// Binds the values of each band to the fields in `generator_`, so moving a slider changes this
// copy directly. The fields must therefore keep their addresses as long as the bindings are in
// use.
VoSubSamplePanel::VoSubSamplePanel(VoSubSampleSynthesizerAudioStreamPlugin& plugin)
    : VoInstrumentPanel(plugin, VoTranslate("subsample library")), plugin_(plugin) {
    for (std::size_t i = 0; i < bandValues_.size(); ++i) {
        VoSubSampleBand& band = generator_.bands[i];
        // The color range is empty at first, because its maximum depends on the library, and
        // `ReadSettings` sets it later. The offset range is symmetric: band 6, for example, can be
        // shifted from -128 to 128.
        bandValues_[i] = {VoBindValue(VoValueNumber<float>(0.0F, 0.0F, 0.0F, 0.1F, 0.1F), band.color),
                          VoBindValue(VoValueNumber<std::int32_t>(0, -kMaxOffsets[i], kMaxOffsets[i], 1, 1),
                                      band.offsetModification),
                          VoBindValue(VoValueVolume(), band.volume)};
        bandValues_[i].volume->smallStep = 0.01;
        bandValues_[i].volume->largeStep = 0.1;
    }
}

// Refreshes the copies and then adapts the color ranges to the current library. The deviances are
// `float` in the plug-in but `double` here, so `CreateRandomizationControls` converts them back
// when it stores them.
void VoSubSamplePanel::ReadSettings() {
    VoInstrumentPanel::ReadSettings();
    generator_ = plugin_.GetGenerator();
    colorSpread_ = plugin_.GetColorSpread();
    volumeDeviance_ = static_cast<double>(plugin_.bandDeviances.volume);
    offsetDeviance_ = static_cast<double>(plugin_.bandDeviances.offset);
    const std::shared_ptr<VoSubSampleLibrary>& library = plugin_.GetLibrary();
    for (std::size_t i = 0; i < bandValues_.size(); ++i) {
        // Without a library the count is 0, so the loop also works before one is loaded.
        const std::size_t count = library ? library->GetGroup(static_cast<int>(i)).records.size() : 0;
        // The maximum is the last index: 12 records give 11. Raising the count to at least 1
        // before the subtraction keeps the unsigned result from wrapping around, so an empty group
        // gives 0, as does a group with one record.
        bandValues_[i].color->maximum = static_cast<float>(std::max<std::size_t>(count, 1) - 1);
    }
}

/// Also returns false if the settings contain the initial library and no file is selected. New instruments
/// start with this library, so the user hasn't necessarily chosen it.
bool VoSubSamplePanel::HasChosenFile() const {
    const bool isFileSelected = GetFileSelector() && !GetFileSelector()->GetSelectedFileName().IsEmpty();
    const VoSoundFile initial = VoSubSampleSynthesizerAudioStreamPlugin::GetInitialFile();
    // A difference in either the name or the subfolder is enough. So a file with the same name as
    // the initial one, but in another subfolder, counts as chosen if the base class agrees.
    return VoInstrumentPanel::HasChosenFile() &&
           (isFileSelected || file_.name != initial.name || file_.subPath != initial.subPath);
}

// Fills a grid with two columns from top to bottom. The file selector, the envelope and the
// randomization controls take a whole row each, and the band panels follow in pairs: bands 0 and 1
// share a row, then 2 and 3. The initial file is loaded after all these controls have been
// created.
void VoSubSamplePanel::CreateControls(VoControl& parent) {
    auto& column = parent.Add<VoContainer>("controls");
    // The grid ignores rows that span both columns when it computes its minimum width. So set a width that
    // fits these rows.
    column.SetMinimalClientSize({440, 0});
    parent.SetClientControl(&column);
    auto& grid = column.AddLayout<VoLayoutGrid>(2);
    grid.SetVerticalFill(true);
    constexpr int kRows = 6;
    grid.PlaceRow(AddFileSelector(
        column, "libraryselector", VoAudioPluginsConfiguration::GetInstance()->GetSubSampleLibraryFolder(),
        {{VoTranslate("SubSample libraries"), {"kdSubSampleLib"}}},
        kVoDirectoryIcons | kVoFileIcons | kVoNoSameFileIcons, kRows,
        VoTranslate("<name>File selector</name> provides source subsample library selection.")));

    constexpr int kHeight = 120;
    grid.PlaceRow(AddVolumeEditor(column, "envelope", kHeight));

    auto& random = column.Add<VoContainer>("random");
    random.GetLayoutHints().stretchFactor.y = 0;
    VoLayout& row = random.AddLayout<VoLayoutClient>(VoAxis::kHorizontal);
    VoButton& randomize = AddButton(
        random, "randomize", VoTranslate("Randomize"),
        VoTranslate("<name>Randomize button</name> configures random settings, hence a different sound."),
        [this] { RandomizeBands(); });
    randomize.GetLayoutHints().stretchFactor = {0, 0};
    // Align the button with the caption of the panel beside it.
    randomize.GetLayoutHints().alignment = VoAlignment::kLeftTop;
    randomize.GetLayoutHints().margin.y = 5;
    row.Place(randomize);
    auto& randomization = random.Add<VoPanel>("randomizationpanel", false);
    CreateRandomizationControls(randomization);
    row.Place(randomization);
    grid.PlaceRow(random);

    for (std::size_t i = 0; i < bandValues_.size(); ++i) {
        // The index keeps the names distinct. `CreateBandControls` adds the same number to the
        // names of its sliders.
        auto& panel = column.Add<VoPanel>("panel" + VoString::FromUInt64(i));
        CreateBandControls(panel, i);
        grid.Place(panel);
    }
    LoadInitialFile();
}

// The first two sliders only prepare the next randomization, while the third one changes the
// current sound. That is why they use different callbacks.
void VoSubSamplePanel::CreateRandomizationControls(VoPanel& panel) {
    panel.SetCaption(VoTranslate("Randomization"));
    panel.SetHelp(VoTranslate("<name>Randomization panel</name> contains randomization parameters."));
    panel.GetLayoutHints().stretchFactor.y = 0;
    panel.AddLayout<VoLayoutGrid>(2);
    // Both sliders share this callback, so it stores both deviances, whichever has moved. The
    // bands themselves stay as they are until `RandomizeBands` is called.
    const auto applyDeviances = [this] {
        EditSettingsWithoutNotification([this] {
            plugin_.bandDeviances = {static_cast<float>(volumeDeviance_),
                                     static_cast<float>(offsetDeviance_)};
        });
    };
    AddSlider(panel, VoTranslate("Volume deviance"), "volumedeviance",
              VoBindValue(VoValuePercents(0.1), volumeDeviance_),
              VoTranslate("<name>Volume deviance</name> defines how much the volumes of separate bands can "
                          "differ when randomized."),
              applyDeviances);
    AddSlider(panel, VoTranslate("Offset deviance"), "offsetdeviance",
              VoBindValue(VoValuePercents(), offsetDeviance_),
              VoTranslate("<name>Offset deviance</name> determines how much the offsets of separate bands "
                          "can differ when randomized. Note that this often causes weird effects, because "
                          "some frequencies cancel each other out, so you will probably leave this zero."),
              applyDeviances);
    // The color spread is passed to the plug-in together with the generator, so this slider uses
    // `ApplyBands`, not `applyDeviances`.
    AddSlider(
        panel, VoTranslate("Color offset between channels"), "coloroffset",
        VoBindValue(VoValueNumber<float>(0.2F, 0.0F, 1.0F, 0.01F, 0.01F), colorSpread_),
        VoTranslate("<name>Color offset between channels</name> affects colors of all bands depending on "
                    "channel. So this is a cool way to provide some sort of stereo expansion. Higher "
                    "number causes bigger differences and therefore more stereo sound."),
        [this] { ApplyBands(); });
    panel.AdaptSize();
}

// `bandIndex` must be a valid index of both `kBandNames` and `bandValues_`, because it isn't
// checked here. Index 3, for example, gives the caption "Bass 2" and the sliders "color3",
// "offset3" and "volume3".
void VoSubSamplePanel::CreateBandControls(VoPanel& panel, std::size_t bandIndex) {
    const VoString number = VoString::FromUInt64(bandIndex);
    panel.SetCaption(VoString::FromLiteral(kBandNames[bandIndex]), VoCaptionType::kSmall);
    panel.GetLayoutHints().stretchFactor.y = 0;
    panel.AddLayout<VoLayoutGrid>(2);
    const auto applyBands = [this] { ApplyBands(); };
    AddSlider(
        panel, VoTranslate("Color"), "color" + number, bandValues_[bandIndex].color,
        VoTranslate("<name>Color</name> defines color of the band. There is no simple system in this, so you "
                    "can change this randomly."),
        applyBands);
    AddSlider(panel, VoTranslate("Offset"), "offset" + number, bandValues_[bandIndex].offset,
              VoTranslate("<name>Offset</name> can shift the position of subsample to higher or lower "
                          "frequencies. Note that this often causes weird effects, because some frequencies "
                          "cancel each other out, so you will probably leave this zero."),
              applyBands);
    AddSlider(
        panel, VoTranslate("Volume"), "volume" + number, bandValues_[bandIndex].volume,
        VoTranslate("<name>Volume</name> defines volume of the band. You can consider this an equalizer."),
        applyBands);
    panel.AdaptSize();
}

// The plug-in changes its own bands, so the copies in the panel are outdated afterwards. They must
// be refreshed before the next slider movement, because `ApplyBands` would otherwise replace the
// random bands with the old ones.
void VoSubSamplePanel::RandomizeBands() {
    EditSettings([this] { plugin_.RandomizeBands(); });
    OnSettingsLoaded();
}

// Sends all bands and the color spread at once, even if a single slider has moved.
void VoSubSamplePanel::ApplyBands() {
    EditSettings([this] { plugin_.SetGenerator(generator_, colorSpread_); });
    OnSettingsLoaded();
}
