#pragma once

#include "tests/storage/cluster/CatalogService.h"
#include "tests/storage/cluster/LocationService.h"
#include "tests/storage/cluster/MetadataServer.h"

// A storage cluster in this process: one region "here", blocks in memory.
//
//     Cluster cluster(6, {.piece = 65536, .object = 16 << 20});
//     // log in at cluster.catalog.port() as "admin" with "secret"
//     cluster.nodes[2]->stop();
//     cluster.catalog.refuse(21001, -80003, 1);
struct Cluster {
    explicit Cluster(size_t nodeCount = 6, MetadataServer::Sizes sizes = {})
        : nodes(makeNodes(nodeCount)), metadata(nodes, sizes), catalog(metadata.port()) {
        location.addRegion("here", catalog.port());
    }

    std::vector<std::unique_ptr<DataNode>> nodes;
    MetadataServer metadata;
    CatalogService catalog;
    LocationService location;

  private:
    static std::vector<std::unique_ptr<DataNode>> makeNodes(size_t count) {
        std::vector<std::unique_ptr<DataNode>> result(count);
        for (auto& node : result) node = std::make_unique<DataNode>();
        return result;
    }
};
