#pragma once
#include "engine/core/Routine.h"

// Loads the player's saves. The gallery stops the game time meanwhile, so that pictures do not depend on the speed of the disk.
Engine::Routine LoadSaves();
bool AreSavesLoading();
