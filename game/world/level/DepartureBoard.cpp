#include "game/world/level/DepartureBoard.h"

#include "game/core/text/TextTools.h"
#include "game/core/text/Translations.h"
#include "game/world/level/TrackList.h"
#include "platform/base/Colors.h"
#include "platform/base/Unicode.h"
#include "platform/base/Words.h"
#include "platform/scene/Scene.h"
#include "platform/ui/WorldText.h"

static const Register<DepartureBoard> registerBoard;

void DepartureBoard::Describe(Description<DepartureBoard>& board) {
    board.Fields<&DepartureBoard::rows, &DepartureBoard::columns, &DepartureBoard::flap>();
}

/// In capitals, and without vowel marks: flaps have no others.
static std::string ForFlaps(std::string_view text) {
    std::u16string letters = ToUtf16(Upper(text));
    std::erase_if(letters, [](char16_t letter) { return letter >= 0x064B && letter <= 0x0652; });
    return ToUtf8(letters);
}

/// As it is seen from the left. What is too long loses its last words.
static std::u16string Letters(std::string_view place, std::size_t room) {
    std::string shown;
    for (const std::string_view word : SplitText(place, " ")) {
        const std::string longer =
            Text(shown, shown.empty() ? "" : " ", UTILES::ToHindi(UTILES::ToArabic(ForFlaps(word))));
        if (!shown.empty() && ToUtf16(longer).size() > room) break;
        shown = longer;
    }
    std::u16string letters = ToUtf16(UTILES::IsArabic(place) ? UTILES::FlipWords(shown) : shown);
    letters.resize(std::min(letters.size(), room));
    return letters;
}

/// The next one stands in the first row.
std::u16string DepartureBoard::Flights() const {
    constexpr int first = 6 * 60 + 10, apart = 25; // minutes of the day
    constexpr double stay = 20;                    // seconds
    std::vector<std::string> places;
    for (const TrackData& track : TrackListData::All())
        if (track.name != Scene::Name()) places.push_back(Translations::Get(track.readableName));
    std::u16string flights;
    for (int row = 0; row < rows; ++row) {
        const int flight = int(Time::Now() / stay) + row, minute = (first + flight * apart) % (24 * 60);
        const std::string time = Text(minute / 600, minute / 60 % 10, ':', minute % 60 / 10, minute % 10, ' ');
        const std::string& place = places[std::size_t(flight) % places.size()];
        const std::size_t room = std::size_t(columns) - time.size();
        const std::u16string letters = Letters(place, room), rest(room - letters.size(), u' ');
        flights += ToUtf16(time) + (UTILES::IsArabic(place) ? rest + letters : letters + rest);
    }
    return flights;
}

void DepartureBoard::OnFrame() {
    constexpr double turn = 0.08; // seconds
    constexpr int most = 13;      // turns until a letter has come up
    if (Time::Now() < nextTurn) return;
    nextTurn = Time::Now() + turn;
    std::u16string flights = Flights();
    if (flights != wanted) {
        wanted = std::move(flights);
        shown.resize(wanted.size(), u' ');
        turns = 0;
    }
    if (turns > most) return;
    ++turns;
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        const bool isUp = shown[i] == wanted[i] || turns > int(i * 7 % most);
        shown[i] = wanted[isUp ? i : (i * 5 + std::size_t(turns) * 3) % wanted.size()];
    }
    Paint();
}

void DepartureBoard::Paint() {
    constexpr float gap = 0.03f, raised = 0.01f; // metres
    panels = {.picture = Texture::OneColor({}), .corners = {}};
    letters.corners.clear();
    const auto addPanel = [&](const Vector3& middle, float width, float height, const Color& color) {
        const auto corner = [&](float x, float y) {
            return LooseBatch::Corner{object.ToWorld(middle + Vector3(x * width, y * height, 0)), {0.5f, 0.5f}, color};
        };
        panels.AddQuad({corner(-0.5f, -0.5f), corner(0.5f, -0.5f), corner(0.5f, 0.5f), corner(-0.5f, 0.5f)});
    };
    addPanel({}, float(columns) * flap.x, float(rows) * flap.y, Color::Black); // seen between the flaps
    for (int i = 0; i < int(shown.size()); ++i) {
        const Vector3 middle((float(i % columns) - float(columns - 1) / 2) * flap.x,
                             (float(rows - 1) / 2 - float(i / columns)) * flap.y, 0);
        addPanel(middle, flap.x - gap, flap.y - gap, ColorNamed("ink"));
        const Pose place(object.ToWorld(middle - Vector3::Forward * raised), object.Rotation());
        const LooseBatch letter =
            MakeWorldText("small", ToUtf8({&shown[std::size_t(i)], 1}), flap.x * 1.3f, place, ColorNamed("signal"));
        letters.kind = letter.kind;
        letters.picture = letter.picture;
        letters.corners.insert(letters.corners.end(), letter.corners.begin(), letter.corners.end());
    }
}

void DepartureBoard::AddTo(DrawList& list) {
    list.loose.push_back(panels);
    list.loose.push_back(letters);
}
