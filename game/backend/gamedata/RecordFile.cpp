#include "game/backend/gamedata/RecordFile.h"

#include "platform/base/Debug.h"
#include "platform/base/Files.h"

#include <fstream>

RecordFile::RecordFile(std::filesystem::path file) : path(std::move(file)), thread([this] { Work(); }) {}

RecordFile::~RecordFile() {
    isUploading = false; // nobody waits for the answer any more
    isEnding = true;
    thread.join();
}

void RecordFile::Add(GameRecord record) {
    const std::lock_guard hold(queueLock);
    queue.push_back(std::move(record));
}

void RecordFile::Work() {
    while (!isEnding) {
        WriteAll();
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
    }
    WriteAll();
}

void RecordFile::WriteAll() {
    const std::lock_guard holdFile(fileLock);
    if (isHeld || isUploading) return;
    std::deque<GameRecord> records;
    {
        const std::lock_guard hold(queueLock);
        records.swap(queue);
    }
    if (records.empty()) return;
    BinaryWriter bytes;
    for (const GameRecord& record : records) record.Write(bytes);
    if (Append(bytes.Bytes())) return;
    const std::lock_guard hold(queueLock); // they are tried again with the next ones
    queue.insert(queue.begin(), records.begin(), records.end());
}

/// All or nothing: half a record would make the rest of the file unreadable.
bool RecordFile::Append(const std::string& bytes) {
    std::error_code error;
    std::filesystem::create_directories(path.parent_path(), error);
    const auto size = std::filesystem::exists(path, error) ? std::filesystem::file_size(path, error) : 0;
    std::ofstream file(path, std::ios::binary | std::ios::app);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    file.close();
    if (file) return true;
    Debug::LogError("can't write ", path.string());
    std::filesystem::resize_file(path, size, error);
    return false;
}

std::string RecordFile::BeginUpload() {
    WriteAll(); // what the thread hasn't come to yet
    const std::lock_guard hold(fileLock);
    isUploading = true;
    return Files::Read(path).value_or("");
}

void RecordFile::EndUpload(bool wasTaken) {
    const std::lock_guard hold(fileLock);
    std::error_code error;
    if (wasTaken) std::filesystem::remove(path, error);
    if (error) Debug::LogError("can't remove ", path.string(), ": ", error.message());
    isUploading = false;
}
