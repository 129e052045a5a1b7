#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "FakeClient.h"
#include "metagame/Calls.h"
#include "protocol/default_answer.pb.h"
#include "protocol/default_args.pb.h"

namespace Skelder {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

constexpr RouteRules Queued{"queued", Sending::Queued, Failing::Handled};
constexpr RouteRules Lenient{"lenient", Sending::Queued, Failing::NotHandled};
constexpr RouteRules Aside{"aside", Sending::OffQueue, Failing::Handled};

struct QueueTest : testing::Test {
  void Add(const RouteRules& route, const std::string& name, std::function<void()> then = {}) {
    Queue->Request(
        route, name,
        [this, name, then](std::string_view answer) {
          if (answer == "unreadable") return false;
          Log.push_back(name);
          if (then) then();
          return true;
        },
        [this, name](const QuentaError& error) { Log.push_back(name + " failed" + error.Code); });
  }
  std::vector<std::string> Sent() const {
    std::vector<std::string> names;
    for (const auto& request : Client.Requests) names.push_back(request.Payload);
    return names;
  }

  FakeClient Client;
  std::unique_ptr<MetagameClientQueue> Queue = std::make_unique<MetagameClientQueue>(Client);
  std::vector<std::string> Log;
};

TEST_F(QueueTest, OneQueuedRequestIsOnItsWayAndOthersOvertakeIt) {
  Add(Queued, "1", [&] {
    EXPECT_THAT(Sent(), ElementsAre("1", "a")) << "the next one waits until this answer is dealt with";
    Add(Queued, "4");
  });
  Add(Queued, "2");
  Add(Queued, "3");
  Add(Aside, "a");
  EXPECT_THAT(Sent(), ElementsAre("1", "a"));
  for (size_t i : {1, 0, 2, 3, 4}) Client.Answer(i);
  EXPECT_THAT(Sent(), ElementsAre("1", "a", "2", "3", "4"));
  EXPECT_THAT(Log, ElementsAre("a", "1", "2", "3", "4"));
}

TEST_F(QueueTest, AFailureDropsTheConnectionAndWhatWasBuiltOnIt) {
  Add(Queued, "1");
  Add(Queued, "2");
  Add(Queued, "3");
  Add(Aside, "a");
  Client.Fail(0, "QZR-404");
  EXPECT_EQ(Client.Drops, 1);
  EXPECT_THAT(Log, ElementsAre("2 failed", "3 failed", "1 failedQZR-404"));
  Client.Fail(1, "YQV-500");
  EXPECT_EQ(Log.back(), "a failedYQV-500");

  Client.Reconnect();
  Queue->ResumeRequests();
  EXPECT_THAT(Sent(), ElementsAre("1", "a")) << "each has ended once, none runs again";
}

TEST_F(QueueTest, AFailureWithoutAReasonIsTriedAgain) {
  Add(Queued, "1");
  Add(Queued, "2");
  Add(Aside, "a");
  Client.Fail(0, "", "");
  Client.Fail(1, "", "");
  Client.Reconnect();
  Queue->ResumeRequests();
  EXPECT_THAT(Sent(), ElementsAre("1", "a", "1", "a"));
  Client.Answer(2);
  Client.Answer(3);
  Client.Answer(4);
  EXPECT_THAT(Log, ElementsAre("1 failed", "a failed", "1", "a", "2"));
}

TEST_F(QueueTest, WhatIsAskedBeforeTheReloadWaitsForItAndIsSentOnce) {
  Client.Disconnect();
  Add(Queued, "1");
  Add(Aside, "a");
  Client.Reconnect();
  Add(Queued, "2");
  Add(Aside, "b");
  EXPECT_THAT(Sent(), IsEmpty());
  Queue->ResumeRequests();
  Queue->ResumeRequests();
  EXPECT_THAT(Sent(), ElementsAre("1", "a", "b"));
  Client.Answer(0);
  Client.Answer(0);
  EXPECT_THAT(Sent(), ElementsAre("1", "a", "b", "2"))
      << "a second answer must not take the next one with it";
  EXPECT_THAT(Log, ElementsAre("1"));
}

TEST_F(QueueTest, ALenientFailureOnlyMovesOnWhileConnected) {
  Add(Lenient, "1");
  Add(Lenient, "2");
  Add(Queued, "change");
  Add(Lenient, "3");
  Client.Fail(0, "QZR-400");
  EXPECT_THAT(Sent(), ElementsAre("1", "2"));
  EXPECT_EQ(Client.Drops, 0);
  Client.Disconnect();
  Client.Fail(1, "YQV-500");
  EXPECT_THAT(Sent(), ElementsAre("1", "2"));
  Client.Reconnect();
  Queue->ResumeRequests();
  EXPECT_THAT(Sent(), ElementsAre("1", "2", "3")) << "the reload has taken the change back";
  EXPECT_THAT(Log, ElementsAre("1 failedQZR-400", "change failed", "2 failedYQV-500"));
}

TEST_F(QueueTest, AFailureOfAnOldConnectionLeavesTheNewOneAlone) {
  Add(Aside, "a");
  Client.Reconnect();
  Client.Fail(0, "YQV-500");
  EXPECT_EQ(Client.Drops, 0);
}

TEST_F(QueueTest, AnswersToNobodyAreHarmless) {
  Add(Queued, "1");
  Add(Queued, "2");
  Queue->ClearAllRequests();
  Client.Answer(0);
  EXPECT_THAT(Log, IsEmpty());
  Add(Queued, "3", [&] { Queue.reset(); });  // the answer restarts the whole game
  Client.Answer(1);
  Client.Answer(1);
  Client.Fail(1, "late");
  EXPECT_THAT(Log, ElementsAre("3"));
}

TEST_F(QueueTest, TheRoutesSayHowAnAnswerIsJudged) {
  const auto ask = [&](const auto& route) {
    Ask(
        *Queue, route, protos::DefaultArgs(), [&](const auto&) { Log.push_back("done"); },
        [&](const QuentaError& error) { Log.push_back("refused " + error.Code); });
  };
  protos::DefaultAnswer refusal;
  refusal.set_code("QZR-412");
  ask(Routes::ChangeName);
  EXPECT_TRUE(Client.Answer(0, refusal.SerializeAsString()));
  ask(Routes::UnlockAllItems);
  EXPECT_TRUE(Client.Answer(1, refusal.SerializeAsString()));
  ask(Routes::ChangeName);
  EXPECT_TRUE(Client.Answer(2, "")) << "an answer without a code is no success";
  EXPECT_EQ(Client.Drops, 0);
  ask(Routes::UnlockAllItems);
  EXPECT_TRUE(Client.Answer(3, "")) << "some answers never carry a code";
  ask(Routes::ChangeName);
  EXPECT_FALSE(Client.Answer(4, "\xFF\xFF")) << "left to the connection to fail";
  EXPECT_THAT(Log, ElementsAre("refused QZR-412", "refused QZR-412", "refused ", "done"));
}

}  // namespace
}  // namespace Skelder
