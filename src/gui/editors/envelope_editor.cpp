#include "gui/editors/envelope_editor.h"

#include "graphics/bitmap.h"
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/editors/graph_editor.h"

namespace {

/// Only those with the ranges of the present envelope are shown.
class EnvelopePresets final : public VoPresetManager {
public:
    explicit EnvelopePresets(VoEnvelopeGraph& graph) : VoPresetManager(graph, "voenvelope"), graph_(graph) {}

protected:
    void SavePreset(VoXMLItem& preset) const override {
        const VoEnvelopeData& data = graph_.GetData();
        for (const Range& range : kRanges)
            preset.SetNumber(range.name, data.*range.value);
        data.Save(preset);
    }
    void ApplyPreset(const VoXMLItem& preset) override { graph_.SetData(Read(preset)); }
    bool IsListed(const VoXMLItem& preset) const override {
        const VoEnvelopeData data = Read(preset);
        return std::ranges::all_of(kRanges, [&](const Range& range) {
            return VoString::FromDouble(preset.GetNumber(range.name, data.*range.value)) ==
                   VoString::FromDouble(data.*range.value);
        });
    }
    std::shared_ptr<const VoBitmap> DrawPreview(const VoXMLItem& preset,
                                                const VoControl& window) const override {
        const VoEnvelopeData data = Read(preset);
        auto picture = std::make_shared<VoBitmap>(window.ScaleWidth(48), window.ScaleHeight(48), true);
        const VoColor color = window.GetStyleValue(VoStdColor::kShape);
        picture->Fill(color.WithAlpha(0));
        picture->FillRectangleFrame({0, 0, picture->GetWidth() - 1, picture->GetHeight() - 1},
                                    color.Faded(128));
        VoDrawerToVoBitmap drawer(*picture, window.GetStyle(), &window);
        VoDrawEnvelopePreview(data, drawer, VoBlendMode::kOverlay);
        return picture;
    }

private:
    struct Range {
        VoString name;
        double VoEnvelopeData::*value;
    };
    static constexpr Range kRanges[] = {{"minx", &VoEnvelopeData::xMin},
                                        {"maxx", &VoEnvelopeData::xMax},
                                        {"miny", &VoEnvelopeData::yMin},
                                        {"maxy", &VoEnvelopeData::yMax}};

    VoEnvelopeData Read(const VoXMLItem& preset) const {
        VoEnvelopeData data = graph_.GetData();
        data.Load(preset);
        return data;
    }

    VoEnvelopeGraph& graph_;
};

} // namespace

VoEnvelopeEditor::VoEnvelopeEditor(const VoString& name, const VoString& caption,
                                   const VoEnvelopeData& envelope)
    : VoWindow(nullptr, name, caption), graph_(envelope),
      presets_(std::make_unique<EnvelopePresets>(graph_)) {
    Options().saveSubControlState = false;
    SetCaptionType(VoCaptionType::kNormal);
    auto& editor = Add<VoGraphEditor>("graph");
    editor_ = &editor;
    editor.AddGraph(graph_);
    editor.SetMinimalClientSize({300, 200});
    SetClientControl(&editor);
    VoDialogButtons(*this, true).ok.SetDefault();
    presets_->CreatePresetButton(*this);
    VoForwardNotification(graph_.GetChangeEvent(), GetChangeEvent());
    VoForwardNotification(presets_->GetChangeEvent(), GetChangeEvent());
    presets_->GetChangeEvent().Connect(*this, [&editor] { editor.Repaint(); });
}

VoEnvelopeEditor::~VoEnvelopeEditor() = default;

void VoEnvelopeEditor::GetHelpText(VoXMLItem& hint) const {
    editor_->GetHelpText(hint);
}
