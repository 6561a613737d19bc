#pragma once
#include <filesystem>

namespace Engine {

std::filesystem::path ProgramFolder();  // the folder of the executable, which also holds the folder "content"

}  // namespace Engine
