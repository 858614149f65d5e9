/*
 * Holds the player's own picture and raises OnAvatarChanged when it changes. It comes either from
 * Players, at sign-in or once found there, or from an upload that the server has accepted. The id
 * in owner decides which finds concern this player.
 */
#include "game/social/players/AvatarManager.h"

#include "game/backend/Ask.h"
#include "game/backend/messages/Profile.h"
#include "game/core/ConfigFile.h"
#include "game/social/players/Players.h"
#include "game/startup/NetworkChecker.h"
#include "platform/device/Account.h"
#include "platform/scene/InBackground.h"

static const Register<AvatarManager> registerAvatarManager;

static constexpr int LargestSide = 128; // as the largest card shows it

void AvatarManager::OnStart() {
    NetworkChecker::SignInCallBack.Listen(*this, &AvatarManager::OnSignIn);
    Players::OnFound.Listen(*this, &AvatarManager::OnFound);
    OnSignIn();
}

void AvatarManager::OnSignIn() {
    // Here owner still names the former player, so this comparison has to come before the next
    // line.
    if (owner != ConfigFile::UserId()) myAvatar = nullptr; // the face of the one before
    owner = ConfigFile::UserId();
    if (Account::IsSignedIn()) OnFound(owner); // if he was here a moment ago; else it comes later
    OnAvatarChanged.Raise();
}

void AvatarManager::OnFound(std::string id) {
    if (id != owner) return;
    const TexturePtr& found = Players::Instance->LookUp(id).picture;
    // The same texture again raises nothing.
    if (!found || found == myAvatar) return;
    myAvatar = found;
    OnAvatarChanged.Raise();
}

void AvatarManager::UploadImage(const Image& picture, std::function<void(const Outcome&)> onDone) {
    if (picture.width <= 0 || picture.height <= 0) return onDone({"there is no picture"});
    RestartRoutine(Upload(picture, std::move(onDone)));
}

/// Others get a JPEG, in which a logo on nothing would stand on black.
static Image OnWhite(Image picture) {
    for (std::size_t pixel = 0; pixel < picture.pixels.size(); pixel += 4) {
        std::uint8_t* const color = &picture.pixels[pixel];
        // Each channel is blended with white by its alpha: 100 at alpha 128 gives 255 - 155 * 128
        // / 255 = 178. Alpha 0 gives 255, and alpha 255 leaves the colour as it was.
        for (int i = 0; i < 3; ++i) color[i] = std::uint8_t(255 - (255 - color[i]) * color[3] / 255);
        color[3] = 255;
    }
    return picture;
}

Routine AvatarManager::Upload(Image picture, std::function<void(const Outcome&)> onDone) {
    // The closure has its own copy of the picture to work on in the background.
    const auto shrink = [picture] { return OnWhite(picture.Square(LargestSide)); };
    const Image small = co_await InBackground(shrink);
    const Questions::PostAvatar wish{{small.ToJpeg()}};
    const auto reply = co_await Ask(wish);
    if (reply) {
        // The shrunken picture is shown straight away, without waiting for Players to find it
        // again.
        myAvatar = std::make_shared<Texture>(small);
        if (Players::Instance) Players::Instance->AskAnew(owner);
        OnAvatarChanged.Raise();
    } else {
        Debug::LogWarning("post_avatar: ", reply.failure);
    }
    // Called after success and failure alike, and by then myAvatar is already up to date.
    onDone(reply);
}
