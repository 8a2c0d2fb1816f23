#include "ui/touch/records/ComponentDataVariant.h"

#include "ui/values/JsonArchive.h"

namespace Zel {

namespace {

template <size_t index = 0>
ComponentDataVariant defaultRecordOfType(const juce::String& typeName) {
    using Record = std::variant_alternative_t<index, ComponentDataVariant>;
    if constexpr (std::is_same_v<Record, CustomComponentData>) {
        return CustomComponentData(typeName);
    } else {
        if (typeName == Record::typeName) return Record();
        return defaultRecordOfType<index + 1>(typeName);
    }
}

}  // namespace

void loadComponentData(JsonArchive& archive, const juce::String& name, const juce::String& typeName,
                       ComponentDataVariant& data) {
    ComponentDataVariant loaded = defaultRecordOfType(typeName);
    const auto load = [&](auto& record) {
        record.name = name;
        record.load(archive);
    };
    archive.loadObject("data", [&] { std::visit(load, loaded); });
    data = std::move(loaded);
}

const ComponentDataBase& recordOf(const ComponentDataVariant& data) {
    return std::visit([](const ComponentDataBase& record) -> const ComponentDataBase& { return record; },
                      data);
}

}  // namespace Zel
