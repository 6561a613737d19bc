#include "tests/support/KilledProcess.h"

#include <signal.h>
#include <sys/ptrace.h>
#include <sys/wait.h>
#include <unistd.h>

bool KillBeforeCall(int call, const std::function<std::function<void()>()>& prepare) {
    const pid_t process = fork();
    if (process == 0) {
        const std::function<void()> begin = prepare();
        ptrace(PTRACE_TRACEME, 0, nullptr, nullptr);
        raise(SIGSTOP);
        begin();
        _exit(0);
    }
    int state = 0;
    waitpid(process, &state, 0);
    for (int stop = 0; WIFSTOPPED(state) && stop < 2 * call + 1; ++stop) {  // each call stops it twice, before and after
        ptrace(PTRACE_SYSCALL, process, nullptr, nullptr);
        waitpid(process, &state, 0);
    }
    if (!WIFSTOPPED(state)) return false;
    kill(process, SIGKILL);
    waitpid(process, &state, 0);
    return true;
}
