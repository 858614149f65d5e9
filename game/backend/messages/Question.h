#pragma once

#include "platform/base/Describe.h"
#include "platform/base/Unicode.h"

// What the game asks the services is a record, as the reply is, and travels as a form with the same fields:
//
//     namespace Questions {
//     struct JoinClub {
//         using Question = PlayersQuestion<ClubReply, "TolvaneIAP/club_join.jsp">;
//         std::string club{}, password{};
//         ShownLine<50> name{};
//
//         static void Describe(Description<JoinClub>& wish) { … }
//     };
//     }
//
// The game asks it with `co_await Ask(wish)`. The services answer it in a function, which the list in
// services/answers/Answers.cpp names by its question:
//
//     ClubReply Answer(const JoinClub& wish, const std::string& account, Services& services)
//
// Texts of more than 200 bytes are refused, unless their type says how much they hold. One that may be left out is a
// std::optional. A wish that gives or takes something has a field `once = NewSecret()`: it is granted once, however
// often it arrives.

enum class Asker { Anybody, Guest, Player, Moderator };

template <std::size_t size>
struct QuestionPath {
    consteval QuestionPath(const char (&text)[size]) { std::copy_n(text, size, letters); }

    char letters[size];
    constexpr const char* End() const { return std::find(letters, letters + size - 1, '?'); }
};

/// The path begins with the server's folder. It may end with a field that is always the same, as in
/// "club.jsp?version=2".
template <class ReplyRecord, QuestionPath path, Asker asker>
struct AnyQuestion {
    using Question = AnyQuestion; // itself: one without fields needs no record
    using Reply = ReplyRecord;
    static constexpr Asker MayAsk = asker;
    static constexpr std::string_view Path{path.letters, path.End()}, Always{path.End() + (*path.End() == '?')};
};

/// Who asks has proven that he is that player.
template <class Reply, QuestionPath path>
using PlayersQuestion = AnyQuestion<Reply, path, Asker::Player>;
template <class Reply, QuestionPath path>
using ModeratorsQuestion = AnyQuestion<Reply, path, Asker::Moderator>;

/// The same, but who hasn't signed in is answered, too: as nobody.
template <class Reply, QuestionPath path>
using GuestsQuestion = AnyQuestion<Reply, path, Asker::Guest>;

/// From anybody, who may claim anything.
template <class Reply, QuestionPath path>
using OpenQuestion = AnyQuestion<Reply, path, Asker::Anybody>;

/// What anybody may know of a player.
template <class Reply, QuestionPath path>
struct QuestionAbout {
    using Question = OpenQuestion<Reply, path>;
    std::string userID{};

    static void Describe(Description<QuestionAbout>& question) { question.template Fields<&QuestionAbout::userID>(); }
};

/// What others read in one line: what is longer than so many UTF-16 units is cut, and none looks like nothing.
template <std::size_t units>
struct ShownLine : std::string {
    using std::string::string;
    ShownLine(std::string text) : std::string(std::move(text)) {}
};

/// What somebody writes in several lines, cut likewise.
template <std::size_t units>
struct LongText : std::string {
    using std::string::string;
    LongText(std::string text) : std::string(std::move(text)) {}
};

/// Goes last, however large it is. An empty one isn't sent.
struct SentFile {
    std::string bytes;
};

// ---- How they are read and written ----

std::string TextIn(const Json& json);
std::string LineToShow(std::string_view text, std::size_t units);

template <std::size_t units>
void ReadValue(const Json& json, ShownLine<units>& line, Object*) {
    line = LineToShow(TextIn(json), units);
}
template <std::size_t units>
void ReadValue(const Json& json, LongText<units>& text, Object*) {
    text = Shortened(TextIn(json), units);
}
void ReadValue(const Json& json, SentFile& file, Object*);
void WriteValue(Json& json, const SentFile& file);
