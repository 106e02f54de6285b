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
</context>
</TS>
