#pragma once

#include "client/records/RecordSource.h"
#include "engine/core/Text.h"

namespace Client
{

/// The value of a key in one of the records' maps, which keep the order of the table's cell; null for none.
template <class Key, class T, class Wanted>
const T* FindKey(const std::vector<std::pair<Key, T>>& map, const Wanted& key)
{
    const auto found =
        std::find_if(map.begin(), map.end(), [&](const auto& pair) { return pair.first == key; });
    return found != map.end() ? &found->second : nullptr;
}

template <class Key, class T, class Wanted> T* FindKey(std::vector<std::pair<Key, T>>& map, const Wanted& key)
{
    return const_cast<T*>(FindKey(std::as_const(map), key));
}

/// The value of a key, which is added when it is missing.
template <class Key, class T> T& GetOrAdd(std::vector<std::pair<Key, T>>& map, const Key& key)
{
    T* known = FindKey(map, key);
    return known != nullptr ? *known : map.emplace_back(key, T()).second;
}

/// Adds to such a map; TableError for a key that it has.
template <class Key, class T> void AddKey(std::vector<std::pair<Key, T>>& map, const Key& key, T value)
{
    if (FindKey(map, key) != nullptr)
    {
        throw TableError(Engine::Concat("the key ", key, " is there twice"));
    }
    map.emplace_back(key, std::move(value));
}

/// A record that a script passes: nothing is an error there and then, not where it is first read.
template <class T> const std::shared_ptr<const T>& Given(const std::shared_ptr<const T>& record)
{
    if (!record)
    {
        throw std::invalid_argument("a configuration record is wanted, not nil");
    }
    return record;
}

/// Base of the typed records of configuration rows. Each field is stated once, with where its value comes
/// from:
///
///     struct HeroUpgradeItem : Record
///     {
///         static constexpr auto Table = "hero_upgrade";
///         FIELD(int, ItemID, "id");                                // the cell of that column
///         FIELD(float, ScalingSize, "scalingSize", OneForZero);    // the same, through a function
///         FIELD(Text, Name, Localized("name"));                    // the text of hero_upgrade_name_<id>
///         FIELD(int, Next, [this] { return ItemID + 1; });         // what the fields above give
///         FIELD(Ints, Found);                                      // empty until Complete() fills it
///     };
///
/// These lines are also the properties that scripts read, and are checked against the table's column list.
/// The registry (StaticConfigManager) reads the records and hands them out as shared_ptr<const T>. One made
/// without it is empty, for filling by hand.
struct Record
{
    using Text = std::string;
    using Ints = std::vector<int>;
    using Floats = std::vector<float>;
    using Texts = std::vector<std::string>;
    using IntRows = std::vector<Ints>;
    using FloatRows = std::vector<Floats>;
    using DoubleRows = std::vector<std::vector<double>>;
    using TextRows = std::vector<Texts>;
    using IntMap = CellMap<int>;
    using FloatMap = CellMap<float>;
    template <class T> using OrNone = Client::OrNone<T>;

    Record() : source(std::exchange(next, nullptr)) {}
    virtual ~Record() = default;
    Record(const Record&) = default;
    Record& operator=(const Record&) = default;

protected:
    friend class RecordType;

    struct RequestedId
    {
    };
    struct Localized
    {
        explicit Localized(const char* column) : column(column) {}
        const char* column;
    };
    /// The key of a localized text, for readers that look it up themselves.
    struct TextKey
    {
        explicit TextKey(const char* column) : column(column) {}
        const char* column;
    };

    /// For what takes more than one cell: runs once, after the fields. It also runs when the columns are
    /// checked, and every read then gives an empty value.
    virtual void Complete(RecordSource&) {}

    static int OneForZero(int value) { return value != 0 ? value : 1; }
    static float OneForZero(float value) { return value != 0 ? value : 1; }

    // The field's value, from where the line says. Defined in RecordFields.h, which only those include who
    // make records: building them for every source that reads a field took a seventh of its time.
    template <class F> F Fill(void* member, const char* name);
    template <class F> F Fill(void* member, const char* name, const char* column);
    template <class F, class Cell>
    F Fill(void* member, const char* name, const char* column, F (*convert)(Cell));
    template <class F> F Fill(void* member, const char* name, RequestedId);
    template <class F> F Fill(void* member, const char* name, Localized text);
    template <class F> F Fill(void* member, const char* name, TextKey text);
    template <class F, class Work>
    requires std::is_invocable_v<Work> F Fill(void* member, const char* name, const Work& work);

private:
    template <class F>
    static Engine::Value GetField(const Engine::Thunk& thunk, void* self, std::span<const Engine::Value>);

    /// For the record that is constructed next, so that records need no constructors of their own.
    inline static RecordSource* next = nullptr;
    RecordSource* source; // while the fields are filled
};

} // namespace Client

#define FIELD(TYPE, NAME, ...) TYPE NAME = Fill<TYPE>(&NAME, #NAME __VA_OPT__(, ) __VA_ARGS__)
