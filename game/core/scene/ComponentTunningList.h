#pragma once

#include "platform/scene/Object.h"

class UILabel;
class UISlider;

/// A slider for each number that the table "componentTunningList" names, to try out components while their scene runs.
/// What suits goes into their templates by hand.
class ComponentTunningList final : public Component {
public:
    struct ComponentProperty {
        std::string name; // of a float field, or of one within another field: "tyres.grip"
        float startValue = 0, endValue = 1;

        static void Describe(Description<ComponentProperty>& property);
    };
    struct ObjectCompnent {
        std::string fullPathObject, name;         // where it is, and its class
        std::vector<ComponentProperty> propertys; // none: all that it has, up to twice what they are

        static void Describe(Description<ObjectCompnent>& component);
    };

    /// The names of all float fields, also of those within other fields.
    static std::vector<std::string> GetAllFloats(Component& component);

    void OnStart() override;
    void OnFrame() override;

    static void Describe(Description<ComponentTunningList>&) {}

private:
    struct Row {
        Ref<Component> component;
        ComponentProperty property;
        Ref<UISlider> slider;
        Ref<UILabel> label;
    };
    std::vector<Row> rows;
};
