/*
 * Moves one line of text at a time across a window, and keeps asking the servers for new ones.
 * Download fills a feed that outlives the ticker, OnFrame drives way from 0 to Length and calls
 * Show for the next line, and Place turns way into an offset. The garage ticker puts the finger's
 * movement into way and speed before it hands over to the common OnFrame.
 */
#include "game/social/news/NewsTicker.h"

#include "game/backend/Ask.h"
#include "game/backend/messages/News.h"
#include "game/core/text/TextTools.h"
#include "game/core/text/Translations.h"
#include "game/garage/CameraRotate.h"
#include "game/startup/NetworkChecker.h"
#include "platform/base/Words.h"
#include "platform/scene/Time.h"

static const Register<UILabelNews> registerNews;
static const Register<UILabelInGameNews> registerInGameNews;

NewsFeed NewsFeed::inGarages, NewsFeed::inLevels{.isInLevels = true};

const std::string& NewsFeed::Line(int number) const {
    static const std::string none;
    const int count = int(lines.size());
    // In C++ the remainder keeps the sign, hence the second step: of three lines, -1 gives (-1 +
    // 3) % 3 = 2, the last one, and 3 gives 0. An empty list must be caught first, as nothing can
    // be divided by 0.
    return count == 0 ? none : lines[std::size_t((number % count + count) % count)];
}

// ---- What all tickers do ----

void NewsTicker::Describe(Description<NewsTicker>& ticker) {
    using T = NewsTicker;
    ticker.Fields<&T::label, &T::window, &T::ScrollSpeed, &T::timeToRestart>();
}

void NewsTicker::OnEnable() {
    label->text.clear(); // the next line follows after a pause
    way = speed = waited = 0;
    StartRoutine(Download());
}

Routine NewsTicker::Download() {
    const std::string language(NameOf(Translations::CurrentLanguage()));
    // Another language empties the feed. That also puts answered far into the past, so the first
    // question needn't wait.
    if (feed.language != language) feed = {.isInLevels = feed.isInLevels, .language = language};
    using Question = ReadyQuestion<NewsRespond>;
    const Question question =
        feed.isInLevels ? Question(Questions::NewsInLevels{language}) : Question(Questions::NewsInGarages{language});
    while (true) {
        const double pause = feed.answered + feed.interval - Time::RealNow();
        if (pause > 0) co_await RealSeconds(float(pause));
        co_await Until(NetworkChecker::CheckInternetConnection);
        const auto reply = co_await Ask(question);
        // Set after a failure too, so that a failed question is repeated only after the interval.
        feed.answered = Time::RealNow();
        if (!reply) {
            Debug::Log(question.address, " : ", reply.failure);
            continue;
        }
        if (reply.NextUpdate >= 1) feed.interval = float(reply.NextUpdate);
        // The same text leaves lines and shown alone, so the round goes on where it was.
        if (reply.News == feed.text) continue;
        feed.text = reply.News;
        feed.lines.clear();
        for (const std::string_view line : SplitText(feed.text, "\n")) feed.lines.emplace_back(line);
        // OnFrame shows the line after this one, so new lines begin with number 0.
        feed.shown = -1;
    }
}

bool NewsTicker::RunsRight() const { return UIArea::rightToLeft || UTILES::IsArabic(label->text); }
float NewsTicker::Length() const { return window->Box().Size().x + label->TextSize().x; }

void NewsTicker::Show(int line, bool atItsEnd) {
    feed.shown = line;
    label->text = feed.Line(line);
    // Length depends on the text, which must therefore be set first.
    way = atItsEnd ? Length() : 0;
    waited = 0;
}

void NewsTicker::Place() const {
    // With a window of 300 and a text of 100, way runs from 0 to 400 and the offset from 200 to
    // -200, or the reverse if the line runs right.
    const float place = way - Length() / 2;
    label->object.Get<UIArea>()->offset.x = RunsRight() ? place : -place;
}

void NewsTicker::OnFrame() {
    const float seconds = Time::RealDelta(), length = Length();
    // An empty label counts as a line that has finished, so a ticker without lines tries again
    // after each pause.
    if (label->text.empty() || way > length) {
        speed = 0;
        if ((waited += seconds) > timeToRestart) Show(feed.shown + 1);
    } else {
        way += (ScrollSpeed + speed) * seconds;
        if (way < 0 && speed < 0) Show(feed.shown - 1, true); // it was pushed back
    }
    Place();
}

// ---- In the garage ----

UILabelNews::UILabelNews() : NewsTicker(NewsFeed::inGarages) {}

void UILabelNews::Describe(Description<UILabelNews>& ticker) {
    ticker.Base<NewsTicker>();
    ticker.Messages<&UILabelNews::OnPress, &UILabelNews::OnDrag>();
}

void UILabelNews::OnPress(bool down) {
    isHeld = down;
    CameraRotate::HoldStill(0.2f);
}

void UILabelNews::OnDrag(Vector2 moved) {
    dragged += RunsRight() ? moved.x : -moved.x;
    CameraRotate::HoldStill(0.1f);
}

void UILabelNews::OnFrame() {
    const float seconds = Time::RealDelta();
    const float moved = std::exchange(dragged, 0.0f);
    if (isHeld && seconds > 0) {
        // Held, the line stops at either end. It changes only after release, and goes back only if
        // the push outweighs ScrollSpeed.
        way = std::clamp(way + moved, 0.0f, Length());
        // Averaging halves the speed in each frame without movement, so a finger that rests before
        // it lets go hardly pushes.
        speed = Lerp(speed, moved / seconds, 0.5f);
        return Place();
    }
    // The push fades by 2% in a frame of 0.02 seconds. The lower bound keeps a frame of over a
    // second from turning it round.
    speed *= std::max(1 - seconds, 0.0f);
    if (std::abs(speed) < 5) speed = 0;
    NewsTicker::OnFrame();
}

// ---- In levels ----

UILabelInGameNews::UILabelInGameNews() : NewsTicker(NewsFeed::inLevels) {}
