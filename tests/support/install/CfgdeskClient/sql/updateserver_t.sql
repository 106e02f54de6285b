UPDATE server SET address='<ipaddress/>', home='<quorin>' WHERE type=1;
UPDATE server SET address='<ipaddress/>' WHERE type=2;
