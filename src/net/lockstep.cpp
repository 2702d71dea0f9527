#include "net/lockstep.h"

#include "base/log.h"

#include <algorithm>
#include <utility>

namespace vantrel::net {
namespace {

using namespace from_server;

constexpr std::string_view LOG = "qorv::net_match";

constexpr usize LONGEST_LIST = LONGEST_LINE - 32; // the rest of the line needs room too
// All that a cut can hold up: within seven seconds one of the ends gives the connection up, and the feeds begin anew.
constexpr usize MOST_UNCONFIRMED = 70;
constexpr u64 BUCKETS_UNTIL_TCP_ONLY = 201;
constexpr f64 DATAGRAM_EVERY_S = 0.1;
// When more than a few buckets are missing, a datagram or its answer can be long, and ten of them a second would choke
// a slow line for good. With many missing they take no more than half of 32 kbit/s. On a far line some are always under
// way, and when it loses a packet it needs the repeats, so with fewer missing they may take up to twice as much. They
// do no harm as long as the line is cut.
constexpr f64 FEW_BUCKETS = 6, MANY_BUCKETS = 12;
constexpr f64 CATCH_UP_BYTES_PER_S = 2000, SURELY_CUT_S = 1;

constexpr i64 TOLERATED_LEAD_MS = 60;
constexpr f64 NUDGE_S = 0.008, NUDGE_EVERY_S = 1;

// The server counts the time until a player is back, so a lost connection must be noticed soon.
constexpr f64 LOADING_SILENCE_S = 30, SILENCE_S = 6;
constexpr f64 RETRY_EVERY_S = 3, GIVE_UP_S = 100;
constexpr f64 RESTORED_SHOWN_S = 3;
constexpr f64 PING_LOST_S = 5;

constexpr const char* CONNECTION_LOST = "СОЕДИНЕНИЕ ПОТЕРЯНО";
constexpr const char* PLACE_GONE = "ТВОЁ МЕСТО ПРОПАЛО: ЗА ВЕСЬ МАТЧ ЕГО ХРАНЯТ 100 СЕКУНД";

u64 whole(f64 amount) { return static_cast<u64>(std::max(amount, 0.0)); }

} // namespace

// Orders that would make the line too long wait for the next bucket.
std::string Feed::take_list() {
    if (next_bucket_ == 0 && !first_order_.empty()) pending_.push_front(first_order_);
    std::erase_if(pending_, [](const std::string& order) { return order.size() >= LONGEST_LIST; });
    std::string list = "[";
    for (; !pending_.empty() && list.size() + pending_.front().size() <= LONGEST_LIST; pending_.pop_front())
        list.append(list.size() > 1 ? "," : "").append(pending_.front());
    return list + ']';
}

void Feed::send_due(Connection& connection, u64 applied, f64 now_s) {
    if (paused_ || !zero_s_) return;
    const u64 due = whole((now_s - *zero_s_) / BUCKET_S);
    const bool framed = next_bucket_ < due;
    for (; next_bucket_ < due; ++next_bucket_)
        connection.send_line(fmt::format("B {} {}", next_bucket_, unconfirmed_.emplace_back(take_list())));

    const u64 kept = std::min<u64>(next_bucket_ - std::min(acked_, next_bucket_), MOST_UNCONFIRMED);
    while (unconfirmed_.size() > kept) unconfirmed_.pop_front();
    if (acked_ == 0 && next_bucket_ >= BUCKETS_UNTIL_TCP_ONLY && !std::exchange(tcp_only_, true))
        log::warn(LOG, "UDP-лента не подтверждается сервером — только TCP");
    const f64 rested_s = now_s - datagram_at_s_;
    const f64 missing = f64(next_bucket_) - f64(applied);
    const bool catching_up = missing > FEW_BUCKETS && now_s - connection.heard_at_s() < SURELY_CUT_S;
    const f64 bytes = f64(std::max(datagram_bytes_, connection.last_datagram_bytes()));
    const f64 rest_s = bytes / CATCH_UP_BYTES_PER_S * std::min(missing / MANY_BUCKETS, 1.0);
    if (catching_up && rested_s < rest_s) return;
    if (framed || rested_s >= DATAGRAM_EVERY_S) send_datagram(connection, applied, now_s);
}

void Feed::send_datagram(Connection& connection, u64 applied, f64 now_s) {
    if (tcp_only_ || unconfirmed_.empty()) return;
    const u64 first = next_bucket_ - unconfirmed_.size();
    const std::string text = to_text({seed_, side_, applied, first, {unconfirmed_.begin(), unconfirmed_.end()}});
    connection.send_datagram(text);
    datagram_at_s_ = now_s;
    datagram_bytes_ = text.size();
}

// A feed that runs ahead of the opponent's only makes its own orders wait, so it falls back little by little.
void Feed::acknowledge(const Ack& ack, f64 now_s) {
    acked_ = std::max(acked_, ack.next);
    if (ack.lead <= TOLERATED_LEAD_MS || now_s - nudged_at_s_ < NUDGE_EVERY_S || !zero_s_) return;
    *zero_s_ += NUDGE_S;
    nudged_at_s_ = now_s;
}

void Feed::resume(u64 bucket, f64 now_s) {
    next_bucket_ = bucket;
    pending_.clear();
    unconfirmed_.clear();
    acked_ = std::min(acked_, bucket); // the server has forgotten the later ones
    if (zero_s_) zero_s_ = now_s - f64(bucket) * BUCKET_S;
    paused_ = tcp_only_ = false;
}

Match::Match(const Start& start, f64 now_s)
    : seed(start.seed), side(start.side), feed_(seed, side), status_("ЖДЁМ ЗАГРУЗКУ СОПЕРНИКА…"), ping_at_s_(now_s) {
    debug_.created_s = debug_.message_at_s = now_s;
}

void Match::handle(const ServerMessage& message, Connection& connection, f64 now_s) {
    debug_.message_at_s = now_s;
    if (const auto* orders = std::get_if<Orders>(&message)) return store(*orders);
    if (std::holds_alternative<Pong>(message)) return measure_round_trip(now_s);
    if (const auto* ack = std::get_if<Ack>(&message)) {
        ++debug_.acks;
        return feed_.acknowledge(*ack, now_s);
    }
    if (ended_at_s_) return;
    if (std::holds_alternative<Go>(message)) return go(now_s);
    if (std::holds_alternative<PeerDown>(message)) return lose_peer(now_s);
    if (std::holds_alternative<PeerUp>(message)) return resume(now_s);
    if (std::holds_alternative<PeerLeft>(message)) return end("СОПЕРНИК ВЫШЕЛ — ПОБЕДА", now_s);
    if (std::holds_alternative<Connected>(message)) return rejoin(connection);
    if (const auto* error = std::get_if<Error>(&message); error && error->text == NO_SUCH_MATCH)
        return end(started_at_s_ ? PLACE_GONE : CONNECTION_LOST, now_s);
    if (const auto* lost = std::get_if<Disconnected>(&message)) lose_connection(connection, lost->reason, now_s);
}

void Match::store(const Orders& orders) {
    if (orders.bucket < next_bucket_ || orders.bucket >= BUCKETS_OF_LONGEST_MATCH) return;
    std::optional<std::string>& slot = received_[orders.bucket][orders.side != 0];
    if (!slot) slot = orders.orders;
    while (!received_.empty() && received_.begin()->first == next_bucket_) {
        auto& [first, second] = received_.begin()->second;
        if (!first || !second) break;
        complete_.push_back({next_bucket_++, {std::move(*first), std::move(*second)}});
        received_.erase(received_.begin());
    }
}

std::vector<CompleteBucket> Match::take_buckets() { return std::exchange(complete_, {}); }

void Match::announce_ready(Connection& connection, f64 now_s) {
    connection.send_line("READY");
    ready_at_s_ = now_s;
}

// Whoever comes back may have lost GO with his connection, so PEERDOWN and PEERUP stand for it.
void Match::go(f64 now_s) {
    if (started_at_s_) return;
    started_at_s_ = now_s;
    debug_.second = 0;
    feed_.start(now_s);
    status_.clear();
    log::info(LOG, "СЕТЕВОЙ МАТЧ: GO — часы матча пошли");
}

void Match::measure_round_trip(f64 now_s) {
    unanswered_since_s_.reset();
    const std::optional<f64> sent_s = std::exchange(ping_sent_s_, std::nullopt);
    if (!sent_s) return;
    const auto sample = static_cast<u32>(whole(1000 * (now_s - *sent_s)));
    rtt_ms_ = rtt_ms_ == 0 ? sample : (rtt_ms_ + sample) / 2;
}

void Match::lose_connection(Connection& connection, const std::string& reason, f64 now_s) {
    debug_.last_break = reason;
    connection.close();
    if (!ready_at_s_) return end(CONNECTION_LOST, now_s);
    status_ = "СВЯЗЬ ПОТЕРЯНА";
    if (std::exchange(reconnecting_, true)) return;
    log::warn(LOG, "СЕТЕВОЙ МАТЧ: разрыв связи ({}) — переподключаемся", reason);
    stopped_at_s_ = stopped_at_s_.value_or(now_s);
    lost_at_s_ = reconnect_at_s_ = now_s;
    feed_.pause();
}

void Match::reconnect(Connection& connection, f64 now_s) {
    if (now_s - lost_at_s_ >= GIVE_UP_S) {
        connection.close();
        end(CONNECTION_LOST, now_s);
    } else if (connection.is_closed() && now_s >= reconnect_at_s_) {
        connection.reopen(now_s);
        reconnect_at_s_ = now_s + RETRY_EVERY_S;
    }
}

void Match::rejoin(Connection& connection) {
    ping_sent_s_ = unanswered_since_s_ = std::nullopt; // the answer was lost with the old connection
    connection.send_line(fmt::format("REJOIN {} {}", seed, side));
    connection.send_line(fmt::format("RESYNC {}", next_bucket_));
    status_ = "ВОССТАНАВЛИВАЕМ СВЯЗЬ…";
}

void Match::lose_peer(f64 now_s) {
    go(now_s);
    status_ = "У СОПЕРНИКА ПРОПАЛА СВЯЗЬ, ПОДОЖДИТЕ…";
    reconnecting_ = false; // who comes back is told so too, and then only the opponent is missing
    if (std::exchange(peer_down_, true)) return;
    stopped_at_s_ = stopped_at_s_.value_or(now_s);
    feed_.pause();
    log::info(LOG, "СЕТЕВОЙ МАТЧ: соперник потерял связь — ждём возврата (окно REJOIN)");
}

// Every complete bucket came ahead of PEERUP, so both feeds go on at the same one.
void Match::resume(f64 now_s) {
    go(now_s);
    reconnecting_ = peer_down_ = false;
    restored_at_s_ = now_s;
    status_ = "СВЯЗЬ ВОССТАНОВЛЕНА";
    feed_.resume(next_bucket_, now_s);
    log::info(LOG, "СЕТЕВОЙ МАТЧ: связь восстановлена (PEERUP)");
    log::info(LOG, "СЕТЕВОЙ МАТЧ: лента возобновлена с бакета {} (простой {:.1f} с)", next_bucket_,
              now_s - std::exchange(stopped_at_s_, std::nullopt).value_or(now_s));
}

void Match::decide(std::array<u32, 2> alive, f64 now_s) {
    if (!ended_at_s_) end(verdict_text(alive[side], alive[1 - side]), now_s);
}

void Match::call_off(std::string reason, f64 now_s) {
    if (!ended_at_s_) end(std::move(reason), now_s);
}

// The world runs on from where it stands.
void Match::end(std::string result, f64 now_s) {
    status_ = std::move(result);
    ended_at_s_ = now_s;
    if (!started_at_s_) feed_.start(now_s);
    if (reconnecting_ || peer_down_) feed_.resume(next_bucket_, now_s);
    started_at_s_ = started_at_s_.value_or(now_s);
    reconnecting_ = peer_down_ = false;
}

u32 Match::ping_ms(f64 now_s) const {
    const f64 waited_s = now_s - unanswered_since_s_.value_or(now_s);
    return std::max(rtt_ms_, static_cast<u32>(whole(1000 * waited_s)));
}

void Match::ping(Connection& connection, f64 silent_s, f64 now_s) {
    if (ping_sent_s_ && now_s - *ping_sent_s_ >= PING_LOST_S) ping_sent_s_.reset();
    if (ping_sent_s_ || now_s < ping_at_s_) return;
    ping_sent_s_ = now_s;
    unanswered_since_s_ = unanswered_since_s_.value_or(now_s);
    ping_at_s_ = now_s + (silent_s < 4 ? 2 : 1);
    connection.send_line("PING 0");
}

void Match::keep_time(Connection& connection, f64 now_s) {
    if (connection.is_open() && ready_at_s_) {
        const f64 silent_s = now_s - std::max(connection.heard_at_s(), *ready_at_s_);
        ping(connection, silent_s, now_s);
        if (silent_s >= (started_at_s_ || reconnecting_ ? SILENCE_S : LOADING_SILENCE_S) && !ended_at_s_)
            lose_connection(connection, fmt::format("нет ответа сервера {} с", whole(silent_s)), now_s);
    }
    if (reconnecting_) reconnect(connection, now_s);
    feed_.send_due(connection, next_bucket_, now_s);
}

MatchPhase Match::phase(f64 now_s) const {
    if (ended_at_s_) return MatchPhase::Ended;
    if (reconnecting_) return MatchPhase::Reconnecting;
    if (peer_down_) return MatchPhase::PeerDown;
    if (restored_at_s_ && now_s - *restored_at_s_ < RESTORED_SHOWN_S) return MatchPhase::Restored;
    return started_at_s_ ? MatchPhase::Running : MatchPhase::Loading;
}

void Match::print_debug(const Connection& connection, u64 tick, f64 now_s) {
    const f64 age_s = now_s - started_at_s_.value_or(debug_.created_s);
    if (whole(age_s) <= debug_.second) return;
    debug_.second = whole(age_s);
    const u32 acks = std::exchange(debug_.acks, 0);
    log::print("NETDBG t={}s real={} sim={} confirmed={} limit={} next_send={} inbox={} recv_age={}ms rx_age={}ms "
               "ch={} udp={} disc=[{}]",
               debug_.second, started_at_s_ ? whole(30 * age_s) : 0, tick, next_bucket_, horizon(), feed_.next_bucket(),
               received_.size(), whole(1000 * (now_s - debug_.message_at_s)),
               whole(1000 * (now_s - connection.heard_at_s())), acks ? 'U' : 'T', acks, debug_.last_break);
}

std::string verdict_text(u32 mine, u32 theirs) {
    if (mine == 0) return theirs == 0 ? "НИЧЬЯ: ОБЕ АРМИИ УНИЧТОЖЕНЫ" : "ПОРАЖЕНИЕ: ТВОИ ВАНТРЕЛЫ УНИЧТОЖЕНЫ";
    if (theirs == 0) return "ПОБЕДА: ВСЕ ВАНТРЕЛЫ СОПЕРНИКА УНИЧТОЖЕНЫ";
    if (mine > theirs) return fmt::format("ПОБЕДА ПО ВРЕМЕНИ: {} ПРОТИВ {}", mine, theirs);
    if (mine < theirs) return fmt::format("ПОРАЖЕНИЕ ПО ВРЕМЕНИ: {} ПРОТИВ {}", mine, theirs);
    return fmt::format("НИЧЬЯ ПО ВРЕМЕНИ: {} ПРОТИВ {}", mine, theirs);
}

} // namespace vantrel::net
