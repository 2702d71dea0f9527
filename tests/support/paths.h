#pragma once

#include <filesystem>

namespace vantrel::test {

std::filesystem::path source_dir();

// An empty folder that goes away with this object.
struct TempDir {
    TempDir();
    ~TempDir();
    TempDir(const TempDir&) = delete;
    TempDir& operator=(const TempDir&) = delete;

    std::filesystem::path path;
};

} // namespace vantrel::test
