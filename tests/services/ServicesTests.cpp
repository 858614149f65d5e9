#include "game/backend/scoring/PostGameData.h"
#include "services/Answers.h"
#include "tests/support/RunningServices.h"
#include "tests/support/TemporaryFolder.h"

#include <arpa/inet.h>
#include <doctest/doctest.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

struct Services : TemporaryFolder {
    Store store{path / "services.sqlite"};
};

std::string RecordsOf(std::initializer_list<GameRecord> records) {
    BinaryWriter file;
    for (const GameRecord& record : records) record.Write(file);
    return file.Bytes();
}

/// What the server says to these bytes.
std::string Send(unsigned short port, const std::string& bytes) {
    const int connection = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{
        .sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}, .sin_zero = {}};
    REQUIRE(connect(connection, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0);
    send(connection, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    shutdown(connection, SHUT_WR);
    std::string answer;
    char buffer[4096];
    for (ssize_t size; (size = recv(connection, buffer, sizeof buffer, 0)) > 0;)
        answer.append(buffer, static_cast<std::size_t>(size));
    close(connection);
    return answer;
}

std::string Post(const std::string& path, const std::string& body) {
    return "POST " + path + " HTTP/1.1\r\nHost: a\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
           body;
}

} // namespace

TEST_CASE("the services add up what a player sends") {
    Services services;
    const auto send = [&](const Form& form) {
        return FromJson<PostGameDataReturn>(AnswerTo("/Tolvane/PostGameData", form, services.store)).value();
    };
    const std::string hats = RecordsOf({{.type = RecordType::HatsOffV1}, {.type = RecordType::TigerHitsV1}});
    const PostGameDataReturn first = send({{"user", "ann"}, {"accessToken", "key"}, {"actions", hats}});
    CHECK(first.score > 0);
    CHECK(first.achivements->snowman_hat_off == 1);

    const PostGameDataReturn second = send({{"user", "ann"}, {"accessToken", "key"}, {"actions", hats}});
    CHECK(second.score > first.score);
    CHECK(second.day_score == second.score);
    CHECK(second.achivements->tiger_hits == 2);
    CHECK(send({{"user", "bob"}}).score == 0);

    CHECK_THROWS_WITH(send({{"user", "ann"}, {"accessToken", "guessed"}}), "this is another player's id");
    CHECK_THROWS_AS(send({{"user", "ann"}, {"accessToken", "key"}, {"actions", hats + "?"}}), Refusal);
    CHECK(send({{"user", "ann"}, {"accessToken", "key"}}).score == second.score);
}

TEST_CASE("forms are read as browsers send them") {
    const Form pairs = ReadForm("name=A%26b+c&empty=&flag", "");
    CHECK(FieldOf(pairs, "name") == "A&b c");
    CHECK(pairs.contains("flag"));
    CHECK(FieldOf(pairs, "missing") == "");
    const std::string bytes("\r\n\0--x", 6);
    const Form parts = ReadForm("--line\r\nContent-Disposition: form-data; name=\"file\"; filename=\"a\"\r\n\r\n" +
                                    bytes + "\r\n--line--\r\n",
                                "multipart/form-data; boundary=line");
    CHECK(FieldOf(parts, "file") == bytes);
    for (const char* damaged : {"a=%", "a=%4", "a=%zz"}) CHECK_THROWS(ReadForm(damaged, ""));
    for (const char* damaged : {"", "--line", "--line\r\n\r\n", "--line\r\n name=\"a\r\n\r\n--line--"})
        CHECK_THROWS(ReadForm(damaged, "multipart/form-data; boundary=line"));
}

TEST_CASE("whatever is sent, the services answer and go on") {
    const TemporaryFolder folder;
    const RunningServices services(folder.path);
    const struct {
        std::string request, answer;
    } cases[] = {
        {"GET /Tolvane/get_time.jsp HTTP/1.1\r\n\r\n", "HTTP/1.1 200"},
        {"GET //Tolvane/get_time.jsp?a=b HTTP/1.1\r\n\r\n", "HTTP/1.1 200"},
        {"GET /Tolvane/secrets HTTP/1.1\r\n\r\n", "HTTP/1.1 404"},
        {"DELETE /Tolvane/get_time.jsp HTTP/1.1\r\n\r\n", "HTTP/1.1 405"},
        {"what is the time?\r\n\r\n", "HTTP/1.1 400"},
        {Post("/TolvaneIAP/verify_id.jsp", "userID=%"), "HTTP/1.1 400"},
        {Post("/TolvaneIAP/verify_id.jsp", "userID=" + std::string(1000, 'a')), "HTTP/1.1 400"},
        {"POST /Tolvane/PostGameData HTTP/1.1\r\nContent-Length: 999999999\r\n\r\n", "HTTP/1.1 413"},
        {Post("/TolvaneIAP/verify_id.jsp", "userID=ann"), "HTTP/1.1 200"},
    };
    for (const auto& [request, answer] : cases) {
        CAPTURE(request.substr(0, 80));
        CHECK(Send(services.Port(), request).substr(0, answer.size()) == answer);
    }
}
