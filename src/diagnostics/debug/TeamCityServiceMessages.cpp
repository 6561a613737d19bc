#include "diagnostics/debug/TeamCityServiceMessages.h"

#include <array>
#include <cstdio>
#include <initializer_list>

namespace Orvik::BuildHelper::Utils {

namespace {

struct Attribute {
    std::string_view Name;
    std::optional<std::string_view> Value;  // if nullopt, the attribute is left out of the message
};

std::string Quoted(std::string_view text) { return '\'' + TeamCityServiceMessages::ReformatText(text) + '\''; }

void WriteMessage(const std::string& content) {
    const std::string line = "##teamcity[" + content + "]\n";
    std::fputs(line.c_str(), stdout);
    std::fflush(stdout);
}
void WriteAttributes(std::string_view messageName, std::initializer_list<Attribute> attributes) {
    std::string content(messageName);
    for (const Attribute& attribute : attributes)
        if (attribute.Value) content += ' ' + std::string(attribute.Name) + '=' + Quoted(*attribute.Value);
    WriteMessage(content);
}
void WriteSingleValue(std::string_view messageName, std::string_view value) {
    WriteMessage(std::string(messageName) + ' ' + Quoted(value));
}

}  // namespace

void TeamCityServiceMessages::MessageLog(std::string_view text, ServiceMessageLogType messageType) {
    static constexpr std::array<std::string_view, 3> statusNames = {"NORMAL", "WARNING", "FAILURE"};
    WriteAttributes("message", {{"text", text}, {"status", statusNames.at(static_cast<std::size_t>(messageType))}});
}
void TeamCityServiceMessages::MessageException(const std::exception& exception) {
    WriteAttributes("message", {{"text", exception.what()}, {"errorDetails", ""}, {"status", "ERROR"}});
}
void TeamCityServiceMessages::MessageProgressSingle(std::string_view message) { WriteSingleValue("progressMessage", message); }
void TeamCityServiceMessages::BeginMessageProgress(std::string_view message) { WriteSingleValue("progressStart", message); }
void TeamCityServiceMessages::EndMessageProgress(std::string_view message) { WriteSingleValue("progressFinish", message); }
void TeamCityServiceMessages::BeginMessageBlock(std::string_view name, std::optional<std::string_view> description) {
    WriteAttributes("blockOpened", {{"name", name}, {"description", description}});
}
void TeamCityServiceMessages::EndMessageBlock(std::string_view name) { WriteAttributes("blockClosed", {{"name", name}}); }
void TeamCityServiceMessages::MessageBuildStop(std::string_view comment, bool reAddToQueue) {
    WriteAttributes("buildStop", {{"comment", comment}, {"readdToQueue", reAddToQueue ? "true" : "false"}});
}
void TeamCityServiceMessages::MessageBuildProblem(std::string_view description, std::optional<std::string_view> identity) {
    WriteAttributes("buildProblem", {{"description", description}, {"identity", identity}});
}
void TeamCityServiceMessages::MessageSetParameter(std::string_view name, std::string_view value, ParameterType parameterType) {
    static constexpr std::array<std::string_view, 3> namePrefixes = {"", "env.", "system."};
    const std::string fullName = std::string(namePrefixes.at(static_cast<std::size_t>(parameterType))) + std::string(name);
    WriteAttributes("setParameter", {{"name", fullName}, {"value", value}});
}

std::string TeamCityServiceMessages::ReformatText(std::string_view text) {
    std::string result;
    for (const char character : text) {
        switch (character) {
            case '\n':
                result += "|n";
                break;
            case '\r':
                result += "|r";
                break;
            case '\\':
                result += '|';  // replaces the backslash
                break;
            case '|':
            case '\'':
            case '[':
            case ']':
                result += {'|', character};
                break;
            default:
                result += character;
        }
    }
    return result;
}

}  // namespace Orvik::BuildHelper::Utils
