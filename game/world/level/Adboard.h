#pragma once

#include "platform/render/Texture.h"
#include "platform/scene/Object.h"

class MeshRenderer;

/// A board beside the road whose picture changes: one that the servers send, or one of its own when they have none.
class CustomAdboard : public Component {
public:
    float displayTime = 2; // seconds
    int boardID = 0;       // by which the servers know it
    std::vector<TexturePtr> defaultImages;
    Ref<MeshRenderer> sheet; // wears the material "adboardPicture"

    /// Whether an answer names a file of the server that gave it. Nothing else is asked for.
    static bool IsPathThere(std::string_view answer);

    static void Describe(Description<CustomAdboard>& board);
    void OnStart() override;

private:
    Routine ShowPictures();
    void ShowOwn();
    void Show(const TexturePtr& picture);

    int shown = 0; // of its own ones
};
