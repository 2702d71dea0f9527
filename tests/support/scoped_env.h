#pragma once

#include <cstdlib>
#include <string>

namespace vantrel::test {

// Sets an environment variable for as long as this object lives.
class ScopedEnv {
public:
    ScopedEnv(std::string name, const char* value) : name_(std::move(name)) { set(value); }
    ~ScopedEnv() { set(nullptr); }
    ScopedEnv(const ScopedEnv&) = delete;
    ScopedEnv& operator=(const ScopedEnv&) = delete;

private:
    void set(const char* value) const {
#ifdef _WIN32
        _putenv_s(name_.c_str(), value ? value : "");
#else
        value ? setenv(name_.c_str(), value, 1) : unsetenv(name_.c_str());
#endif
    }

    std::string name_;
};

} // namespace vantrel::test
