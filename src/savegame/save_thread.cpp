#include "savegame/save_thread.h"

#include "base/log.h"
#include "platform/platform.h"
#include "savegame/slots.h"

namespace vantrel::savegame {
namespace {

constexpr std::string_view LOG_TARGET = "qorv::sim_thread";

} // namespace

void SaveThread::write(Order order) {
    SaveOutcome written =
        order.slot ? write_slot(*order.slot, order.save, order.own_autosave) : write_beside_slots(order.save);
    const std::string place = order.slot ? fmt::format("слота {}", *order.slot) : "оставленной игры";
    if (!written)
        log::warn(LOG_TARGET, "СОХРАНЕНИЕ {} не удалось: {}", place, to_string(written.error()));
    else if (order.slot)
        log::info(LOG_TARGET, "Игра сохранена в слот {}", *order.slot);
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
