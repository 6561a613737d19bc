#pragma once
#include <filesystem>

namespace Engine {

std::filesystem::path ProgramFolder();  // where the program's own file stands; its content lies beside it

}  // namespace Engine
