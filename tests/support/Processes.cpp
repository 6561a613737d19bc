#include "tests/support/Processes.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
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

bool RunInParallelProcesses(std::size_t itemCount, const std::function<bool(std::atomic<std::size_t>& nextIndex)>& work) {
    // All processes increment the same index, so it must be in shared memory.
    void* sharedMemory = mmap(nullptr, sizeof(std::atomic<std::size_t>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (sharedMemory == MAP_FAILED) return false;
    auto& nextIndex = *new (sharedMemory) std::atomic<std::size_t>(0);

    const std::size_t processCount = std::min<std::size_t>({std::thread::hardware_concurrency(), itemCount, MaxProcesses});
    if (processCount <= 1) return work(nextIndex);

    bool haveAllSucceeded = true;
    for (std::size_t i = 0; i < processCount; ++i) {
        const pid_t process = fork();
        if (process == 0) std::exit(work(nextIndex) ? 0 : 1);
        if (process < 0) haveAllSucceeded = false;
    }

    int exitStatus = 0;
    while (wait(&exitStatus) > 0)
        if (exitStatus != 0) haveAllSucceeded = false;
    return haveAllSucceeded;
}
