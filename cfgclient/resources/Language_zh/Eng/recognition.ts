<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en" sourcelanguage="en">
<context>
<name>QConfigWizardVotaDlg</name>
<message><source>Dialog</source><translation>Recognition server</translation></message>
<message><source>VotaWizard</source><translation>Recognition server</translation></message>
<message><source>Ip or Port is empty, continue saving param to loacl!</source><translation>The address or the port is empty, so the configuration is not changed. Continue?</translation></message>
</context>
</TS>
