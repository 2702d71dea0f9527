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

class LlmWorker {
public:
    LlmWorker(Side side, const ModelChoice& choice, const std::filesystem::path& folder,
              std::chrono::milliseconds timeout)
        : model_(choice.model), request_(request_to(choice.provider, "/chat/completions", timeout)),
          picture_path_(folder / "llm_view.png"), draft_path_(folder / fmt::format("llm_view{}.tmp", side)) {
        std::error_code ignored; // without a log all else goes on
        std::filesystem::create_directories(folder, ignored);
        log_.open(folder / fmt::format("llm_side{}.log", side), std::ios::app | std::ios::binary);
        request_.headers.emplace_back("Accept:");
    }

    void run(Mailbox& mailbox, const std::stop_token& stop) {
        note(fmt::format("=== START model={} ===", excerpt(model_.id)));
        if (!http::address_allowed(request_.url))
            return note("ERROR: адрес модели заблокирован: нужен HTTPS или локальный HTTP");
        while (const std::optional<Turn> turn = mailbox.next_turn(stop)) {
            Result<std::vector<Command>> commands = play(*turn, stop);
            if (!commands && !stop.stop_requested()) {
                const std::string why = safe(commands.error().message);
                note("  HTTP-ERR: " + why);
                log::warn(LLM_LOG, "LLM {}: запрос не удался: {}", model_.id, why);
            }
            mailbox.answer(commands ? std::move(*commands) : std::vector<Command>());
        }
    }

private:
    void note(std::string_view line) { log_ << line << std::endl; }
    std::string safe(std::string_view text) const { return excerpt(text, request_.bearer); }

    std::vector<u8> png_of(const Turn& turn) const {
        if (!model_.vision || !turn.picture) return {};
        Result<std::vector<u8>> png = image::encode_png(fit_for_model(*turn.picture));
        if (!png) return {};
        (void)files::write(picture_path_, *png, draft_path_);
        return std::move(*png);
    }

    Result<std::vector<Command>> play(const Turn& turn, const std::stop_token& stop) {
        const std::string observation = fmt::format("tick {}: OBS {}", turn.view.tick, model_observation(turn.view));
        note(observation);
        add_observation(history_, observation, png_of(turn));
        request_.json = chat_request(history_, model_.id);

        const Result<http::Reply> reply = ask_provider(request_, stop);
        if (!reply) return reply.error();
        if (!reply->ok()) {
            note(fmt::format("  HTTP-{}-BODY: {}", reply->status, safe(reply->body)));
            if (reply->status == 400) history_.clear(); // it may be the history that the service dislikes
            return Error{fmt::format("status {}", reply->status)};
        }
        const Result<nlohmann::json> body = json_text::parse(reply->body);
        if (!body) return body.error();

        Answer answer = add_reply(history_, *body);
        for (const std::string& line : answer.log_lines) note(excerpt(line, request_.bearer, SIZE_MAX));
        for (const std::string& warning : answer.orders.warnings) log::warn(LLM_LOG, "{}", safe(warning));
        if (answer.service_error) log::warn(LLM_LOG, "LLM {}: {}", model_.id, safe(*answer.service_error));
        return std::move(answer.orders.commands);
    }

    ModelInfo model_;
    http::Request request_;
    std::filesystem::path picture_path_, draft_path_;
    std::ofstream log_;
    History history_;
};

} // namespace

LlmLink::LlmLink(Side side, ModelChoice choice, std::filesystem::path folder, std::chrono::milliseconds timeout)
    : seat{side, FIRST_PEER + side}, model(choice.model), thread([=, this](std::stop_token stop) {
          LlmWorker(side, choice, folder, timeout).run(mailbox, stop);
          mailbox.set_left(true);
      }) {}

} // namespace vantrel::links
