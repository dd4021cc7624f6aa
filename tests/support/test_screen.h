// The screen of a test. When the test fails, it leaves a picture behind, and shows what the programs have printed.
#pragma once
#include "support/screen.h"

#include <gtest/gtest.h>

#include <exception>
#include <iostream>

class test_screen : public screen {
public:
    using screen::screen;
    ~test_screen() {
        if (!testing::Test::HasFailure() && std::uncaught_exceptions() == exceptions_before) return;
        for (const program &shown : programs())
            std::cout << shown.name << " has printed:\n" << shown.output() << '\n';
        if (!testing::UnitTest::GetInstance()->current_test_info()) return; // a tool, which tells what went wrong
        try {
            keep_picture("failed");
        } catch (const std::exception &problem) {
            std::cout << problem.what() << '\n';
        }
    }

    // A program that was built along with the tests.
    program &start_built(const std::string &name, std::vector<std::string> arguments = {},
                         const environment &variables = {}) {
        arguments.insert(arguments.begin(), build_folder() / name);
        return start(arguments, variables);
    }

    // Saves what the screen shows now in the build folder, and says where.
    void keep_picture(const std::string &name) const {
        const std::filesystem::path folder = build_folder() / "pictures";
        const testing::TestInfo &test = *testing::UnitTest::GetInstance()->current_test_info();
        std::filesystem::create_directories(folder);
        const auto file = folder / (std::string(test.test_suite_name()) + "." + test.name() + "." + name + ".png");
        picture().save(file);
        std::cout << "The screen: " << file.string() << '\n';
    }

private:
    static std::filesystem::path build_folder() {
        return std::filesystem::read_symlink("/proc/self/exe").parent_path();
    }

    const int exceptions_before = std::uncaught_exceptions();
};
