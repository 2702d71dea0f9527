#include "links/commander/mailbox.h"

#include <utility>

namespace vantrel::links {

void Mailbox::offer(Turn turn) {
    const std::lock_guard lock(mutex_);
    if (!waiting_ || keep_ == Newest) waiting_ = std::move(turn);
    changed_.notify_all();
}

std::vector<Command> Mailbox::take_commands() {
    const std::lock_guard lock(mutex_);
    return std::exchange(commands_, {});
}

std::optional<std::string> Mailbox::take_complaint() {
    const std::lock_guard lock(mutex_);
    return std::exchange(complaint_, std::nullopt);
}

void Mailbox::wait_for_answer() {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, [this] { return left_ || (!waiting_ && !thinking_); });
}

std::optional<Turn> Mailbox::next_turn(std::stop_token stop) {
    std::unique_lock lock(mutex_);
    changed_.wait(lock, stop, [this] { return waiting_.has_value(); });
    if (stop.stop_requested()) return std::nullopt;
    thinking_ = true;
    return std::exchange(waiting_, std::nullopt);
}

void Mailbox::answer(std::vector<Command> commands) {
    const std::lock_guard lock(mutex_);
    for (Command& command : commands) commands_.push_back(std::move(command));
    thinking_ = false;
    changed_.notify_all();
}

void Mailbox::complain(std::string what) {
    const std::lock_guard lock(mutex_);
    complaint_ = std::move(what);
}

void Mailbox::set_left(bool left) {
    const std::lock_guard lock(mutex_);
    left_ = left;
    changed_.notify_all();
}

} // namespace vantrel::links
