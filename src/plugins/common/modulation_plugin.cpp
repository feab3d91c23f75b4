#include "plugins/common/modulation_plugin.h"

#include "core/memory/swap_with_rollback.h"
#include "data/xml/item.h"

#include <utility>

VoModulationPlugin::VoModulationPlugin(std::span<const VoParameterSpec> parameters,
                                       std::vector<ShapeSpec> shapes)
    : VoAudioEffectPlugin(parameters), specs_(std::move(shapes)), shapes_(specs_.size()) {
    for (std::size_t i = 0; i < shapes_.size(); ++i) {
        shapes_[i].lock = &GetPluginLock();
        entries_.push_back({0, specs_[i].caption, &shapes_[i], nullptr});
    }
    if (entries_.size() == 1)
        entries_[0].editor = &editor_;
    ExposeGeneratorsToHost(entries_);
}

void VoModulationPlugin::ExposeShapeEditorToHost(int index, VoControl* editor) {
    if (entries_.size() == 1)
        editor_ = editor;
    else
        entries_[index].editor = editor;
}

void VoModulationPlugin::SaveSettings(VoXMLItem& settings) const {
    VoPlugin::SaveSettings(settings);
    for (std::size_t i = 0; i < shapes_.size(); ++i) {
        settings.RemoveAttributes(specs_[i].element);
        shapes_[i].Save(settings.RecreateSubItem(specs_[i].element));
    }
}

void VoModulationPlugin::LoadSettings(const VoXMLItem& settings) {
    std::vector<VoSignalGenerator> shapes = shapes_;
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        VoSignalGenerator& shape = shapes[i];
        if (const VoXMLItem* element = settings.FindSubItem(specs_[i].element)) {
            shape.Load(*element);
        } else {
            // Older settings have no element for the shape. Instead, an attribute with the name of the
            // element contains the index of a predefined shape.
            shape.envelopeDepth = 0.0;
            shape.position =
                settings.GetAttribute(specs_[i].element, VoString::FromDouble(shape.position)).ToDouble();
            shape.Rebuild();
        }
    }
    const VoSwapWithRollback exchange([&] {
        for (std::size_t i = 0; i < shapes.size(); ++i)
            shapes_[i].Swap(shapes[i]);
    });
    VoPlugin::LoadSettings(settings);
}
