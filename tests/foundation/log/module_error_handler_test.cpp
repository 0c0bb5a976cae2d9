/*
 * Checks how errors and warnings are collected apart, joined into text and merged, and that a
 * caught exception of whatever type gives some text.
 */
#include "foundation/log/module_error_handler.h"

#include <stdexcept>

#include <gtest/gtest.h>

using App::ModuleErrorHandler;

TEST(ModuleErrorHandler, JoinsErrorsBeforeWarnings) {
    ModuleErrorHandler messages;
    EXPECT_EQ(messages.GetErrorText(), "");
    // The line break between errors and warnings is there even if both are empty, as in "A\nB\n",
    // "\n", "W\n" below.
    EXPECT_EQ(messages.GetAllText(), "\n");

    messages.AddWarning("W");
    EXPECT_FALSE(messages.HasErrors());
    EXPECT_TRUE(messages.HasErrorsOrWarnings());
    messages.AppendErrors({"A", "B"});
    EXPECT_EQ(messages.GetErrorText(), "A\nB\n");
    EXPECT_EQ(messages.GetAllText(), "A\nB\n\nW\n");
    EXPECT_EQ(messages.GetAllMessages(), (std::vector<std::string>{"A", "B", "W"}));
}

TEST(ModuleErrorHandler, MergesAfterItsOwnMessages) {
    ModuleErrorHandler messages;
    messages.AddError("A");
    ModuleErrorHandler other;
    other.AddError("B");
    other.AddWarning("W");
    // With true the source is emptied after its messages have been taken over.
    messages.Merge(other, true);
    EXPECT_EQ(messages.GetAllText(), "A\nB\n\nW\n");
    EXPECT_FALSE(other.HasErrorsOrWarnings());

    // Merging with itself must neither lose nor double the messages when the source is to be
    // emptied; with false they are doubled.
    messages.Merge(messages, true);
    EXPECT_EQ(messages.GetAllText(), "A\nB\n\nW\n");
    messages.Merge(messages, false);
    EXPECT_EQ(messages.GetErrorText(), "A\nB\nA\nB\n");
}

TEST(CurrentExceptionText, IsNeverEmpty) {
    // The text is fetched inside the handler, since the current exception exists only there.
    const auto textOf = [](const auto &exception) {
        try {
            throw exception;
        } catch (...) {
            return App::CurrentExceptionText();
        }
    };
    EXPECT_EQ(textOf(std::runtime_error("disk gone")), "disk gone");
    EXPECT_EQ(textOf(std::string("tape gone")), "tape gone");
    EXPECT_NE(textOf(std::runtime_error("")), "");
    EXPECT_NE(textOf(42), "");
}
