#pragma once

// Saves that the player has accepted the terms of service and personalised adverts. Without these saved answers, the game asks for both at
// its start and waits.
void GrantAllConsents();
