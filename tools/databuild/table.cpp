/*
 * Splits a text into rows of fields and reads the fields as texts or checked numbers. The
 * constructor does all the splitting; afterwards a row finds a field by its place or by the
 * heading's names, and a number goes through Text and then ParseField. The fields are views into
 * the content of source_, and each row points back to its table for the column names and for
 * complaints, which carry the row's line.
 */
#include "table.h"

#include <algorithm>

#include "base/text_lines.h"

static std::vector<std::string_view> SplitFields(std::string_view line)
{
    std::vector<std::string_view> fields;
    // Empty fields count: two tabs in a row give an empty field between them, and a tab at the end
    // gives an empty last one.
    while (true) {
        const std::size_t tab = line.find('\t');
        fields.push_back(line.substr(0, tab));
        if (tab == line.npos) return fields;
        line.remove_prefix(tab + 1);
    }
}

Table::Table(const Source& source, Heading heading) : source_(source)
{
    TextLines lines(source_.Content());
    while (const auto line = lines.Next()) {
        if (line->empty() || line->front() == '#') continue;
        Row row;
        // Rows hold the table's address, so the table must stay where it is while they are used.
        row.table_ = this;
        row.line_ = lines.Number();
        row.fields_ = SplitFields(*line);
        if (heading == Heading::Names && columns_.empty()) {
            columns_ = row.fields_;
        } else {
            // A row of the wrong length is kept after the complaint; Text gives an empty text for
            // the fields that it lacks.
            if (heading == Heading::Names && row.Size() != columns_.size())
                row.Complain("has " + std::to_string(row.Size()) + " columns in place of " +
                             std::to_string(columns_.size()));
            rows_.push_back(std::move(row));
        }
    }
}

std::string_view Table::Row::Text(std::size_t column) const
{
    return column < fields_.size() ? fields_[column] : std::string_view();
}

std::string_view Table::Row::Text(std::string_view column) const
{
    const auto& columns = table_->columns_;
    const auto found = std::find(columns.begin(), columns.end(), column);
    if (found == columns.end()) Complain("the table has no column " + std::string(column));
    return Text(static_cast<std::size_t>(found - columns.begin()));
}

int Table::Row::ParseField(std::string_view field, int least, int most) const
{
    const auto number = ParseNumber(field);
    if (number && *number >= least && *number <= most) return *number;
    Complain('"' + std::string(field) + "\" is no number from " + std::to_string(least) + " to " +
             std::to_string(most));
    return 0;
}

void Table::Row::Complain(std::string what) const
{
    table_->source_.Complain(line_, std::move(what));
}
