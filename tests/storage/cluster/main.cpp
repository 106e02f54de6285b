#include <iostream>
#include <string>

#include "tests/storage/cluster/Cluster.h"

// A storage cluster to try the client against: storage_cluster [data nodes]. Reads commands, "stop
// 2" or "start 2" for the third data node, and ends with the input.
int main(int argc, char** argv) {
    const int count = argc > 1 ? atoi(argv[1]) : 6;
    if (count < 1) {
        std::cerr << "usage: " << argv[0] << " [data nodes]\n";
        return 2;
    }
    Cluster cluster(count, {.piece = 65536, .object = 64 << 20, .containerObject = 512 << 20});
    std::cout << "catalog 127.0.0.1:" << cluster.catalog.port()
              << ", location service 127.0.0.1:" << cluster.location.port()
              << ", user admin, password secret" << std::endl;
    std::string command;
    for (int node; std::cin >> command >> node;) {
        if (node < 0 || node >= count) continue;
        if (command == "stop") cluster.nodes[node]->stop();
        if (command == "start") cluster.nodes[node]->start();
        std::cout << command << " " << node << " done" << std::endl;
    }
}
