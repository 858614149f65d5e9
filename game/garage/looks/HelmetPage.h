#pragma once

#include "platform/scene/Object.h"

class Camera;
class UILabelDynamic;

/// The page where the player chooses a helmet and a suit, which his driver puts on at once.
class AvatarMarket : public Component {
public:
    Ref<Object> helmets;             // the choices
    Ref<Camera> shelf;               // sees the helmets side by side, in the order of the choices
    Ref<UILabelDynamic> helmetLabel; // the name of the chosen one

    void OnSelectItem(Object* item);
    void ChangeSuit();

    static void Win(const std::string& helmet); // the driver puts it on

    static void Describe(Description<AvatarMarket>& market);
    void OnStart() override;

private:
    void Mark(std::string_view worn) const;
};

/// One helmet of the page, named after its template.
class HelmetButton : public Component {
public:
    std::string helmetName; // the key of its name
    bool isPrize = false;   // only there for those who have won it

    static void Describe(Description<HelmetButton>& button);
};
