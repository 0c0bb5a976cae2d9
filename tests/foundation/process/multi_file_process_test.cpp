/*
 * Runs a MultiFileProcess over invented files and compares the complete order of its calls with a
 * list. FileRun names the files and drives the steps on the test's own thread, FileWork plays the
 * work on one file, and both write what is called into a shared Recorder. Tests steer the run
 * through that Recorder: its file names, its inputs and its onCall, which can throw out of a
 * recorded call. It is held by reference and must outlive the run.
 */
#include "foundation/process/multi_file_process.h"
#include "tests/support/temp_folder.h"

#include <functional>
#include <stdexcept>

#include <gtest/gtest.h>

namespace {

// Has three pieces to verify.
struct SkippedInput final : App::IInputFile {
    // True twice and false at the third call, which verifies the last piece.
    bool VerifyMore() override { return --pieces > 0; }
    // Damage shows just after the last piece, so whoever asks earlier is told that the input is
    // fine.
    bool Failed() const override { return isDamaged && pieces <= 0; }
    std::string ErrorText() const override { return "damaged"; }

    bool isDamaged = false;
    int pieces = 3;
};

// Each file takes two steps over bytes 100 to 300. `onCall` sees every call first and may throw; a file named "refused"
// can't be begun.
struct Recorder {
    std::vector<std::string> files;
    std::function<void(const std::string &)> onCall = [](const std::string &) {};
    std::vector<std::string> calls;
    std::vector<App::IInputFile *> inputs;
    bool endedFinished = false;

    // Notes the call before onCall may throw, so the call that failed is in the list as well.
    void Call(const std::string &call) {
        calls.push_back(call);
        onCall(call);
    }
};

class FileWork : public App::SingleFileProcess {
  public:
    explicit FileWork(Recorder &recorder) : recorder_(recorder) {}
    bool BeginFile() override {
        recorder_.Call("begin " + name);
        SetPosition(100);
        SetFileSize(300);
        return name != "refused";
    }
    // Goes from byte 100 to 200 and then 300, the file size, so the second step finishes the file.
    void StepFile() override {
        recorder_.Call("step " + name);
        SetPosition(GetPosition() + 100);
        if (GetPosition() == GetFileSize()) {
            SetFinished();
        }
    }
    std::vector<App::IInputFile *> Inputs() override { return recorder_.inputs; }
    void EndFile() override {
        // Tells by the word whether the file had already failed when it was ended, which is when
        // its output would have to go.
        recorder_.Call((Failed() ? "discard " : "end ") + name);
        // Separates a file that came to its end from one that was stopped before. It keeps its old
        // value if the call above throws.
        recorder_.endedFinished = IsFinished();
    }
    void AfterFile() override { recorder_.Call("after " + name); }

    std::string name;

  private:
    Recorder &recorder_;
};

// Finds out at the end of the file that something is wrong with it.
class FailingWork final : public FileWork {
  public:
    using FileWork::FileWork;
    void EndFile() override {
        // Comes before the base call, which then records "discard" instead of "end".
        SetFailed();
        FileWork::EndFile();
    }
};

class FileRun : public App::MultiFileProcess {
  public:
    explicit FileRun(Recorder &recorder) : FileRun(recorder, std::make_unique<FileWork>(recorder)) {}
    FileRun(Recorder &recorder, std::unique_ptr<FileWork> work)
        : MultiFileProcess(std::move(work)), recorder_(recorder) {}

    // As a worker thread drives it, at most `maxSteps`.
    void RunAll(int maxSteps = 100) {
        Begin();
        // Running out of steps stands for a cancel: End follows although the process hasn't
        // finished.
        for (int step = 0; step < maxSteps && !IsFinished(); ++step) {
            Step();
            percents.push_back(GetProgress().percent);
        }
        End();
    }

    std::vector<double> percents;
    bool ready = true;

  protected:
    bool Initialise() override { return ready; }
    void SetupFile(int index) override {
        // The cast holds because both constructors hand a FileWork to the base class. The same
        // object serves one file after the other and just gets a new name.
        static_cast<FileWork &>(FileProcess()).name = recorder_.files[static_cast<std::size_t>(index)];
    }
    // Asks for the current index inside the call, so a test also sees that it still points to the
    // file just finished.
    void OnFileFinished() override { recorder_.Call("finished " + InputFileName(CurrentFileIndex())); }
    void Finish() override { recorder_.Call("finish"); }
    std::string InputFileName(int index) const override { return recorder_.files[static_cast<std::size_t>(index)]; }
    int FileCount() const override { return static_cast<int>(recorder_.files.size()); }

  private:
    Recorder &recorder_;
};

using Calls = std::vector<std::string>;

} // namespace

