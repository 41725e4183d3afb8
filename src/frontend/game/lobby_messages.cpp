/*
 * Packs the options of a game into one message for other machines and shows session faults as
 * notices.
 */
#include "frontend/game/lobby_messages.h"

#include "frontend/ui/front_shell.h"
#include "frontend/ui/screen_parts.h"
#include "net/reports.h"
#include "profile/settings.h"

void SendGameOptions(std::int32_t to)
{
    ByteWriter bytes;
    bytes.Write(LobbyMessage::GameOptions);
    // Each byte of GameOptions is widened to 32 bits, so the reader must take them, and the six
    // values after them, in this order and size.
    for (const std::uint8_t option : LoadArray<std::uint8_t, sizeof(GameOptions)>(&settings.game))
        bytes.Write(std::int32_t{option});
    for (const std::int32_t value :
         {std::int32_t{FrontRand()}, std::int32_t{settings.async_flag},
          std::int32_t{settings.ai_opponents}, std::int32_t{settings.server_update_rate},
          std::int32_t{settings.combat_balance}, std::int32_t{settings.continue_stored}})
        bytes.Write(value);
    SendFrontNetMessage(to, bytes.Bytes());
}

void ReportSessionFault(std::string_view text)
{
    NoticeBox(text);
}
