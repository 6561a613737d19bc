#include "tests/support/KilledProcess.h"

#include <signal.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

// Returns whether the stopped thread is about to request or release memory. These system calls are not counted, because a sanitizer makes
// them at different moments in each run.
static bool IsMemoryCall(pid_t thread) {
    __ptrace_syscall_info call{};
    ptrace(PTRACE_GET_SYSCALL_INFO, thread, sizeof call, &call);
    return call.op == PTRACE_SYSCALL_INFO_ENTRY &&
           (call.entry.nr == SYS_mmap || call.entry.nr == SYS_munmap || call.entry.nr == SYS_madvise);
}

bool KillBeforeSystemCall(int callIndex, const std::function<std::function<void()>()>& prepare) {
    // The child process stops before it runs the function, so that this process can trace it.
    const pid_t process = fork();
    if (process == 0) {
        const std::function<void()> run = prepare();
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        run();
        _exit(0);
    }

    int status = 0;
    pid_t stoppedThread = waitpid(process, &status, 0);
    // TRACESYSGOOD is necessary for PTRACE_GET_SYSCALL_INFO, and TRACECLONE traces the threads that the process starts.
    ptrace(PTRACE_SETOPTIONS, process, nullptr, PTRACE_O_TRACESYSGOOD | PTRACE_O_TRACECLONE);

    // Continues until a thread stops, usually because it enters or leaves a system call. Returns false if the process has ended instead.
    const auto continueToNextStop = [&] {
        do {
            ptrace(PTRACE_SYSCALL, stoppedThread, nullptr, nullptr);
            stoppedThread = waitpid(-1, &status, __WALL);
        } while (stoppedThread != process && !WIFSTOPPED(status));
        return WIFSTOPPED(status);
    };
    int reachedIndex = -1;  // index of the last counted system call
    while (true) {
        if (!continueToNextStop()) return false;  // a thread usually stops before a system call
        if (!IsMemoryCall(stoppedThread)) ++reachedIndex;
        if (reachedIndex == callIndex) break;
        if (!continueToNextStop()) return false;  // the thread stops again after the system call
    }

    kill(process, SIGKILL);
    while (waitpid(-1, &status, __WALL) != process) {}
    return true;
}
