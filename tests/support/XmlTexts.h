#pragma once

#include <gtest/gtest.h>

#include <map>
#include <string>

#include "platform/kbl/Pugi.h"

// Every text of an XML file by its place in the tree.
using Texts = std::map<std::string, std::string>;

inline void collectTexts(const kbl::pugi::xml_node& node, const std::string& place, Texts& texts) {
    texts[place] = node.child_value();
    for (const auto& attribute : node.attributes())
        texts[place + "@" + attribute.name()] = attribute.value();
    std::map<std::string, int> namesakes;
    for (const auto& child : node.children())
        if (child.type() == kbl::pugi::node_element)
            collectTexts(child,
                         place + "/" + child.name() + std::to_string(namesakes[child.name()]++),
                         texts);
}

inline Texts textsOf(const std::string& file) {
    kbl::pugi::xml_document dom;
    const auto result = dom.load_string(file.c_str());
    EXPECT_TRUE(result) << result.description() << " in\n" << file;
    Texts texts;
    collectTexts(dom, "", texts);
    return texts;
}
