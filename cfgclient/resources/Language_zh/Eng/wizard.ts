<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en" sourcelanguage="en">
<context>
<name>QConfigWizardDialog</name>
<message><source>QConfigWizardDialog</source><translation>Setup wizard</translation></message>
<message><source>CfgdeskTool</source><translation>Cfgdesk Tool</translation></message>
<message><source>DB Server port must between 1024 and 65535!</source><translation>The port of the database server must be between 1024 and 65535.</translation></message>
</context>
<context>
<name>QIntroductionDialog</name>
<message><source>QIntroductionDialog</source><translation>Introduction</translation></message>
<message><source>&lt;!DOCTYPE HTML PUBLIC "-//W3C//DTD HTML 4.0//EN" "http://www.w3.org/TR/REC-html40/strict.dtd"&gt;
&lt;html&gt;&lt;head&gt;&lt;meta name="qrichtext" content="1" /&gt;&lt;style type="text/css"&gt;
p, li { white-space: pre-wrap; }
&lt;/style&gt;&lt;/head&gt;&lt;body style=" font-family:'SimSun'; font-size:9pt; font-weight:400; font-style:normal;"&gt;
&lt;p style=" margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px;"&gt;&lt;span style=" font-family:'宋体'; font-size:12pt; font-weight:600;"&gt;Welcome to the Configuration Wizard！&lt;/span&gt;&lt;/p&gt;
&lt;p style="-qt-paragraph-type:empty; margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px; font-family:'宋体'; font-size:14pt;"&gt;&lt;br /&gt;&lt;/p&gt;
&lt;p style=" margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px;"&gt;&lt;span style=" font-family:'宋体'; font-size:10pt;"&gt;This wizard will guide you through the necessary configuration for platform services.Mainly including master/slave mode selection, internal/external network, database and disk storage configruation.&lt;/span&gt;&lt;/p&gt;
&lt;p style=" margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px;"&gt;&lt;span style=" font-family:'宋体'; font-size:10pt;"&gt;TIP: If the platform service install with master mode, then it can be configured as master or slave mode; &lt;/span&gt;&lt;/p&gt;
&lt;p style=" margin-top:0px; margin-bottom:0px; margin-left:0px; margin-right:0px; -qt-block-indent:0; text-indent:0px;"&gt;&lt;span style=" font-family:'宋体'; font-size:10pt;"&gt;otherwise, it can only be configured as slave mode. &lt;/span&gt;&lt;/p&gt;&lt;/body&gt;&lt;/html&gt;</source><translation>&lt;p align="center"&gt;&lt;b&gt;&lt;span style="font-size:16px"&gt;Setup wizard&lt;/span&gt;&lt;/b&gt;&lt;/p&gt;&lt;p&gt;This wizard guides you through the settings that the platform's services need: main or sub server, internal and external network, disks, and the database.&lt;/p&gt;&lt;p&gt;A platform that was installed as a main server can be set up as a main or a sub server; any other one only as a sub server.&lt;/p&gt;</translation></message>
</context>
<context>
<name>QModeConfigDialog</name>
<message><source>QModeConfigDialog</source><translation>Server mode</translation></message>
<message><source>Mode Config</source><translation>Server mode</translation></message>
<message><source>Main Mode</source><translation>Main server</translation></message>
<message><source>Sub Mode</source><translation>Sub server</translation></message>
<message><source>Auto Start?</source><translation>Start automatically</translation></message>
<message><source>Show Console?</source><translation>Show console windows</translation></message>
<message><source>IP:</source><translation>CMS IP:</translation></message>
<message><source>CMSIP can't be 0 or empty.</source><translation>Please enter the address of the CMS.</translation></message>
<message><source>ID can't be 0 or empty.</source><translation>Every ID needs a number other than 0.</translation></message>
<message><source>ID conflicts.</source><translation>Two IDs are the same.</translation></message>
<message><source>Can not find runAX.bat.</source><translation>The start-up script runAX.bat was not found.</translation></message>
</context>
<context>
<name>QIpAddrConfigDialog</name>
<message><source>QIpAddrConfigDialog</source><translation>Addresses and ports</translation></message>
<message><source>I/External NetWork Config</source><translation>Internal and external network</translation></message>
<message><source>Support I/External NetWork?</source><translation>The platform serves an internal and an external network</translation></message>
<message><source>Addr Info</source><translation>Server addresses</translation></message>
<message><source>Server IP1:</source><translation>Address 1:</translation></message>
<message><source>Server IP2:</source><translation>Address 2:</translation></message>
<message><source>Server IP3:</source><translation>Address 3:</translation></message>
<message><source>Server IP4:</source><translation>Address 4:</translation></message>
<message><source>(Must fill in)</source><translation>(required)</translation></message>
<message><source>Port Info</source><translation>Ports</translation></message>
<message><source>DMS Port:</source><translation>DMS:</translation></message>
<message><source>MTS Port:</source><translation>MTS:</translation></message>
<message><source>SS Port:</source><translation>SS:</translation></message>
<message><source>PES Port:</source><translation>PES:</translation></message>
<message><source>ASC Port:</source><translation>ASC:</translation></message>
<message><source>ADP Port:</source><translation>ADP:</translation></message>
<message><source>ADS Port:</source><translation>ADS:</translation></message>
<message><source>MGW Port:</source><translation>MGW:</translation></message>
<message><source>Please Input the Ip1 Address</source><translation>Please choose the server's first address.</translation></message>
<message><source>Please check the IP1 Address,whether it is right.</source><translation>The server's first address is not correct.</translation></message>
<message><source>Port is in used.</source><translation>Two ports are the same, or one is missing.</translation></message>
<message><source>CfgdeskTool</source><translation>Cfgdesk Tool</translation></message>
<message><source>port must between 1024 and 65535!</source><translation>Ports must be between 1024 and 65535.</translation></message>
</context>
<context>
<name>QDiskConfigDialog</name>
<message><source>QDiskConfigDialog</source><translation>Disks</translation></message>
<message><source>DiskConfig</source><translation>Disks</translation></message>
<message><source>Store Type</source><translation>Kind of storage</translation></message>
<message><source>SS StoreType:</source><translation>The SS stores on:</translation></message>
<message><source>SS_Store</source><translation>TXVD disks</translation></message>
<message><source>SS_CloudStore</source><translation>Storage cluster</translation></message>
<message><source>ISCSI Disk</source><translation>iSCSI disks</translation></message>
<message><source>CreateISCSIDisk</source><translation>Connect and format</translation></message>
<message><source>TXVD Disk</source><translation>Virtual disks</translation></message>
<message><source>CreateVirtualDisk</source><translation>Create the file</translation></message>
<message><source>SS Cloud Config</source><translation>Login to the cluster</translation></message>
<message><source>IP Info:</source><translation>Address:</translation></message>
<message><source>UserName:</source><translation>User name:</translation></message>
<message><source>Addr</source><translation>Address</translation></message>
<message><source>UserName</source><translation>User name</translation></message>
<message><source>TXVD Files</source><translation>File</translation></message>
<message><source>Size</source><translation>Size (GB)</translation></message>
<message><source>1 - TXVD Store</source><translation>1 - TXVD disks</translation></message>
<message><source>2 - Cloud Store</source><translation>2 - Storage cluster</translation></message>
<message><source>Please select a item!</source><translation>Please select an item first.</translation></message>
<message><source>The ISCSI Disk is existed!</source><translation>This iSCSI address is in the list already.</translation></message>
<message><source>echo Prepare to add IPSAN disk.</source><translation>echo Adding the iSCSI disk.</translation></message>
<message><source>echo Prepare to list the disk info, Please check the add status.</source><translation>echo Listing the disks. Please check above whether the disk was added.</translation></message>
<message><source>echo list disk info finished.</source><translation>echo The disks are listed.</translation></message>
<message><source>echo Prepare to create virtual disk</source><translation>echo Creating the virtual disk.</translation></message>
<message><source>echo Prepare to format the virtual disk, Please check the createDisk status, whether it is Virtual disk create successfully.</source><translation>echo Formatting the virtual disk. Please check above whether it was created.</translation></message>
<message><source>echo Format the virtual disk finished, Please check the status, whether it is Format TXVD successfully.</source><translation>echo Finished. Please check above whether the virtual disk was formatted.</translation></message>
<message><source>Save as...</source><translation>File of the virtual disk</translation></message>
<message><source>TXVD Files (*.tvd)</source><translation>Virtual disks (*.tvd)</translation></message>
<message><source>The folder path is existed in the tableview!</source><translation>This file is in the list already.</translation></message>
<message><source>The size of disk file must larger than 10G!</source><translation>A virtual disk needs at least 10 GB.</translation></message>
<message><source>The File is exit!</source><translation>The file exists already.</translation></message>
<message><source>The tvd file is not exist,please create it!</source><translation>The file of a virtual disk does not exist. Please create it.</translation></message>
</context>
<context>
<name>QISCSIDiskConfigDialog</name>
<message><source>QISCSIDiskConfigDialog</source><translation>iSCSI disk</translation></message>
<message><source>ISCSIDiskConfigDialog</source><translation>Add an iSCSI disk</translation></message>
<message><source>ISCSI Info</source><translation>Address and login</translation></message>
<message><source>IP Info:</source><translation>Address:</translation></message>
<message><source>UserName:</source><translation>User name:</translation></message>
</context>
<context>
<name>QDisksizeConfigDialog</name>
<message><source>QDisksizeConfigDialog</source><translation>Size</translation></message>
<message><source>DisksizeConfigDialog</source><translation>New virtual disk</translation></message>
<message><source>Disk Size</source><translation>Size of the disk</translation></message>
<message><source>Disk Size:</source><translation>Size:</translation></message>
<message><source>G</source><translation>GB</translation></message>
<message><source>Please input the size infto.</source><translation>Please enter the size.</translation></message>
<message><source>The minimum size is 10G.</source><translation>The size must be at least 10 GB.</translation></message>
<message><source>The space is larger then total space.</source><translation>There is not enough free space for this size.</translation></message>
</context>
<context>
<name>QISCSIFormatDialog</name>
<message><source>QISCSIFormatDialog</source><translation>Format disks</translation></message>
<message><source>ISCSIFormatDialog</source><translation>Format disks</translation></message>
<message><source>Available Disk</source><translation>Available disks</translation></message>
<message><source>To Format Disk</source><translation>To be formatted</translation></message>
<message><source>TXVD Disk</source><translation>Disks with TXVD</translation></message>
<message><source>Delete</source><translation>Remove</translation></message>
<message><source>OK</source><translation>Close</translation></message>
<message><source>Disk File</source><translation>Disk</translation></message>
<message><source>TargetDisk File</source><translation>Target</translation></message>
<message><source>The disk path is existed!</source><translation>This disk has been chosen already.</translation></message>
<message><source>Please select a item!</source><translation>Please select an item first.</translation></message>
<message><source>Please add the disk to format!</source><translation>Please add a disk to format first.</translation></message>
<message><source>Are you sure to format the disk ,if you choose yes ,you will lose all data?</source><translation>Format these disks? All data on them will be lost.</translation></message>
<message><source>echo Prepare to Format IPSAN disk</source><translation>echo Formatting the iSCSI disk.</translation></message>
<message><source>echo format disk finished.</source><translation>echo Finished with this disk.</translation></message>
</context>
<context>
<name>QFTPConfigDialog</name>
<message><source>QFTPConfigDialog</source><translation>FTP folders</translation></message>
<message><source>FTP Path</source><translation>FTP folders</translation></message>
<message><source>Alarm Pic Saving Path:</source><translation>Alarm pictures:</translation></message>
<message><source>Tag Video Saving Path:</source><translation>Tagged video:</translation></message>
<message><source>Finance Path:</source><translation>Finance:</translation></message>
</context>
<context>
<name>QDataBaseConfigDialog</name>
<message><source>QDataBaseConfigDialog</source><translation>Database</translation></message>
<message><source>   DBConfig</source><translation>Database</translation></message>
<message><source>DataBaseType:</source><translation>Type:</translation></message>
<message><source>DataBaseName:</source><translation>Name:</translation></message>
<message><source>DataBaseUser:</source><translation>User:</translation></message>
<message><source>DataBasePwd:</source><translation>Password:</translation></message>
<message><source>DataBaseIP:</source><translation>Server address:</translation></message>
<message><source>DataBasePort:</source><translation>Port:</translation></message>
</context>
</TS>
