#pragma once
#include <atomic>
#include <cstddef>
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

std::vector<std::string> SortedFileStems(const std::filesystem::path& folder);  // its files without their endings, in order

// Drawing in software is work for one core, so up to four processes share what is to be drawn. Each runs `work`, which takes the next
// number until `count` is reached. False: one of them failed.
bool RunInParallelProcesses(std::size_t count, const std::function<bool(std::atomic<std::size_t>& next)>& work);
