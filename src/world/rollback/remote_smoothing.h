// How the craft of other players are shown when their inputs are not predicted: they fly on as they
// did, and are drawn gently toward their true places. This lasts only while views are drawn.
#pragma once

void ClearRemoteStates();
// Before the views are drawn: puts the craft where they are to be seen.
void DisplaceRemoteCraft();
// Afterwards: notes where they were seen, and puts them back to their true places.
void PutRemoteCraftBack();
