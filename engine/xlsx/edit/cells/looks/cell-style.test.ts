/*
 * Runs edits of named cell styles as records against small workbooks built in memory, and compares
 * the resulting looks of cells. Several tests save the workbook and parse it again, so that the
 * written styles are checked along with the model that the editor holds. Two of them also repeat
 * their edits on an editor opened from saved bytes, where the link between cells and styles has to
 * come from the file. Within a test the records build on each other, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { namedStyles } from '#xlsx/read/styles/named-styles.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';

test('cells follow a style that gets another look, but for what they have of their own', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  const apply = (at: string, style = 'Good') => runRecord(editor, { op: 'apply_cell_style', at, style });
  apply('A1:A3');
  // A2 now differs from its style in weight and fill, and these two must survive the change of the
  // style below.
  runRecord(editor, { op: 'format_cells', at: 'A2', font: { bold: true }, fill: '#0000FF' });
  // Saved before the loop, so both editors start from the same state: one with its edits in
  // memory, the other with what the file tells.
  const opened = new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, editor.saved)));
  for (const each of [editor, opened]) {
    runRecord(each, {
      op: 'format_cells',
      at: 'C1',
      font: { size: 20, color: '#112233' },
      fill: '#FFFF00',
      wrap: true,
    });
    // A4 joins the style only now, which in the second round means a style read from a file.
    runRecord(each, { op: 'apply_cell_style', at: 'A4', style: 'Good' });
    runRecord(each, { op: 'update_cell_style', at: 'C1', style: 'Good' });
    const looks = (book: Workbook) =>
      ['A1', 'A2', 'A3', 'A4', 'B1'].map(at => {
        // B1 is never stored, so it falls back to format 0, the default one.
        const { font, fill, wrap } = book.sheets[0]!.cells.get(at)?.style ?? book.formats.style(0);
        return [font.size, font.bold === true, fill?.kind === 'solid' && fill.color, wrap].join();
      });
    // A2 takes size and wrapping from the new look but stays bold and blue, and B1, which has no
    // such style, stays plain. A cell without a solid fill puts `false` in the third place.
    const wanted = [
      '20,false,#FFFF00,true',
      '20,true,#0000FF,true',
      '20,false,#FFFF00,true',
      '20,false,#FFFF00,true',
      '11,false,false,false',
    ];
    assert.deepEqual(looks(each.book), wanted);
    assert.deepEqual(looks(parseXlsx(saveWorkbook(each.book, each.saved))), wanted);
    // Takes back the last record alone, the update of the style, after which A1 has the former
    // fill and size again.
    each.undo();
    assert.equal(looks(each.book)[0], '11,false,#C6EFCE,false');
  }
});

test('a cell takes the style that its workbook defines under a name, and new styles are there at once', () => {
  // The second style is the built-in heading with builtinId 16 under a translated name. It turns
  // off number format, alignment and protection, so it speaks for font, fill and border only.
  const styles = `<styleSheet ${sheetNamespaces}><fonts><font><sz val="10"/><name val="Arial"/></font><font><i/><sz val="20"/><color theme="4" tint="-0.5"/><name val="Arial"/></font></fonts><fills><fill/><fill/></fills><borders><border/></borders><cellStyleXfs><xf/><xf fontId="1" applyNumberFormat="0" applyAlignment="0" applyProtection="0"/></cellStyleXfs><cellXfs><xf/></cellXfs><cellStyles><cellStyle name="Normal" xfId="0" builtinId="0"/><cellStyle name="Überschrift 1" xfId="1" builtinId="16"/></cellStyles></styleSheet>`;
  const links = { rId1: ['worksheet', 'worksheets/sheet1.xml'], rId2: ['styles', 'styles.xml'] } as const;
  const file = sheetFile(
    { One: '<sheetData/>' },
    { 'xl/styles.xml': styles, 'xl/_rels/workbook.xml.rels': relationships(links) },
  );
  const editor = new WorkbookEditor(parseXlsx(file));
  runRecord(editor, { op: 'format_cells', at: 'A1:A2', numberFormat: '0.00', fill: '#FFFF00', wrap: true });
  // The English name has to find the translated style through its builtinId. Otherwise the
  // workbook's own font of size 20 wouldn't be used.
  runRecord(editor, { op: 'apply_cell_style', at: 'A1', style: 'Heading 1' });
  runRecord(editor, { op: 'create_cell_style', at: 'A2', name: 'Mine' });
  runRecord(editor, { op: 'apply_cell_style', at: 'A3', style: 'Mine' });
  const book = parseXlsx(saveWorkbook(editor.book, editor.saved));
  const look = (address: string) => {
    const { font, fill, wrap, numberFormat } = book.sheets[0]!.cells.get(address)!.style;
    return [font.size, font.italic, fill?.kind, wrap, numberFormat];
  };
  // The heading brings its font and removes the yellow fill, while wrapping and number format
  // stay, as the style doesn't define them.
  assert.deepEqual(look('A1'), [20, true, undefined, true, '0.00']);
  // A3 had no format before, so fill, wrapping and number format can only come from the style made
  // of A2.
  assert.deepEqual(look('A3'), [10, undefined, 'solid', true, '0.00']);
  // Applying the heading must not add a second one named in English.
  assert.deepEqual(
    namedStyles(book).map(({ name }) => name),
    ['Normal', 'Überschrift 1', 'Mine'],
  );
  const stored = new TextDecoder().decode(book.package.partPeek('xl/styles.xml'));
  // Splitting gives two pieces when the text occurs exactly once, so no second copy of the
  // heading's font was written for A1.
  assert.equal(stored.split('<color theme="4" tint="-0.5"/>').length, 2, 'the font is shared with the style');
});

test('a style is duplicated, changed in parts and deleted, and its cells look as it says each time', () => {
  const first = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  runRecord(first, { op: 'apply_cell_style', at: 'A1:A3', style: 'Good' });
  runRecord(first, { op: 'duplicate_cell_style', style: 'Good', name: 'Mine' });
  // Names are compared without regard to case, so “mine” collides with “Mine”.
  assert.throws(
    () => runRecord(first, { op: 'duplicate_cell_style', style: 'Bad', name: 'mine' }),
    /already/,
  );
  runRecord(first, { op: 'apply_cell_style', at: 'B1:B2', style: 'Mine' });
  runRecord(first, { op: 'format_cells', at: 'B2', fill: '#0000FF', numberFormat: '0.0' });
  const opened = new WorkbookEditor(parseXlsx(saveWorkbook(first.book, first.saved)));
  const looks = (book: Workbook) =>
    ['A1', 'B1', 'B2'].map(at => {
      const { font, fill, numberFormat, protection } = book.sheets[0]!.cells.get(at)!.style;
      return [font.size, fill?.kind === 'solid' && fill.color, numberFormat, protection.locked].join();
    });
  for (const editor of [first, opened]) {
    // Checks the cells in memory and again after a round trip through the file.
    const is = (...wanted: string[]) => {
      assert.deepEqual(looks(editor.book), wanted);
      assert.deepEqual(looks(parseXlsx(saveWorkbook(editor.book, editor.saved))), wanted);
    };
    const good = '11,#C6EFCE,General,true';
    // Renames and restyles in one record. A1 keeps the look of “Good”, since the duplicate is a
    // style of its own. B2 follows in size and protection but keeps its blue fill and 0.0.
    runRecord(editor, {
      op: 'change_cell_style',
      style: 'Mine',
      name: 'Ours',
      look: { font: { size: 20 }, fill: '#FFFF00', numberFormat: '0.00', protection: { locked: false } },
      includes: { numberFormat: true, protection: true },
    });
    is(good, '20,#FFFF00,0.00,false', '20,#0000FF,0.0,false');
    // A style that no longer speaks for the number format leaves its cells the one they have, so
    // the wanted looks are the same as before.
    runRecord(editor, { op: 'change_cell_style', style: 'Ours', includes: { numberFormat: false } });
    is(good, '20,#FFFF00,0.00,false', '20,#0000FF,0.0,false');
    runRecord(editor, { op: 'delete_cell_style', style: 'Ours' });
    assert.equal(looks(editor.book)[0], good);
    // Only size and fill are pinned here; the pattern leaves open what number format and
    // protection B1 ends up with.
    assert.match(looks(editor.book)[1]!, /^11,false,/);
    // What B2 had of its own outlives the deleted style.
    assert.match(looks(editor.book)[2]!, /^11,#0000FF,0\.0,/);
    assert.ok(namedStyles(editor.book).every(({ name }) => name !== 'Ours'));
    assert.throws(() => runRecord(editor, { op: 'delete_cell_style', style: 'Normal' }), /Normal/);
  }
});

test('a style made of a cell whose font is the theme’s follows the theme, too', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  runRecord(editor, { op: 'apply_cell_style', at: 'A1', style: 'Total' });
  runRecord(editor, { op: 'create_cell_style', at: 'A1', name: 'Mine' });
  // The scheme must be copied along with the font; it is what ties the font to the theme.
  assert.equal(editor.book.sheets[0]!.cells.get('A1')?.style.font.scheme, 'minor');
});

test('sheets that were just added take part when a style or the theme changes', () => {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: '<sheetData/>' })));
  runRecord(editor, { op: 'add_sheet', name: 'New' });
  runRecord(editor, { op: 'apply_cell_style', sheet: 'New', at: 'A1', style: 'Accent1' });
  // A function, so that each check reads the cell anew after the edits.
  const fill = () => editor.book.sheets.find(({ name }) => name === 'New')!.cells.get('A1')?.style.fill;
  // The cell names no color itself: its fill comes from the first accent through the style, and
  // must be worked out again.
  runRecord(editor, { op: 'set_theme', colors: { accent1: '#123456' } });
  assert.deepEqual(fill(), { kind: 'solid', color: '#123456' });
  runRecord(editor, { op: 'delete_cell_style', style: 'Accent1' });
  assert.equal(fill(), undefined);
  // Office repairs a list of styles without any.
  const styles = new TextDecoder().decode(editor.book.package.partPeek('xl/styles.xml'));
  assert.match(styles, /<cellStyles count="1"><cellStyle name="Normal"/);
});
