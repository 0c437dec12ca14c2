/*
 * Runs edit records for notes and comments on a small workbook of two sheets and checks the XML
 * that comes out when it is saved. Most tests go through `edited`, which applies the records in
 * order and hands back the editor along with a reader for saved parts. Some then go on editing
 * with that same editor and read again, so that what they see is the state at that moment.
 * Refusals are checked by the error that the records throw.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { setColumnWidth, setLinesHidden } from '#xlsx/edit/lines/sizes.ts';
import { anchorBox, parseAnchor } from '#xlsx/edit/older-shapes/shape-anchor.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { copySheet } from '#xlsx/edit/sheets/copy-sheet.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { noteKey, sheetNotes } from '#xlsx/read/notes.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

const protection = '<sheetProtection sheet="1" objects="1"/>';
const merged = '<mergeCells count="1"><mergeCell ref="B2:C3"/></mergeCells>';

/**
 * Records are run as author Ann unless they name another. B2:C3 is merged by default, and a test
 * that passes its own sheet content loses that merge.
 */
function edited(edits: readonly SheetEditRecord[], sheet = `<sheetData/>${merged}`) {
  const opened = parseXlsx(sheetFile({ One: sheet, Two: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened, { author: 'Ann' });
  for (const edit of edits) runRecord(editor, edit);
  // Saves and parses anew at each call, so it shows edits made after `edited` returned. A part
  // that isn't in the saved package gives undefined.
  const part = (name: string) => {
    const { package: saved } = parseXlsx(saveWorkbook(editor.book, opened));
    return saved.has(name) ? new TextDecoder().decode(saved.bytes(name)) : undefined;
  };
  return { editor, part };
}

test('notes lie row by row, name their authors once, and keep the looks of their text', () => {
  // C3 lies in the merged B2:C3, so its note lands on B2, where the later change finds it.
  // Deleting the one on D1 leaves Ann in the list, as B2 still uses her.
  const { part } = edited([
    { op: 'add_note', at: 'C3', text: 'Ann: merged' },
    { op: 'add_note', at: 'A3', text: 'plain', author: 'Bo' },
    { op: 'add_note', at: 'D1', text: 'first' },
    { op: 'change_note', at: 'B2', text: 'Ann: changed' },
    { op: 'delete_notes', at: 'D1', what: 'notes' },
  ]);
  const text = part('xl/comments1.xml')!;
  assert.match(text, /<authors><author>Ann<\/author><author>Bo<\/author><\/authors>/);
  // B2 comes before A3 although its column is further right, because rows go first. The name at
  // the start stays bold after the text was changed.
  assert.match(text, /ref="B2" authorId="0".*<b\/>.*>Ann:<\/t>.*> changed<.*ref="A3" authorId="1"/s);
});

test('a box is as large after columns change as it was before, unless they are hidden', () => {
  const { editor, part } = edited([{ op: 'add_note', at: 'A1', text: 'x' }]);
  // The stored anchor names cells, so its width in pixels is worked out from the sheet's present
  // geometry each time.
  const width = () => {
    const anchor = /<x:Anchor>([^<]*)/.exec(part('xl/drawings/vmlDrawing1.vml')!)![1]!;
    return anchorBox(parseAnchor(anchor)!, sheetGeometry(editor.book.sheets[0]!, 7)).width;
  };
  const before = width();
  setColumnWidth(editor, 1, [{ from: 2, to: 2 }], 40);
  assert.equal(width(), before);
  setColumnWidth(editor, 1, [{ from: 2, to: 3 }], 3);
  assert.equal(width(), before);
  setLinesHidden(editor, 1, 'column', [{ from: 2, to: 2 }], true);
  assert.ok(width() < before);
});

test('what can’t be is refused with words, and changes nothing', () => {
  const note: SheetEditRecord = { op: 'add_note', at: 'A1', text: 'x' };
  const comment: SheetEditRecord = { op: 'add_comment', at: 'A1', text: 'x', id: '{A}' };
  // Records to run, the message expected from them, and the sheet's content where the default
  // won't do.
  const refused: readonly (readonly [readonly SheetEditRecord[], RegExp, string?])[] = [
    [[note, comment], /has a note\. Delete the note/],
    [[comment, note], /already has a comment\. Reply/],
    [[{ op: 'resolve_comment', comment: '{B}', done: true }], /no longer exists/],
    [[note], /protected/, `<sheetData/>${protection}`],
    [[comment], /protected/, `<sheetData/>${protection}`],
  ];
  for (const [edits, message, sheet] of refused) assert.throws(() => edited(edits, sheet), message);
});

test('a discussion leaves nothing behind but what others use', () => {
  // Ann and Bo wrote only in the discussion that is deleted on One. Cy's comment on Two keeps Cy
  // among the people.
  const { part } = edited([
    { op: 'add_comment', at: 'A1', text: 'x', id: '{A}' },
    { op: 'answer_comment', comment: '{A}', text: 'y', author: 'Bo' },
    { op: 'add_comment', sheet: 'Two', at: 'A1', text: 'z', author: 'Cy' },
    { op: 'delete_comments', sheet: 'One', comments: ['{A}'] },
  ]);
  assert.equal(part('xl/comments1.xml'), undefined);
  assert.deepEqual(
    [...part('xl/persons/person.xml')!.matchAll(/displayName="(\w+)"/g)].map(([, name]) => name),
    ['Cy'],
  );
});

test('an answer on a copied sheet stays there', () => {
  const { editor, part } = edited([
    { op: 'add_comment', at: 'A1', text: 'x', id: '{A}' },
    { op: 'answer_comment', comment: '{A}', text: 'y' },
  ]);
  // `sheet` counts from 0, and both tests of the copy look at A1.
  const entries = (sheet: number) =>
    sheetNotes(editor.book, editor.book.sheets[sheet]!).get(noteKey(1, 1))!.entries;
  copySheet(editor, editor.book.sheets[0]!);
  // The copy is the third sheet, after One and Two. Its answer is answered here, not its first
  // entry; with ids shared between the sheets, the lookup would stop at the first sheet and 'z'
  // would land there.
  const { id } = entries(2)[1]!;
  runRecord(editor, { op: 'answer_comment', comment: id!, text: 'z' });
  assert.deepEqual(
    [entries(0), entries(2)].map(each => each.map(({ text }) => text).join('')),
    ['xy', 'xyz'],
  );
  // The note for older programs must name the copy's new id in both places, its author and its
  // uid.
  assert.match(
    part('xl/comments2.xml')!,
    new RegExp(`<author>tc=${entries(2)[0].id}<.*uid="${entries(2)[0].id}"`),
  );
});
