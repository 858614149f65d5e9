#pragma once

#include "game/core/text/LocalizeContainer.h"
#include "platform/ui/UITexture.h"

/// Tells the picture of its object what to show: a file by its name, which may come from a server, or a picture that
/// code made.
class UITextureDynamic final : public Localizer {
public:
    std::string defaultFile; // where there is no such file
    bool localize = false;   // the file lies in a folder for each language: "AR/donut"

    const std::string& File() const { return file; }
    void SetFile(std::string name);

    /// Shows this in place of the file, until the next SetFile().
    void SetTexture(const TexturePtr& made);

    void SetUV(int index, int columns, int rows); // one tile of the picture, counted by lines
    void SetVideoSize(int width, int height);     // the object keeps its width and gets these proportions
    UITexture& Texture() const;                   // added when the object has none

    void SwitchLanguage() override; // what code made stays

    void OnDisable() override;

    static void Describe(Description<UITextureDynamic>& texture);

private:
    void Set();
    std::string FoundFile() const; // "" when there is none

    std::string file;
    TexturePtr overrideFile;
};
