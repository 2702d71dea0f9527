#include "savegame/save_thread.h"

#include "base/log.h"
#include "platform/platform.h"
#include "savegame/slots.h"

namespace vantrel::savegame {

void SaveThread::write(Order order) {
    Status written = write_slot(order.slot, order.save);
    if (written)
        log::info("qorv::sim_thread", "Игра сохранена в слот {}", order.slot);
    else
        log::warn("qorv::sim_thread", "СОХРАНЕНИЕ слота {} не удалось: {}", order.slot, to_string(written.error()));
    order.outcome.set_value(std::move(written));
}

SaveThread::SaveThread()
    : thread_([this](std::stop_token stop) {
          platform::name_this_thread("vantrel-save");
          while (auto order = next_order(stop)) write(std::move(*order));
      }) {}

void SaveThread::push(Order order) {
    const std::lock_guard lock(mutex_);
    orders_.push_back(std::move(order));
    pushed_.notify_one();
}

std::optional<SaveThread::Order> SaveThread::next_order(const std::stop_token& stop) {
    std::unique_lock lock(mutex_);
    if (!pushed_.wait(lock, stop, [&] { return !orders_.empty(); })) return std::nullopt;
    Order order = std::move(orders_.front());
    orders_.pop_front();
    return order;
}

} // namespace vantrel::savegame
