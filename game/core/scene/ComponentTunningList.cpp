/*
 * Lets float fields of components be changed by sliders while the scene runs. OnStart turns each
 * table entry into rows, one per number, and puts each slider where the present value lies;
 * OnFrame writes the sliders' values back into the fields. Both reach a number by its name through
 * FindFloat(), which also takes names of parts, such as "field.x".
 */
#include "game/core/scene/ComponentTunningList.h"

#include "game/core/scene/SceneSearch.h"
#include "platform/base/Numbers.h"
#include "platform/base/Table.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UILabel.h"

#include <nlohmann/json.hpp>

using Components = std::vector<ComponentTunningList::ObjectCompnent>;
static const Register<ComponentTunningList> registerList;
static const RegisterTable<Components> registerTable("componentTunningList");

void ComponentTunningList::ComponentProperty::Describe(Description<ComponentProperty>& property) {
    using P = ComponentProperty;
    property.Fields<&P::name, &P::startValue, &P::endValue>();
}

void ComponentTunningList::ObjectCompnent::Describe(Description<ObjectCompnent>& component) {
    using C = ObjectCompnent;
    component.Fields<&C::fullPathObject, &C::name, &C::propertys>();
}

std::vector<std::string> ComponentTunningList::GetAllFloats(Component& component) {
    std::vector<std::string> names;
    const auto add = [&](const std::string& name) {
        // A name is kept only if it leads to a float, so the parts tried below may be missing.
        if (component.FindFloat(name)) names.push_back(name);
    };
    Json fields;
    // The cast gives the address of the whole object, which needn't be that of its Component part.
    component.Class().Write(fields, dynamic_cast<void*>(&component));
    for (const auto& [name, value] : fields.items()) {
        add(name);
        if (value.is_array()) // a vector, if it has such
            for (const char* part : {".x", ".y", ".z"}) add(name + part);
        // Goes one level deep: what lies within a part isn't reached.
        if (value.is_object())
            for (const auto& [part, ignored] : value.items()) add(name + '.' + part);
    }
    return names;
}

static std::vector<ComponentTunningList::ComponentProperty> AllOf(Component& component) {
    std::vector<ComponentTunningList::ComponentProperty> properties;
    for (const std::string& name : ComponentTunningList::GetAllFloats(component)) {
        const float value = *component.FindFloat(name);
        // The range runs between 0 and twice the value: 3 gives 0 to 6, -2 gives -4 to 0, and 0
        // gives 0 to 1.
        properties.push_back({name, std::min(0.0f, 2 * value), value == 0 ? 1 : std::max(0.0f, 2 * value)});
    }
    return properties;
}

void ComponentTunningList::OnStart() {
    for (const auto& [path, name, named] : Table<Components>("componentTunningList")) {
        const Object* const owner = RXUtiles::Find(path);
        Component* const component = owner ? owner->Get(name) : nullptr;
        if (!component) {
            Debug::LogError("there is no ", path, ' ', name, " to tune");
            continue;
        }
        for (const ComponentProperty& property : named.empty() ? AllOf(*component) : named) {
            const float* const value = component->FindFloat(property.name);
            if (!value) {
                Debug::LogError("there is no ", path, ' ', name, '.', property.name, " to tune");
                continue;
            }
            const Object& row = *Object::Spawn("ui/TuningRow", &object);
            UISlider& slider = *row.GetInChildren<UISlider>();
            // The inverse of the Lerp() in OnFrame: 3 in a range of 0 to 6 puts the slider at 0.5,
            // so the field keeps its value until somebody moves it. startValue and endValue must
            // differ.
            slider.value = (*value - property.startValue) / (property.endValue - property.startValue);
            rows.push_back({component, property, slider, row.GetInChildren<UILabel>()});
        }
    }
}

void ComponentTunningList::OnFrame() {
    for (const Row& row : rows) {
        if (!row.component) continue;
        // Written in each frame, so what the component itself sets in the field is replaced.
        const float value = Lerp(row.property.startValue, row.property.endValue, row.slider->value);
        *row.component->FindFloat(row.property.name) = value;
        row.label->text = Text(row.property.name, ' ', Fixed(value, 2));
    }
}
