#pragma once

#include "base/result.h"
#include "savegame/save_game.h"

#include <condition_variable>
#include <deque>
#include <future>
#include <thread>

namespace vantrel::savegame {

// Writes saves one after the other, so that neither the world waits for the disk nor two writes meet in one slot.
// Its destructor returns when the last one is written.
class SaveThread {
public:
    struct Order {
        std::optional<u64> slot; // none for a place among the earlier autosaves
        SaveGame save;
        std::optional<SaveHeader> own_autosave;
        std::promise<SaveOutcome> outcome;
    };

    SaveThread();
    void push(Order order);

    // On the calling thread.
    static void write(Order order);

private:
    std::optional<Order> next_order(const std::stop_token& stop);

    std::mutex mutex_;
    std::condition_variable_any pushed_;
    std::deque<Order> orders_;
    std::jthread thread_;
};

} // namespace vantrel::savegame
