#pragma once
#include <cstddef>
#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <vector>

std::vector<std::string> SortedFileStems(const std::filesystem::path& folder);  // names of the files without their extensions

using TakeNextIndex = std::function<std::optional<std::size_t>()>;

// Distributes items among up to four processes. Each process calls `processItems` once. `processItems` has to call
// its argument to get the index of the next item, until the result is nullopt because all items are taken. Returns false if one of the
// processes fails.
bool RunInParallelProcesses(std::size_t itemCount, const std::function<bool(const TakeNextIndex&)>& processItems);
