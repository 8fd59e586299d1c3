#pragma once

namespace Engine
{

/// Puts little-endian numbers and runs of bytes one after the other: what ByteReader reads.
class ByteWriter
{
public:
    template <class T> void Write(const T& value)
    {
        static_assert(std::is_trivially_copyable_v<T> && std::endian::native == std::endian::little);
        data.append(reinterpret_cast<const char*>(&value), sizeof(T));
    }
    void WriteBytes(std::string_view bytes) { data += bytes; }
    /// With its size before it, as 32 bits.
    void WriteSized(std::string_view bytes)
    {
        Write(static_cast<int32_t>(bytes.size()));
        WriteBytes(bytes);
    }
    template <class T> void WriteSized(const std::vector<T>& records)
    {
        static_assert(std::is_trivially_copyable_v<T>);
        WriteSized({reinterpret_cast<const char*>(records.data()), records.size() * sizeof(T)});
    }

    size_t GetSize() const { return data.size(); }
    const std::string& GetData() const { return data; }

private:
    std::string data;
};

} // namespace Engine
