// The orders of the plan language. At every decision a pilot asks the orders of the plan from top
// to bottom. The answer says whether to go on with the plan that stands after the order. Many
// orders also act when they are asked. Beside each stands when its answer is yes.
#pragma once

#include "ai/ai_context.h"

// threat_orders.cpp
bool UnderAttackOrder(AiContext& ai);    // never; dodges who threatens the craft
bool AvoidHitOrder(AiContext& ai);       // never; the same during an attack run
bool OnTailOrder(AiContext& ai);         // never; dodges an attacker who is behind
bool StillAttackOrder(AiContext& ai);    // the threat that it dodges has gone
bool AvoidStarshipOrder(AiContext& ai);  // it has flown round what was in its way

// target_orders.cpp
bool WaitRunOrder(AiContext& ai);         // near enough to begin a run at the target
bool BreakOffOrder(AiContext& ai);        // the target is gone, or disabled as ordered
bool EvasiveOrder(AiContext& ai);         // a player has told it to let the target go
bool NewTargetOrder(AiContext& ai);       // never; takes the target that a player has named
bool CoverLeaderOrder(AiContext& ai);     // takes a craft that attacks the leader
bool FollowLeadAtkOrder(AiContext& ai);   // takes one of the group that the leader attacks
bool AbortAtkOrder(AiContext& ai);        // as hurt as the abort condition says
bool ScanForTargetOrder(AiContext& ai);   // takes a target by the mission order
bool CheckEscortOrder(AiContext& ai);     // never; chooses the group to escort
bool EscortTargetOrder(AiContext& ai);    // takes a craft that attacks the escorted group
bool LookForDisableOrder(AiContext& ai);  // takes a craft to board
bool ReturnBoardOrder(AiContext& ai);     // near the target point
bool NearTargetOrder(AiContext& ai);      // the same, but not while it turns away after a run

// gun_orders.cpp
bool FighterShootOrder(AiContext& ai);       // never; fires guns and warheads at the target
bool GunnerSelfDefenseOrder(AiContext& ai);  // never; aims turrets at attackers
bool GunnerOffenseOrder(AiContext& ai);      // never; aims turrets by the mission order

// warheads.cpp
bool RocketsOnBoardOrder(AiContext& ai);  // has warheads that are worth firing at the target
bool MissileDefenseOrder(AiContext& ai);  // never; launchers answer warheads and attackers

// mission_orders.cpp
bool CompleteGoHomeOrder(AiContext& ai);    // all mission orders are done
bool CompleteGoOtherOrder(AiContext& ai);   // this one is done, or the signal came: takes the next
bool CompleteFollowOrder(AiContext& ai);    // the leader has gone on to another one: takes it too
bool OrderSwitchOrder(AiContext& ai);       // an earlier one has targets again: takes it back
bool WaitGoOtherOrder(AiContext& ai);       // a later one is against escorts or attackers: takes it
bool StopGoHomeOrder(AiContext& ai);        // the group's time is up
bool LeaderDeadOrder(AiContext& ai);        // the leader is lost: leads in his place
bool LeaderGoHomeOrder(AiContext& ai);      // the leader goes home
bool WaitForAllReturnOrder(AiContext& ai);  // all craft that land here are back
bool WaitForAllCreateOrder(AiContext& ai);  // all craft that start from here have started
bool KillSelfOrder(AiContext& ai);          // never; sets the time at which the craft blows up

// leaving.cpp
bool FlyHomeOrder(AiContext& ai);          // at the mouth of the mother ship's hangar
bool EnterHangarOrder(AiContext& ai);      // the mother ship is gone; else docks with it
bool HyperspaceOrder(AiContext& ai);       // may jump home; a wingman jumps when his leader does
bool CheckHyperOrder(AiContext& ai);       // has a mother ship
bool MothershipOrder(AiContext& ai);       // the leader flies to the home point, not to a ship
bool AbortMotherWaitOrder(AiContext& ai);  // no mother ship will come, and it can jump

// boarding.cpp
bool AbortBoardOrder(AiContext& ai);    // the other craft is gone, or moves away
bool AwaitBoardOrder(AiContext& ai);    // never; counts boardings, starts systems after the last
bool MakeDisabledOrder(AiContext& ai);  // never; stops all systems

// drop_off.cpp
bool DropOffDestOrder(AiContext& ai);  // at the place where it delivers
