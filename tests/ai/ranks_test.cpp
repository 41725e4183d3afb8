/*
 * Plays short melee missions between two three-craft groups and counts how often the better rank
 * wins. FindWinner writes the mission text, starts it with a seed and reads the winner from the
 * story's events. The test then swaps the ranks between the sides, so an advantage of one side
 * cannot pass for skill.
 */
#include "support/computer_pilots.h"

namespace {

class Ranks : public ComputerPilots {
protected:
    // Two flights in equal craft fly at each other; the one that is left has won.
    static std::string FindWinner(const std::string& left_rank, const std::string& right_rank,
                                  int seed)
    {
        const std::string order = "craft Quoin 3\norder attack\ntarget team ";
        StartPilots("[mission]\ntype melee\n[group Left]\n" + order +
                        "1\nstart -300 0\nway1 0 0\n" + "rank " + left_rank +
                        "\n[group Right]\nteam 1\nside tovan\n" + order +
                        "0\nstart 300 0\nway1 0 0\nrank " + right_rank,
                    seed);
        FlightStory story;
        for (int seconds = 0; seconds < 600; seconds += 5) {
            story.Fly(5);
            // The 3 repeats the craft count in order; change both together.
            if (story.Count("Right destroyed") == 3) return "Left";
            if (story.Count("Left destroyed") == 3) return "Right";
        }
        // Undecided after 600 seconds, which counts as no win.
        return "nobody";
    }
};

TEST_F(Ranks, LetAcesBeatNovicesInEqualCraft)
{
    int won = 0;
    for (int seed = 1; seed <= 10; ++seed) {
        won += FindWinner("ace", "novice", seed) == "Left";
        won += FindWinner("novice", "ace", seed + 10) == "Right";
    }
    EXPECT_GE(won, 16);
}

}  // namespace
