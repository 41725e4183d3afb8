// The talk beside a game's screens. The host keeps what was said for those who come later.
#pragma once

#include <cstdint>
#include <span>

void DoChatPanel(int frame);
void AddChatLine(std::int32_t from, std::span<const std::uint8_t> line);
void SendChatHistory(std::int32_t to);
bool TakeChatHistory(std::int32_t piece, std::span<const std::uint8_t> text);
