// What the platform layer will do once it exists.
#include "platform/files.h"

bool platform::WriteFile(std::string_view, std::span<const std::uint8_t>)
{
    return false;
}
