#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

/// Where a player's files live and how they are written. Names that come from a server or a player become file names
/// only through ForUser().
class Files {
public:
    /// Records, replays and pictures; ~/.local/share/tolvane unless the program was told another place.
    static const std::filesystem::path& Data();
    static const std::filesystem::path& Settings(); // what belongs to the machine; ~/.config/tolvane

    /// Puts both below one folder, as `--data` does.
    static void SetFolder(const std::filesystem::path& folder);

    /// None when there is no such file, it can't be read or it is longer than `most` bytes.
    static std::optional<std::string> Read(const std::filesystem::path& file, std::size_t most = SIZE_MAX);

    /// Writes beside the old file and renames over it, so that the file is whole at any moment. False when that failed,
    /// which is logged; the old file is still there then.
    static bool Replace(const std::filesystem::path& file, std::string_view bytes);

    /// The file of one user in the data folder, whatever signs the id holds; different ids get different files.
    static std::filesystem::path ForUser(std::string_view userId, std::string_view ending);
};
