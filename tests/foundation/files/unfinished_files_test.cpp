/*
 * Kills child processes in the middle of writing and checks what they leave in a folder. The child
 * works in the parent's temporary folder, so the parent can inspect it afterwards. One case relies
 * on nameless files, the next forbids them to force a named leftover, and the last checks which
 * leftovers are cleared away and which must stay.
 */
#include "foundation/files/safe_file.h"
#include "foundation/files/scratch_file.h"
#include "foundation/files/unfinished_files.h"
#include "tests/support/temp_folder.h"

#include <cerrno>
#include <csignal>
#include <cstddef>
#include <filesystem>
#include <functional>
#include <set>
#include <string>

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/filter.h>
#include <linux/seccomp.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

namespace fs = std::filesystem;
using App::SafeFile;

namespace {

using Names = std::set<std::string>;

Names NamesIn(const TempFolder &folder) {
    Names names;
    for (const auto &entry : fs::directory_iterator(folder.Path())) {
        names.insert(entry.path().filename());
    }
    return names;
}

// Runs work that ends with `raise(SIGKILL)` in a process of its own. False when it didn't get that far.
bool RunUntilKilled(const std::function<void()> &work) {
    // SIGKILL runs no destructors, so the child's open files get no chance to tidy up. If work
    // returns instead, _exit skips the exit handlers and the destructors of objects that the child
    // shares by copy with the parent.
    const pid_t child = fork();
    if (child == 0) {
        work();
        _exit(1);
    }
    int status = 0;
    return waitpid(child, &status, 0) == child && WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL;
}

// From here on the process finds every disk to be like a memory stick or a network drive.
bool RefuseNamelessFiles() {
    // Only openat calls whose third argument, the flags, has the O_TMPFILE bit fail with
    // EOPNOTSUPP. O_TMPFILE includes O_DIRECTORY, which is masked out so that opening an ordinary
    // folder still works. Other system calls jump three steps ahead to the ALLOW.
    sock_filter steps[] = {
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, nr)),
        BPF_JUMP(BPF_JMP | BPF_JEQ | BPF_K, SYS_openat, 0, 3),
        BPF_STMT(BPF_LD | BPF_W | BPF_ABS, offsetof(seccomp_data, args[2])),
        BPF_JUMP(BPF_JMP | BPF_JSET | BPF_K, O_TMPFILE & ~O_DIRECTORY, 0, 1),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ERRNO | EOPNOTSUPP),
        BPF_STMT(BPF_RET | BPF_K, SECCOMP_RET_ALLOW),
    };
    const sock_fprog filter{std::size(steps), steps};
    // Without privileges the kernel takes a filter only after NO_NEW_PRIVS is set. A filter can't
    // be removed again, so call this in a child process only.
    return prctl(PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && prctl(PR_SET_SECCOMP, SECCOMP_MODE_FILTER, &filter) == 0;
}

void DieWhileWriting(const TempFolder &folder) {
    SafeFile::WriteAll(folder.Path("done.txt"), "whole");
    const App::ScratchFile scratch(folder.Path());
    SafeFile file(folder.Path("done.txt"), SafeFile::Access::OwnerOnly);
    // If a write fails, the child exits normally and RunUntilKilled returns false, so the test
    // can't pass without a file in progress.
    if (file.Write(std::string(600'000, 'x')) && file.Write("more")) {
        raise(SIGKILL);
    }
}

// Returns the names of a database and its journal.
Names BeginDatabase(const TempFolder &folder) {
    const std::string name = fs::path(App::MakeUnfinishedName(folder.Path())).filename();
    folder.Write(name, "half");
    folder.Write(name + "-journal", "half");
    return {name, name + "-journal"};
}

} // namespace

TEST(UnfinishedFiles, AKilledWriterLeavesNothing) {
    TempFolder folder;
    const int probe = open(folder.Path().c_str(), O_TMPFILE | O_RDWR, 0600);
    if (probe < 0) {
        GTEST_SKIP() << "this file system has no nameless files";
    }
    close(probe);
    ASSERT_TRUE(RunUntilKilled([&] { DieWhileWriting(folder); }));
    EXPECT_EQ(NamesIn(folder), Names{"done.txt"});
    EXPECT_EQ(folder.Read("done.txt"), "whole");
}

TEST(UnfinishedFiles, TheNextWriterRemovesWhatNeededAName) {
    TempFolder folder;
    ASSERT_TRUE(RunUntilKilled([&] {
        if (RefuseNamelessFiles()) {
            DieWhileWriting(folder);
        }
    }));
    const Names left = NamesIn(folder);
    ASSERT_EQ(left.size(), 2U);
    // The set is sorted, so the last name is taken for the leftover beside done.txt. It must
    // already have the owner-only mode while unfinished.
    EXPECT_EQ(fs::status(folder.Path(*left.rbegin())).permissions(), fs::perms(0600)) << *left.rbegin();

    // Writing any file in the folder is enough to clear the leftover.
    EXPECT_TRUE(SafeFile::WriteAll(folder.Path("next.txt"), "next"));
    EXPECT_EQ(NamesIn(folder), (Names{"done.txt", "next.txt"}));
    EXPECT_EQ(folder.Read("done.txt"), "whole");
}

TEST(UnfinishedFiles, OnlyThoseOfThisMachinesDeadProcessesAreClearedAway) {
    TempFolder folder;
    const Names running = BeginDatabase(folder);
    ASSERT_TRUE(RunUntilKilled([&] {
        BeginDatabase(folder);
        raise(SIGKILL);
    }));
    Names dead = NamesIn(folder);
    // This process's own pair is still in use; what remains is the pair of the killed child.
    std::erase_if(dead, [&](const std::string &name) { return running.contains(name); });
    ASSERT_EQ(dead.size(), 2U);

    // The database name is a prefix of its journal's name and so sorts first. Changing the
    // character after the first hyphen makes the name that of another machine.
    std::string ofOtherMachine = *dead.begin();
    char &digit = ofOtherMachine[ofOtherMachine.find('-') + 1];
    digit = digit == '0' ? '1' : '0';
    const Names others = {ofOtherMachine, fs::path(*dead.begin()).replace_extension("p190"), "unfinished-line.tmp"};
    for (const std::string &name : others) {
        folder.Write(name, "");
    }

    App::ClearAwayLeftovers(folder.Path());
    Names expected = others;
    expected.insert(running.begin(), running.end());
    EXPECT_EQ(NamesIn(folder), expected);

    // Given only the database's name, this must take the journal along.
    App::RemoveUnfinishedFile(folder.Path(*running.begin()));
    EXPECT_EQ(NamesIn(folder), others);
}
