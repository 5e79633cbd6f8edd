-- What the demonstration company of ./run begins with: enough for each list of the web API to show something.

-- Customers, suppliers, a contact person, employees, resources, products, works and who logs in are all concepts:
-- a row of "con", whose "tip" tells which, and one of their own table.
insert into con (ide, emp, tip, cod, res, fec) values
    (101, 0, 4, 'C001', 'Ayuntamiento de Valdeolmos', 20240115),
    (102, 0, 4, 'C002', 'Promociones Río Alto, S.L.', 20240212),
    (103, 0, 4, 'C003', 'Comunidad de propietarios Plaza Nueva, 4', 20250310),
    (111, 0, 5, 'P001', 'Áridos y Hormigones del Norte, S.A.', 20240115),
    (112, 0, 5, 'P002', 'Suministros Eléctricos Lucena, S.L.', 20240301),
    (121, 0, 84, 'K001', 'Luis Gil Romero', 20240115),
    (131, 0, 43, 'E001', 'Ana Núñez García', 20240115),
    (132, 0, 43, 'E002', 'Óscar Prieto Sanz', 20240115),
    (141, 0, 33, 'R001', 'Ana Núñez García', 20240115),
    (142, 0, 33, 'R002', 'Óscar Prieto Sanz', 20240115),
    (143, 0, 33, 'R003', 'Grúa torre', 20240115),
    (151, 0, 3, 'CEM-25', 'Cemento gris, saco de 25 kg', 20240115),
    (152, 0, 3, 'HOR-25', 'Hormigón HA-25, m³', 20240115),
    (153, 0, 3, 'LAD-PER', 'Ladrillo perforado, millar', 20240115),
    (161, 0, 42, 'O-24-01', 'Colegio público de Valdeolmos', 20240201),
    (162, 0, 42, 'O-25-01', 'Rehabilitación de fachada, Plaza Nueva, 4', 20250320),
    (171, 0, 709, 'U001', 'Ana Núñez García', 20240115);
insert into cli (ide, cif, raz) values
    (101, 'P0000001A', 'Ayuntamiento de Valdeolmos'),
    (102, 'B00000002', 'Promociones Río Alto, S.L.'),
    (103, 'H00000003', 'Comunidad de propietarios Plaza Nueva, 4');
insert into prv (ide, cif, raz) values
    (111, 'A00000004', 'Áridos y Hormigones del Norte, S.A.'),
    (112, 'B00000005', 'Suministros Eléctricos Lucena, S.L.');
insert into per (ide, etallog) values (121, 'luis@example.com');
insert into emp (ide, etallog) values (131, 'ana@example.com'), (132, '');
insert into res (ide, cla, logacc) values
    (141, 1, 'ana@example.com'), (142, 1, ''), (143, 3, '');
insert into ius (ide, usu, reside, empide) values (171, 'ana@example.com', 141, 131);
insert into pro (ide, puc, pvp) values (151, 3.2, 4.5), (152, 68, 85), (153, 120, 155);
insert into obr (ide, entide) values (161, 101), (162, 103);

-- Code lists: countries, the series that number customers, and the states of works.
insert into auxpai (ide, cod, res, pos, fecbaj) values (1, 'ES', 'España', 1, 0), (2, 'PT', 'Portugal', 2, 0);
insert into sercon (ide, emp, tip, cod, res, act, subtip, tam, pos) values (1, 0, 4, 'C', 'Clientes', 1, 0, 3, 1);
insert into conest (ide, tip, est, cod, res, subtip, etalcod, pos) values
    (1, 42, 1, 'CUR', 'En curso', 0, 'curso', 1), (2, 42, 2, 'TER', 'Terminada', 0, 'terminada', 2);

-- Working days, and a calendar of this year and the next one. Each month has a letter for each of its days:
-- L a working day, S a Saturday, D a Sunday, N a national holiday.
insert into e_jor (ide, cod, res, pos, horent, horsal, hordes, horteo) values
    (1, 'ORD', 'Jornada ordinaria', 1, 80000, 170000, 10000, 80000),
    (2, 'INT', 'Jornada intensiva', 2, 80000, 150000, 0, 70000);
insert into calcab (ide, cod, res, pos) values (1, 'OBRAS', 'Calendario de obras', 1);
with recursive calendar (day) as (
    select date('now', 'localtime', 'start of year')
    union all
    select date(day, '+1 day') from calendar where day < date('now', 'localtime', 'start of year', '+2 years', '-1 day')
), letters as (
    select cast(strftime('%Y', day) as integer) as ano, cast(strftime('%m', day) as integer) as mes,
        case when strftime('%m-%d', day) in
                ('01-01', '01-06', '05-01', '08-15', '10-12', '11-01', '12-06', '12-08', '12-25') then 'N'
            else substr('DLLLLLS', strftime('%w', day) + 1, 1) end as letter
    from calendar
)
insert into calmes (ide, calcabide, ano, mes, dias, dlab, dnolab, dsab, ddom, fnac, faut, floc, fcon)
select row_number() over (order by ano, mes), 1, ano, mes, substr(group_concat(letter, '') || '***', 1, 31), sum(letter = 'L'), sum(letter <> 'L'),
    sum(letter = 'S'), sum(letter = 'D'), sum(letter = 'N'), 0, 0, 0
from letters group by ano, mes;
