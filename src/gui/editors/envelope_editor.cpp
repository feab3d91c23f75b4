/*
 * Connects an envelope graph with a window and with a list of presets. The window owns the graph,
 * and both the graph editor and the preset manager work on it. Edits by mouse arrive through the
 * change event of the graph, and chosen presets through that of the preset manager. The window
 * forwards both, so its owner needs only one event.
 */
#include "gui/editors/envelope_editor.h"

#include "graphics/bitmap.h"
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/editors/graph_editor.h"

namespace {

/// The presets of an envelope editor. Only presets with the same value ranges as the edited envelope are
/// listed.
class EnvelopePresets final : public VoPresetManager {
public:
    explicit EnvelopePresets(VoEnvelopeGraph& graph) : VoPresetManager(graph, "voenvelope"), graph_(graph) {}

protected:
    // Stores the value ranges together with the envelope, because `IsApplicable` compares them
    // later.
    void SavePreset(VoXMLItem& preset) const override {
        const VoEnvelopeData& data = graph_.GetData();
        for (const RangeLimit& limit : kRangeLimits)
            preset.SetNumber(limit.name, data.*limit.value);
        data.Save(preset);
    }
    // `SetData` sends no event and doesn't repaint. The window does both in response to the change
    // event of the preset manager.
    void ApplyPreset(const VoXMLItem& preset) override { graph_.SetData(ReadEnvelope(preset)); }
    bool IsApplicable(const VoXMLItem& preset) const override {
        const VoEnvelopeData data = ReadEnvelope(preset);
        return std::ranges::all_of(kRangeLimits, [&](const RangeLimit& limit) {
            // A limit that the preset lacks counts as equal. The numbers are compared as text, so
            // values that are formatted alike match even if their last bits differ.
            return VoString::FromDouble(preset.GetNumber(limit.name, data.*limit.value)) ==
                   VoString::FromDouble(data.*limit.value);
        });
    }
    std::shared_ptr<const VoBitmap> CreatePreview(const VoXMLItem& preset,
                                                  const VoControl& window) const override {
        const VoEnvelopeData data = ReadEnvelope(preset);
        auto bitmap = std::make_shared<VoBitmap>(window.ScaleWidth(48), window.ScaleHeight(48), true);
        const VoColor color = window.GetStyleValue(VoStdColor::kShape);
        // The bitmap starts fully transparent, so that only the frame and the curve cover the
        // background.
        bitmap->Fill(color.WithAlpha(0));
        bitmap->FillRectangleFrame({0, 0, bitmap->GetWidth() - 1, bitmap->GetHeight() - 1},
                                   color.WithScaledAlpha(128));
        VoDrawerToVoBitmap drawer(*bitmap, window.GetStyle(), &window);
        VoDrawEnvelopePreview(data, drawer, VoBlendMode::kOverlay);
        return bitmap;
    }

private:
    struct RangeLimit {
        VoString name;
        double VoEnvelopeData::*value;
    };
    // Saving and comparing share this table, so that both use the same names.
    static constexpr RangeLimit kRangeLimits[] = {{"minx", &VoEnvelopeData::xMin},
                                                  {"maxx", &VoEnvelopeData::xMax},
                                                  {"miny", &VoEnvelopeData::yMin},
                                                  {"maxy", &VoEnvelopeData::yMax}};

    // Loads the preset into a copy of the edited envelope, so that filtering and previewing
    // presets leave the graph unchanged.
    VoEnvelopeData ReadEnvelope(const VoXMLItem& preset) const {
        VoEnvelopeData data = graph_.GetData();
        data.Load(preset);
        return data;
    }

    VoEnvelopeGraph& graph_;
};

} // namespace

// `presets_` keeps a reference to `graph_`, so `graph_` must stay declared before it. Then the
// graph is constructed first and destroyed last.
VoEnvelopeEditor::VoEnvelopeEditor(const VoString& name, const VoString& caption,
                                   const VoEnvelopeData& envelope)
    : VoWindow(nullptr, name, caption), graph_(envelope),
      presets_(std::make_unique<EnvelopePresets>(graph_)) {
    GetOptions().savesChildStates = false;
    SetCaptionType(VoCaptionType::kNormal);
    auto& editor = Add<VoGraphEditor>("graph");
    graphEditor_ = &editor;
    editor.AddGraph(graph_);
    editor.SetMinimalClientSize({300, 200});
    SetClientControl(&editor);
    VoDialogButtons(*this, true).ok.SetDefault();
    presets_->CreatePresetButton(*this);
    VoForwardNotification(graph_.GetChangeEvent(), GetChangeEvent());
    VoForwardNotification(presets_->GetChangeEvent(), GetChangeEvent());
    // A preset replaces the data of the graph without going through the editor, so the editor must
    // be repainted here.
    presets_->GetChangeEvent().Connect(*this, [&editor] { editor.Repaint(); });
}

VoEnvelopeEditor::~VoEnvelopeEditor() = default;

void VoEnvelopeEditor::GetHelpText(VoXMLItem& hint) const {
    graphEditor_->GetHelpText(hint);
}
