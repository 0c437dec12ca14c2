/*
 * Runs recipient queries against one small list of four rows and compares the row numbers that
 * come back, so the order of a result counts as well as its members. The list holds the edge
 * cases: `bonn` and `Bonn` differ in case alone, one city is empty, and `9` beside `10` shows
 * whether ages compare as numbers. Expected numbers are places in `rows`, so moving a person there
 * changes them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { afterSource, chosenAgain, chosenRows, sortQuery } from './source-query.ts';

const list = {
  name: 'People.csv',
  fields: ['Last Name', 'City', 'Age'],
  rows: [
    ['Poe', 'Rome', '9'],
    ["O'Hara", 'bonn', '41'],
    ['Adams', 'Bonn', '10'],
    ['Roe', '', '33'],
  ],
};

test('a query chooses and sorts recipients; one that isn’t understood chooses none', () => {
  const cases: readonly [string, readonly number[] | undefined][] = [
    ['SELECT * FROM `Sheet1$`', [0, 1, 2, 3]],
    ["SELECT * FROM `Sheet1$` WHERE `City` = 'Bonn' ORDER BY `Last Name` ASC", [2, 1]],
    ["SELECT * FROM [It's] WHERE ((`Age` > '9') AND NOT (`Last Name` LIKE 'o''%'))", [2, 3]],
    ['SELECT * FROM C:\\List.csv ORDER BY City DESC, Age', [0, 2, 1, 3]],
    ['SELECT * FROM `a` WHERE `City` IS NULL OR Age <= 9', [0, 3]],
    ['SELECT * FROM `a` WHERE SUM(x) = 1', undefined],
    ['SELECT City FROM `a`', undefined],
    // Renamed meanwhile: otherwise everybody would get a letter, or nobody.
    ["SELECT * FROM `a` WHERE `Town` <> 'Bonn'", undefined],
    ['SELECT * FROM `a', undefined],
  ];
  for (const [query, wanted] of cases) assert.deepEqual(chosenRows(query, list), wanted, query);
  // The backtick in the list's name is doubled by sortQuery and skipped as a pair by afterSource.
  // Ages 41, 33, 10 and 9 then give rows 1, 3, 2 and 0.
  const byAge = sortQuery('a`b', { column: 'Age', isDown: true });
  assert.deepEqual(chosenRows(byAge, list), [1, 3, 2, 0]);
});

test('a list that is read again leaves out whom its query doesn’t choose now, and who was left out by hand', () => {
  const query = "SELECT * FROM `a` WHERE `City` = 'Bonn'";
  const rows = [
    ['Poe', 'Bonn', '9'],
    list.rows[1]!,
    ['Adams', 'Rome', '10'],
    ['Lee', 'Rome', '7'],
    ['Fox', 'Bonn', '8'],
  ];
  const found = new Map([0, 1, 2, 3].map(at => [at, at]));
  // Before, the query chose rows 1 and 2, and just 2 took part, so 1 was left out by hand. Now it
  // chooses 0, 1 and 4, of which 0 and 4 remain.
  assert.deepEqual(chosenAgain(query, { list, records: [2] }, { ...list, rows }, found), [0, 4]);
  assert.deepEqual(chosenAgain(query, { list, records: [1, 2] }, { ...list, rows }, found), [0, 1, 4]);
});

test('the name of a source is no part of its query', () => {
  const cases: readonly [string, string | undefined][] = [
    ["select * from `a``b` WHERE x = 'y'", " WHERE x = 'y'"],
    ["SELECT * FROM 'it''s' ORDER BY x", ' ORDER BY x'],
    ['SELECT * FROM [a', undefined],
    ['SELECT x FROM a', 'SELECT x FROM a'],
    ['SELECT * FROM a', ''],
  ];
  for (const [query, wanted] of cases) assert.equal(afterSource(query), wanted, query);
});
