INSERT INTO server (type, address, home) VALUES (1, '192.168.1.10', 'D:/PLX');
