#include "tools/logarch/XmlConfigReader.h"

#include <gtest/gtest.h>

#include <functional>
#include <stdexcept>

#include "tests/support/TempFolder.h"

namespace {

std::string failureOf(const std::function<void()>& step) {
    try {
        step();
    } catch (const std::runtime_error& error) {
        return error.what();
    }
    return "none";
}

TEST(XmlConfigReader, SaysWhatIsMissing) {
    TempFolder folder;
    std::string file =
        folder.write("a.xml", "<Root><A><N>12</N><T>text</T><E/></A><A><N>x</N></A></Root>");
    CXmlConfigReader reader;
    EXPECT_EQ(failureOf([&] { reader.enter("Root"); }), "xml doc is not opened");
    EXPECT_EQ(failureOf([&] { reader.open("none.xml"); }), "loadFile failed,fileName=none.xml");
    reader.open(file.c_str());
    EXPECT_EQ(failureOf([&] { reader.open(file.c_str()); }), "xml doc is already opened");
    EXPECT_EQ(failureOf([&] { reader.leave(); }), "node stack is empty");
    EXPECT_EQ(failureOf([&] { reader.next("A"); }),
              "current node is NULL when found next which name=A");
    EXPECT_EQ(failureOf([&] { reader.getInt("N"); }),
              "current node is NULL when get int value,item=N");
    EXPECT_EQ(failureOf([&] { reader.enter("A"); }), "A not found");

    reader.enter("Root");
    reader.enter("A");
    EXPECT_EQ(reader.getInt("N"), 12u);
    EXPECT_EQ(reader.getString("T"), "text");
    EXPECT_EQ(reader.getString("E"), "");
    EXPECT_EQ(failureOf([&] { reader.getInt("E"); }), "NONE firstChild found for item=E");
    EXPECT_EQ(failureOf([&] { reader.getString("X"); }), "not found item =X");
    EXPECT_TRUE(reader.next("A"));
    EXPECT_EQ(reader.getInt("N"), 0u);
    EXPECT_FALSE(reader.next("A"));
    reader.leave();
    reader.enter("A");
    EXPECT_EQ(reader.getInt("N"), 12u);
}

}  // namespace
