#include "platform/expects.h"
#include <gtest/gtest.h>

TEST(expects, endsBuildsThatCheckAndIsNotEvenAskedInTheFastOne) {
    int timesAsked = 0;
    const auto isKept = [&timesAsked] { return ++timesAsked > 1; };
    if constexpr (checksPromises)
        EXPECT_DEATH(expects(isKept(), "the lamp burns"), "expectsTests.cpp:[0-9]+: broken promise: the lamp burns");
    else expects(isKept(), "the lamp burns");
    EXPECT_EQ(timesAsked, 0);
}
