#pragma once

#include "runner/start/world_setup.h"

#include <string>
#include <string_view>
#include <vector>

namespace vantrel {

enum class LlmField : u8 { Key, Url, Search };

inline constexpr usize LLM_ROWS = 6; // to a page

struct LlmSetupView {
    enum Catalogue : u8 { Loading, Failed, Ready };
    struct Row {
        std::string_view id;
        u64 context_length = 0;
        bool free = false;
        bool selected = false;
    };

    GameMode mode = GameMode::LlmVsAi;
    bool second_side = false;
    std::string key_display; // masked
    std::string_view base_url, search;
    LlmField focus = LlmField::Key;
    bool free_only = false;
    Catalogue catalogue = Loading;
    std::string_view error;
    std::vector<Row> rows;
    u64 model_count = 0; // that pass the filter
    u64 page = 0;
    std::string_view status;
    f32 time_s = 0;
};

namespace menu {
struct Canvas;
void draw(Canvas& canvas, const LlmSetupView& view);
} // namespace menu

} // namespace vantrel
