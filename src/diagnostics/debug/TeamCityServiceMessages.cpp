#include "diagnostics/debug/TeamCityServiceMessages.h"

#include <array>
#include <cstdio>
#include <initializer_list>

namespace Orvik::BuildHelper::Utils {

namespace {

struct Attribute {
    std::string_view Name;                  // empty if the message consists of a single value
    std::optional<std::string_view> Value;  // an attribute without a value is left out
};

void Write(std::string_view message, std::initializer_list<Attribute> attributes) {
    std::string line = "##teamcity[" + std::string(message);
    for (const Attribute& attribute : attributes) {
        if (!attribute.Value) continue;
        line += ' ';
        if (!attribute.Name.empty()) line += std::string(attribute.Name) + '=';
        line += '\'' + TeamCityServiceMessages::ReformatText(*attribute.Value) + '\'';
    }
    line += "]\n";
    std::fputs(line.c_str(), stdout);
    std::fflush(stdout);
}

template <class E, std::size_t N> std::string_view NameOf(E value, const std::array<std::string_view, N>& names) {
    return names.at(static_cast<std::size_t>(value));
}

}  // namespace

void TeamCityServiceMessages::MessageLog(std::string_view text, ServiceMessageLogType messageType) {
    Write("message", {{"text", text}, {"status", NameOf(messageType, std::array<std::string_view, 3>{"NORMAL", "WARNING", "FAILURE"})}});
}
void TeamCityServiceMessages::MessageException(const std::exception& exception) {
    Write("message", {{"text", exception.what()}, {"errorDetails", ""}, {"status", "ERROR"}});
}
void TeamCityServiceMessages::MessageProgressSingle(std::string_view message) { Write("progressMessage", {{{}, message}}); }
void TeamCityServiceMessages::BeginMessageProgress(std::string_view message) { Write("progressStart", {{{}, message}}); }
void TeamCityServiceMessages::EndMessageProgress(std::string_view message) { Write("progressFinish", {{{}, message}}); }
void TeamCityServiceMessages::BeginMessageBlock(std::string_view name, std::optional<std::string_view> description) {
    Write("blockOpened", {{"name", name}, {"description", description}});
}
void TeamCityServiceMessages::EndMessageBlock(std::string_view name) { Write("blockClosed", {{"name", name}}); }
void TeamCityServiceMessages::MessageBuildStop(std::string_view comment, bool reAddToQueue) {
    Write("buildStop", {{"comment", comment}, {"readdToQueue", reAddToQueue ? "true" : "false"}});
}
void TeamCityServiceMessages::MessageBuildProblem(std::string_view description, std::optional<std::string_view> identity) {
    Write("buildProblem", {{"description", description}, {"identity", identity}});
}
void TeamCityServiceMessages::MessageSetParameter(std::string_view name, std::string_view value, ParameterType parameterType) {
    const std::string fullName(NameOf(parameterType, std::array<std::string_view, 3>{"", "env.", "system."}));
    Write("setParameter", {{"name", fullName + std::string(name)}, {"value", value}});
}

std::string TeamCityServiceMessages::ReformatText(std::string_view text) {
    std::string result;
    for (const char letter : text) {
        if (letter == '\n')
            result += "|n";
        else if (letter == '\r')
            result += "|r";
        else if (letter == '\\')
            result += '|';
        else if (std::string_view("|'[]").find(letter) != std::string_view::npos)
            result += {'|', letter};
        else
            result += letter;
    }
    return result;
}

}  // namespace Orvik::BuildHelper::Utils
