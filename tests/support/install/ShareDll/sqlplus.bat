@echo off
sqlplus plx@plxdb @init.sql
