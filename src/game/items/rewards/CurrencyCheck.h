#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Kelmar::Rewards {

// Part of the check of all content: a currency has a skin, and one that things cost has a bar. What no bar shows never arrives for the
// player, and he cannot spend it.
void CheckCurrencies(const Engine::Object& object, std::vector<std::string>& faults);

}  // namespace Kelmar::Rewards
