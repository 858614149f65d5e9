#pragma once

#include "platform/scene/Object.h"

/// One country among those to choose from. Its content comes from a template with a "Flag" and a "Country Name".
class flagInformation : public Component {
public:
    std::string fileName; // "flag_" and the code of the country
    bool selected = false;

    std::string Country() const { return fileName.substr(std::min(fileName.size(), std::size_t(5))); }
    void createContent(const std::string& contentTemplate);
    void clearContent();

    void OnSelectItem() { Show(true); }
    void OnUnSelectItem() { Show(false); }

    static void Describe(Description<flagInformation>& flag);

private:
    void Show(bool asSelected);

    Vector3 originalScale = Vector3::One;
};

/// Lays out countries by their codes, in lines.
class ObjectsPadding : public Component {
public:
    Vector2 padding; // from one to the next
    int colums = 5;
    std::string content; // the template of each, see above

    void Reposition();

    static void Describe(Description<ObjectsPadding>& grid);
    void OnStart() override;
};
