<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en" sourcelanguage="en">
<context>
<name>QMainDialog</name>
<message><source>QMainDialog</source><translation>Cfgdesk Tool</translation></message>
<message><source>CfgdeskTool</source><translation>Cfgdesk Tool</translation></message>
<message><source>Wizard</source><translation>Recognition</translation></message>
<message><source>WizadDes</source><translation>Setup wizard</translation></message>
<message><source>Do you want to exit ?</source><translation>Do you want to leave the program?</translation></message>
<message><source>PLX net cut down</source><translation>The connection to the platform was lost.</translation></message>
<message><source>SetupMode is SubMode,can't change!</source><translation>This is set up as a sub platform and cannot be changed.</translation></message>
<message><source>SGSConfig:local.root.path does not exist!</source><translation>SGS: the local root folder does not exist.</translation></message>
<message><source>FTSConfig:local.root.path does not exist!</source><translation>FTS: the local root folder does not exist.</translation></message>
<message><source>This change will take effect after the service program is restarted</source><translation>The changes take effect when the services are restarted.</translation></message>
<message><source>Save config error,please check the net or config files</source><translation>The configuration was not saved. Please check the network and the configuration files.</translation></message>
<message><source>Can not find Startup.bat.</source><translation>The start-up script was not found.</translation></message>
<message><source>Please select a item!</source><translation>Please select an item first.</translation></message>
<message><source>It is the last one ,can not delete!</source><translation>This is the last item; it cannot be deleted.</translation></message>
<message><source>The folder path is existed!</source><translation>The folder is in the list already.</translation></message>
<message><source>Are you sure to format the disk ,if you choose yes ,you will lose all data?</source><translation>Format this disk? All data on it will be lost.</translation></message>
<message><source>DB Server port must between 1024 and 65535!</source><translation>The port of the database server must be between 1024 and 65535.</translation></message>
<message><source>openfile</source><translation>Choose a folder</translation></message>
<message><source>Availabe Disk</source><translation>Available disks</translation></message>
<message><source>Picture Storage Path</source><translation>Picture folders</translation></message>
<message><source>QSGS Config</source><translation>SGS</translation></message>
<message><source>QDMS Config</source><translation>QRT DMS</translation></message>
<message><source>QWeb Config</source><translation>QRT Web</translation></message>
<message><source>QFTS Config</source><translation>QRT FTS</translation></message>
<message><source>SGS NetConfig</source><translation>SGS network</translation></message>
<message><source>Report IP</source><translation>Report address</translation></message>
<message><source>Inner report IP </source><translation>Internal report address</translation></message>
<message><source>local.root.path</source><translation>Local root folder</translation></message>
<message><source>QRT_DMS Config</source><translation>QRT DMS</translation></message>
<message><source>DevReportIP</source><translation>Device report address</translation></message>
<message><source>ClientReportIP</source><translation>Client report address</translation></message>
<message><source>QRT_Web Config</source><translation>QRT Web</translation></message>
<message><source>QRT FTS NetConfig</source><translation>QRT FTS network</translation></message>
<message><source>JDBC_URL</source><translation>Database URL</translation></message>
<message><source>PLX_T_ADDRESS</source><translation>Platform address</translation></message>
<message><source>PLX_T_OUT_ADDRESS</source><translation>External address</translation></message>
<message><source>FILE_SERVER_PATH</source><translation>File server</translation></message>
<message><source>FILE_VISIT_PATH</source><translation>File access</translation></message>
<message><source>FILE_DELETE_PATH</source><translation>File deletion</translation></message>
<message><source>MESSAGE_PATH</source><translation>Message service</translation></message>
<message><source>Set As NTPServer</source><translation>NTP server</translation></message>
<message><source>Set As NTPClient</source><translation>NTP client</translation></message>
</context>
<context>
<name>QPicPathAddDialog</name>
<message><source>Picture Storage Add</source><translation>Add a picture folder</translation></message>
<message><source>PicPathAddDialog</source><translation>Add a picture folder</translation></message>
<message><source>Picture Save Path:</source><translation>Picture folder:</translation></message>
<message><source>Folder can not be empty.</source><translation>Please choose a folder.</translation></message>
<message><source>Open Directory</source><translation>Choose a folder</translation></message>
</context>
</TS>
