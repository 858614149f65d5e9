#include "game/ui/screens/PicturePicker.h"

#include "game/ui/screens/Dialogs.h"
#include "platform/device/Device.h"
#include "platform/scene/InBackground.h"

Routine PickPicture(Ref<Object> receiver) {
    const auto pick = [] { return Device::PickPicture(); };
    const std::optional<std::string> path = co_await InBackground(pick);
    if (!path) Dialogs::ShowPicturePath(receiver.Get()); // this desktop has no window for it
    else if (receiver && !path->empty()) receiver->Send("OnPicturePath", *path);
}
