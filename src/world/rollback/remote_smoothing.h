// How the craft of other players are shown when their inputs are not predicted: on the way that
// they were on, drawn gently toward their true place. Only while the views are drawn.
#pragma once

void ClearRemoteStates();
void RecordRemoteStates();
void ExtrapolateRemoteCraft();
