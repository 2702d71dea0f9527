#include "net/server.h"

#include "base/log.h"

#include <algorithm>
#include <fmt/format.h>
#include <set>
#include <utility>

namespace vantrel::net {
namespace {

constexpr std::string_view LOG = "qorv::match_server";

constexpr f64 LOBBY_SILENCE_S = 60, PAUSE_SILENCE_S = 15, LOADING_S = 300;
// Without lists. While both play, nothing else that a client says keeps his seat.
constexpr f64 MATCH_SILENCE_S = 5;
// A client holds its feed back a little now and then, to let the opponent's catch up.
constexpr f64 SLOWEST_BUCKET_S = 1.01 * BUCKET_S;
// In the whole match. The least that one absence counts keeps anybody from coming and going all the time.
constexpr f64 MOST_ABSENCE_S = 100, LEAST_ABSENCE_S = 1;
// What a pause between two lists has beyond this counts as absence. An honest line seldom holds them up for longer.
constexpr f64 FORGIVEN_PAUSE_S = 1;
// For what one list makes up. More than its own time, since the delay of a busy line grows little by little.
constexpr f64 MOST_PER_LIST_S = 1.5 * BUCKET_S;
// No line announces leaving, so a clean close is most likely just that.
constexpr f64 WINDOW_AFTER_CLEAN_CLOSE_S = 15;
constexpr f64 SEAT_HELD_S = 5;

constexpr usize MOST_CLIENTS = 16'000, MOST_CLIENTS_OF_HOST = 50;
constexpr usize MOST_IDLERS_ENDED_AT_ONCE = 1000; // while the matches wait
constexpr usize MOST_GAMES_LISTED = 50;
constexpr u64 MOST_BUCKETS_AHEAD = 1500;
constexpr usize MOST_LIST_BYTES = 1 << 20; // of one side in a whole match; what comes after them counts as empty
constexpr usize LONGEST_LOBBY_QUEUE = 64 << 10;
// More than a whole match, so that nobody can be talked out of theirs by an opponent with long lists.
constexpr usize LONGEST_MATCH_QUEUE = 2 * MOST_LIST_BYTES + (1 << 20);

bool is_nickname(std::string_view name) {
    constexpr std::string_view LETTERS = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789_-";
    return !name.empty() && name.size() <= 32 && name.find_first_not_of(LETTERS) == name.npos;
}

bool is_this_machine(const Host& host) {
    constexpr Host IPV6{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 1};
    constexpr Host IPV4{0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xff, 0xff, 127};
    return host == IPV6 || std::equal(host.begin(), host.begin() + 13, IPV4.begin());
}

} // namespace

// What is appended to these texts in mid-rule then needs no memory that could be refused.
Server::Server(Outlet& outlet, std::function<u64()> draw_seed) : outlet_(outlet), draw_seed_(std::move(draw_seed)) {
    for (std::string* text : {&text_, &answer_}) text->reserve(3 * LONGEST_LINE);
}

std::string_view Server::Seat::list_of(u64 bucket) const {
    const auto found = lists.find(bucket);
    return found == lists.end() ? NO_ORDERS : found->second;
}

u64 Server::Match::complete() const { return std::min(seats[0].wanted, seats[1].wanted); }

bool Server::Match::is_over() const { return seats[0].state == Seat::Left || seats[1].state == Seat::Left; }

bool Server::Match::waits_for(u8 side) const {
    return seats[1 - side].state == Seat::Playing && seats[side].wanted < BUCKETS_OF_LONGEST_MATCH;
}

// What comes in

ClientId Server::accept(const Host& host, f64 now_s) {
    const ClientId id = ++last_client_;
    Peer& peer = peers_[id] = {.id = id, .host = host, .heard_at_s = now_s};
    const bool crowded = ++peers_of_host_[host] > MOST_CLIENTS_OF_HOST && !is_this_machine(host);
    if (crowded || peers_.size() > MOST_CLIENTS) doom(peer);
    return id;
}

void Server::receive(ClientId client, std::string_view bytes, f64 now_s) {
    const auto found = peers_.find(client);
    if (found == peers_.end()) return;
    now_s_ = now_s;
    Peer& peer = found->second;
    peer.lines.append(bytes);
    while (const auto line = peer.lines.next_line()) {
        const auto message = parse_client_line(*line);
        if (!message || peer.doomed) continue;
        if (peer.nickname.empty() && !std::holds_alternative<from_client::Hello>(*message)) continue;
        peer.heard_at_s = now_s;
        std::visit([&](const auto& said) { handle(peer, said); }, *message);
    }
    if (peer.lines.overflowed()) peer.match ? forfeit(*peer.match, peer.side) : doom(peer);
    drop_doomed();
}

std::string_view Server::receive_datagram(const Host& host, std::string_view text, f64 now_s) {
    now_s_ = now_s;
    const auto datagram = parse_feed_datagram(text);
    const auto found = datagram ? matches_.find(datagram->seed) : matches_.end();
    if (found == matches_.end()) return {};
    Match& match = found->second;
    const Seat& seat = match.seats[datagram->side];
    if (seat.state != Seat::Playing || seat.peer->host != host) return {};

    if (datagram->first <= seat.wanted)
        for (u64 bucket = datagram->first; const std::string_view list : datagram->lists)
            take_list(match, datagram->side, bucket++, list);

    answer_.clear();
    write_ack(answer_, match, datagram->side);
    for (u64 bucket = datagram->applied; bucket < match.complete(); ++bucket) {
        const usize fitting = answer_.size();
        write_bucket(answer_, match, bucket);
        if (answer_.size() <= LONGEST_DATAGRAM) continue;
        answer_.resize(fitting);
        break;
    }
    drop_doomed();
    return answer_;
}

void Server::lose(ClientId client, bool cleanly, f64 now_s) {
    now_s_ = now_s;
    if (const auto found = peers_.find(client); found != peers_.end())
        drop(found->second, cleanly ? WINDOW_AFTER_CLEAN_CLOSE_S : MOST_ABSENCE_S);
    drop_doomed();
}

void Server::expire(f64 now_s) {
    now_s_ = now_s;
    usize ended = 0;
    for (auto& [id, peer] : peers_) {
        const f64 allowed_s = !peer.match ? LOBBY_SILENCE_S : peer.match->started ? PAUSE_SILENCE_S : LOADING_S;
        if (now_s - peer.heard_at_s < allowed_s) continue;
        if (peer.match || ++ended <= MOST_IDLERS_ENDED_AT_ONCE) doom(peer);
    }
    std::vector<std::pair<Match*, u8>> forfeits;
    for (auto& [seed, match] : matches_)
        for (const u8 side : {0, 1}) {
            const Seat& seat = match.seats[side];
            if (seat.state == Seat::Ready || seat.state == Seat::Left) continue;
            const bool playing = seat.state == Seat::Playing;
            if (playing ? seat.absent_s >= MOST_ABSENCE_S : now_s >= seat.deadline_s)
                forfeits.emplace_back(&match, side);
            else if (playing && match.waits_for(side) && now_s - seat.due_s >= MATCH_SILENCE_S)
                doom(*seat.peer);
        }
    for (const auto& [match, side] : forfeits) forfeit(*match, side);
    drop_doomed();
}

// The lobby

void Server::handle(Peer& peer, const from_client::Hello& hello) {
    if (!is_nickname(hello.nickname)) return refuse(peer, "НЕДОПУСТИМОЕ ИМЯ");
    if (peer.nickname.empty()) peer.nickname = hello.nickname;
}

void Server::handle(Peer& peer, const from_client::Ping&) { send(&peer, "PONG\n"); }

// A lobby shows only the first few. The newest of each address come before all others, so that nobody fills it alone.
void Server::handle(Peer& peer, const from_client::List&) {
    std::set<Host> addresses;
    std::vector<const Peer*> listed, others;
    for (auto game = open_games_.rbegin(); game != open_games_.rend() && listed.size() < MOST_GAMES_LISTED; ++game)
        (addresses.insert(game->second->host).second ? listed : others).push_back(game->second);
    listed.insert(listed.end(), others.begin(), others.end());
    listed.resize(std::min(listed.size(), MOST_GAMES_LISTED));
    text_ = "GAMES";
    for (const Peer* host : listed)
        fmt::format_to(std::back_inserter(text_), " {}:{}", *host->open_game, host->nickname);
    send(&peer, text_ += '\n');
}

void Server::handle(Peer& peer, const from_client::Host&) {
    if (peer.match) return;
    if (!peer.open_game) peer.open_game = ++last_game_;
    open_games_[*peer.open_game] = &peer;
    send(&peer, fmt::format("HOSTED {}\n", *peer.open_game));
}

void Server::handle(Peer& peer, const from_client::Join& join) {
    if (peer.match) return;
    const auto game = open_games_.find(join.id);
    if (game == open_games_.end()) return send(&peer, "ERR ЭТОЙ ИГРЫ УЖЕ НЕТ\n");
    if (game->second == &peer) return send(&peer, "ERR ЭТО ТВОЯ ИГРА\n");
    start_match(*game->second, peer);
}

void Server::close_game(Peer& peer) {
    if (const auto id = std::exchange(peer.open_game, std::nullopt)) open_games_.erase(*id);
}

void Server::start_match(Peer& host, Peer& guest) {
    u64 seed = draw_seed_();
    while (matches_.contains(seed)) seed = draw_seed_();
    Match& match = matches_[seed] = {.seed = seed};
    for (const u8 side : {0, 1}) {
        Peer& peer = side == 0 ? host : guest;
        close_game(peer);
        peer.match = &match;
        peer.side = side;
        match.seats[side] = {
            .peer = &peer, .host = peer.host, .nickname = peer.nickname, .deadline_s = now_s_ + LOADING_S};
        send(&peer, fmt::format("START {} {}\n", seed, side));
    }
    log::info(LOG, "{} plays {}", host.nickname, guest.nickname);
}

// The match

void Server::handle(Peer& peer, const from_client::Ready&) {
    if (peer.match && peer.match->seats[peer.side].state == Seat::Loading) count_ready(*peer.match, peer.side);
}

// Whoever came back before GO holds his lists until PEERUP.
void Server::count_ready(Match& match, u8 side) {
    match.seats[side].state = Seat::Ready;
    if (match.seats[1 - side].state != Seat::Ready) return;
    match.started = true;
    for (Seat& seat : match.seats) {
        seat.state = Seat::Playing;
        seat.due_s = seat.awaited_s = seat.peer->heard_at_s = now_s_; // the one who waited was allowed to be silent
        send(seat.peer, seat.came_back ? "GO\nPEERUP\n" : "GO\n");
    }
}

void Server::handle(Peer& peer, const from_client::Bucket& bucket) {
    if (!peer.match || peer.match->seats[peer.side].state != Seat::Playing) return;
    if (!take_list(*peer.match, peer.side, bucket.bucket, bucket.orders)) return;
    text_.clear();
    write_ack(text_, *peer.match, peer.side);
    send(&peer, text_);
}

// Only the next one in sequence counts: others are repeats, or were under way when a rejoin turned the feeds back.
bool Server::take_list(Match& match, u8 side, u64 bucket, std::string_view list) {
    Seat& seat = match.seats[side];
    if (bucket != seat.wanted || bucket >= BUCKETS_OF_LONGEST_MATCH || match.is_over()) return false;
    if (bucket - match.complete() >= MOST_BUCKETS_AHEAD) {
        forfeit(match, side);
        return false;
    }
    const bool fits = list.size() + fmt::formatted_size("C {} 0 ", bucket) <= LONGEST_LINE &&
                      seat.list_bytes + list.size() <= MOST_LIST_BYTES;
    if (fits && list != NO_ORDERS) seat.list_bytes += seat.lists.emplace(bucket, list).first->second.size();
    ++seat.wanted;
    seat.due_s = std::max(seat.due_s + BUCKET_S, std::min(seat.due_s + SLOWEST_BUCKET_S, now_s_));
    count_pause(match, side);
    const f64 zero_s = now_s_ - f64(bucket) * BUCKET_S;
    seat.zero_s = seat.zero_s ? *seat.zero_s + (zero_s - *seat.zero_s) / 8 : zero_s;

    if (bucket >= match.complete()) return true;
    text_.clear();
    write_bucket(text_, match, bucket);
    for (const Seat& each : match.seats)
        if (each.state == Seat::Playing) send(each.peer, text_);
    return true;
}

// A list now and then does not hide a pause, since each makes up for so little of it.
void Server::count_pause(Match& match, u8 side) {
    Seat& seat = match.seats[side];
    const f64 counted_s = now_s_ - seat.awaited_s - FORGIVEN_PAUSE_S;
    if (counted_s > 0) {
        if (match.waits_for(side)) seat.absent_s += counted_s;
        seat.awaited_s += counted_s;
    }
    seat.awaited_s = std::min(seat.awaited_s + MOST_PER_LIST_S, now_s_);
}

void Server::write_bucket(std::string& text, const Match& match, u64 bucket) const {
    fmt::format_to(std::back_inserter(text), "C {0} 0 {1}\nC {0} 1 {2}\n", bucket, match.seats[0].list_of(bucket),
                   match.seats[1].list_of(bucket));
}

void Server::write_ack(std::string& text, const Match& match, u8 side) const {
    const Seat &own = match.seats[side], &other = match.seats[1 - side];
    const f64 lead_s = own.zero_s && other.zero_s ? *other.zero_s - *own.zero_s : 0;
    fmt::format_to(std::back_inserter(text), "ACK {} {}\n", own.wanted, static_cast<i64>(1000 * lead_s));
}

// Coming back

void Server::handle(Peer& peer, const from_client::Rejoin& rejoin) {
    if (peer.match) return;
    const auto found = rejoin.side <= 1 ? matches_.find(rejoin.seed) : matches_.end();
    if (found == matches_.end()) return refuse(peer, NO_SUCH_MATCH);
    Match& match = found->second;
    Seat &seat = match.seats[rejoin.side], &other = match.seats[1 - rejoin.side];
    // Before GO it is kept for his own address only, and for nobody once one of the two has left.
    const bool kept = match.started ? seat.state != Seat::Left : !match.is_over() && peer.host == seat.host;
    if (!kept || seat.nickname != peer.nickname) return refuse(peer, NO_SUCH_MATCH);
    // The opponent knows seed, side and name too.
    const bool held = seat.peer && now_s_ - seat.peer->heard_at_s < SEAT_HELD_S;
    if (peer.host != seat.host && (held || peer.host == other.host)) return refuse(peer, "МЕСТО ЗАНЯТО");
    if (seat.peer) {
        seat.peer->match = nullptr;
        doom(*seat.peer);
    }
    begin_absence(match, rejoin.side, MOST_ABSENCE_S);
    seat.state = Seat::Rejoining;
    seat.peer = &peer;
    seat.host = peer.host;
    close_game(peer);
    peer.match = &match;
    peer.side = rejoin.side;
    if (match.started) return;
    seat.came_back = true;
    count_ready(match, rejoin.side); // nobody comes back who has not said READY, but it may have been lost
}

void Server::handle(Peer& peer, const from_client::Resync& resync) {
    if (!peer.match || peer.match->seats[peer.side].state != Seat::Rejoining) return;
    Match& match = *peer.match;
    Seat& own = match.seats[peer.side];
    own.state = Seat::Playing;
    own.absent_s += std::max(now_s_ - own.awaited_s, LEAST_ABSENCE_S);

    const u64 complete = match.complete();
    std::string missed;
    for (u64 bucket = resync.bucket; bucket < complete; ++bucket) write_bucket(missed, match, bucket);
    send(&peer, missed);
    // Both feeds will start again at the first incomplete bucket.
    for (Seat& seat : match.seats) {
        for (auto list = seat.lists.lower_bound(complete); list != seat.lists.end(); list = seat.lists.erase(list))
            seat.list_bytes -= list->second.size();
        seat.wanted = complete;
        if (seat.state == Seat::Playing) seat.due_s = seat.awaited_s = now_s_;
        seat.zero_s.reset();
    }

    const Seat& other = match.seats[1 - peer.side];
    if (other.state != Seat::Playing) return send(&peer, other.state == Seat::Left ? "PEERLEFT\n" : "PEERDOWN\n");
    for (const Seat& seat : match.seats) send(seat.peer, "PEERUP\n");
}

// Going

void Server::send(Peer* peer, std::string_view text) {
    if (!peer || peer->doomed) return;
    if (outlet_.send(peer->id, text) > (peer->match ? LONGEST_MATCH_QUEUE : LONGEST_LOBBY_QUEUE)) doom(*peer);
}

void Server::refuse(Peer& peer, std::string_view reason) {
    send(&peer, fmt::format("ERR {}\n", reason));
    doom(peer);
}

// Dropping waits for the end of the call, so that no rule sees a peer or a match vanish under it.
void Server::doom(Peer& peer) {
    if (!std::exchange(peer.doomed, true)) doomed_.push_back(peer.id);
}

void Server::drop_doomed() {
    while (!doomed_.empty()) {
        const auto found = peers_.find(doomed_.back());
        doomed_.pop_back();
        if (found != peers_.end()) drop(found->second, MOST_ABSENCE_S);
    }
}

void Server::forfeit(Match& match, u8 side) {
    Peer* peer = match.seats[side].peer;
    if (!peer) return give_up_seat(match, side);
    peer->forfeits = true;
    doom(*peer);
}

void Server::drop(Peer& peer, f64 grace_s) {
    close_game(peer);
    if (Match* match = peer.match) {
        begin_absence(*match, peer.side, grace_s);
        Seat& seat = match->seats[peer.side];
        seat.peer = nullptr;
        seat.state = Seat::Away;
        if (!match->started || match->is_over() || peer.forfeits)
            give_up_seat(*match, peer.side);
        else if (const Seat& other = match->seats[1 - peer.side]; other.state == Seat::Playing)
            send(other.peer, "PEERDOWN\n");
    }
    if (const auto count = peers_of_host_.find(peer.host); --count->second == 0) peers_of_host_.erase(count);
    const ClientId id = peer.id;
    outlet_.close(id);
    peers_.erase(id);
}

// The opponent has waited since the lists stopped, unless he was away himself.
void Server::begin_absence(Match& match, u8 side, f64 grace_s) {
    Seat& seat = match.seats[side];
    if (seat.state != Seat::Playing) return;
    if (!match.waits_for(side)) seat.awaited_s = now_s_;
    seat.deadline_s = std::min(now_s_ + grace_s, seat.awaited_s + MOST_ABSENCE_S - seat.absent_s);
}

void Server::give_up_seat(Match& match, u8 side) {
    match.seats[side].state = Seat::Left;
    const Seat& other = match.seats[1 - side];
    log::info(LOG, "{} has left", match.seats[side].nickname);
    if (other.state == Seat::Left)
        matches_.erase(u64{match.seed});
    else if (other.state != Seat::Rejoining) // who is told after the buckets that they missed
        send(other.peer, "PEERLEFT\n");
}

} // namespace vantrel::net
