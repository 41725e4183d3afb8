/*
 * Translates between a type of sequence and the type of its member missions through one table.
 */
#include "frontend/game/sequences.h"

namespace {

struct SequenceType {
    GameType::Code sequence, member;
};
constexpr SequenceType kSequences[] = {{GameType::Tournament, GameType::Melee},
                                       {GameType::Battle, GameType::Combat},
                                       {GameType::Campaign, GameType::Training}};

}  // namespace

bool IsSequence(std::int32_t game_type)
{
    // GetMemberType hands back a type it doesn't find: Battle gives Combat and is a sequence,
    // Combat gives Combat and is not.
    return GetMemberType(game_type) != game_type;
}

std::int32_t GetMemberType(std::int32_t sequence)
{
    for (const SequenceType& type : kSequences)
        if (type.sequence == sequence) return type.member;
    return sequence;
}

std::int32_t GetSequenceType(std::int32_t member)
{
    for (const SequenceType& type : kSequences)
        if (type.member == member) return type.sequence;
    return member;
}

bool IsMemberOf(GameType::Code sequence)
{
    // With the flag off, a Combat mission stands alone and doesn't count as part of a Battle.
    return pilot.selection.sequence_flag && GetMemberType(sequence) == pilot.selection.game_type;
}
