#pragma once
#include <atomic>
#include <cstddef>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

std::vector<std::string> SortedFileStems(const std::filesystem::path& folder);  // names of the files without their extensions

// Distributes `itemCount` items among up to four processes. Each process calls `work` once, which increments `nextIndex` to get its next
// item until all items are taken. Returns false if one of the processes fails.
bool RunInParallelProcesses(std::size_t itemCount, const std::function<bool(std::atomic<std::size_t>& nextIndex)>& work);
