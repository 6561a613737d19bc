#pragma once
#include "engine/core/Routine.h"

Engine::Routine LoadSaves();

// The gallery stops the game time while saves are loading, so that the speed of the disk does not affect the pictures.
bool AreSavesLoading();
