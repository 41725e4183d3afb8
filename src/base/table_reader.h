// Tables that are built into the program: columns separated by tabs, with their names in the first
// line. The build takes the text from files in data/ (dravolis_table in src/CMakeLists.txt).
#pragma once

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <string_view>

#include "base/bytes.h"

struct TableText {
    const char* file;
    std::string_view text;
};

// Reads a table row by row, and the fields from left to right. A malformed table is a fault of the
// program, which then ends and names the file and the line.
class TableReader {
public:
    explicit TableReader(const TableText& table) : file_(table.file), rest_(table.text)
    {
        NextRow();  // the names of the columns
    }

    bool NextRow()
    {
        do {
            if (rest_.empty()) return false;
            row_ = TakeUntil(rest_, '\n');
            ++line_;
        } while (row_.empty() || row_.front() == '#');
        return true;
    }

    std::string_view Text()
    {
        if (row_.empty()) Fail("has too few columns");
        return TakeUntil(row_, '\t');
    }
    int Number()
    {
        std::string_view field = Text();
        const bool hexadecimal = field.starts_with("0x");
        if (hexadecimal) field.remove_prefix(2);
        return Parse(field, hexadecimal ? 16 : 10);
    }
    template <class... T>
    void Read(T&... fields)
    {
        (ReadField(fields), ...);
    }
    int Parse(std::string_view digits, int base)
    {
        int value = 0;
        const auto [end, error] =
            std::from_chars(digits.data(), digits.data() + digits.size(), value, base);
        if (error != std::errc() || end != digits.data() + digits.size())
            Fail("holds something that is no number");
        return value;
    }
    [[noreturn]] void Fail(const char* what) const
    {
        std::fprintf(stderr, "%s:%d: this row %s\n", file_, line_, what);
        std::exit(1);
    }

private:
    template <class T>
    void ReadField(T& field)
    {
        const int value = Number();
        field = static_cast<T>(value);
        if (static_cast<int>(field) != value) Fail("holds a number that is too large");
    }
    template <std::size_t N>
    void ReadField(char (&field)[N])
    {
        const std::string_view text = Text();
        if (text.size() >= N) Fail("holds a text that is too long");
        SetText(field, text);
    }
    static std::string_view TakeUntil(std::string_view& text, char end)
    {
        const std::string_view part = text.substr(0, text.find(end));
        text.remove_prefix(std::min(text.size(), part.size() + 1));
        return part;
    }

    const char* file_;
    std::string_view rest_, row_;
    int line_ = 0;
};
