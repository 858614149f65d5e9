#pragma once

#include "platform/base/Describe.h"
#include "services/store/Database.h"

/// Where a record stands in a list, so that it is found without its id. Places are compared byte by byte.
struct Listed {
    struct Place : std::string {
        Place(std::string text) : std::string(std::move(text)) {}
        Place(std::int64_t number); // as digits that sort like the number
    };

    std::string list;   // "members"
    std::string within; // of which club; empty when there is one such list only
    Place place;        // his experience
};

/// Which records of a list are wanted.
struct Wanted {
    std::string_view list, within = "";
    std::string_view beginsWith = ""; // the place does
    std::string after = "";           // only places behind this one
    int most = 100;
    bool lastFirst = false;
};

/// What the services remember: any record that has an `id` and a Describe(), kept as JSON under its class's name. Both
/// names last as long as the data: who renames a class or a field leaves behind what was stored.
///
///     const Club club = store.Find<Club>(id);
///     store.Change<Club>(id, [&](Club& changed) { changed.motto = motto; });
///     store.List<Club>({.list = "names", .beginsWith = "dune"});
///
/// A record stands in the lists that its own `std::vector<Listed> Lists() const` returns. It enters a new list with its
/// next change.
///
/// Several processes may share a store. Changes to one record wait for each other.
class Store {
public:
    /// A SQLite file, or postgresql://…
    explicit Store(const std::string& where);

    /// A new one when nobody has that id yet.
    template <class Record>
    Record Find(const std::string& id) {
        return Read<Record>(id, FindText(NameOf<Record>(), id));
    }

    /// Changes the newest state and returns it. What the change throws leaves all as it was. It may change other
    /// records, but not this one a second time.
    template <class Record, class Work>
    Record Change(const std::string& id, const Work& change) {
        Record record;
        Together([&] {
            const Text before = Hold(NameOf<Record>(), id);
            record = Read<Record>(id, before.json);
            change(record);
            Text after{ToJson(record), {}};
            if constexpr (requires { record.Lists(); }) after.lists = AsText(record.Lists());
            Save(NameOf<Record>(), id, before, after);
        });
        return record;
    }

    template <class Record>
    void Remove(const std::string& id) {
        Together([&] {
            const Text before = Hold(NameOf<Record>(), id);
            Save(NameOf<Record>(), id, before, {});
        });
    }

    /// Of what strangers send only so much is kept: the first one in the list goes when there are more.
    template <class Record>
    void KeepLast(std::string_view list, int most) {
        if (Count<Record>({.list = list, .most = most + 1}) <= most) return;
        for (const auto& [id, json] : ListTexts(NameOf<Record>(), {.list = list, .most = 1})) Remove<Record>(id);
    }

    /// Without those that are damaged: nobody else shall miss his place for them.
    template <class Record>
    std::vector<Record> List(const Wanted& wanted) {
        std::vector<Record> records;
        for (const auto& [id, json] : ListTexts(NameOf<Record>(), wanted)) {
            auto record = FromJson<Record>(json);
            if (!record) continue;
            record->id = id;
            records.push_back(std::move(*record));
        }
        return records;
    }

    /// How many there are, at most `wanted.most`.
    template <class Record>
    int Count(const Wanted& wanted) {
        return CountTexts(NameOf<Record>(), wanted);
    }

    /// All changes made by the work are stored, or none. It is called again when others were faster, so it may do
    /// nothing else than change records and its own results. Two that change the same records in different orders wait
    /// a second for each other: sort the ids.
    void Together(const std::function<void()>& work);

private:
    struct Text {
        std::string json, lists;
    };

    template <class Record>
    static std::string_view NameOf() {
        return ClassOf<Record>().name;
    }

    template <class Record>
    static Record Read(const std::string& id, const std::string& json) {
        Record record;
        if (!json.empty()) {
            // Going on with an empty one would destroy what is there.
            auto known = FromJson<Record>(json);
            if (!known) throw std::runtime_error("the store holds a damaged " + std::string(NameOf<Record>()));
            record = std::move(*known);
        }
        record.id = id;
        return record;
    }

    void TakeOverOldPlayers();
    void TryTogether(const std::function<void()>& work);
    static std::string AsText(const std::vector<Listed>& lists);

    std::vector<Database::Row> Look(const char* command, std::initializer_list<std::string_view> values);
    std::string FindText(std::string_view kind, const std::string& id);
    Text Hold(std::string_view kind, const std::string& id); // others who want it wait for the transaction's end
    void Save(std::string_view kind, const std::string& id, const Text& before, const Text& after);
    std::vector<std::pair<std::string, std::string>> ListTexts(std::string_view kind, const Wanted& wanted);
    int CountTexts(std::string_view kind, const Wanted& wanted);

    std::unique_ptr<Database> database;
    bool isChanging = false; // a transaction is open
};
