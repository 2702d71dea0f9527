#pragma once

#include "bus/command.h"
#include "links/commander/side_view.h"
#include "planet/image.h"

#include <condition_variable>
#include <memory>
#include <mutex>
#include <stop_token>

namespace vantrel::links {

struct Turn {
    SideView view;
    std::shared_ptr<const RgbaImage> picture; // may be null
};

// All that the frame and a link's thread share: one waiting turn, the commands that have come back, and why none do.
class Mailbox {
public:
    enum Keep { Oldest, Newest };

    explicit Mailbox(Keep keep) : keep_(keep) {}

    // For the frame.
    void offer(Turn turn);
    std::vector<Command> take_commands();
    std::optional<std::string> take_complaint();
    // Until every turn is answered or the commander has left. Only a run without a player may do this.
    void wait_for_answer();

    // For the link. Every turn that it takes must be answered; there is none once it is told to stop.
    std::optional<Turn> next_turn(std::stop_token stop);
    void answer(std::vector<Command> commands);
    void complain(std::string what);
    void set_left(bool left);

private:
    const Keep keep_;
    std::mutex mutex_;
    std::condition_variable_any changed_;
    std::optional<Turn> waiting_;
    std::vector<Command> commands_;
    std::optional<std::string> complaint_;
    bool thinking_ = false;
    bool left_ = false;
};

} // namespace vantrel::links
