/*
 * Checks the readers of half-typed formulas: turning references, finding the call or table column
 * at the caret, and splitting calls into arguments. Each test passes plain text, mostly with the
 * caret at its end, and compares what comes back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { callAtCaret, columnAtCaret, turnedReference, writtenCalls } from './formula-text.ts';

test('F4 turns the reference at the caret, both ends of a range at once', () => {
  const turns = (text: string, caret: number) => {
    const seen = [];
    // Four turns make a full circle, each starting from the text and caret that the one before
    // returned.
    for (let now = { text, caret }, left = 4; left > 0; left--) {
      now = turnedReference(now.text, now.caret)!;
      seen.push(now.text);
    }
    return seen;
  };
  assert.deepEqual(turns('=A1', 3), ['=$A$1', '=A$1', '=$A1', '=A1']);
  assert.deepEqual(turns('=SUM(B2:C9)*A1', 10), [
    '=SUM($B$2:$C$9)*A1',
    '=SUM(B$2:C$9)*A1',
    '=SUM($B2:$C9)*A1',
    '=SUM(B2:C9)*A1',
  ]);
  // `LOG10` looks like a cell, but the bracket behind it rules it out.
  assert.equal(turnedReference('=LOG10(5)', 4), undefined);
});

test('the argument at the caret is counted by the separator of the region', () => {
  assert.deepEqual(callAtCaret('=ROUND(1,5;', 11, ';'), { name: 'ROUND', argument: 1 });
  // SUM is closed before the caret, so its own comma doesn't count for IF.
  assert.deepEqual(callAtCaret('=IF(A1,SUM(1,2),', 16), { name: 'IF', argument: 2 });
});

test('calls are found with their arguments, also while the last one is being typed', () => {
  const found = (text: string, list?: string) =>
    writtenCalls(text, list).map(({ name, from, to, args }) => [name, text.slice(from, to), ...args]);
  assert.deepEqual(found('=1+IF(A1>0,ROUND(B1, 2),"a,b(")'), [
    ['IF', 'IF(A1>0,ROUND(B1, 2),"a,b(")', 'A1>0', 'ROUND(B1, 2)', '"a,b("'],
    ['ROUND', 'ROUND(B1, 2)', 'B1', '2'],
  ]);
  // The bracket without a name takes part in the nesting but isn't listed, and the semicolon
  // inside `T[a;b]` separates nothing.
  assert.deepEqual(found('=SUMME((1,5+2);T[a;b]', ';'), [
    ['SUMME', 'SUMME((1,5+2);T[a;b]', '(1,5+2)', 'T[a;b]'],
  ]);
  // An open call has one empty argument.
  assert.deepEqual(found('=SUM('), [['SUM', 'SUM(', '']]);
});

test('behind the bracket of a table, the caret is at one of its columns', () => {
  const cases: readonly [text: string, seen: string | undefined][] = [
    ['=SUM(Data[', 'Data|'],
    ['=SUM(Data[Conc (m', 'Data|Conc (m'],
    ['=SUM(Data[[Time]:[Sig', 'Data|Sig'],
    ['=Data[@Sig', 'Data|Sig'],
    ['=LOG10([@Con', '|Con'],
    ['=2*[@[Signal (', '|Signal ('],
    ['=Data[Time]+Si', undefined],
    ['Data[', undefined],
  ];
  for (const [text, seen] of cases) {
    const found = columnAtCaret(text, text.length);
    assert.equal(found && `${found.table}|${found.typed}`, seen, text);
  }
});
