#pragma once

namespace Engine
{

/// A read or write that the value's kind does not allow.
class JsonError : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// The one document type: server messages, the player's data, configuration rows, script parameters.
///
/// A Json is a handle: copies share a container or text, so what is written into a tree *is* the value and
/// later changes show on both sides; Clone() makes a separate one. Numbers and bools are values. "Null" reads
/// as nothing and refuses writes; "empty" turns into an object or an array on the first write. Objects keep
/// insertion order, and replacing a member keeps its place.
class Json
{
public:
    enum class Kind : uint8_t
    {
        Null,
        Empty,
        Object,
        Array,
        Text,
        Int,
        Long,
        Double,
        Bool
    };

    Json() = default; // null
    Json(std::nullptr_t) {}
    Json(bool value) : kind(Kind::Bool), whole(value ? 1 : 0) {}
    Json(int32_t value) : kind(Kind::Int), whole(value) {}
    Json(int64_t value) : kind(Kind::Long), whole(value) {}
    Json(double value) : kind(Kind::Double), real(value) {}
    Json(std::string value);
    Json(std::string_view value);
    Json(const char* value);
    template <class T> Json(T*) = delete; // or any pointer would become a bool
    Json(const Json& other) noexcept : kind(other.kind), whole(other.whole)
    {
        if (IsShared())
        {
            Hold();
        }
    }
    Json(Json&& other) noexcept : kind(std::exchange(other.kind, Kind::Null)), whole(other.whole) {}
    /// Only to what has a name: `json["x"] = 1` would be lost. Set() writes a member.
    Json& operator=(Json other) & noexcept
    {
        std::swap(kind, other.kind);
        std::swap(whole, other.whole);
        return *this;
    }
    ~Json()
    {
        if (IsShared())
        {
            LetGo();
        }
    }

    static Json Empty();
    static Json Object();
    static Json Array();
    /// {"name", value, "name", value …} and [value, value …] without a line for each member.
    static Json Object(std::initializer_list<std::pair<std::string_view, Json>> members);
    static Json Array(std::initializer_list<Json> items);

    /// Nothing when the text is no JSON; the reason goes to `error` if given.
    static std::optional<Json> Parse(std::string_view text, std::string* error = nullptr);
    std::string Write(bool indented = false) const;

    Kind GetKind() const;
    bool IsNull() const { return kind == Kind::Null; }
    bool IsObject() const { return GetKind() == Kind::Object; }
    bool IsArray() const { return GetKind() == Kind::Array; }
    bool IsText() const { return GetKind() == Kind::Text; }
    bool IsInt() const { return GetKind() == Kind::Int; }
    bool IsLong() const { return GetKind() == Kind::Long; }
    bool IsDouble() const { return GetKind() == Kind::Double; }
    bool IsBool() const { return GetKind() == Kind::Bool; }
    bool IsNumber() const { return IsInt() || IsLong() || IsDouble(); }
    explicit operator bool() const { return !IsNull(); }

    // Strict reads: JsonError when the value is of another kind.
    bool AsBool() const;
    int32_t AsInt() const;
    int64_t AsLong() const; // also reads an int
    double AsDouble() const;
    const std::string& AsText() const;

    // Forgiving reads.
    double AsNumber(double otherwise = 0) const; // any number, or a text that is one
    std::string ToText() const;                  // the text form of a scalar; containers give their JSON text

    /// Members of an object, items of an array; 0 for anything else.
    size_t Size() const;
    bool Has(std::string_view key) const;

    /// A missing member or item, and any member of null, reads as null.
    Json operator[](std::string_view key) const;
    Json operator[](const char* key) const { return (*this)[std::string_view(key)]; }
    Json At(size_t index) const; // by position, in objects too
    const std::string& KeyAt(size_t index) const;

    /// For a container that is going to have that many: it takes no more memory than they need.
    void Reserve(size_t count);

    // Writes: JsonError on null and on a scalar.
    void Set(std::string_view key, Json value);
    void SetAt(size_t index, Json value);
    void Append(Json value);
    void Insert(size_t index, Json value);
    bool Remove(std::string_view key);
    bool RemoveAt(size_t index);
    void Clear();

    /// Gives this container or text, and with it every handle that shares it, the other's content.
    void Assign(const Json& other);
    Json Clone() const;

    /// The same value, not an equal one.
    bool IsSame(const Json& other) const { return kind == other.kind && whole == other.whole; }
    friend bool operator==(const Json& a, const Json& b); // equal content; member order counts not

    /// for (const auto& [key, value] : json.Members()) — over a snapshot; keys are empty in an array.
    std::vector<std::pair<std::string, Json>> Members() const;
    std::vector<Json> Items() const;

private:
    friend class JsonBuilder;
    struct Names;
    struct List;
    struct Node;
    explicit Json(Node* made) : kind(Kind::Empty), node(made) {}
    /// What kind a shared value is of now, its node knows.
    bool IsShared() const { return kind == Kind::Empty; }
    void Hold() const noexcept;
    void LetGo() noexcept;
    List* FindList() const; // of an object or array, else null

    Kind kind = Kind::Null;
    union
    {
        int64_t whole = 0; // of an int, a long or a bool
        double real;
        Node* node; // it counts its handles
    };
};

} // namespace Engine
