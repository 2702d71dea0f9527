#include "app/notice.h"

#include "app/app.h"
#include "app/world/world.h"
#include "ui/banners.h"
#include "ui/text/translation.h"

namespace vantrel {

void add_news(std::deque<Notice>& news, Notice line) {
    std::erase_if(news, [&](const Notice& waiting) { return waiting.text == line.text; });
    news.push_back(std::move(line));
}

void lay_out_notice(App& app, menu::BannerView place) {
    std::deque<Notice>& news = app.world && app.news.empty() ? app.world->news : app.news;
    const bool at_once = app.notice.left_s > 0;
    if (!at_once && news.empty()) return;
    Notice& notice = at_once ? app.notice : news.front();
    if (!app.switches.hide_notices) {
        place.text = notice.text;
        place.tone = notice.good ? menu::Tone::Positive : menu::Tone::Alert;
        menu::Canvas canvas(app.menu);
        draw(canvas, place);
    }
    notice.age(app.clock.dt);
    if (!at_once && notice.left_s <= 0) news.pop_front();
}

std::string reason_of(const Error& error) {
    return error.causes.empty() ? error.message : i18n::tr(false, error.causes).text;
}

} // namespace vantrel
