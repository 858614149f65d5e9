#include "services/answers/Pictures.h"

#include "game/backend/messages/Profile.h"
#include "platform/base/Base64.h"
#include "platform/base/Debug.h"
#include "services/answers/Answers.h"
#include "services/answers/Moderation.h"
#include "services/answers/Players.h"

#include <stb/stb_image.h>

namespace {

struct StoredPicture {
    std::string id, bytes; // in Base64
    int number = 0;        // how many there have been in this place

    static void Describe(Description<StoredPicture>& picture) {
        picture.Fields<&StoredPicture::bytes, &StoredPicture::number>();
    }
};

constexpr std::size_t MostPictureBytes = 800'000;

bool IsPicture(const std::string& bytes) { return bytes.starts_with("\xFF\xD8\xFF") || bytes.starts_with("\x89PNG"); }

/// A few bytes can hold a picture that fills the memory of every game that shows it.
bool IsSmall(const std::string& bytes) {
    constexpr int longest = 1024; // pixels of a side; games send half of that
    int width = 0, height = 0, channels = 0;
    const auto* const file = reinterpret_cast<const stbi_uc*>(bytes.data());
    stbi_info_from_memory(file, int(bytes.size()), &width, &height, &channels);
    return std::max(width, height) <= longest;
}

} // namespace

std::string KeepPicture(const std::string& place, const std::string& bytes, Services& services) {
    if (!IsPicture(bytes) || bytes.size() > MostPictureBytes || !IsSmall(bytes))
        throw Refusal(400, "this is no picture, or too large a one");
    SpendByAddress(services.pictures, services);
    const auto picture = services.store.Change<StoredPicture>(place, [&](StoredPicture& stored) {
        stored.bytes = ToBase64(bytes);
        ++stored.number;
    });
    // The number makes games fetch a new one; they add the size that they want.
    return Text("/Tolvane/picture?number=", picture.number, "&of=", Escaped(place));
}

std::string GetPicture(const Form& form, Services& services) {
    const auto picture = services.store.Find<StoredPicture>(Needed(form, "of"));
    if (picture.number == 0) throw Refusal(404, "there is no such picture");
    return FromBase64(picture.bytes).value();
}

UploadAvaterReturn Answer(const Questions::PostAvatar& wish, const std::string& account, Services& services) {
    if (BansOf(account, services).avatar) return {"", "banned"};
    const std::string address = KeepPicture("player " + account, wish.image.bytes, services);
    services.store.Change<StoredPlayer>(account, [&](StoredPlayer& player) { player.picture = address; });
    return {};
}
