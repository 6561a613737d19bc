#include "tests/support/Processes.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cstdlib>
#include <new>
#include <thread>

static constexpr std::size_t MaxProcesses = 4;

std::vector<std::string> SortedFileStems(const std::filesystem::path& folder) {
    std::vector<std::string> stems;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) stems.push_back(entry.path().stem().string());
    std::sort(stems.begin(), stems.end());
    return stems;
}

// Returns a counter that this process shares with its child processes, or null if no shared memory is available.
static std::atomic<std::size_t>* MakeSharedCounter() {
    void* memory = mmap(nullptr, sizeof(std::atomic<std::size_t>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED) return nullptr;
    return new (memory) std::atomic<std::size_t>(0);
}

// Returns whether all child processes have succeeded.
static bool WaitForChildProcesses() {
    bool haveAllSucceeded = true;
    int exitStatus = 0;
    while (wait(&exitStatus) > 0)
        if (exitStatus != 0) haveAllSucceeded = false;
    return haveAllSucceeded;
}

bool RunInParallelProcesses(std::size_t itemCount, const std::function<bool(const TakeNextIndex&)>& processItems) {
    std::atomic<std::size_t>* takenCount = MakeSharedCounter();
    if (!takenCount) return false;
    const TakeNextIndex takeNextIndex = [&]() -> std::optional<std::size_t> {
        const std::size_t index = (*takenCount)++;
        if (index >= itemCount) return std::nullopt;
        return index;
    };

    const std::size_t processCount = std::min<std::size_t>({std::thread::hardware_concurrency(), itemCount, MaxProcesses});
    if (processCount <= 1) return processItems(takeNextIndex);

    bool haveAllStarted = true;
    for (std::size_t i = 0; i < processCount; ++i) {
        const pid_t process = fork();
        if (process == 0) std::exit(processItems(takeNextIndex) ? 0 : 1);
        if (process < 0) haveAllStarted = false;
    }
    const bool haveAllSucceeded = WaitForChildProcesses();
    return haveAllStarted && haveAllSucceeded;
}
