#pragma once

#include "base/result.h"
#include "planet/pack/pack_format.h"

#include <atomic>
#include <filesystem>
#include <fstream>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace vantrel {

std::string to_string(const MarsTileKey& key);

// An open planet map pack, shared by any number of threads. Packs come from strangers: whatever its files hold, the
// worst outcome is an error.
class MarsPack {
public:
    static Result<std::shared_ptr<const MarsPack>> open(const std::filesystem::path& folder, bool verify_crc = false);

    // The file name of the folder's manifest; of several, the first by name.
    static Result<std::string> manifest_in(const std::filesystem::path& folder);

    // The decoded bytes, however many they are.
    Result<std::vector<u8>> read_page(const MarsTileKey& key) const;
    const PackIndexEntry* index_entry(const MarsTileKey& key) const;
    usize page_count() const { return index_.size(); }
    u8 max_lod(PackLayer layer) const { return max_lod_[usize(layer)]; }

    // A frame must not wait for the disk. These count the pages that the calling thread reads from now on.
    void count_main_thread_reads() const;
    u32 main_thread_reads() const { return main_thread_reads_; }

    std::string stem;
    f32 min_m = -11000, max_m = 22000;

private:
    struct LayerFile {
        std::mutex mutex;
        std::ifstream stream;
        u64 size = 0;
    };

    Status read_manifest(const std::filesystem::path& path);
    Status read_index(const std::filesystem::path& path);
    Status open_layer(const std::filesystem::path& path, usize layer);
    Result<std::vector<u8>> read_stored(const MarsTileKey& key, const PackIndexEntry& entry) const;

    std::map<MarsTileKey, PackIndexEntry> index_;
    std::array<u8, pack_format::LAYERS.size()> max_lod_{};
    bool verify_crc_ = false;
    mutable std::array<LayerFile, pack_format::LAYERS.size()> layer_files_;
    mutable std::atomic<std::thread::id> main_thread_;
    mutable std::atomic<u32> main_thread_reads_ = 0;
};

} // namespace vantrel
