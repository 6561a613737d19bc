#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;
}

namespace Kelmar::Rewards {

// Checks that each currency has a skin, which contains its title and icons. If a price uses a currency, also checks that there is a bar
// that shows the player's balance of this currency.
void CheckCurrencies(const Engine::Object& object, std::vector<std::string>& errors);

}  // namespace Kelmar::Rewards
