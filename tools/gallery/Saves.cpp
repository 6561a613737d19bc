#include "tools/gallery/Saves.h"

#include "framework/saving/game/SaveData.h"

static bool isLoading = false;

Engine::Routine LoadSaves() {
    isLoading = true;
    co_await Kelmar::Data::SaveData::LoadAsync();
    isLoading = false;
}

bool AreSavesLoading() { return isLoading; }
