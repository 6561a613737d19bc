#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>

#include "diagnostics/debug/ErrorContext.h"
#include "diagnostics/debug/ParamPickList.h"
#include "diagnostics/debug/TeamCityServiceMessages.h"

using namespace Orvik::BuildHelper::Utils;

TEST(BuildServer, ReceivesOneLineForEachMessage) {
    using Messages = TeamCityServiceMessages;
    const std::pair<std::function<void()>, std::string> messages[] = {
        {[] { Messages::MessageLog("it's [done] a|b"); }, "message text='it|'s |[done|] a||b' status='NORMAL'"},
        {[] { Messages::MessageLog("one\r\ntwo", ServiceMessageLogType::Warning); }, "message text='one|r|ntwo' status='WARNING'"},
        {[] { Messages::MessageLog("typed \\n", ServiceMessageLogType::Failure); }, "message text='typed |n' status='FAILURE'"},
        {[] { Messages::MessageException(std::runtime_error("no disk")); }, "message text='no disk' errorDetails='' status='ERROR'"},
        {[] { Messages::MessageProgressSingle("half"); }, "progressMessage 'half'"},
        {[] { Messages::BeginMessageProgress("links"); }, "progressStart 'links'"},
        {[] { Messages::EndMessageProgress("links"); }, "progressFinish 'links'"},
        {[] { Messages::BeginMessageBlock("tests"); }, "blockOpened name='tests'"},
        {[] { Messages::BeginMessageBlock("tests", ""); }, "blockOpened name='tests' description=''"},
        {[] { Messages::EndMessageBlock("tests"); }, "blockClosed name='tests'"},
        {[] { Messages::MessageBuildStop("late", /*readdToQueue=*/true); }, "buildStop comment='late' readdToQueue='true'"},
        {[] { Messages::MessageBuildProblem("broken", "id7"); }, "buildProblem description='broken' identity='id7'"},
        {[] { Messages::MessageSetParameter("a", "1"); }, "setParameter name='a' value='1'"},
        {[] { Messages::MessageSetParameter("a", "1", ParameterType::EnvironmentVariable); }, "setParameter name='env.a' value='1'"},
        {[] { Messages::MessageSetParameter("a", "1", ParameterType::SystemProperty); }, "setParameter name='system.a' value='1'"}};
    for (const auto& [sendMessage, expectedText] : messages) {
        testing::internal::CaptureStdout();
        sendMessage();
        EXPECT_EQ(testing::internal::GetCapturedStdout(), "##teamcity[" + expectedText + "]\n");
    }
}

TEST(ErrorContext, ReturnsTheCollectedIndicesOnce) {
    Kelmar::Testing::ErrorContext context;
    for (const int index : {3, 7, 12}) context.AddIndex(index);
    std::string indices;
    EXPECT_TRUE(context.TryFlushIndicesBuffer(indices));
    EXPECT_EQ(indices, "3, 7, 12");
    EXPECT_FALSE(context.TryFlushIndicesBuffer(indices));
}

TEST(ParamPickList, IgnoresInvalidIndices) {
    Orvik::Debugging::Cheats::ParamPickList<float> speeds;
    speeds.AddParam("slow", 0.5f);
    speeds.AddParam("fast", 2);
    speeds.Pick(1);  // does nothing, because there is no callback yet
    std::vector<float> picked;
    speeds.OnParamPicked = [&](float speed) { picked.push_back(speed); };
    for (const int index : {1, -1, 2, 0}) speeds.Pick(index);
    EXPECT_EQ(picked, (std::vector<float>{2, 0.5f}));
    EXPECT_EQ(speeds.ButtonNames(), (std::vector<std::string>{"slow", "fast"}));
}
