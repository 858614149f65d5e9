#pragma once

#include "platform/render/Texture.h"
#include "platform/scene/Event.h"
#include "platform/scene/Only.h"

struct Outcome;

/// The player's own face.
class AvatarManager final : public Component {
public:
    static inline Only<AvatarManager> Instance;

    static inline TexturePtr myAvatar; // none: the usual picture
    static inline Event<> OnAvatarChanged;

    /// Shows a new one to everybody. `onDone` hears whether the servers took it.
    void UploadImage(const Image& picture, std::function<void(const Outcome&)> onDone);

    static void Describe(Description<AvatarManager>&) {}
    void OnCreate() override { Instance = this; }
    void OnStart() override;

private:
    void OnSignIn();
    void OnFound(std::string id);
    Routine Upload(Image picture, std::function<void(const Outcome&)> onDone);

    std::string owner; // whose it is
};
