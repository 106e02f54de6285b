UPDATE server SET address='192.168.1.10', home='D:/PLX' WHERE type=1;
UPDATE server SET address='192.168.1.10' WHERE type=2;
