// The numbers of those texts in data/fronttxt.src that several of the menus' files use. A text that
// only one file needs is named in that file.
#pragma once

// Labels and tooltips of buttons.
inline constexpr int kTextReview = 1;  // also the heading of the craft review
inline constexpr int kTextCancel = 19;
inline constexpr int kTextFly = 200;
inline constexpr int kTextFinished = 206;
inline constexpr int kTextGoOn = 212;
inline constexpr int kTextAssignAtRandom = 214;
inline constexpr int kTextClearPlaces = 215;
inline constexpr int kTextBreakOff = 216;
inline constexpr int kTextHome = 258;
inline constexpr int kTextToSetup = 260;
inline constexpr int kTextToTeams = 261;
inline constexpr int kTextToGroups = 475;
inline constexpr int kTextOk = 523;
inline constexpr int kTextBack = 569;
inline constexpr int kTextToCraft = 667;

// Questions for AskToConfirm. Each is the first of three lines.
inline constexpr int kTextAskLeaveGame = 555;
inline constexpr int kTextAskEndForAll = 558;
inline constexpr int kTextAskLeaveTournament = 678;
inline constexpr int kTextAskLeaveBattle = 681;
inline constexpr int kTextAskBackToSetup = 752;
inline constexpr int kTextAskLeaveCampaign = 779;

// Words, headings and notices.
inline constexpr int kTextCraftNames = 21;  // one for each craft code from here on
inline constexpr int kTextAboutMission = 192;
inline constexpr int kTextPlayers = 201;
inline constexpr int kTextTeam = 217;
inline constexpr int kTextOffOn = 236;  // "Off"; the next one is "On"
inline constexpr int kTextFlightStatistics = 311;
inline constexpr int kTextYourResult = 312;
inline constexpr int kTextBattleResults = 314;
inline constexpr int kTextTournamentStandings = 315;
inline constexpr int kTextFirstPlace = 318;  // the other places follow
inline constexpr int kTextOf = 335;
inline constexpr int kTextMissions = 340;
inline constexpr int kTextKelmarinWins = 342;
inline constexpr int kTextTovanWins = 343;
inline constexpr int kTextNoWinner = 347;
inline constexpr int kTextPilotsByRank = 357;
inline constexpr int kTextAward = 377;
inline constexpr int kTextMeleeAward = 378;  // what the award is for: "Melee"
inline constexpr int kTextTournamentAward = 379;
inline constexpr int kTextMissionAward = 380;
inline constexpr int kTextBattleAward = 381;
inline constexpr int kTextAnd = 515;
inline constexpr int kTextHostHasEnded = 631;
inline constexpr int kTextOpeningLine = 671;
inline constexpr int kTextYouLead = 741;
inline constexpr int kTextNoSuchMission = 840;
