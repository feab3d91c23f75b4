#pragma once

#include "gui/controls/check_box.h"
#include "plugins/instruments/synthesizer/synthesizer_plugin.h"
#include "plugins/panels/generator/generator_editor.h"
#include "plugins/panels/settings_panel.h"

/// Shows the mixer, and below it the editors for one of its inputs. The user selects the input by clicking
/// its eye icon.
class VoSynthesizerPanel final : public VoSettingsPanel {
public:
    explicit VoSynthesizerPanel(VoSynthesizer4NNAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override { editedSynthesizer_.CopyFrom(plugin_.GetSynthesizer()); }
    void CreateControls(VoControl& parent) override;
    void UpdateControls() override;
    void OnClosed() override;

private:
    struct MixerRow {
        VoLink<VoCheckBox> eyeBox;
        VoLink<VoButton> modeButton;
    };
    /// The editors for one input of the mixer, from top to bottom. The first one is for the sound source.
    using EditorGroup = std::vector<std::unique_ptr<VoGeneratorEditor>>;

    template <class Source, class Editor>
    void AddEditorGroup(VoSynthesizer::Chain<Source>& chain);
    template <class Editor, class Object>
    void AddEditor(EditorGroup& group, Object& object);

    void CreateMixerPanel(VoControl& parent);
    void CreateMixerRow(VoPanel& panel, std::size_t inputIndex);
    void SelectEditorGroup(std::size_t index);
    void ShowSelectedEditorGroup();
    void ShowModeMenu(std::size_t inputIndex);
    void CopyInputToClipboard(std::size_t inputIndex) const;
    void PasteInputFromClipboard(std::size_t inputIndex);

    VoSynthesizer4NNAudioStreamPlugin& plugin_;
    VoLock generatorLock_; ///< required by the constructor of `VoSynthesizer`
    VoSynthesizer editedSynthesizer_{generatorLock_};
    std::vector<EditorGroup> editorGroups_; ///< one for each input of the mixer
    std::size_t selectedGroup_ = 0;
    std::vector<MixerRow> mixerRows_;
    VoCheckBoxGroup eyeBoxes_;
};
