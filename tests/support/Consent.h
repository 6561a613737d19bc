#pragma once

// Saves the answers of a player who accepted everything at an earlier start. Without them, the game asks at its start and waits.
void GrantAllConsents();
