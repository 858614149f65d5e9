#include "platform/base/Files.h"
#include "platform/base/Numbers.h"
#include "platform/base/Words.h"
#include "services/answers/Answers.h"

#include <random>

/// Players name pictures by their number, never by a path.
static std::vector<std::filesystem::path> PicturesIn(const std::filesystem::path& folder) {
    std::vector<std::filesystem::path> pictures;
    std::error_code missing;
    for (const auto& file : std::filesystem::directory_iterator(folder, missing)) {
        const std::string kind = Lower(file.path().extension().string());
        const bool isPicture = kind == ".jpg" || kind == ".jpeg" || kind == ".png";
        if (isPicture && file.is_regular_file(missing)) pictures.push_back(file.path());
    }
    std::ranges::sort(pictures);
    return pictures;
}

std::string GetBoardPicture(const Form&, Services& services) {
    static std::minstd_rand dice;
    const std::size_t count = PicturesIn(services.boardPictures).size();
    if (count == 0) throw Refusal(404, "there are no pictures");
    return "picture.php?number=" + std::to_string(dice() % count);
}

std::string GetPictureFile(const Form& form, Services& services) {
    const auto pictures = PicturesIn(services.boardPictures);
    const auto number = ReadNumber<std::size_t>(Needed(form, "number"));
    if (!number || *number >= pictures.size()) throw Refusal(404, "there is no such picture");
    return Files::Read(pictures[*number]).value_or("");
}
