<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en" sourcelanguage="en">
<context>
<name>QMainDialog</name>
<message><source>  &amp;DB Config</source><translation>Database</translation></message>
<message><source>Introduction:
This page will config the DataBase Info.</source><translation>The connection to the platform's database.</translation></message>
<message><source>DataBase Type:</source><translation>Type:</translation></message>
<message><source>DataBase Name:</source><translation>Name:</translation></message>
<message><source>DataBase User:</source><translation>User:</translation></message>
<message><source>DataBase Password:</source><translation>Password:</translation></message>
<message><source>DataBase Server IP:</source><translation>Server address:</translation></message>
<message><source>DataBase Server Port:</source><translation>Port:</translation></message>
<message><source>  &amp;ID Config</source><translation>IDs</translation></message>
<message><source>ID Config PushButton</source><translation>The IDs of the modules</translation></message>
<message><source> ID Info</source><translation>IDs of the modules</translation></message>
<message><source>CMS Info</source><translation>CMS</translation></message>
<message><source>Introduction:
This page will config ID.</source><translation>The modules' IDs, and the CMS that they belong to.</translation></message>
<message><source>CMSIP can't be 0 or empty.</source><translation>Please enter the address of the CMS.</translation></message>
<message><source>ID can't be 0 or empty.</source><translation>Every ID needs a number other than 0.</translation></message>
<message><source>ID conflicts.</source><translation>Two IDs are the same.</translation></message>
<message><source>Enable Or Disable IVS Picture Storage</source><translation>Whether pictures of the video analysis are stored</translation></message>
<message><source>Please Input the port Num</source><translation>The port of this address</translation></message>
<message><source>MTS Config Button</source><translation>The streaming server</translation></message>
<message><source>Please input the MTS Port.</source><translation>The port of this address</translation></message>
<message><source>  &amp;SS Config</source><translation>SS</translation></message>
<message><source>SS ID:      </source><translation>SS ID:</translation></message>
<message><source>Protocal:</source><translation>Protocol:</translation></message>
<message><source>Domain Protocal:</source><translation>Protocol between domains:</translation></message>
<message><source>min          </source><translation>min</translation></message>
<message><source>Record Span :</source><translation>Length of a recording:</translation></message>
<message><source>Port Range  :</source><translation>Ports:</translation></message>
<message><source>Do you want to Start SS ?</source><translation>Start this module on the server</translation></message>
</context>
</TS>
