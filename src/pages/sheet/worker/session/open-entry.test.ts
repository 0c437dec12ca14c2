/*
 * Feeds half-finished input to `withOpenEntry` and `withTyped` and reads the workbooks that come
 * back. Each session starts from a small sheet and is brought into the state of somebody at work
 * by typing or inserting. The copy must then hold the input, and the first two tests also check
 * that the session still has the very same book object.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { newDrawnEquation } from '#pages/shared/equations/drawn-equation.ts';
import { insertNew, objectsOf } from '#pages/sheet/objects/object-actions.ts';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { noteAt } from '#xlsx/edit/notes/write-notes.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { withOpenEntry, withTyped } from './open-entry.ts';

test('a copy against a crash holds what stands in the open cell, and the workbook goes on without it', () => {
  const cells = '<row r="1"><c r="A1"><v>1</v></c><c r="B1"><f>A1*2</f><v>2</v></c></row>';
  const session = openSession(sheetFile({ One: `<sheetData>${cells}</sheetData>` }));
  // This sets `typing`, from which `withOpenEntry` takes the cell; without it the book would come
  // back unchanged.
  actions.beginTyping(session);
  const { book } = session;
  const held = (text: string) => {
    const copy = withOpenEntry(session, { text });
    const { value, formula } = copy.sheets[0]!.cells.get('A1')!;
    return [formula ?? value, copy.calculation.calculateOnOpen];
  };
  // '=C1+*' is refused as a formula and goes in at the second try, with an apostrophe before it,
  // as text. '1' is what A1 holds already, so the book itself comes back and `calculateOnOpen`
  // stays false.
  assert.deepEqual(['7', '=C1+1', '=C1+*', '1'].map(held), [
    [7, true],
    ['C1+1', true],
    ['=C1+*', true],
    [1, false],
  ]);
  const comment = { op: 'add_comment', sheet: 'One', at: 'B1', text: 'Why?', author: 'Ann' } as const;
  const note = { op: 'add_note', sheet: 'One', at: 'C1', text: 'Half a no', author: 'Ann' } as const;
  const header = { place: { name: 'oddHeader', section: 'left' }, text: 'Page &[Pa' } as const;
  const saved = withTyped(session, { entry: { text: '7' }, header, comments: [comment, note] });
  const commented = new WorkbookEditor(saved, session.editor.options);
  const textAt = (column: number) => noteAt(commented, saved.sheets[0]!, { row: 1, column })?.entries[0].text;
  assert.deepEqual([2, 3].map(textAt), ['Why?', 'Half a no']);
  // &L opens the left section. The code after "Page " is half written, so the pattern ends before
  // it.
  assert.match(readPageSetup(saved, saved.sheets[0]!).headerFooter.oddHeader, /^&LPage /);
  assert.equal(saved.sheets[0]!.cells.get('A1')!.value, 7);
  assert.equal(session.book, book);
});

test('a copy against a crash holds what is being written into shapes and equations', () => {
  const session = openSession(sheetFile({ One: '<sheetData/>' }));
  const size = { width: 90, height: 60 };
  insertNew(session, 'Insert', { kind: 'shape', label: 'Box', preset: 'rect' }, size);
  const formula = (letters: string) => newDrawnEquation(letters, true, { size: 11 });
  actions.insertEquation(session, formula('a'), { x: 100, y: 0, ...size });
  // Taken after both insertions, which change the book themselves: only `withTyped` must leave it
  // alone.
  const { book } = session;
  const [box, equation] = objectsOf(session);
  // `markup` sends the second one to `writeEquationIn`, while the first goes to `typeIntoShape`.
  const texts = [
    { id: box!.id, text: 'Half a sen' },
    { id: equation!.id, markup: formula('7'), size },
  ];
  const copy = withTyped(session, { texts, comments: [] });
  const drawing = new TextDecoder().decode(copy.package.bytes('xl/drawings/drawing1.xml'));
  assert.match(drawing, /Half a sen.*<m:t>7</s);
  assert.equal(session.book, book);
});

test('whoever types while another program saves the workbook goes on in the same cell', () => {
  const openBook = (value: number) =>
    openSession(sheetFile({ One: `<sheetData><row r="1"><c r="A1"><v>${value}</v></c></row></sheetData>` }));
  const session = openBook(1);
  session.selectCell(2, 3);
  actions.beginTyping(session);
  const theirs = openBook(5);
  theirs.takeWindow(session);
  // A1 tells whose cells these are, 5 and not 1. C2 can only hold 7 if `takeWindow` brought the
  // typing place along.
  const { cells } = withOpenEntry(theirs, { text: '7' }).sheets[0]!;
  assert.deepEqual([cells.get('A1')?.value, cells.get('C2')?.value], [5, 7]);
});
