/*
 * Checks the flight's player table for someone who flies without a session, and that a seat
 * belongs to whoever's id stands in pilot.slots.
 */
#include "net/player_table.h"

#include <gtest/gtest.h>

#include "profile/pilot_record.h"

namespace {

TEST(PlayerTable, HoldsThePlayerWhoFliesAlone)
{
    ASSERT_TRUE(
        TakeOverNetwork({.launch_text = "seat", .pilot_name = "A name far too long for it"}));
    EXPECT_EQ(GetNetPlayerCount(), 1);
    EXPECT_EQ(FindNetPlayer(GetLocalPlayerId()), 0);
    EXPECT_EQ(FindNetPlayer(77), kMostNetPlayers);
    // Names are cut to 15 characters, here just after the blank.
    EXPECT_EQ(GetNetPlayerName(0), "A name far too ");
    EXPECT_EQ(GetNetPlayerName(1), "");
    EXPECT_TRUE(IsNetHost());

    GiveBackNetwork();
    EXPECT_TRUE(GetNetPlayerTable().empty());
    // The table is empty, yet the count stays at one.
    EXPECT_EQ(GetNetPlayerCount(), 1);
}

TEST(PlayerTable, KnowsWhoHasASeat)
{
    pilot = {};
    EXPECT_FALSE(HasMissionSeat(0));  // an empty seat is nobody's
    pilot.slots[5].player_id = 77;
    EXPECT_TRUE(HasMissionSeat(77));
    pilot = {};
}

}  // namespace
