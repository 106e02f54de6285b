#include "platform/infra/Function.h"

#include <gtest/gtest.h>

#include <string>

namespace Norvale::Infra {
namespace {

using Sum = TFunction2<int, int, int>;

struct Counter {
    int add(int a, int b) { return total += a + b; }
    int sub(int a, int b) const { return a - b; }
    int total = 0;
};
// Its Counter part does not lie at its begin.
struct Derived : std::string, Counter {
    virtual ~Derived() = default;
};

int multiply(int a, int b) {
    return a * b;
}

TEST(Function, CallsWhatItBinds) {
    Counter counter;
    Derived derived;
    EXPECT_EQ(Sum(multiply)(3, 4), 12);
    EXPECT_EQ(Sum(&Counter::add, &counter)(3, 4), 7);
    EXPECT_EQ(counter.total, 7);
    EXPECT_EQ(Sum(&Counter::add, &derived)(1, 1), 2);
    EXPECT_EQ(derived.total, 2);
    EXPECT_EQ(Sum(&Counter::sub, &counter)(3, 4), -1);
}

TEST(Function, AnEmptyOneReportsAndReturnsADefaultValue) {
    TFunction1<bool, const char*> empty;
    testing::internal::CaptureStdout();
    EXPECT_FALSE(empty("x"));
    fflush(stdout);
    EXPECT_EQ(testing::internal::GetCapturedStdout(),
              "FUNCTION_FUNCTION::operator() invalid function type : 0, typeid : (null)\n");
}

TEST(Function, ComparesWhatItBinds) {
    Counter a, b;
    const Sum add(&Counter::add, &a), none;
    EXPECT_TRUE(Sum(nullptr).empty());
    EXPECT_EQ(none, Sum(nullptr));
    EXPECT_EQ(Sum(multiply), Sum(multiply));
    EXPECT_EQ(add, Sum(&Counter::add, &a));
    EXPECT_NE(add, none);
    EXPECT_NE(add, Sum(multiply));
    EXPECT_NE(add, Sum(&Counter::add, &b));
    EXPECT_NE(add, Sum(&Counter::sub, &a));

    const Sum first(&Counter::add, &a, 16), second(&Counter::add, &a, 17);
    EXPECT_NE(first, add);
    EXPECT_NE(first, second);
    EXPECT_EQ(first, Sum(&Counter::add, &a, typeAllReuse));
    EXPECT_NE(first, Sum(&Counter::add, &b, typeAllReuse));
    second(1, 2);
    EXPECT_EQ(Detail::getCurrentFunctionReuse(), 17u);
}

}  // namespace
}  // namespace Norvale::Infra
