#include "game/backend/gamedata/ProfileFile.h"

#include "platform/base/Debug.h"
#include "platform/base/Files.h"

#include <nlohmann/json.hpp>

namespace {

constexpr float Newest = 0.8f;

/// Calls with each field in the file's order and the version after which it is there.
template <class Totals, class Visit>
void VisitFields(Totals& t, const Visit& visit) {
    constexpr float always = 0;
    const auto all = [&](auto&... fields) { (visit(fields, always), ...); };
    visit(t.done_Goal, 0.5f);
    visit(t.GoalCount, 0.5f);
    all(t.ConeEasyCount, t.ConeMediumCount, t.ConeHardCount, t.ConeMultiCount, t.MYXP, t.day_xp, t.week_xp, t.month_xp,
        t.wheelie_v1, t.WheeliePeriod);
    visit(t.AirTimeBest, 0.39f); // a file stamped 0.4 has them
    visit(t.AirTimeTotal, 0.39f);
    all(t.Wheelie1, t.Wheelie2, t.Wheelie3, t.Wheelie4);
    visit(t.done_Wheelie, 0.3f);
    visit(t.done_SideWheel, 0.3f);
    visit(t.done_BlownTire, 0.3f);
    all(t.TyreBurst2, t.TyreBurst4);
    visit(t.done_BulbBurstSingle, 0.3f);
    all(t.BulbBurst5, t.BulbBurst20, t.BulbBurst200);
    visit(t.done_Doughnut, 0.3f);
    all(t.Donut10, t.Donut20, t.Donut50, t.FireRizidSolo, t.FireRizidMulti, t.FireRizidMulti5, t.VideoRecordedCount);
    visit(t.done_RecordVideo, 0.3f);
    all(t.CreditVisit, t.DuneTime, t.dune_1_seconds, t.dune_2_seconds, t.dune_3_seconds, t.dune_4_seconds,
        t.dune_5_seconds, t.snowman_hit);
    visit(t.done_SnowManBursted, 0.3f);
    all(t.snowman_hat_off);
    visit(t.done_HatsOff, 0.3f);
    all(t.DidValidateScore, t.gold_medals, t.silver_medals, t.bronze_medals, t.ad_video_watched_max, t.ad_video_watched,
        t.profile_page_visited, t.falcon_sits_on_car_hood);
    visit(t.done_FalconSitsOnCarHood, 0.3f);
    visit(t.tiger_hits, 0.1f);
    visit(t.done_TigerHits, 0.3f);
    visit(t.rank, 0.1f);
    visit(t.ad_video_watched_cars, 0.2f);
    visit(t.share_clicked, 0.7f);
}

using Counts = std::map<std::string, int>;

template <class T>
void Write(BinaryWriter& file, const T& value) {
    if constexpr (std::is_same_v<T, std::string>) {
        file.WriteText(value);
    } else if constexpr (std::is_same_v<T, Counts>) {
        file.Write<std::int32_t>(static_cast<std::int32_t>(value.size()));
        for (const auto& [key, count] : value) {
            file.WriteText(key);
            file.Write<std::int32_t>(count);
        }
    } else {
        file.Write<T>(value);
    }
}

template <class T>
void Read(BinaryReader& file, T& value) {
    if constexpr (std::is_same_v<T, std::string>) {
        value = file.ReadText();
    } else if constexpr (std::is_same_v<T, Counts>) {
        value.clear();
        for (std::size_t left = file.ReadCount(5); left > 0; --left) {
            const std::string key = file.ReadText();
            value[key] = file.Read<std::int32_t>();
        }
    } else {
        value = file.Read<T>();
    }
}

struct NoProfile : std::runtime_error {
    NoProfile() : runtime_error("is no profile") {}
};

void ReadTotals(const std::string& bytes, PlayerTotals& totals) {
    BinaryReader file(bytes);
    const float version = bytes.size() < sizeof(float) ? 0 : file.Read<float>();
    const float tenths = version * 10; // whole ones; what begins with other bytes would become experience, too
    if (!(tenths > 0.9f && tenths < 100) || std::abs(tenths - std::round(tenths)) > 0.001f) throw NoProfile();
    VisitFields(totals, [&](auto& field, float since) {
        if (version > since) Read(file, field);
    });
}

Json AsJson(const PlayerTotals& totals) {
    Json fields;
    ClassOf<PlayerTotals>().Write(fields, &totals);
    return fields;
}

/// The totals of two games that both went on from `before`.
PlayerTotals Together(const PlayerTotals& before, const PlayerTotals& mine, const PlayerTotals& others) {
    constexpr std::string_view noSums[] = {"rank", "ad_video_watched_max", "DidValidateScore", "AirTimeBest"};
    const Json old = AsJson(before), theirs = AsJson(others);
    Json all = AsJson(mine);
    for (const auto& [name, value] : all.items()) {
        const Json &was = old[name], &other = theirs[name];
        const bool isSum = value.is_number() && std::ranges::find(noSums, name) == std::end(noSums);
        if (other == was) continue;
        if (value == was) value = other;
        else if (isSum && value.is_number_integer()) value = other.get<int>() + value.get<int>() - was.get<int>();
        else if (isSum) value = other.get<double>() + value.get<double>() - was.get<double>();
    }
    PlayerTotals totals = FromJson<PlayerTotals>(all.dump()).value_or(mine);
    totals.AirTimeBest = std::max(mine.AirTimeBest, others.AirTimeBest);
    return totals;
}

} // namespace

bool ProfileFile::Read(const std::filesystem::path& file, PlayerTotals& totals) const {
    const std::optional<std::string> bytes = Files::Read(file);
    if (!bytes) return false; // he is new
    try {
        ReadTotals(*bytes, totals);
        Debug::Log("Reading profile done");
    } catch (const NoProfile& error) {
        Files::PutAside(file, error.what());
        return false;
    } catch (const std::exception& error) {
        Debug::LogError(file.string(), ": ", error.what());
    }
    return true;
}

bool ProfileFile::Read(PlayerTotals& totals) {
    const std::lock_guard hold(fileLock);
    Read(Files::CopyOf(path), totals);
    const bool isThere = Read(path, totals);
    known = totals;
    return isThere;
}

void ProfileFile::Keep(const PlayerTotals& totals) {
    const std::lock_guard hold(latestLock);
    latest = totals;
}

static std::string AsFile(const PlayerTotals& totals) {
    BinaryWriter file;
    file.Write<float>(Newest);
    VisitFields(totals, [&](const auto& field, float) { ::Write(file, field); });
    return file.Take();
}

void ProfileFile::Write() {
    const std::lock_guard hold(fileLock);
    if (!copy.empty()) Files::Replace(Files::CopyOf(path), std::exchange(copy, {}));
    std::unique_lock holdLatest(latestLock);
    const std::optional<PlayerTotals> totals = std::exchange(latest, {});
    holdLatest.unlock();
    if (!totals) return;
    const bool isWritten = Files::Change(path, [&](const std::optional<std::string>& before) {
        PlayerTotals others = known;
        try {
            if (before) ReadTotals(*before, others);
        } catch (const std::exception&) { // it was complained about when it was read
        }
        return AsFile(Together(known, *totals, others));
    });
    if (isWritten) known = *totals;
    else if (const std::lock_guard again(latestLock); !latest) latest = totals; // the disk may have room later
}

void ProfileFile::Replace(const PlayerTotals& totals) {
    const std::lock_guard hold(fileLock);
    {
        const std::lock_guard holdLatest(latestLock);
        latest.reset();
    }
    copy = AsFile(totals);
    if (Files::Replace(path, copy)) known = totals;
}
