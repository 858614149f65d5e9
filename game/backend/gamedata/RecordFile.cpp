#include "game/backend/gamedata/RecordFile.h"

#include "platform/base/Debug.h"
#include "platform/base/Files.h"

using enum RecordType;

static std::unique_ptr<FileLocks> LocksIn(const std::filesystem::path& file) {
    try {
        return std::make_unique<FileLocks>(file);
    } catch (const std::exception& error) {
        Debug::LogError("a player's records: ", error.what());
        return nullptr;
    }
}

RecordFile::RecordFile(const std::string& userId, std::function<void()> alsoWrite)
    : alsoWrite(std::move(alsoWrite)),
      path(Files::ForUser(userId, ".data")),
      locks(LocksIn(Files::ForUser(userId, ".locks"))) {
    constexpr int mostGames = 20; // that may have been killed at the same time
    for (int other = FirstGame; other <= mostGames; ++other) {
        if (!std::filesystem::exists(SessionOf(other)) || !Try(other)) continue;
        Rescue(other);
        if (locks) locks->Release(other);
    }
    // A full disk leaves what was to be rescued for the next start.
    while (std::filesystem::exists(SessionOf(game)) || !Try(game)) ++game;
    thread = std::thread([this] { Work(); });
}

RecordFile::~RecordFile() {
    isUploading = false; // nobody waits for the answer any more
    {
        const std::lock_guard hold(queueLock);
        isEnding = true;
    }
    wake.notify_one();
    thread.join();
}

std::filesystem::path RecordFile::SessionOf(int number) const {
    return std::filesystem::path(path).replace_extension(Text(".session", number));
}

// ---- What a killed game left ----

/// The session that hadn't ended; empty when all had.
static std::vector<GameRecord> OpenSession(const std::vector<GameRecord>& records) {
    const auto last = std::ranges::find_if(records.rbegin(), records.rend(), [](const GameRecord& record) {
        return record.type == SessionStartedV2 || record.type == SessionFinishedV0 ||
               record.type == SessionClosedByUserV0;
    });
    if (last == records.rend() || last->type != SessionStartedV2) return {};
    return {std::prev(last.base()), records.end()};
}

void RecordFile::Rescue(int number) {
    const std::string left = Files::Read(SessionOf(number)).value_or("");
    const ReadableRecords read = ReadRecords(left);
    const std::string records = left.substr(0, read.bytes);
    // It was killed before it could forget them.
    const bool areThere = Files::Read(path).value_or("").find(records) != records.npos;
    std::vector<GameRecord> open = OpenSession(read.records);
    BinaryWriter end;
    if (!open.empty()) {
        const double last = std::ranges::max(open, {}, &GameRecord::Time).Time; // others are clocks
        GameRecord{.type = SessionClosedByUserV0, .Time = last}.Write(end);
    }
    if (!areThere && !AddToFile(records + end.Bytes())) return;
    std::error_code ignored;
    std::filesystem::remove(SessionOf(number), ignored);
    if (!open.empty()) rescued.push_back(std::move(open));
}

// ---- The way to the file ----

void RecordFile::Add(GameRecord record) {
    const std::lock_guard hold(queueLock);
    queue.push_back(std::move(record));
}

void RecordFile::Hold(bool hold) {
    const std::lock_guard lock(queueLock);
    if (hold && !isHeld) ended = queue.size(); // who restarts needn't wait for the end of the next one
    isHeld = hold;
}

void RecordFile::Work() {
    for (bool isLast = false; !isLast;) {
        std::unique_lock hold(queueLock);
        isLast = wake.wait_for(hold, std::chrono::milliseconds(100), [this] { return isEnding; });
        hold.unlock();
        WriteAll();
    }
}

void RecordFile::WriteAll() {
    const std::lock_guard holdFile(fileLock);
    std::vector<GameRecord> records;
    std::optional<std::size_t> whole;
    bool isOpen;
    {
        const std::lock_guard hold(queueLock);
        records.swap(queue);
        isOpen = isHeld;
        whole = isOpen ? ended : records.size();
        ended.reset();
    }
    const std::span all(records);
    if (whole) Write(all.first(*whole), isUploading);
    if (isOpen) Write(all.subspan(whole.value_or(0)), true);
    if (alsoWrite) alsoWrite();
}

void RecordFile::Write(std::span<const GameRecord> records, bool wait) {
    BinaryWriter bytes;
    for (const GameRecord& record : records) record.Write(bytes);
    waiting += bytes.Bytes();
    if (wait && kept < waiting.size() && Files::Append(SessionOf(game), waiting.substr(kept))) kept = waiting.size();
    if (wait || waiting.empty() || !AddToFile(waiting)) return;
    std::error_code ignored;
    std::filesystem::remove(SessionOf(game), ignored);
    waiting.clear();
    kept = 0;
}

/// Reading what weeks without a network have left takes seconds, so that is done once, unless somebody else has written.
bool RecordFile::AddToFile(const std::string& bytes) {
    std::size_t end = 0;
    const bool isThere = Files::Change(path, [&](const std::optional<std::string>& before) {
        std::string all = before.value_or("");
        if (const std::size_t readable = all.size() == sound ? sound : ReadRecords(all).bytes; readable < all.size()) {
            Files::PutAside(path, "is damaged at its end");
            all.resize(readable); // what comes behind damage is never counted
        }
        end = all.size() + bytes.size();
        return all + bytes;
    });
    if (isThere) sound = end;
    return isThere;
}

// ---- To the server ----

/// Where a session ends behind so much that it is enough for one upload: servers take no endless ones.
static std::size_t EndOfFirst(std::string_view file) {
    constexpr std::size_t Enough = 1 << 20;
    if (file.size() <= Enough) return file.size();
    try {
        for (BinaryReader reader(file); !reader.AtEnd();) {
            const RecordType type = GameRecord::Read(reader).type;
            const std::size_t end = file.size() - reader.Left();
            if (end >= Enough && (type == SessionFinishedV0 || type == SessionClosedByUserV0)) return end;
        }
    } catch (const std::exception&) { // damage, behind which nothing counts
    }
    return file.size();
}

std::string RecordFile::BeginUpload() {
    WriteAll(); // what the thread hasn't come to yet
    const std::lock_guard hold(fileLock);
    if (!Try(Upload)) return "";
    isUploading = true;
    sent = Files::Read(path).value_or("");
    const std::size_t end = EndOfFirst(sent);
    isMoreLeft = end < sent.size();
    sent.resize(end);
    return sent;
}

bool RecordFile::IsOnDisk() {
    const std::scoped_lock hold(fileLock, queueLock);
    return queue.empty();
}

std::vector<GameRecord> RecordFile::NotSent() {
    const std::scoped_lock hold(fileLock, queueLock);
    const std::string file = Files::Read(path).value_or("");
    const std::string rest = file.substr(std::min(sent.size(), file.size()));
    std::vector<GameRecord> records = ReadRecords(rest + waiting).records;
    records.insert(records.end(), queue.begin(), queue.end());
    return records;
}

void RecordFile::EndUpload(bool wasTaken) {
    const std::lock_guard hold(fileLock);
    if (!isUploading) return;
    if (wasTaken)
        Files::Change(path, [this](const std::optional<std::string>& before) {
            return before && before->starts_with(sent) ? before->substr(sent.size()) : before.value_or("");
        });
    sent.clear();
    isUploading = false;
    if (locks) locks->Release(Upload);
}
