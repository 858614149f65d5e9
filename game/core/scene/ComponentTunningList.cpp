#include "game/core/scene/ComponentTunningList.h"

#include "game/core/scene/SceneSearch.h"
#include "platform/base/Numbers.h"
#include "platform/base/Table.h"
#include "platform/ui/UIControls.h"
#include "platform/ui/UILabel.h"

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

void ComponentTunningList::OnStart() {
    for (const auto& [path, name, properties] : Table<Components>("componentTunningList")) {
        const Object* const owner = RXUtiles::Find(path);
        Component* const component = owner ? owner->Get(name) : nullptr;
        for (const ComponentProperty& property : properties) {
            const float* const value = component ? component->FindFloat(property.name) : nullptr;
            if (!value) {
                Debug::LogError("there is no ", path, ' ', name, '.', property.name, " to tune");
                continue;
            }
            const Object& row = *Object::Spawn("ui/TuningRow", &object);
            UISlider& slider = *row.GetInChildren<UISlider>();
            slider.value = (*value - property.startValue) / (property.endValue - property.startValue);
            rows.push_back({component, property, slider, row.GetInChildren<UILabel>()});
        }
    }
}

void ComponentTunningList::OnFrame() {
    for (const Row& row : rows) {
        if (!row.component) continue;
        const float value = Lerp(row.property.startValue, row.property.endValue, row.slider->value);
        *row.component->FindFloat(row.property.name) = value;
        row.label->text = Text(row.property.name, ' ', Fixed(value, 2));
    }
}
