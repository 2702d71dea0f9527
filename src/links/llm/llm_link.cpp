#include "links/llm/llm_link.h"

#include "base/files.h"
#include "base/log.h"
#include "links/commander/observation.h"
#include "links/excerpt.h"
#include "links/json_text.h"
#include "links/llm/conversation.h"

#include <fstream>
#include <nlohmann/json.hpp>

namespace vantrel::links {
namespace {

constexpr u32 FIRST_PEER = 100;
constexpr usize PICTURE_SIDE = 800;
constexpr std::chrono::minutes LONGEST_PAUSE(1), LONGEST_PAUSE_ASKED_FOR(10);
// One or two failures may pass by themselves, but the player reads of each that keeps the model away for long.
constexpr int FAILURES_TO_TELL = 3;
constexpr std::chrono::seconds LONG_SILENCE(10);

// Each new pixel is the mean of those that it covers. A small picture keeps its size.
RgbImage fit_for_model(const RgbaImage& picture) {
    const usize longest = std::max({picture.width, picture.height, PICTURE_SIDE});
    const auto scaled = [longest](usize side) { return std::max<usize>(side * PICTURE_SIDE / longest, 1); };
    RgbImage fitted(scaled(picture.width), scaled(picture.height));
    for (usize y = 0; y < fitted.height; ++y) {
        const usize top = y * picture.height / fitted.height, bottom = (y + 1) * picture.height / fitted.height;
        for (usize x = 0; x < fitted.width; ++x) {
            const usize left = x * picture.width / fitted.width, right = (x + 1) * picture.width / fitted.width;
            for (usize channel = 0; channel < 3; ++channel) {
                usize sum = 0;
                for (usize row = top; row < bottom; ++row)
                    for (usize column = left; column < right; ++column) sum += picture.pixel(column, row)[channel];
                fitted.pixel(x, y)[channel] = u8(sum / std::max<usize>((bottom - top) * (right - left), 1));
            }
        }
    }
    return fitted;
}

// A turn that brought no answer.
struct Failure {
    std::string why, told_to_player;
    int status = 0;                         // none if no whole answer came
    std::chrono::seconds pause_asked_for{}; // by the service
};

// The key, the credit or the model will not become better by asking again.
bool is_final(int status) { return status >= 401 && status <= 404; }

class LlmWorker {
public:
    LlmWorker(Side side, const ModelChoice& choice, Patience patience, const std::filesystem::path& folder)
        : model_(choice.model), request_(request_to(choice.provider, "/chat/completions", patience.timeout)),
          first_pause_(patience.first_pause), picture_path_(folder / "llm_view.png"),
          draft_path_(folder / fmt::format("llm_view{}.tmp", side)) {
        std::error_code ignored; // without a log all else goes on
        std::filesystem::create_directories(folder, ignored);
        log_.open(folder / fmt::format("llm_side{}.log", side), std::ios::app | std::ios::binary);
        request_.headers.emplace_back("Accept:");
    }

    void run(Mailbox& mailbox, const std::stop_token& stop) {
        note(fmt::format("=== START model={} ===", excerpt(model_.id)));
        if (!http::address_allowed(request_.url))
            return note("ERROR: адрес модели заблокирован: нужен HTTPS или локальный HTTP");
        int failures = 0; // since the last answer
        while (const std::optional<Turn> turn = mailbox.next_turn(stop)) {
            std::vector<Command> commands;
            const auto asked_at = std::chrono::steady_clock::now();
            const std::optional<Failure> failure = play(*turn, commands, stop);
            failures = failure ? failures + 1 : 0;
            std::chrono::milliseconds pause{};
            if (failure && !stop.stop_requested()) {
                log_failure(failure->why);
                forget_after(*failure, failures);
                pause = pause_after(*failure, failures);
                const auto silence = std::chrono::steady_clock::now() - asked_at + pause;
                if (is_final(failure->status) || failures == FAILURES_TO_TELL || silence > LONG_SILENCE)
                    mailbox.complain(complaint(*failure, pause));
            }
            mailbox.answer(std::move(commands));
            if (failure && (is_final(failure->status) || !rest(pause, stop))) return;
        }
    }

private:
    void note(std::string_view line) { log_ << line << std::endl; }
    std::string safe(std::string_view text) const { return excerpt(text, request_.bearer); }

