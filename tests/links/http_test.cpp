#include "app/commanders/llm_setup.h"
#include "base/log.h"
#include "links/excerpt.h"
#include "links/http.h"
#include "support/scoped_env.h"

#include <gtest/gtest.h>

namespace vantrel {
namespace {

TEST(Http, PlainHttpStaysOnThisMachine) {
    for (const char* url : {"HttpS://any.example/v1", " HTTP://LOCALHOST:80/a ", "http://127.0.0.1", "http://[::1]:8/",
                            "https://пример.example/₽"})
        EXPECT_TRUE(http::address_allowed(url)) << url;
    for (const char* url :
         {"", "  ", "http://", "http://localhost.example", "http://127.0.0.2", "http://[::1]x",
          "http://a.example/localhost", "https://a.example/@", "http://localhost:1@a.example", "https://a b",
          "https://a\u00a0b", "https://a\u2028b", "https://a\xc2\x85", "ftp://localhost"})
        EXPECT_FALSE(http::address_allowed(url)) << url;
}

TEST(Http, TheFirstProxyVariableCountsAndIsLoggedWithoutItsUser) {
    const test::ScopedEnv blank("HTTPS_PROXY", "  "), second("https_proxy", " http://me:p@ss@proxy.example:8 ");
    const log::Capture log;
    EXPECT_EQ(http::discover_proxy(), "http://me:p@ss@proxy.example:8");
    EXPECT_TRUE(log.contains(": http://proxy.example:8"));
    EXPECT_FALSE(log.contains("ss@"));
}

TEST(Http, ReadsTheProxySettingOfWindows) {
    EXPECT_EQ(http::proxy_of_system_setting("a:1"), "http://a:1");
    EXPECT_EQ(http::proxy_of_system_setting("http=a:1;https=b:2"), "http://b:2");
    EXPECT_EQ(http::proxy_of_system_setting("https=;http=socks5://a:1"), "socks5://a:1");
    EXPECT_FALSE(http::proxy_of_system_setting("socks=a:1"));
    EXPECT_FALSE(http::proxy_of_system_setting(""));
}

TEST(Secrets, AnExcerptHidesAnEchoedKeyHoweverItIsWritten) {
    EXPECT_EQ(links::excerpt(R"(a/"b a/\"b a\/\"b)", R"(a/"b)"), "*** *** ***");
    EXPECT_EQ(links::excerpt("я\n\xffsecret and more", "secret", 5), "я ?*** ");
}

TEST(Secrets, OnlyALongKeyShowsItsEnds) {
    EXPECT_EQ(mask_secret("   "), "");
    EXPECT_EQ(mask_secret(" 123456789012345678я "), std::string(19, '*'));
    EXPECT_EQ(mask_secret("я234567890123456789ю"), "я2345678...789ю");
}

} // namespace
} // namespace vantrel
