#include "game/world/level/Adboard.h"

#include "game/core/ConfigFile.h"
#include "game/core/PictureIn.h"
#include "platform/base/Words.h"
#include "platform/render/MeshRenderer.h"

static const Register<CustomAdboard> registerCustomAdboard;

void CustomAdboard::Describe(Description<CustomAdboard>& board) {
    using C = CustomAdboard;
    board.Fields<&C::displayTime, &C::boardID, &C::defaultImages, &C::sheet>();
}

void CustomAdboard::OnStart() {
    ShowOwn();
    StartRoutine(ShowPictures());
}

bool CustomAdboard::IsPathThere(std::string_view answer) {
    const auto has = [&](std::string_view part) { return answer.find(part) != std::string_view::npos; };
    return !answer.empty() && answer.front() != '/' && !has(":") && !has("//") && !has("@") && !has("..") &&
           !has("<") && std::ranges::all_of(answer, [](unsigned char letter) { return letter > ' ' && letter < 127; });
}

/// They follow each other. Lots would come from the game's dice, whenever a server happens to answer.
void CustomAdboard::ShowOwn() {
    if (!defaultImages.empty()) Show(defaultImages[std::size_t(boardID + shown++) % defaultImages.size()]);
}

Routine CustomAdboard::ShowPictures() {
    while (true) {
        co_await Seconds(displayTime);
        const std::string server = ConfigFile::BoardServer();
        const WebReply path = co_await WebRequest(
            server + "random_file.php?folder=adboard_images/&extensions=jpg|png&board_id=" + std::to_string(boardID));
        const std::string_view file = Trimmed(path.body);
        if (path.error.empty() && IsPathThere(file)) {
            const WebReply answer = co_await WebRequest(server + std::string(file));
            Show(co_await PictureIn(answer));
        } else {
            ShowOwn();
        }
    }
}

void CustomAdboard::Show(const TexturePtr& picture) {
    Material* const worn = picture ? sheet->OwnMaterial("adboardPicture") : nullptr;
    if (worn) worn->colorMap = worn->glowMap = picture; // it shines a little, so that one reads it in the shade
}
