// The orders of the plan language. At every decision a pilot asks the orders of the plan from top
// to bottom. The answer says whether to go on with the plan that stands after the order. Many
// orders also act when they are asked, whatever they answer.
#pragma once

#include "ai/ai_context.h"

// threat_orders.cpp
bool UnderAttackOrder(AiContext& ai);
bool AvoidHitOrder(AiContext& ai);
bool OnTailOrder(AiContext& ai);
bool StillAttackOrder(AiContext& ai);
bool AvoidStarshipOrder(AiContext& ai);

// target_orders.cpp
bool WaitRunOrder(AiContext& ai);
bool BreakOffOrder(AiContext& ai);
bool EvasiveOrder(AiContext& ai);
bool NewTargetOrder(AiContext& ai);
bool CoverLeaderOrder(AiContext& ai);
bool FollowLeadAtkOrder(AiContext& ai);
bool AbortAtkOrder(AiContext& ai);
bool ScanForTargetOrder(AiContext& ai);
bool CheckEscortOrder(AiContext& ai);
bool EscortTargetOrder(AiContext& ai);
bool LookForDisableOrder(AiContext& ai);
bool ReturnBoardOrder(AiContext& ai);
bool NearTargetOrder(AiContext& ai);

// gun_orders.cpp
bool FighterShootOrder(AiContext& ai);
bool GunnerSelfDefenseOrder(AiContext& ai);
bool GunnerOffenseOrder(AiContext& ai);

// warheads.cpp
bool RocketsOnBoardOrder(AiContext& ai);
bool MissileDefenseOrder(AiContext& ai);

// mission_orders.cpp
bool CompleteGoHomeOrder(AiContext& ai);
bool CompleteGoOtherOrder(AiContext& ai);
bool CompleteFollowOrder(AiContext& ai);
bool OrderSwitchOrder(AiContext& ai);
bool WaitGoOtherOrder(AiContext& ai);
bool StopGoHomeOrder(AiContext& ai);
bool LeaderDeadOrder(AiContext& ai);
bool LeaderGoHomeOrder(AiContext& ai);
bool WaitForAllReturnOrder(AiContext& ai);
bool WaitForAllCreateOrder(AiContext& ai);
bool KillSelfOrder(AiContext& ai);

// leaving.cpp
bool FlyHomeOrder(AiContext& ai);
bool EnterHangarOrder(AiContext& ai);
bool HyperspaceOrder(AiContext& ai);
bool CheckHyperOrder(AiContext& ai);
bool MothershipOrder(AiContext& ai);
bool AbortMotherWaitOrder(AiContext& ai);

// boarding.cpp
bool AbortBoardOrder(AiContext& ai);
bool AwaitBoardOrder(AiContext& ai);
bool MakeDisabledOrder(AiContext& ai);

// drop_off.cpp
bool DropOffDestOrder(AiContext& ai);