TEST(MultiFileProcess, TakesEachFileThroughItsLife) {
    Recorder recorder{.files = {"a", "refused", "b"}};
    FileRun run(recorder);
    run.RunAll();
    EXPECT_EQ(recorder.calls, (Calls{"begin a", "step a", "step a", "end a", "after a", "finished a", "begin refused",
                                     "begin b", "step b", "step b", "end b", "after b", "finished b", "finish"}));
    // The refused file is neither completed nor an error; it is passed over after its begin.
    EXPECT_EQ(run.FilesCompleted(), 2);
    EXPECT_FALSE(run.HasErrors());
    // 33 for each file before, and a third of the file's own share.
    EXPECT_EQ(run.percents, (std::vector<double>{0, 16, 33, 33, 66, 82, 99, 99}));
    // The last step left 99, so the full hundred comes with End.
    EXPECT_EQ(run.GetProgress().percent, 100);
}

TEST(MultiFileProcess, VerifiesAllInputsStepByStepBeforeAFileCounts) {
    // The two inputs hold six pieces to verify after the file's own steps. Damage turns the end
    // into a discard and keeps the file from being counted. With five steps, three go to the begin
    // and the two file steps, and the two left can't verify six pieces: the file is ended, but not
    // as a finished one.
    const struct {
        bool isDamaged;
        int steps;
        Calls calls;
        bool endedFinished;
    } cases[] = {
        {false, 100, {"begin a", "step a", "step a", "end a", "after a", "finished a", "finish"}, true},
        {true, 100, {"begin a", "step a", "step a", "discard a", "finish"}, true},
        {false, 5, {"begin a", "step a", "step a", "end a", "finish"}, false}, // stopped
    };
    for (const auto &c : cases) {
        // New for each case, since verifying uses up the pieces.
        SkippedInput first;
        SkippedInput second;
        second.isDamaged = c.isDamaged;
        Recorder recorder{.files = {"a"}, .inputs = {&first, &second}};
        FileRun run(recorder);
        run.RunAll(c.steps);
        EXPECT_EQ(recorder.calls, c.calls);
        EXPECT_EQ(recorder.endedFinished, c.endedFinished);
        EXPECT_EQ(run.HasErrors(), c.isDamaged);
    }
}

TEST(MultiFileProcess, EndsAtOnceWhenNotReady) {
    Recorder recorder{.files = {"a"}};
    FileRun run(recorder);
    run.ready = false;
    run.RunAll();
    // Finish comes even so, but no file is begun.
    EXPECT_EQ(recorder.calls, Calls{"finish"});
}

TEST(MultiFileProcess, EndsTheOpenFileAfterACancel) {
    Recorder recorder{.files = {"a", "b"}};
    FileRun run(recorder);
    // One step begins "a" and the other takes it halfway. The open file still has to be ended,
    // while "after" and "finished" stay away and "b" isn't touched.
    run.RunAll(2);
    EXPECT_EQ(recorder.calls, (Calls{"begin a", "step a", "end a", "finish"}));
    EXPECT_EQ(run.FilesCompleted(), 0);
}

TEST(MultiFileProcess, DoesNotCountFilesThatSayTheyFailed) {
    Recorder recorder{.files = {"a", "b"}};
    // The failure of "a" comes without an exception and doesn't keep "b" from its turn.
    FileRun run(recorder, std::make_unique<FailingWork>(recorder));
    run.RunAll();
    EXPECT_EQ(recorder.calls, (Calls{"begin a", "step a", "step a", "discard a", "begin b", "step b", "step b",
                                     "discard b", "finish"}));
    EXPECT_EQ(run.FilesCompleted(), 0);
}

TEST(MultiFileProcess, GoesOnAfterAFailedFile) {
    // What follows depends on how far the file had come. A begin that throws leaves nothing to
    // end, a step that throws leads to a discard, and an end that has thrown isn't called again.
    const struct {
        const char *failingCall;
        Calls callsOfFile;
    } cases[] = {
        {"begin bad", {"begin bad"}},
        {"step bad", {"begin bad", "step bad", "discard bad"}},
        {"end bad", {"begin bad", "step bad", "step bad", "end bad"}},
        {"after bad", {"begin bad", "step bad", "step bad", "end bad", "after bad"}},
    };
    for (const auto &c : cases) {
        SCOPED_TRACE(c.failingCall);
        const TempFolder folder;
        Recorder recorder{.files = {"bad", "b"}};
        recorder.onCall = [&](const std::string &call) {
            if (call == c.failingCall) {
                throw std::runtime_error("disk gone");
            }
            if (call == "discard bad") {
                // A second exception, and not a std::exception, while the first is being dealt
                // with. It must not stop the run or replace the message of the first.
                throw 42;
            }
        };
        FileRun run(recorder);
        run.SetLogger(App::CreateFileLogger(folder.Path("run.log"), false));
        run.RunAll();

        Calls expected = c.callsOfFile;
        for (const char *call : {"begin b", "step b", "step b", "end b", "after b", "finished b", "finish"}) {
            expected.push_back(call);
        }
        EXPECT_EQ(recorder.calls, expected);
        EXPECT_EQ(run.FilesCompleted(), 1);
        EXPECT_EQ(run.GetErrors(), Calls{"bad: disk gone"});
        // Position 0 means that the log starts with this message.
        EXPECT_EQ(folder.Read("run.log").find("bad: disk gone\r\n"), 0u);
    }
}
