#pragma once
#include <string>
#include <vector>

namespace Engine {
class Object;

// For the content check: reports terms that are missing in a language or have other parameters there, characters that no font has, and
// unknown inline sprites.
void CheckTexts(std::vector<std::string>& errors);

// For the content check: reports unknown terms in the fields of an object. Such a field may also contain a literal text, which is
// recognised by a space or by the lack of a "/".
void CheckTerms(const Object& object, std::vector<std::string>& errors);
void CheckTerm(const std::string& term, std::vector<std::string>& errors);  // for a field that always contains a term

}  // namespace Engine
