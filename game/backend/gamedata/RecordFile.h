#pragma once

#include "game/backend/scoring/GameRecord.h"

#include <atomic>
#include <deque>
#include <filesystem>
#include <mutex>
#include <thread>

/// The records of one player on their way to his file. A thread of its own writes them, so that the game never waits for
/// the disk. The file grows until the server has taken it.
class RecordFile {
public:
    explicit RecordFile(std::filesystem::path file);
    ~RecordFile(); // writes what nothing holds back

    void Add(GameRecord record);

    /// Keeps the records of a session together: while held, none is written.
    void Hold(bool hold) { isHeld = hold; }

    /// Hands the whole file out and writes nothing until EndUpload(), which removes what the server has taken.
    std::string BeginUpload();
    void EndUpload(bool wasTaken);
    bool IsUploading() const { return isUploading; }

private:
    void Work();
    void WriteAll();
    bool Append(const std::string& bytes);

    const std::filesystem::path path;
    std::mutex queueLock, fileLock;
    std::deque<GameRecord> queue;
    std::atomic<bool> isHeld = false, isUploading = false, isEnding = false;
    std::thread thread; // last: it uses all of the above
};
