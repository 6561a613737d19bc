#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;

// Parts of the check of all content. Every term exists in every language with the same parameters, the font has every character,
// every inline sprite exists.
void CheckTexts(std::vector<std::string>& faults);

// What refers to a term refers to a known one. A literal text in its place is meant: it has blanks or no "/".
void CheckTerms(const Object& object, std::vector<std::string>& faults);
void CheckTerm(const std::string& term, std::vector<std::string>& faults);  // surely one

}  // namespace Engine
