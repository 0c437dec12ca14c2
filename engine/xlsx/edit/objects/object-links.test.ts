/*
 * Checks links on drawn objects by building small workbooks in memory, running edits on them and
 * reading the objects back. The first test follows two links through grouping and then removes
 * them, counting the relationships of the drawing to see what is left. The second changes the
 * sheet that a link leads to and expects its location to keep up.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sheetFile } from '#test-support/office-file.ts';
import { objectList } from '#xlsx/drawings/object-list.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { groupObjects } from './group-objects.ts';
import { linkObjects } from './object-links.ts';
import { geometryOf } from './object-named.ts';

test('objects lead to pages and places, also within groups, and links that no object has any more are gone', () => {
  const editor = new WorkbookEditor(
    parseXlsx(sheetFile({ One: '<sheetData/>', 'My %2 sheet': '<sheetData/>' })),
  );
  // Asked for anew each time, so that the test sees the sheet as the latest edit left it.
  const sheet = () => editor.book.sheets[0]!;
  runRecord(editor, { op: 'insert_shape', at: 'B2:C4', preset: 'rect' });
  runRecord(editor, { op: 'insert_shape', at: 'E2:F4', preset: 'ellipse' });
  const geometry = geometryOf(editor, sheet());
  const objects = () => objectList(editor.book, sheet(), { geometry, pointsPerUnit: 1 });
  const [page, place] = objects();
  linkObjects(editor, 1, [page!.id], { address: 'https://example.com/a' });
  // The space and the percent sign in the sheet name must survive being written as an address and
  // read back.
  linkObjects(editor, 1, [place!.id], { location: "'My %2 sheet'!B2", tip: 'There' });
  const links = [{ address: 'https://example.com/a' }, { location: "'My %2 sheet'!B2", tip: 'There' }];
  assert.deepEqual(
    objects().map(({ link }) => link),
    links,
  );

  // Once grouped, the objects are found as members of the first entry, with their links unchanged.
  const ids = [page!.id, place!.id];
  const group = groupObjects(editor, sheet(), ids, geometry);
  const { members = [] } = objects()[0]!;
  assert.deepEqual(
    members.map(({ link }) => link),
    links,
  );
  // Boxes are stored in whole EMU, so places in points may differ slightly after grouping.
  const close = (one: number, other: number) =>
    assert.ok(Math.abs(one - other) < 0.1, `${one}, not ${other}`);
  for (const [at, { box }] of [page!, place!].entries()) {
    close(members[at]!.box.x, box.x);
    close(members[at]!.box.width, box.width);
  }

  const related = () => editor.book.package.relationships('xl/drawings/drawing1.xml').length;
  // The group has no link of its own, so both relationships stay. Only unlinking a member brings
  // the count from 2 to 1.
  linkObjects(editor, 1, [group], undefined);
  assert.equal(related(), 2, 'those of its members stay');
  linkObjects(editor, 1, [page!.id], undefined);
  assert.equal(related(), 1);
});

test('links of objects follow the sheets and cells that they lead to', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>', 'My plan': '<sheetData/>' })));
  runRecord(editor, { op: 'insert_shape', at: 'B2:C4', preset: 'rect' });
  const geometry = geometryOf(editor, editor.book.sheets[0]!);
  const only = () => objectList(editor.book, editor.book.sheets[0]!, { geometry, pointsPerUnit: 1 })[0]!;
  linkObjects(editor, 1, [only().id], { location: "'My plan'!B2" });
  runRecord(editor, { op: 'rename_sheet', sheet: 'My plan', name: 'Ann’s "90%" & more' });
  // A row put in above moves the target from B2 to B3.
  runRecord(editor, { op: 'insert_lines', sheet: 'Ann’s "90%" & more', at: '1:1', axis: 'row' });
  assert.deepEqual(only().link, { location: '\'Ann’s "90%" & more\'!B3' });
  runRecord(editor, { op: 'delete_sheet', sheet: 'Ann’s "90%" & more' });
  // Only the end is checked: the cell stays B3, whatever stands for the deleted sheet.
  assert.match(JSON.stringify(only().link), /B3"/);
});
