// A mission's text, taken apart into sections, lines and words. What is wrong with a line is thrown
// as a Mistake; the compiler notes it with the line's number and goes on with the next.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "compiler.h"
#include "names.h"

struct Mistake {
    std::string what;
};

std::optional<int> ParseHexadecimal(std::string_view digits);

struct Word {
    std::string text;
    bool quoted = false;  // never a keyword then
};

// The words of a line, read from left to right.
class Line {
public:
    Line(int line_number, std::vector<Word> all) : number(line_number), words_(std::move(all)) {}

    int number;

    bool AtEnd() const { return next_ == words_.size(); }
    const Word* Peek() const { return AtEnd() ? nullptr : &words_[next_]; }
    bool Skip(std::string_view keyword);   // takes the next word if it is this one
    Word Take(std::string_view expected);  // "a team": is called missing when the line ends here
    std::string TakeText(std::size_t longest);
    void TakeText(std::span<char> field);  // into a record's field, which ends with a 0
    void TakeText(std::string& text, std::size_t longest);  // that must be empty so far
    int TakeNumber(int least, int most);
    int TakeNumberOr(int default_value, int least, int most);  // the default when the line ends
    int TakeCode(const NameList& names);                       // a word of the list, or its number
    int TakeSeconds();                                         // "1:30"
    void ExpectEnd() const;

private:
    std::vector<Word> words_;
    std::size_t next_ = 0;
};

struct Section {
    std::string kind;  // "group", in small letters; empty when the heading is wrong
    Line heading;      // what follows the kind, without the brackets
    std::vector<Line> lines;
    std::string text;  // of the sections that are plain text
};

std::vector<Section> ReadSections(std::string_view source, std::vector<SourceMistake>& mistakes);

// Runs something that reads this line, and notes what is wrong with it.
template <class Action>
void Attempt(const Line& line, std::vector<SourceMistake>& mistakes, Action action)
{
    try {
        action();
    } catch (const Mistake& mistake) {
        mistakes.push_back({line.number, mistake.what});
    }
}

// What the lines of a section may begin with, and what is done with the rest of the line.
template <class Target>
using Keys = std::map<std::string_view, std::function<void(Target&, Line&)>>;

template <class Target>
void ReadLine(Line& line, std::string_view expected, const Keys<Target>& keys, Target& target)
{
    const Word key = line.Take(expected);
    const auto found = keys.find(key.text);
    if (found == keys.end()) throw Mistake{"there is no \"" + key.text + "\" here"};
    found->second(target, line);
    line.ExpectEnd();
}

// Returns whether all lines were right.
template <class Target>
bool ReadLines(Section& section, const Keys<Target>& keys, Target& target,
               std::vector<SourceMistake>& mistakes)
{
    const std::size_t earlier_mistakes = mistakes.size();
    for (Line& line : section.lines)
        Attempt(line, mistakes, [&] { ReadLine(line, "a key", keys, target); });
    return mistakes.size() == earlier_mistakes;
}
