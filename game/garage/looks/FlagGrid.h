#pragma once

#include "platform/scene/Object.h"

class UIDraggableCamera;

/// One flag among those to choose from. Its content comes from a template with a "Flag", a "Country Name" and a "Frame".
class flagInformation : public Component {
public:
    std::string fileName; // "flag_" and the code of the country
    bool selected = false;

    std::string Country() const { return fileName.substr(std::min(fileName.size(), std::size_t(5))); }
    void createContent(const std::string& contentTemplate);
    void clearContent();

    void OnSelectItem() { Show(true); }
    void OnUnSelectItem() { Show(false); }
    void Choose(); // the player does

    static void Describe(Description<flagInformation>& flag);

private:
    void Show(bool asSelected);
};

/// Lays out the flags of all countries by their codes, in lines.
class ObjectsPadding : public Component {
public:
    Vector2 padding; // from one to the next
    int colums = 5;
    std::string content;         // the template of each, see above
    Ref<UIDraggableCamera> view; // begins with the player's flag

    void Reposition();

    static void Describe(Description<ObjectsPadding>& grid);
    void OnStart() override;
};
