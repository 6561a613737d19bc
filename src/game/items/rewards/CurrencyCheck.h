#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Kelmar::Rewards {

// Content check: every currency has a skin, and every currency that is used in a price has a bar on the screen. The player can only spend
// money that has arrived in its bar.
void CheckCurrencies(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Kelmar::Rewards
