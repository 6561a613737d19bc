#pragma once
#include "engine/core/Routine.h"

// Loads the player's saves. Meanwhile the scene's time stands still, so that a picture does not depend on how quick the disk is.
Engine::Routine LoadSaves();
bool AreSavesLoading();
