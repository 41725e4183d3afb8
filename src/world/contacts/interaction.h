// Each step, the pairs whose time has come are tested against each other, and what a contact does
// depends on who meets whom.
#pragma once

void UpdateContacts();
