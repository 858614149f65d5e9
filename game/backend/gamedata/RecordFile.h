#pragma once

#include "game/backend/scoring/GameRecord.h"
#include "platform/base/FileLocks.h"

#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <functional>
#include <mutex>
#include <optional>
#include <span>
#include <thread>

/// The records of one player on their way to his file, which grows until the server has taken it. A thread of its own
/// writes them, so that the game never waits for the disk.
///
/// Only whole sessions get there. Until one ends, its records stand in a file beside it: when the game is killed, the
/// next one finds them and ends the session itself. Several games of the same player may run at once.
class RecordFile {
public:
    /// `alsoWrite` is called after the records, mostly by the same thread.
    explicit RecordFile(const std::string& userId, std::function<void()> alsoWrite = {});
    ~RecordFile(); // writes everything

    void Add(GameRecord record);

    /// Keeps the records of a session together: while held, none gets into the player's file.
    void Hold(bool hold);

    /// Hands the file out, or its first sessions if it is long, and adds nothing until EndUpload(), which removes what the
    /// server has taken. Empty when another game is doing the same.
    std::string BeginUpload();
    void EndUpload(bool wasTaken);
    bool IsUploading() const { return isUploading; }
    bool IsMoreLeft() const { return isMoreLeft; } // for the next upload

    bool IsOnDisk();                   // all of them, whichever file they are in
    std::vector<GameRecord> NotSent(); // those that the next upload or a later one will bring

    /// Sessions that killed games hadn't ended, each from its start.
    std::vector<std::vector<GameRecord>> rescued;

private:
    enum Lock { Upload, FirstGame }; // each game has a number of its own

    std::filesystem::path SessionOf(int game) const;
    bool Try(int byte) { return !locks || locks->Try(byte, FileLocks::Kind::Alone); }
    void Rescue(int game);
    void Work();
    void WriteAll();
    void Write(std::span<const GameRecord> records, bool wait); // to the player's file, or for now beside it
    bool AddToFile(const std::string& bytes);

    const std::function<void()> alsoWrite;
    const std::filesystem::path path;
    std::unique_ptr<FileLocks> locks; // null where the folder can't be written
    int game = FirstGame;

    std::mutex queueLock, fileLock;
    std::vector<GameRecord> queue;
    bool isHeld = false;
    std::optional<std::size_t> ended; // how many in the queue came before the session that is held
    std::string waiting;              // the bytes for this game's own file
    std::size_t kept = 0;             // how many of them are there: the disk may have been full
    std::size_t sound = 0;            // bytes in the player's file when it was last known to be readable
    std::string sent;
    bool isMoreLeft = false; // in the file, behind it
    std::atomic<bool> isUploading = false;
    bool isEnding = false;
    std::condition_variable wake;
    std::thread thread; // last: it uses all of the above
};
