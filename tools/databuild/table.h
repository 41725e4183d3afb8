// Tables of the content: columns separated by tabs, # begins a comment line. A wrong field is
// complained about with its line and reads as 0 or an empty text.
#pragma once

#include <limits>
#include <string_view>
#include <vector>

#include "builder.h"

class Table {
public:
    class Row {
    public:
        int Line() const { return line_; }
        std::size_t Size() const { return fields_.size(); }
        std::string_view Text(std::size_t column) const;
        std::string_view Text(std::string_view column) const;
        template <class Column>
        int Number(Column column, int least = 0, int most = std::numeric_limits<int>::max()) const
        {
            return ParseField(Text(column), least, most);
        }
        // Complains unless the field is this number, as in lists that must have all rows in order.
        template <class Column>
        void ExpectNumber(Column column, int number) const
        {
            Number(column, number, number);
        }
        void Complain(std::string what) const;

    private:
        friend class Table;
        int ParseField(std::string_view field, int least, int most) const;

        const Table* table_;
        int line_;
        std::vector<std::string_view> fields_;
    };

    enum class Heading { Names, None };  // whether the first row names the columns
    explicit Table(const Source& source, Heading heading = Heading::Names);
    Table(const Table&) = delete;

    auto begin() const { return rows_.begin(); }
    auto end() const { return rows_.end(); }

private:
    Source source_;
    std::vector<std::string_view> columns_;
    std::vector<Row> rows_;
};
