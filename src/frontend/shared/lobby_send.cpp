/*
 * Packs the host's game options, a fresh random seed and some further settings into one message
 * and sends it to one player or to all.
 */
#include "frontend/shared/lobby_send.h"

#include "frontend/ui/front_shell.h"
#include "profile/settings.h"

void SendGameOptions(std::int32_t to)
{
    if (!IsLobbyHost()) return;
    const std::int32_t seed = FrontRand();
    if (to == kToAll) settings.random_seed = seed;  // who asks alone only looks at the game
    ByteWriter bytes;
    bytes.Write(LobbyMessage::GameOptions);
    // The options are taken byte by byte and each is widened to a 32-bit number, like the values
    // after them.
    for (const std::uint8_t option : LoadArray<std::uint8_t, sizeof(GameOptions)>(&settings.game))
        bytes.Write(std::int32_t{option});
    for (const std::int32_t value :
         {seed, std::int32_t{settings.async_flag}, std::int32_t{settings.ai_opponents},
          std::int32_t{settings.server_update_rate}, std::int32_t{settings.combat_balance},
          std::int32_t{settings.continue_stored}})
        bytes.Write(value);
    SendFrontNetMessage(to, bytes.Bytes());
}
