/*
 * Splits the line that starts a flight into seven fields and looks for option words in what is
 * left. TakeField eats the line from the front, so each call goes on where the last one stopped,
 * and the rest after the seventh field holds the options.
 */
#include "profile/launch_line.h"

#include <vector>

#include "base/text_lines.h"

namespace {

constexpr std::size_t kFields = 7;

// Takes one field and the blank after it. Of a field with tildes only what stands between them
// counts.
std::string TakeField(std::string_view& line)
{
    std::string field;
    bool quoted = false, closed = false;
    // With "a~b c~d e" the opening tilde clears the a, the blank inside is kept and the d after
    // the closing tilde is dropped, which leaves "b c".
    while (!line.empty()) {
        const char character = line.front();
        line.remove_prefix(1);
        if (character == ' ' && !quoted) break;
        if (character == '~') {
            quoted = !quoted;
            closed = !quoted;
            if (quoted) field.clear();
        } else if (!closed) {
            field += character;
        }
    }
    return field;
}

}  // namespace

std::optional<LaunchCommandLine> ReadLaunchLine(std::string_view line)
{
    std::vector<std::string> fields;
    while (!line.empty() && fields.size() < kFields) fields.push_back(TakeField(line));
    if (fields.size() < kFields) return {};
    const std::string options = fields[0] + ' ' + std::string(line);
    // Finds a word inside longer ones too, which is why "tickcounter" has to rule out
    // "notickcounter" below.
    const auto has = [&options](std::string_view word) {
        return options.find(word) != options.npos;
    };

    LaunchCommandLine launch{fields[0], fields[1],
                             fields[2], ParseLeadingNumber(fields[3]) != 0,
                             fields[4], ParseLeadingNumber(fields[6])};
    launch.training_course = has("traincourse");
    launch.seats_by_number = has("nopilot");
    launch.sound_effects = !has("nosfx");
    launch.music = !has("nomusic");
    launch.voices = !has("novoice");
    launch.in_progress = has("inprogress");
    launch.new_net = has("newnet");
    launch.tick_counter = has("tickcounter") && !has("notickcounter");
    return launch;
}
