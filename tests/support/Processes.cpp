#include "tests/support/Processes.h"

#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdlib>
#include <new>
#include <thread>

static constexpr std::size_t MostProcesses = 4;

std::vector<std::string> SortedFileStems(const std::filesystem::path& folder) {
    std::vector<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(folder)) names.push_back(entry.path().stem().string());
    std::sort(names.begin(), names.end());
    return names;
}

bool RunInParallelProcesses(std::size_t count, const std::function<bool(std::atomic<std::size_t>& next)>& work) {
    void* shared = mmap(nullptr, sizeof(std::atomic<std::size_t>), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (shared == MAP_FAILED) return false;
    auto& next = *new (shared) std::atomic<std::size_t>(0);
    const std::size_t most = std::min<std::size_t>({std::thread::hardware_concurrency(), count, MostProcesses});
    if (most <= 1) return work(next);
    bool isFine = true;
    for (std::size_t i = 0; i < most; ++i) {
        const pid_t process = fork();
        if (process == 0) std::exit(work(next) ? 0 : 1);
        isFine &= process > 0;
    }
    for (int result; wait(&result) > 0;) isFine &= result == 0;
    return isFine;
}
