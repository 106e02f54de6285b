INSERT INTO server (type, address, home) VALUES (1, '<ipaddress/>', '<quorin>');
