#include "tests/media/avremux/Convert.h"
#include "tests/support/Shell.h"

namespace {

// Runs Scenes.java in a virtual machine that checks every call of the binding; whatever it has to
// say comes out in front of "done".
TEST(AvremuxJni, servesJavaPrograms) {
    const SourceStream video = makeVideo({.count = 50});
    const std::string nav = navOf({&video});
    TempFolder folder;
    const std::string command =
        quoted(JAVA) + " -Xcheck:jni -cp " + quoted(CLASSES) +
        " -Djava.library.path=" + quoted(LIBRARY_FOLDER) + " Scenes " + folder.write("in", nav) +
        " " + folder.write("out", convertStream(SC_TS, nav)) + " " +
        std::to_string(nav.find("NVAV", 4)) + " >" + folder.path("said") + " 2>&1";
    EXPECT_EQ(system(command.c_str()), 0);
    EXPECT_EQ(folder.read("said"), "done\n");
}

}  // namespace
