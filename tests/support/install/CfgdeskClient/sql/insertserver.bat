@echo off
mysql -h127.0.0.1 -uplx plxdb < insertserver.sql
