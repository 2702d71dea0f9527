#include "support/paths.h"

#include "base/files.h"

#include <random>

namespace vantrel::test {

namespace fs = std::filesystem;

fs::path source_dir() { return files::path_from_utf8(SOURCE_DIR); }

TempDir::TempDir() {
    do path = fs::temp_directory_path() / ("vantrel-test-" + std::to_string(std::random_device{}()));
    while (!fs::create_directory(path));
}

TempDir::~TempDir() {
    std::error_code ignored;
    fs::remove_all(path, ignored);
}

} // namespace vantrel::test