    void log_failure(std::string_view why) {
        note("  HTTP-ERR: " + safe(why));
        log::warn(LLM_LOG, "LLM {}: запрос не удался: {}", model_.id, safe(why));
    }

    static std::string complaint(const Failure& failure, std::chrono::milliseconds pause) {
        if (is_final(failure.status) || pause <= LONG_SILENCE) return failure.told_to_player;
        return fmt::format("ПАУЗА {} С: {}", pause / std::chrono::seconds(1), failure.told_to_player);
    }

    std::chrono::milliseconds pause_after(const Failure& failure, int failures) const {
        if (failure.pause_asked_for.count() > 0)
            return std::min<std::chrono::seconds>(failure.pause_asked_for, LONGEST_PAUSE_ASKED_FOR);
        return std::min<std::chrono::milliseconds>(first_pause_ * (1 << std::min(failures - 1, 6)), LONGEST_PAUSE);
    }

    // It may be the conversation that the service dislikes, or cannot read in time, unless it speaks of the key, the
    // credit or the rate. The second time it is forgotten whatever the reason.
    void forget_after(const Failure& failure, int failures) {
        const bool is_about_history = failure.status != 0 && !is_final(failure.status) && failure.status != 429;
        history_.resize(is_about_history || failures > 1 ? 0 : history_.size() - 1);
    }

    std::vector<u8> png_of(const Turn& turn) const {
        if (!model_.vision || !turn.picture) return {};
        Result<std::vector<u8>> png = image::encode_png(fit_for_model(*turn.picture));
        if (!png) return {};
        (void)files::write(picture_path_, *png, draft_path_);
        return std::move(*png);
    }

    Result<http::Reply> ask(const std::stop_token& stop) {
        request_.json = chat_request(history_, model_.id, with_temperature_);
        Result<http::Reply> reply = ask_provider(request_, stop);
        const bool dislikes_temperature =
            with_temperature_ && reply && reply->status == 400 && reply->body.find("temperature") != std::string::npos;
        if (!dislikes_temperature) return reply;
        with_temperature_ = false;
        return ask(stop);
    }

    std::optional<Failure> play(const Turn& turn, std::vector<Command>& commands, const std::stop_token& stop) {
        const std::string observation = fmt::format("tick {}: OBS {}", turn.view.tick, model_observation(turn.view));
        note(observation);
        add_observation(history_, observation, png_of(turn));
        return take_reply(ask(stop), commands);
    }

    std::optional<Failure> take_reply(const Result<http::Reply>& reply, std::vector<Command>& commands) {
        if (!reply) return Failure{reply.error().message, "СЕТЬ: " + safe(reply.error().message)};
        if (!reply->ok()) {
            note(fmt::format("  HTTP-{}-BODY: {}", reply->status, safe(reply->body)));
            return Failure{fmt::format("status {}", reply->status), describe_refusal(reply->status), reply->status,
                           reply->retry_after};
        }
        const Result<nlohmann::json> body = json_text::parse(reply->body);
        if (!body) return Failure{body.error().message, "ОТВЕТ НЕ JSON: " + safe(body.error().message)};
        const std::optional<ServiceError> error = error_in(*body);
        Result<Answer> answer = add_reply(history_, *body);
        if (!answer && error)
            return Failure{error->message,
                           describe_refusal(error->status) +
                               (error->message.empty() ? "" : ": " + safe(error->message)),
                           error->status, reply->retry_after};
        if (!answer) return Failure{answer.error().message, safe(answer.error().message)};

        for (const std::string& line : answer->log_lines) note(excerpt(line, request_.bearer, SIZE_MAX));
        for (const std::string& warning : answer->orders.warnings) log::warn(LLM_LOG, "{}", safe(warning));
        if (error) log::warn(LLM_LOG, "LLM {}: {}", model_.id, safe(error->message));
        commands = std::move(answer->orders.commands);
        return {};
    }

    ModelInfo model_;
    http::Request request_;
    std::chrono::milliseconds first_pause_;
    std::filesystem::path picture_path_, draft_path_;
    std::ofstream log_;
    History history_;
    bool with_temperature_ = true;
};

} // namespace

LlmLink::LlmLink(Side side, ModelChoice choice, Patience patience, std::filesystem::path folder)
    : seat{side, FIRST_PEER + side}, model(choice.model), thread([=, this](std::stop_token stop) {
          LlmWorker(side, choice, patience, folder).run(mailbox, stop);
          mailbox.set_left(true);
      }) {}

} // namespace vantrel::links
