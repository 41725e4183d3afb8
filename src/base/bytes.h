// Reading and writing little-endian records: files and packets. A reader never runs past its end:
// the read returns zeros and Failed() stays true, so one test after the last read is enough.
#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

class ByteReader {
public:
    explicit ByteReader(std::span<const std::uint8_t> bytes) : bytes_(bytes) {}

    template <class T>
    T Read()
    {
        static_assert(std::is_trivially_copyable_v<T>);
        T value{};
        if (auto part = ReadBytes(sizeof(T)); part.size() == sizeof(T))
            std::memcpy(&value, part.data(), sizeof(T));
        return value;
    }
    // Fails and returns nothing when fewer than `count` bytes are left.
    std::span<const std::uint8_t> ReadBytes(std::size_t count)
    {
        if (count > Left()) {
            failed_ = true;
            position_ = bytes_.size();
            return {};
        }
        auto part = bytes_.subspan(position_, count);
        position_ += count;
        return part;
    }
    void Skip(std::size_t count) { ReadBytes(count); }
    void SeekTo(std::size_t position)
    {
        failed_ |= position > bytes_.size();
        position_ = std::min(position, bytes_.size());
    }

    std::size_t Position() const { return position_; }
    std::size_t Left() const { return bytes_.size() - position_; }
    bool AtEnd() const { return Left() == 0; }
    bool Failed() const { return failed_; }

private:
    std::span<const std::uint8_t> bytes_;
    std::size_t position_ = 0;
    bool failed_ = false;
};

class ByteWriter {
public:
    template <class T>
    void Write(const T& value)
    {
        static_assert(std::is_trivially_copyable_v<T>);
        const std::size_t at = bytes_.size();
        bytes_.resize(at + sizeof(T));
        std::memcpy(bytes_.data() + at, &value, sizeof(T));
    }
    void WriteBytes(std::span<const std::uint8_t> part)
    {
        bytes_.insert(bytes_.end(), part.begin(), part.end());
    }
    // Writes exactly `size` bytes: the text, cut if need be, and zeros. The last byte is always 0.
    void WriteText(std::string_view text, std::size_t size)
    {
        text = text.substr(0, size - 1);
        bytes_.insert(bytes_.end(), text.begin(), text.end());
        bytes_.resize(bytes_.size() + size - text.size());
    }

    std::size_t Size() const { return bytes_.size(); }
    std::vector<std::uint8_t>& Bytes() { return bytes_; }
    const std::vector<std::uint8_t>& Bytes() const { return bytes_; }

private:
    std::vector<std::uint8_t> bytes_;
};

// Copies an array out of a packed record, where it may lie at any address.
template <class T, std::size_t N>
std::array<T, N> LoadArray(const void* field)
{
    std::array<T, N> values;
    std::memcpy(values.data(), field, sizeof values);
    return values;
}

// Returns the text of a record's character field, which need not end in a 0.
inline std::string_view GetText(std::span<const char> field)
{
    return {field.data(), strnlen(field.data(), field.size())};
}

// Fills a character field with the text, cut if need be, and zeros. The last byte is always 0.
inline void SetText(std::span<char> field, std::string_view text)
{
    std::fill(field.begin(), field.end(), '\0');
    std::copy_n(text.begin(), std::min(text.size(), field.size() - 1), field.begin());
}
