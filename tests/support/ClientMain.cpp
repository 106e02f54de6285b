#include <gtest/gtest.h>

#include <QApplication>

#include "tests/support/OffscreenWarnings.h"

// Tests of windows link this: they need the application object.
int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    hushOffscreenWarnings();
    QApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
