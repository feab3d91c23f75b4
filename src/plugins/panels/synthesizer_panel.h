#pragma once

#include "gui/controls/check_box.h"
#include "plugins/instruments/synthesizer/synthesizer_plugin.h"
#include "plugins/panels/generator/generator_editor.h"
#include "plugins/panels/settings_panel.h"

/// The mixer, and below it the objects of one of its inputs: the one whose eye is open.
class VoSynthesizerPanel final : public VoSettingsPanel {
public:
    explicit VoSynthesizerPanel(VoSynthesizer4NNAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override { edited_.CopyFrom(plugin_.GetSynthesizer()); }
    void Build(VoControl& parent) override;
    void ShowSettings() override;
    void OnClosed() override;

private:
    struct Row {
        VoLink<VoCheckBox> eye;
        VoLink<VoButton> mode;
    };
    /// From the source on, as it is shown.
    using Chain = std::vector<std::unique_ptr<VoGeneratorEditor>>;

    template <class Source, class Editor>
    void AddChain(VoSynthesizer::Chain<Source>& chain);
    template <class Editor, class Object>
    void AddEditor(Chain& chain, Object& object);

    void BuildMixer(VoControl& parent);
    void BuildRow(VoPanel& panel, std::size_t index);
    void Select(std::size_t index);
    void ShowSelectedChain();
    void ChooseMode(std::size_t index);
    void Copy(std::size_t index) const;
    void Paste(std::size_t index);

    VoSynthesizer4NNAudioStreamPlugin& plugin_;
    VoLock waves_; ///< for generators, which want one
    VoSynthesizer edited_{waves_};
    std::vector<Chain> chains_; ///< one for each input of the mixer
    std::size_t selected_ = 0;
    std::vector<Row> rows_;
    VoCheckBoxGroup eyes_;
};
