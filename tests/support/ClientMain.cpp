#include <gtest/gtest.h>

#include <QApplication>

// Tests of windows link this: they need the application object.
int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    QApplication application(argc, argv);
    return RUN_ALL_TESTS();
}
