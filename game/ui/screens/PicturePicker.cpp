/*
 * Asks the device for a picture on a thread of its own, so that the game goes on meanwhile, and
 * turns a failed load into a message and an empty result.
 */
#include "game/ui/screens/PicturePicker.h"

#include "game/core/text/Translations.h"
#include "game/ui/screens/Dialogs.h"
#include "platform/device/Device.h"
#include "platform/scene/InBackground.h"

Routine PickPicture(Ref<Object> receiver) {
    const auto pick = Device::PickPicture;
    const std::optional<std::string> path = co_await OnItsOwnThread(pick);
    // No value means no window to choose in, an empty path that nothing was chosen. The receiver
    // may have ended during the wait, so it is tested only now.
    if (!path) Dialogs::ShowPicturePath(receiver.Get()); // this desktop has no window for it
    else if (receiver && !path->empty()) receiver->Send("OnPicturePath", *path);
}

std::optional<Image> ReadPicture(const std::string& path) {
    try {
        return Image::Load(path);
    } catch (const std::exception& error) {
        Debug::LogWarning(path, ": ", error.what());
        Dialogs::ShowCustomMessage(Translations::Get("That is no picture."));
        return std::nullopt;
    }
}
