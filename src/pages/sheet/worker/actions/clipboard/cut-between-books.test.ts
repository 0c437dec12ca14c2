/*
 * Opens small workbooks as sessions and moves cut cells between them, then compares formulas,
 * values and undo steps on both sides. A move runs in a fixed order: `cutSelection` and
 * `carryCopied` in the source, `moveCarried` in the target, and `leaveCopied` back in the source
 * with the home that `moveCarried` returned. Files are handed over as saved bytes where formulas
 * need to read across. Quotes are stripped from formulas before most comparisons, so only the
 * references count.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { linkActions } from '#pages/sheet/formulas/links/link-actions.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { parseRange, positionIn } from '#xlsx/model/address.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { carryCopied, cutSelection } from './clipboard.ts';
import { isCutRead, leaveCopied, moveCarried, movesBetweenBooks } from './cut-between-books.ts';

const bytesOf = (session: SheetSession) => saveWorkbook(session.book, session.opened);

test('cells that are cut into another workbook are read there, and read what stayed', async () => {
  const cells = {
    E1: 'K',
    E2: '7',
    E3: '8',
    A1: '5',
    A2: '3',
    B1: '=$A$1*2',
    B2: '=A2+B1',
    C1: '=SUM(A1:B1)+A2',
    C2: '=Other!A1',
  };
  // What is cut, the formulas there, and those that stay.
  const cases = [
    ['A1:B1', { E6: '$D$6*2' }, { B2: 'A2+[1]There!E6', C1: 'SUM([1]There!D6:E6)+A2' }],
    ['B1:B2', { D6: '[1]Here!$A$1*2', D7: '[1]Here!A2+D6' }, { C1: 'SUM(A1:B1)+A2' }],
    ['E1:E3', {}, { G1: 'SUM([1]There!$D$7:$D$8)' }],
    ['C2', { D6: '[1]Other!A1' }, {}],
  ] as const;
  // Fresh workbooks for each case, since a move changes both. The target is D6, so a cut from A1
  // shifts by five rows and three columns: B1 lands in E6, and its `$A$1` becomes `$D$6`. With
  // B1:B2 the sum over A1:B1 stays as it is, because only a part of that range leaves.
  for (const [range, moved, stayed] of cases) {
    const here = openSession(sheetFile({ Here: '<sheetData/>', Other: '<sheetData/>' }));
    const there = openSession(sheetFile({ There: '<sheetData/>' }));
    here.names.file = 'Here.xlsx';
    there.names.file = 'There.xlsx';
    here.change('Type', () => {
      for (const [address, text] of Object.entries(cells)) {
        const { row, column } = positionIn(address)!;
        setInput(here.editor, here.sheet.id, row, column, text);
      }
    });
    runRecord(here.editor, { op: 'create_table', at: 'E1:E3', name: 'List' });
    // Entered after the table exists, since the formula names it. Once E1:E3 has moved to D6:D8,
    // the column without its header is `$D$7:$D$8`.
    here.change('Type', () => setInput(here.editor, here.sheet.id, 1, 7, '=SUM(List[K])'));
    here.select(selectedRange(parseRange(range)));
    cutSelection(here);
    there.selectCell(6, 4);
    const carried = carryCopied(here)!;
    // The source's file is handed over only if the cells that leave still read something that
    // stays, as B1 does with `$A$1` when A1 is not cut along.
    const back = carried.leaving?.readsBack ? [{ address: 'Here.xlsx', bytes: bytesOf(here) }] : [];
    const home = await moveCarried(there, carried, back);
    // The other direction: the target's file is needed only where cells that stayed read what was
    // cut.
    const links = isCutRead(here) ? [{ address: 'There.xlsx', bytes: bytesOf(there) }] : [];
    leaveCopied(here, home!, links);
    const formulas = (session: SheetSession, addresses: object) =>
      Object.fromEntries(
        Object.keys(addresses).map(each => [
          each,
          session.sheet.cells.get(each)?.formula?.replaceAll("'", ''),
        ]),
      );
    assert.deepEqual([formulas(there, moved), formulas(here, stayed)], [moved, stayed], range);
    // 5 and 10 are summed in the other workbook, and the 3 of A2 is added here: 18, as before the
    // move.
    if (range === 'A1:B1') assert.equal(here.sheet.cells.get('C1')?.value, 18);
  }
});

test('a third workbook goes on reading cells that are cut from one into another', async () => {
  const [here, there, third] = ['Here', 'There', 'Third'].map(name => {
    const session = openSession(sheetFile({ [name]: '<sheetData/>' }));
    session.names.file = `${name}.xlsx`;
    return session;
  }) as [SheetSession, SheetSession, SheetSession];
  here.change('Type', () => setInput(here.editor, here.sheet.id, 1, 1, '5'));
  const link = (session: SheetSession) => ({ address: session.names.file, bytes: bytesOf(session) });
  void actions.enter(third, '=[Here.xlsx]Here!A1*2', 'down', { links: [link(here)] });
  // One round of the third workbook asking its source: what it reads and its last known state go
  // to `here`, and the changes that come back are followed. The file of `there` is added only when
  // the answer tells of cells that moved.
  const follow = () => {
    const { reads, asOf } = linkActions.linkedFiles(third)[0]!;
    const answer = linkActions.answerReader(here, reads, asOf)!;
    const homes = linkActions.homesOfMoved(third, 1, answer.changes);
    linkActions.followSource(third, 1, answer, homes.length > 0 ? [link(there)] : []);
    const { formula, value } = third.sheet.cells.at(1, 1)!;
    return [formula?.replaceAll("'", ''), value];
  };
  // Brings the third workbook up to date before the cut, so that the next round has the move to
  // tell.
  follow();
  here.selectCell(1, 1);
  cutSelection(here);
  there.selectCell(3, 3);
  leaveCopied(here, (await moveCarried(there, carryCopied(here)!, []))!, []);
  // A1 went to C3 of the second linked file; the value stays 5 * 2 = 10.
  assert.deepEqual(follow(), ['[2]There!C3*2', 10]);
  here.undo();
  // Only then does it ask for the cell again.
  follow();
  assert.deepEqual(follow(), ['[1]Here!A1*2', 10]);
  here.redo();
  assert.deepEqual(follow(), ['[2]There!C3*2', 10]);
});

test('cells that are inserted into a workbook that is read already are found in their place there', async () => {
  const [here, there] = ['Here', 'There'].map(name => openSession(sheetFile({ [name]: '<sheetData/>' })));
  here!.names.file = 'Here.xlsx';
  there!.names.file = 'There.xlsx';
  here!.change('Type', () => {
    for (const [column, text] of ['5', '6', '=A1-B1'].entries())
      setInput(here!.editor, here!.sheet.id, 1, column + 1, text);
  });
  const follow = () => {
    const { asOf } = linkActions.linkedFiles(here!)[0]!;
    linkActions.followSource(here!, 1, linkActions.answerReader(there!, [], asOf)!);
  };
  // Both cells are inserted at C3, moving down what is there: the 5 comes first and is pushed to
  // C4 by the 6. The formula that stayed has to follow that push as well, hence `follow` after
  // each move.
  for (const column of [1, 2]) {
    here!.selectCell(1, column);
    cutSelection(here!);
    there!.selectCell(3, 3);
    const home = await moveCarried(there!, carryCopied(here!)!, [], 'down');
    leaveCopied(here!, home!, [{ address: 'There.xlsx', bytes: bytesOf(there!) }]);
    follow();
  }
  const formula = here!.sheet.cells.get('C1')?.formula?.replaceAll("'", '');
  assert.equal(formula, '[1]There!C4-[1]There!C3');
  // The formula now joins the cells it reads. It is inserted at C3 too, so the 6 goes to C4 and
  // the 5 to C5, and its references need no link any more.
  here!.selectCell(1, 3);
  cutSelection(here!);
  there!.selectCell(3, 3);
  await moveCarried(there!, carryCopied(here!)!, [], 'down');
  assert.equal(there!.sheet.cells.get('C3')?.formula, 'C5-C4');
});

test('both workbooks know the step by which cells moved from one into the other', async () => {
  const [here, there] = ['Here', 'There'].map(name =>
    openSession(sheetFile({ [name]: '<sheetData><row r="1"><c r="A1"><v>5</v></c></row></sheetData>' })),
  ) as [SheetSession, SheetSession];
  // The answers in the order here, there: whether the step that `way` would take next is such a
  // move.
  const known = (way: 'undo' | 'redo') => [here, there].map(each => movesBetweenBooks(each, way));
  cutSelection(here);
  // Cutting alone is no move yet.
  assert.deepEqual(known('undo'), [false, false]);
  there.selectCell(3, 1);
  leaveCopied(here, (await moveCarried(there, carryCopied(here)!, []))!, []);
  assert.deepEqual(known('undo'), [true, true]);
  here.change('Type', () => setInput(here.editor, here.sheet.id, 9, 9, '1'));
  // Typing came after the move in `here`, so its next undo is the typing; `there` still has the
  // move on top.
  assert.deepEqual(known('undo'), [false, true]);
  // Twice in `here`, for the typing and then the move, and once in `there`. After that the move is
  // the next step to redo on both sides.
  for (const each of [here, here, there]) each.undo();
  assert.deepEqual(
    [known('undo'), known('redo')],
    [
      [false, false],
      [true, true],
    ],
  );
});
