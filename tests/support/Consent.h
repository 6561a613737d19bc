#pragma once

void GrantAllConsents();  // as a player who was asked at an earlier start; else the game waits for his answers
