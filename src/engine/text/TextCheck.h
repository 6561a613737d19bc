#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;

// Content check for the texts of all languages. Compares their terms and parameters with the English texts, and checks the inline sprites,
// the characters and the space in the glyph atlas.
void CheckTexts(std::vector<std::string>& errors);

// Content check for the terms of an object. Reports unknown terms in LocalizedStrings and in the term of a Localize component. A value that
// contains a space or no "/" is a literal text and is not reported.
void CheckTerms(const Object& object, std::vector<std::string>& errors);

// Reports the term if it is unknown.
void CheckTerm(const std::string& term, std::vector<std::string>& errors);

}  // namespace Engine
