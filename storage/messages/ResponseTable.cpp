#include "storage/messages/ResponseTable.h"

#include "storage/messages/Fc2csCloseFileMessage.h"
#include "storage/messages/Fc2csCreateBucketMessage.h"
#include "storage/messages/Fc2csCreateFileMessage.h"
#include "storage/messages/Fc2csDeleteFileMessage.h"
#include "storage/messages/Fc2csFindBucketMessage.h"
#include "storage/messages/Fc2csGetBucketInfoMessage.h"
#include "storage/messages/Fc2csGetFileInfoMessage.h"
#include "storage/messages/Fc2csHeartBeatMessage.h"
#include "storage/messages/Fc2csListBucketMessage.h"
#include "storage/messages/Fc2csListFilePrefixMessage.h"
#include "storage/messages/Fc2csListFileRangeMessage.h"
#include "storage/messages/Fc2csLoginCatalogServiceMessage.h"
#include "storage/messages/Fc2csOpenFileMessage.h"
#include "storage/messages/Fc2csRemoveBucketMessage.h"
#include "storage/messages/Fc2csRenameFileMessage.h"
#include "storage/messages/Fc2csSetBucketCapacityMessage.h"
#include "storage/messages/Fc2csSetBucketPrivilegeMessage.h"
#include "storage/messages/Fc2csUpdateFileMessage.h"
#include "storage/messages/Fc2lsGetRegionsMessage.h"
#include "storage/messages/Fc2lsLoginMessage.h"
#include "storage/messages/Oc2dnGetBlockInfoMessage.h"
#include "storage/messages/Oc2dnHeartBeatMessage.h"
#include "storage/messages/Oc2dnPrepareBlockMessage.h"
#include "storage/messages/Oc2dnReadBlockMessage.h"
#include "storage/messages/Oc2dnWriteBlockMessage.h"
#include "storage/messages/Oc2mdsAllocContainerMessage.h"
#include "storage/messages/Oc2mdsAllocStorageMessage.h"
#include "storage/messages/Oc2mdsCloseObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsCreateObjectBucketMessage.h"
#include "storage/messages/Oc2mdsCreateObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsDeleteObjectCollectionMessage.h"
#include "storage/messages/Oc2mdsFindObjectBucketMessage.h"
#include "storage/messages/Oc2mdsGetObjectBucketCapacityMessage.h"
#include "storage/messages/Oc2mdsGetObjectCollectionInfoMessage.h"
#include "storage/messages/Oc2mdsGetObjectLocationsMessage.h"
#include "storage/messages/Oc2mdsGetSupportECMessage.h"
#include "storage/messages/Oc2mdsGetSystemStatMessage.h"
#include "storage/messages/Oc2mdsHeartBeatMessage.h"
#include "storage/messages/Oc2mdsRemoveObjectBucketMessage.h"
#include "storage/messages/Oc2mdsRequestLoginMessage.h"
#include "storage/messages/Oc2mdsSetObjectBucketCapacityMessage.h"
#include "storage/protocol/transport/ProtoParser.h"

namespace Norvale::ZELK {

namespace {

template <class... Responses>
void add() {
    (CProtoParser::setPacketFactory(kResponse, Responses().getPktCmd(),
                                    [] { return PacketPtr(new Responses); }),
     ...);
}

}  // namespace

void registerResponses() {
    // Of the catalog service.
    add<CResFc2csLoginCatalogServiceMessage, CResFc2csHeartBeatMessage,
        CResFc2csCreateBucketMessage, CResFc2csRemoveBucketMessage, CResFc2csFindBucketMessage,
        CResFc2csListBucketMessage, CResFc2csCreateFileMessage, CResFc2csCloseFileMessage,
        CResFc2csOpenFileMessage, CResFc2csDeleteFileMessage, CResFc2csRenameFileMessage,
        CResFc2csGetFileInfoMessage, CResFc2csListFileRangeMessage, CResFc2csUpdateFileMessage,
        CResFc2csListFilePrefixMessage, CResFc2csSetBucketCapacityMessage,
        CResFc2csSetBucketPrivilegeMessage, CResFc2csGetBucketInfoMessage>();
    // Of the metadata server.
    add<CResOc2mdsSetObjectBucketCapacityMessage, CResOc2mdsRequestLoginMessage,
        CResOc2mdsRemoveObjectBucketMessage, CResOc2mdsHeartBeatMessage,
        CResOc2mdsGetSystemStatMessage, CResOc2mdsGetObjectLocationsMessage,
        CResOc2mdsGetObjectCollectionInfoMessage, CResOc2mdsGetObjectBucketCapacityMessage,
        CResOc2mdsFindObjectBucketMessage, CResOc2mdsDeleteObjectCollectionMessage,
        CResOc2mdsCreateObjectCollectionMessage, CResOc2mdsAllocContainerMessage,
        CResOc2mdsCreateObjectBucketMessage, CResOc2mdsCloseObjectCollectionMessage,
        CResOc2mdsAllocStorageMessage, CResOc2mdsGetSupportECMessage>();
    // Of data nodes.
    add<CResOc2dnWriteBlockMessage, CResOc2dnReadBlockMessage, CResOc2dnPrepareBlockMessage,
        CResOc2dnHeartBeatMessage, CResOc2dnGetBlockInfoMessage>();
    // Of the location service.
    add<CResFc2lsLoginMessage, CResFc2lsGetRegionsMessage>();
}

}  // namespace Norvale::ZELK
