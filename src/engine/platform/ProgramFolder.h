#pragma once
#include <filesystem>

namespace Engine {

std::filesystem::path ProgramFolder();  // contains the executable; the current folder if this is unknown

}  // namespace Engine
