#pragma once

namespace Engine
{

/// Data from outside that ends too early or names a size that it does not have.
class DamagedData : public std::runtime_error
{
public:
    using std::runtime_error::runtime_error;
};

/// Reads little-endian numbers and runs of bytes front to back, never beyond the end: DamagedData instead.
class ByteReader
{
public:
    explicit ByteReader(std::span<const uint8_t> bytes) : bytes(bytes) {}

    /// A number, or a struct of numbers without gaps.
    template <class T> T Read()
    {
        static_assert(std::is_trivially_copyable_v<T> && std::endian::native == std::endian::little);
        T value;
        std::memcpy(&value, Take(sizeof(T)).data(), sizeof(T));
        return value;
    }
    /// A size as the data gives it: a negative one is damage too.
    std::span<const uint8_t> Take(int64_t size)
    {
        if (size < 0 || static_cast<uint64_t>(size) > bytes.size() - position)
        {
            throw DamagedData(std::to_string(size) + " bytes are wanted at " + std::to_string(position) +
                              " of " + std::to_string(bytes.size()));
        }
        position += static_cast<size_t>(size);
        return bytes.subspan(position - static_cast<size_t>(size), static_cast<size_t>(size));
    }
    std::string_view TakeText(int64_t size)
    {
        const auto text = Take(size);
        return {reinterpret_cast<const char*>(text.data()), text.size()};
    }
    /// All whole records of a run of bytes; a shorter rest is passed over.
    template <class T> static std::vector<T> Records(std::span<const uint8_t> run)
    {
        static_assert(std::is_trivially_copyable_v<T> && std::endian::native == std::endian::little);
        std::vector<T> records(run.size() / sizeof(T));
        if (!records.empty())
        {
            std::memcpy(records.data(), run.data(), records.size() * sizeof(T));
        }
        return records;
    }

    size_t GetPosition() const { return position; }
    size_t GetRemaining() const { return bytes.size() - position; }

private:
    std::span<const uint8_t> bytes;
    size_t position = 0;
};

} // namespace Engine
