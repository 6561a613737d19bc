#pragma once
#include <exception>
#include <optional>
#include <string>
#include <string_view>

namespace Orvik::BuildHelper::Utils {

enum class ServiceMessageLogType { Normal = 0, Warning = 1, Failure = 2 };
enum class ParameterType { ConfigurationParameter = 0, EnvironmentVariable = 1, SystemProperty = 2 };

// Reports the progress of a build to the build server, which reads the standard output of the build. Each function except ReformatText()
// writes one line.
struct TeamCityServiceMessages {
    static void MessageLog(std::string_view text, ServiceMessageLogType messageType = ServiceMessageLogType::Normal);
    static void MessageException(const std::exception& exception);  // sends no stack trace, because C++ exceptions have none
    static void MessageProgressSingle(std::string_view message);
    static void BeginMessageProgress(std::string_view message);
    static void EndMessageProgress(std::string_view message);
    static void BeginMessageBlock(std::string_view name, std::optional<std::string_view> description = {});
    static void EndMessageBlock(std::string_view name);
    static void MessageBuildStop(std::string_view comment, bool reAddToQueue = false);
    static void MessageBuildProblem(std::string_view description, std::optional<std::string_view> identity = {});
    static void MessageSetParameter(std::string_view name, std::string_view value,
                                    ParameterType parameterType = ParameterType::ConfigurationParameter);

    static std::string ReformatText(std::string_view text);  // replaces special characters, so that the text can be put between quotes
};

}  // namespace Orvik::BuildHelper::Utils
