/*
 * Checks reading, writing and editing text, and the log that collects repeated lines. The log
 * tests capture lines through a sink and silence the console meanwhile.
 */
#include "engine/base/log.h"
#include "engine/base/text.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <clocale>
#include <thread>

using namespace engine;
using testing::ElementsAre;

namespace {

TEST(Text, NumberFormatIgnoresLocale) {
  // German writes fractions with a comma, yet "2.5" must still be read and "2,5" refused. If this
  // locale is not installed, the call changes nothing.
  std::setlocale(LC_ALL, "de_DE.UTF-8");
  const std::pair<const char*, std::optional<float>> floats[] = {
      {"2.5", 2.5f}, {" -1e3 ", -1000.0f}, {"+.5", 0.5f}, {"1e-60", 0.0f}, {"1e60", {}}, {"2,5", {}},
      {"nan", {}},   {"inf", {}},          {"", {}},      {"1 2", {}},     {"+-1", {}},  {"0x1p3", {}}};
  for (const auto& [text, value] : floats) EXPECT_EQ(parseFloat(text), value) << text;
  const std::pair<const char*, std::optional<int>> ints[] = {
      {"-12", -12}, {" +7", 7}, {"2147483647", 2147483647}, {"2147483648", {}}, {"5.0", {}}, {"x", {}}};
  for (const auto& [text, value] : ints) EXPECT_EQ(parseInt(text), value) << text;
  EXPECT_EQ(toText(0.1f), "0.1");
  EXPECT_EQ(toFixed(1234.567, 1), "1234.6");
  std::setlocale(LC_ALL, "C");
}

TEST(Text, FormatsSplitsReplacesAndTrims) {
  // Placeholders without an argument and a lone brace stay as they are.
  EXPECT_EQ(formatText("{1} of {0}{0}, {2} {x} {", 3, "a"), "a of 33, {2} {x} {");
  EXPECT_THAT(split("a,,b,", ','), ElementsAre("a", "", "b", ""));
  // Inserted text is not searched again, or this would never end.
  EXPECT_EQ(replaced("aXXbX", "X", "XY"), "aXYXYbXY");
  EXPECT_EQ(trimmed(" \r\n a b\t"), "a b");
}

TEST(Logging, RepeatedLinesAreCountedOncePerSecond) {
  logToConsole(false);
  std::vector<std::string> lines;
  const int logSinkId = addLogSink([&](Log, std::string_view line) { lines.emplace_back(line); });
  for (int i = 0; i < 5; ++i) log(Log::Error, "again");
  // Joining at once fixes the order of the lines.
  std::thread([] { log(Log::Warning, "other"); }).join();
  std::this_thread::sleep_for(std::chrono::milliseconds(1010));
  // The first line went out at once and four were held back. With this one, five are reported
  // together.
  log(Log::Error, "again");
  // The exception ends in guarded, which logs its owner, type and message and returns false.
  EXPECT_FALSE(guarded("the owner", [] { throw std::runtime_error("fault"); }));
  removeLogSink(logSinkId);
  logToConsole(true);
  EXPECT_THAT(lines, ElementsAre("again", "other", "again (5 times)", "the owner: std::runtime_error: fault"));
}

} // namespace
