#include "tests/support/KilledProcess.h"

#include <signal.h>
#include <sys/ptrace.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

// A sanitizer asks for memory at another moment each time, so such calls do not count.
static bool IsForMemory(pid_t process) {
    __ptrace_syscall_info call{};
    ptrace(PTRACE_GET_SYSCALL_INFO, process, sizeof call, &call);
    return call.op == PTRACE_SYSCALL_INFO_ENTRY &&
           (call.entry.nr == SYS_mmap || call.entry.nr == SYS_munmap || call.entry.nr == SYS_madvise);
}

bool KillBeforeSystemCall(int call, const std::function<std::function<void()>()>& prepare) {
    const pid_t process = fork();
    if (process == 0) {
        const std::function<void()> begin = prepare();
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        begin();
        _exit(0);
    }
    int state = 0;
    pid_t thread = waitpid(process, &state, 0);                                                // the one that stands still
    ptrace(PTRACE_SETOPTIONS, process, nullptr, PTRACE_O_TRACESYSGOOD | PTRACE_O_TRACECLONE);  // or it does not say which call it is
    const auto goOn = [&] {  // to the next call's begin or end, on any thread
        do {
            ptrace(PTRACE_SYSCALL, thread, nullptr, nullptr);
            thread = waitpid(-1, &state, __WALL);
        } while (thread != process && !WIFSTOPPED(state));
        return WIFSTOPPED(state);
    };
    for (int left = call;; goOn()) {
        if (!goOn()) return false;
        if (!IsForMemory(thread) && left-- == 0) break;
    }
    kill(process, SIGKILL);
    while (waitpid(-1, &state, __WALL) != process) {}
    return true;
}
