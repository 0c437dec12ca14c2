/*
 * Saves edited workbooks and looks at the outcome in two ways: the raw text of the parts shows
 * which markup was kept or written, and reading the file back shows what it means. Most tests go
 * through `edited`, which opens a file, lets a callback edit it, saves it and lists the parts that
 * differ. The others call `saveWorkbook` themselves, where the second argument is the workbook as
 * it was opened, the state that the edited one is compared with.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { inStrictEdition } from '#core/package/edition.ts';
import { OfficePackage } from '#core/package/office-package.ts';
import {
  contentTypes,
  packageOf,
  relationships,
  sheetFile,
  sheetNamespaces,
  withPart,
} from '#test-support/office-file.ts';
import { clearContents, setInput } from '#xlsx/edit/cells/enter.ts';
import { formatRange } from '#xlsx/edit/cells/looks/format.ts';
import { connectText } from '#xlsx/edit/data/imports/connect-text.ts';
import type { TextSource } from '#xlsx/edit/data/imports/text-source.ts';
import { deleteLines, insertLines } from '#xlsx/edit/lines/shift-lines.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { deleteSheet, insertSheet, moveSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { sheetGeometry, usualDigit } from '#xlsx/grid/geometry/sheet-geometry.ts';
import { lastRow, parseRange } from '#xlsx/model/address.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook, saveWorkbookAsync } from './save-workbook.ts';

/**
 * B2 holds the formula for the whole group B2:B4, while B3 and B4 only name group 0 and stand for
 * A3&B$1 and A4&B$1. The stored result `x` is not what the formulas give, so a cell that was
 * calculated anew can be told from one that was copied. `ht` and `x:own` show whether the
 * attributes of a row survive.
 */
const rows =
  '<row r="1" ht="30" x:own="1"><c r="A1" t="s"><v>0</v></c><c r="B1"><v>1</v></c></row>' +
  '<row r="2"><c r="A2" t="s"><v>1</v></c><c r="B2"><f t="shared" ref="B2:B4" si="0">A2&amp;B$1</f><v>x</v></c></row>' +
  '<row r="3"><c r="B3"><f t="shared" si="0"/><v>x</v></c></row>' +
  '<row r="4"><c r="B4"><f t="shared" si="0"/><v>x</v></c></row>';

/** Two sheets that share their texts, with markup that the model knows nothing of. */
function twoSheets(entry = 'si'): Uint8Array {
  const types = {
    'xl/workbook.xml': 'spreadsheetml.sheet.main',
    'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
    'xl/worksheets/sheet2.xml': 'spreadsheetml.worksheet',
    'xl/sharedStrings.xml': 'spreadsheetml.sharedStrings',
    'xl/calcChain.xml': 'spreadsheetml.calcChain',
  };
  // Entry 0, `secret`, is used by A1 of the first sheet alone; entry 1, `both`, by A2 there and by
  // A1 of the second sheet, hence count 3 and uniqueCount 2. So a test can take the last use of
  // one text away while the other stays in use.
  return sheetFile(
    {
      One: `<sheetViews><sheetView tabSelected="1" workbookViewId="0"/></sheetViews><sheetData xmlns:x="urn:x">${rows}</sheetData><x:kept xmlns:x="urn:x"/>`,
      Two: '<sheetData><row r="1"><c r="A1" t="s"><v>1</v></c></row></sheetData>',
    },
    {
      '[Content_Types].xml': contentTypes(types),
      'xl/_rels/workbook.xml.rels': relationships({
        rId1: ['worksheet', 'worksheets/sheet1.xml'],
        rId2: ['worksheet', 'worksheets/sheet2.xml'],
        rId3: ['sharedStrings', 'sharedStrings.xml'],
        rId4: ['calcChain', 'calcChain.xml'],
      }),
      'xl/sharedStrings.xml': `<sst ${sheetNamespaces} count="3" uniqueCount="2"><${entry}><t>secret</t></${entry}><${entry}><t>both</t></${entry}></sst>`,
      'xl/calcChain.xml': `<calcChain ${sheetNamespaces}><c r="B2" i="1"/></calcChain>`,
    },
  );
}

function edited(change: (editor: WorkbookEditor) => void, original = twoSheets()) {
  const opened = parseXlsx(original);
  const editor = new WorkbookEditor(opened);
  change(editor);
  const bytes = saveWorkbook(editor.book, opened);
  const [before, after] = [new OfficePackage(original), new OfficePackage(bytes)];
  const text = (part: string) => new TextDecoder().decode(after.partPeek(part));
  const names = new Set([...before.partNames(), ...after.partNames()]);
  // Parts are compared by their unpacked text, so one that was merely compressed again doesn't
  // count as changed. A part that only one of the two files has does.
  const changed = [...names].filter(
    name =>
      !before.has(name) || !after.has(name) || new TextDecoder().decode(before.partPeek(name)) !== text(name),
  );
  return { original, bytes, editor, text, changed, read: parseXlsx(bytes) };
}

const sheet1 = 'xl/worksheets/sheet1.xml';

test('a save touches only what an edit reached', () => {
  const same = edited(() => {});
  // This compares the whole files and not their parts, so even the archive around the parts has to
  // come out the same.
  assert.deepEqual(same.bytes, same.original);
  const number = edited(editor => setInput(editor, 1, 4, 1, '7'));
  assert.deepEqual(number.changed, [sheet1]);
  // A4 is new in row 4, so the rows before it must stand there exactly as they were stored.
  assert.ok(number.text(sheet1).includes(rows.slice(0, rows.indexOf('<row r="4"'))));
  assert.match(number.text(sheet1), /<x:kept/);
  // The shared texts hold `both` already, so the cell can name that entry and the list needs no
  // change. ` new` below isn't there yet and is added at the end, with `xml:space` since its
  // leading space could get lost otherwise.
  const wordAgain = edited(editor => setInput(editor, 1, 4, 1, 'both'));
  assert.deepEqual(wordAgain.changed, [sheet1]);
  const newWord = edited(editor => setInput(editor, 1, 4, 1, ' new'));
  assert.deepEqual(newWord.changed.sort(), ['xl/sharedStrings.xml', sheet1]);
  assert.match(newWord.text('xl/sharedStrings.xml'), /<si><t xml:space="preserve"> new<\/t><\/si><\/sst>/);
});

test('texts of the first edition of the format, which named their entries otherwise, are read and kept', () => {
  const { text, read } = edited(editor => {
    clearContents(editor, 1, { top: 1, left: 1, bottom: 1, right: 1 });
    setInput(editor, 1, 9, 1, 'new');
  }, twoSheets('sstItem'));
  assert.doesNotMatch(text('xl/sharedStrings.xml'), /secret/);
  // Entries under the other name have to be found for both steps: `secret` loses its only use, and
  // `new` is added. A1 of the second sheet still names its text by number and must get `both`.
  assert.deepEqual(
    [read.sheets[0].cells.get('A9')?.value, read.sheets[1].cells.get('A1')?.value],
    ['new', 'both'],
  );
});

test('texts that name declarations of the file are saved as they are read, since others refuse those', () => {
  const declared = withPart(twoSheets(), 'xl/sharedStrings.xml', text =>
    `<!DOCTYPE x [<!ENTITY y "z">]>${text}`.replace('both', 'both &amp; &y;'),
  );
  const { text, read } = edited(editor => setInput(editor, 1, 9, 1, 'new'), declared);
  // The declaration is gone, as the match starts at `<sst`. Without it `&y;` would name nothing
  // and make the file unreadable, so its ampersand is escaped and the text reads `&y;` literally,
  // not `z`.
  assert.match(text('xl/sharedStrings.xml'), /^<sst.*>both &amp; &amp;y;</);
  assert.equal(read.sheets[1].cells.get('A1')?.value, 'both & &y;');
});

test('a text that somebody deleted is no longer in the file, and others show what they did', () => {
  const { text, read, changed } = edited(editor =>
    clearContents(editor, 1, { top: 1, left: 1, bottom: 2, right: 1 }),
  );
  assert.doesNotMatch(text('xl/sharedStrings.xml'), /secret/);
  assert.equal(read.sheets[1].cells.get('A1')?.value, 'both');
  // This sheet still says `<v>1</v>` for its text. So the entry of `secret` can't just be cut out
  // with the later ones moving up: `both` has to remain number 1.
  assert.ok(!changed.includes('xl/worksheets/sheet2.xml'));
  // Here the text loses its cell but is typed into another one, so it is still in use and must not
  // vanish with the first.
  const elsewhere = edited(editor => {
    clearContents(editor, 1, { top: 1, left: 1, bottom: 1, right: 1 });
    setInput(editor, 1, 9, 1, 'secret');
  });
  assert.equal(elsewhere.read.sheets[0].cells.get('A9')?.value, 'secret');
});

test('formulas that share one text go on without the cell that held it', () => {
  // The 5 replaces the cell that held the formula of the group. B3 and B4 only refer to it, so
  // they need a text of their own now: for B4, two rows further down, A2 becomes A4 while B$1
  // stays.
  const { read, changed } = edited(editor => setInput(editor, 1, 2, 2, '5'));
  assert.equal(read.sheets[0].cells.get('B4')?.formula, 'A4&B$1');
  assert.ok(changed.includes('xl/calcChain.xml'), 'the old order of calculation is gone');
  // A new value in B1 changes results but no formula. So the group stays shared, the calculation
  // chain stays as well, and only the result is new: `both` from A2 and 9 from B1 give `both9`.
  const recalculated = edited(editor => setInput(editor, 1, 1, 2, '9'));
  assert.match(recalculated.text(sheet1), /<f t="shared" ref="B2:B4" si="0">A2&amp;B\$1<\/f><v>both9<\/v>/);
  assert.deepEqual(recalculated.changed, [sheet1]);
  const moved = edited(editor => insertLines(editor, 1, 'row', 3, 1)).read.sheets[0];
  // The new row 3 is empty and the rest of the group moves down by one: the old B3 is now B4 and
  // refers to A4, the old B4 is B5 and refers to A5. A group stored for B2:B4 no longer describes
  // that.
  assert.deepEqual(
    ['B2', 'B3', 'B4', 'B5'].map(address => moved.cells.get(address)?.formula),
    ['A2&B$1', undefined, 'A4&B$1', 'A5&B$1'],
  );
});

test('moved rows keep what they said', () => {
  // Two new rows take row 1 to 3, and deleting the empty row 2 brings it back to 2. The new column
  // takes A to B, so A1 ends in B2 and B1 in C2.
  const { text, read } = edited(editor => {
    insertLines(editor, 1, 'row', 1, 2);
    insertLines(editor, 1, 'column', 1, 1);
    deleteLines(editor, 1, 'row', [{ from: 2, to: 2 }]);
  });
  assert.match(
    text(sheet1),
    /<row r="2" ht="30" x:own="1"><c r="B2" t="s"><v>0<\/v><\/c><c r="C2"><v>1<\/v>/,
  );
  assert.equal(read.sheets[0].rowHeights.get(2), 30);
});

test('what a deleted column held is gone, also once a new one stands in its place', () => {
  const rows = '<row r="1"><c r="A1"><v>1</v></c></row><row r="2"><c r="A2"><v>2</v></c></row>';
  const opened = parseXlsx(sheetFile({ One: `<sheetData>${rows}</sheetData>` }));
  const editor = new WorkbookEditor(opened);
  deleteLines(editor, 1, 'column', [{ from: 1, to: 1 }]);
  // Now every column has the number that it began with. A save that only compared positions would
  // find nothing moved and copy the old cells of column A.
  insertLines(editor, 1, 'column', 1, 1);
  assert.equal(parseXlsx(saveWorkbook(editor.book, opened)).sheets[0].cells.size, 0);
});

test('rows that only moved keep their markup but for their numbers', () => {
  // The markup holds things that are easily mistaken for addresses: `x:r` with a prefix, and a
  // value that reads A9. It also mixes both kinds of quotes and puts a prefix on every element.
  const cells = `<x:row spans='1:2' r='9'><x:c s='0' r="A9" x:r="9"><x:v>9</x:v></x:c><x:c r="AB9"><x:v>A9</x:v></x:c></x:row>`;
  const sheet = `<x:worksheet xmlns:x="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><x:sheetData>${cells}</x:sheetData></x:worksheet>`;
  const file = sheetFile({ One: '' }, { [sheet1]: sheet });
  const opened = parseXlsx(file);
  const editor = new WorkbookEditor(opened);
  insertLines(editor, 1, 'row', 1, 1);
  const saved = new OfficePackage(saveWorkbook(editor.book, opened)).partPeek(sheet1);
  // The row goes from 9 to 10. Only its own number and the two cell addresses change; the quotes
  // in the patterns keep the value A9 and the start of AB9 out of it.
  const moved = cells.replace("r='9'", "r='10'").replace('"A9"', '"A10"').replace('"AB9"', '"AB10"');
  assert.ok(new TextDecoder().decode(saved).includes(moved));
});

test('rows and cells that don’t say where they are stay there', () => {
  // Without `r`, a row follows the one before it and a cell its neighbour. So these are A1 = 1, B1
  // = 2, A2 = 3, an empty row 3 and A4 = 4.
  const cells =
    '<row><c><v>1</v></c><c><v>2</v></c></row><row><c><v>3</v></c></row><row/><row><c><v>4</v></c></row>';
  // If the commented row were counted, all the others would be one row off.
  const opened = parseXlsx(sheetFile({ One: `<sheetData><!-- <row r="1"/> -->${cells}</sheetData>` }));
  const editor = new WorkbookEditor(opened);
  editor.transact('Empty', () => {
    // Row 1 loses all its cells and row 2 gets B2 in place of A2. If the emptied row were dropped
    // while the later ones still had no number, the 4 would move up from A4.
    for (const column of [1, 2]) editor.removeCell(1, 1, column);
    editor.removeCell(1, 2, 1);
    editor.putCell(1, { ...editor.sheet(1).cells.at(4, 1)!, row: 2, column: 2, address: 'B2', value: 5 });
  });
  const shown: string[] = [];
  parseXlsx(saveWorkbook(editor.book, opened)).sheets[0].cells.forEach(({ address, value }) => {
    shown.push(`${address} ${value}`);
  });
  assert.deepEqual(shown, ['B2 5', 'A4 4']);
});

test('exactly the sheet in front is selected, whatever came and went', () => {
  const { read, text } = edited(editor => {
    const added = insertSheet(editor, 'New', 1);
    formatRange(editor, added, { top: 1, left: 1, bottom: 1, right: 1 }, { font: { bold: true } });
    setInput(editor, added, 1, 1, 'word');
    moveSheet(editor, added, 0);
    deleteSheet(editor, 2);
  });
  assert.deepEqual(
    read.sheets.map(sheet => sheet.name),
    ['New', 'One'],
  );
  // The stored markup of this sheet says `tabSelected`, but it is no longer in front. With two
  // selected tabs a program would open both as a group, and typing would reach each of them.
  assert.doesNotMatch(text(read.sheets[1].part), /tabSelected/);
  assert.match(text(read.sheets[0].part), /tabSelected="1"/);
  const cell = read.sheets[0].cells.get('A1');
  assert.deepEqual([cell?.value, cell?.style.font.bold], ['word', true]);
});

test('every window goes on to show the sheet that it did, or the one in front when that is gone', () => {
  // The windows show D, B and A, counted from 0.
  const windows = [3, 1, 0].map(tab => `<workbookView activeTab="${tab}" firstSheet="1"/>`).join('');
  const empty = '<sheetData/>';
  const file = withPart(sheetFile({ A: empty, B: empty, C: empty, D: empty }), 'xl/workbook.xml', text =>
    text.replace('<sheets>', `<bookViews>${windows}</bookViews><sheets>`),
  );
  const { text } = edited(editor => {
    deleteSheet(editor, 4);
    moveSheet(editor, 3, 0);
    deleteSheet(editor, 1);
  }, file);
  const shown = [...text('xl/workbook.xml').matchAll(/<workbookView([^>]*)\/>/g)].map(([, says]) =>
    says!.trim(),
  );
  // D is deleted, C goes to the front and A is deleted, which leaves C and B. The window on B
  // still has number 1. Those on D and A fall back to the sheet in front, whose number 0 is the
  // default and needs no attribute.
  assert.deepEqual(shown, ['', 'activeTab="1" firstSheet="1"', '']);
});

test('the row that an empty table keeps for its first entry is a plain one once it has that', () => {
  // `insertRow` says that the row below the header is only a placeholder, so that the table has no
  // entries yet.
  const table = (id: number, ref: string) =>
    `<table ${sheetNamespaces} id="${id}" name="T${id}" displayName="T${id}" ref="${ref}" insertRow="1" totalsRowShown="0"><tableColumns count="1"><tableColumn id="1" name="A"/></tableColumns></table>`;
  const header = (at: string) => `<c r="${at}" t="str"><v>A</v></c>`;
  const file = sheetFile(
    {
      One: `<sheetData><row r="1">${header('A1')}${header('C1')}</row></sheetData><tableParts count="2"><tablePart r:id="rId1"/><tablePart r:id="rId2"/></tableParts>`,
    },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({
        rId1: ['table', '../tables/table1.xml'],
        rId2: ['table', '../tables/table2.xml'],
      }),
      'xl/tables/table1.xml': table(1, 'A1:A2'),
      'xl/tables/table2.xml': table(2, 'C1:C2'),
    },
  );
  const { text } = edited(editor => setInput(editor, 1, 2, 1, '5'), file);
  const isEmpty = [1, 2].map(id => text(`xl/tables/table${id}.xml`).includes('insertRow'));
  // A2 lies in the first table, which now has an entry. Nothing was typed into C2, so the second
  // table must keep its mark.
  assert.deepEqual(isEmpty, [false, true]);
});

test('a workbook of the strict edition stays one, whatever comes into it', () => {
  const usual = 'http://schemas.openxmlformats.org/';
  const plain = new OfficePackage(sheetFile({ One: '<sheetData/>' }));
  const strict = (part: string) => inStrictEdition(new TextDecoder().decode(plain.partPeek(part)));
  const file = packageOf(Object.fromEntries(plain.partNames().map(part => [part, strict(part)])));
  // This is text that somebody typed and not markup. It contains an address that is replaced in
  // markup, and has to come back unchanged.
  const note = `see ${usual}drawingml/2006/main`;
  const { changed, text, read } = edited(editor => {
    const added = insertSheet(editor, 'New');
    setInput(editor, added, 1, 1, note);
    runRecord(editor, { op: 'insert_shape', sheet: 'New', at: 'B2:C4', preset: 'rect' });
  }, file);
  // The list of content types is left out because its namespace is the same in both editions; the
  // files with relationships don't end in `.xml` and drop out as well.
  const markup = changed.filter(name => /\.xml$/.test(name) && !name.startsWith('[')).map(text);
  // Without this the loop could pass by looking at nothing.
  assert.ok(markup.length > 3);
  // Only declarations of namespaces are searched, since the note may rightly hold such an address.
  for (const each of markup)
    assert.doesNotMatch(each, /xmlns(?::\w+)?="http:\/\/schemas\.openxmlformats\.org/);
  assert.equal(read.sheets[1]?.cells.valueAt(1, 1), note);
});

test('new formats leave others as they are, however little the stylesheet says', () => {
  const styles = ['', '<fills count="1"><fill><patternFill patternType="none"/></fill></fills>'];
  // The three cases are no stylesheet at all, an empty one, and one with a single fill but neither
  // fonts nor formats.
  for (const content of [undefined, ...styles]) {
    const opened = parseXlsx(
      sheetFile(
        { One: '<sheetData><row r="1"><c r="A1"><v>1</v></c><c r="B1"><v>2</v></c></row></sheetData>' },
        content === undefined
          ? {}
          : {
              'xl/styles.xml': `<styleSheet ${sheetNamespaces}>${content}</styleSheet>`,
              'xl/_rels/workbook.xml.rels': relationships({
                rId1: ['worksheet', 'worksheets/sheet1.xml'],
                rId2: ['styles', 'styles.xml'],
              }),
            },
      ),
    );
    const editor = new WorkbookEditor(opened);
    const patch = {
      fill: '#FFFF00',
      font: { bold: true, size: 20 },
      borders: { top: { line: 'thin' } },
    } as const;
    formatRange(editor, 1, { top: 1, left: 2, bottom: 1, right: 2 }, patch);
    const { cells } = parseXlsx(saveWorkbook(editor.book, opened)).sheets[0];
    const [plain, styled] = [cells.at(1, 1)!.style, cells.at(1, 2)!.style];
    // A1 names no format and so has the first one. If the new format became the first in an empty
    // stylesheet, A1 would turn yellow and bold along with B1.
    assert.deepEqual([plain.fill, plain.font.size, plain.font.bold], [undefined, 11, undefined]);
    assert.deepEqual([styled.fill, styled.font.size], [{ kind: 'solid', color: '#FFFF00' }, 20]);
  }
});

test('a workbook without a stylesheet gets one that others can read', () => {
  const { text } = edited(editor => {
    const rule = {
      test: { kind: 'cell', operator: 'greaterThan', values: ['6'] },
      format: { bold: true },
    } as const;
    runRecord(editor, { op: 'add_rule', at: 'A1:B4', rule });
  });
  const lists = [...text('xl/styles.xml').matchAll(/<(\w+) count="(\d)"/g)].map(
    ([, name, count]) => name + count,
  );
  // The rule itself needs only the entry in `dxfs`; the other lists are what a stylesheet has to
  // have at least. There are two fills because programs reserve the first two for `none` and
  // `gray125`. The order counts too, as the format prescribes it.
  const needed = ['fonts1', 'fills2', 'borders1', 'cellStyleXfs1', 'cellXfs1', 'cellStyles1'];
  assert.deepEqual(lists, [...needed, 'dxfs1']);
});

test('columns without a width of their own are as wide as before once they have a format', () => {
  const { read, editor } = edited(editor => {
    const column = { top: 1, left: 2, bottom: lastRow, right: 3 };
    formatRange(editor, editor.book.sheets[0], column, { font: { bold: true } });
  });
  const [before, after] = [editor.book, read].map(
    ({ sheets }) => sheetGeometry(sheets[0], usualDigit).columns,
  );
  // Column 5 begins to the right of B and C, so its start would move if either of them came back
  // with another width.
  assert.equal(after.start(5), before.start(5));
});

test('cells without a format say so exactly where others would take that of their row or column', () => {
  const { text } = edited(editor => {
    const run = (edit: SheetEditRecord) => runRecord(editor, edit);
    run({ op: 'set_cells', at: 'D1', values: [[1], ['new'], [3]] });
    for (const at of ['B:B', 'D:D', '3:3']) run({ op: 'format_cells', at, numberFormat: '0%' });
    // The cells in A1:D3 are plain now, but columns B and D and row 3 still have their percent
    // format.
    run({ op: 'clear_cells', at: 'A1:D3', what: 'formats' });
  });
  const cells = [...text(sheet1).matchAll(/<c r="(\w+)"([^>]*)>/g)].map(([, at, rest]) => [
    at,
    /s="(\d+)"/.exec(rest!)?.[1],
  ]);
  const none = { A1: undefined, A2: undefined };
  // These cells lie in B, D or row 3 and need an explicit `s="0"`, or they would show percents;
  // that is why even the empty C3 is written. A1 and A2 lie in none of them and say nothing. B4 is
  // outside the cleared range and keeps its format.
  const first = ['A3', 'B1', 'B2', 'B3', 'C3', 'D1', 'D2', 'D3'].map(at => [at, '0']);
  assert.deepEqual(Object.fromEntries(cells), { ...none, ...Object.fromEntries(first), B4: '1' });
});

test('a split window keeps the selection of each of its panes', () => {
  const pane = (state: string) =>
    `<pane xSplit="2000" ySplit="900" topLeftCell="C4" activePane="topRight"${state}/>`;
  const selections =
    '<selection activeCell="A2" sqref="A2"/><selection pane="topRight" activeCell="D1" sqref="D1"/><selection pane="bottomRight" activeCell="F9" sqref="F9:G9"/>';
  const view = `<sheetViews><sheetView workbookViewId="0">${pane('')}${selections}</sheetView></sheetViews>`;
  const opened = parseXlsx(sheetFile({ One: `${view}<sheetData/>` }));
  const editor = new WorkbookEditor(opened);
  // This edit has nothing to do with the selection, but the view has to be written anew for it,
  // and the model's one active cell must not replace the selections of all the panes.
  editor.changeView(1, { showGridlines: false });
  const selected = () => {
    const saved = new OfficePackage(saveWorkbook(editor.book, opened));
    const text = new TextDecoder().decode(saved.partPeek(sheet1));
    return text.match(/activePane="\w+"|<selection[^>]*>/g);
  };
  const others = [
    '<selection pane="topRight" activeCell="D1" sqref="D1"/>',
    '<selection pane="bottomRight" activeCell="F9" sqref="F9:G9"/>',
  ];
  assert.deepEqual(selected(), [
    'activePane="topRight"',
    '<selection activeCell="A2" sqref="A2"/>',
    ...others,
  ]);
  // A click into another pane is that pane's selection.
  const selection = [{ top: 3, left: 2, bottom: 3, right: 2 }];
  editor.changeView(1, { activeCell: { row: 3, column: 2 }, selection });
  // The lower right pane begins at C4, so B3 lies in the upper left one. That pane is the default:
  // its selection names no pane, and `activePane` disappears.
  assert.deepEqual(selected(), ['<selection activeCell="B3" sqref="B3"/>', ...others]);
});

test('formulas that change by themselves say so to other programs', () => {
  const { text } = edited(editor => {
    setInput(editor, 1, 4, 1, '=today()+1');
    setInput(editor, 1, 5, 1, '="now ("&A1');
  });
  // Only the first formula calls a function whose result changes by itself, which `ca` tells. In
  // the second, `now (` stands inside a text and must not be taken for a call.
  assert.deepEqual(text(sheet1).match(/<f[^>]*>[^<]*(?:TODAY|now)/g), ['<f ca="1">TODAY', '<f>"now']);
});

test('formulas without a result are calculated by whoever opens the file next', () => {
  // An unknown function gives `#NAME?`, which another program that knows it wouldn't agree to. So
  // the file asks for a full calculation when it is opened.
  const { text } = edited(editor => setInput(editor, 1, 9, 9, '=NOSUCHFUNCTION(1)'));
  assert.match(text('xl/workbook.xml'), /<calcPr fullCalcOnLoad="1"\/>/);
});

test('the properties of the document list its sheets in whatever language', () => {
  const pairs = (label: string, count: number) =>
    `<vt:variant><vt:lpstr>${label}</vt:lpstr></vt:variant><vt:variant><vt:i4>${count}</vt:i4></vt:variant>`;
  const titles = (...names: string[]) =>
    `<TitlesOfParts><vt:vector size="${names.length}" baseType="lpstr">${names.map(name => `<vt:lpstr>${name}</vt:lpstr>`).join('')}</vt:vector></TitlesOfParts>`;
  const saved = (...names: string[]) => {
    // The labels can be in any language, so only the counts tell what the titles are: the first
    // two are sheets, the last one is a named range.
    const app = `<Properties xmlns:vt="urn:vt"><HeadingPairs><vt:vector size="4" baseType="variant">${pairs('Arbeitsblätter', 2)}${pairs('Benannte Bereiche', 1)}</vt:vector></HeadingPairs>${titles(...names)}</Properties>`;
    const opened = parseXlsx(
      sheetFile(
        { Eins: '<sheetData/>', Zwei: '<sheetData/>' },
        {
          '_rels/.rels': relationships({
            rId1: ['officeDocument', 'xl/workbook.xml'],
            rId2: ['extended-properties', 'docProps/app.xml'],
          }),
          'docProps/app.xml': app,
        },
      ),
    );
    const editor = new WorkbookEditor(opened);
    insertSheet(editor, 'Drei', 0);
    const read = new OfficePackage(saveWorkbook(editor.book, opened));
    return [new TextDecoder().decode(read.partPeek('docProps/app.xml')), app];
  };
  const [text] = saved('Eins', 'Zwei', 'Bereich');
  // The first two titles are the sheets that the file had, so the list can be brought up to date:
  // the count goes from 2 to 3, `Drei` comes first and the named range stays last.
  assert.ok(text.includes(pairs('Arbeitsblätter', 3) + pairs('Benannte Bereiche', 1)), text);
  assert.ok(text.includes(titles('Drei', 'Eins', 'Zwei', 'Bereich')), text);
  // Here the titles don't match the sheets `Eins` and `Zwei`, so nothing says which of them to
  // replace, and the part stays as it was.
  const [kept, stale] = saved('Andere', 'Namen', 'Bereich');
  assert.equal(kept, stale);
});

test('what a file names but doesn’t have is left out, also by a save without edits', () => {
  // The drawing and the calculation chain are named but not in the package, while the notes are
  // there. Only links of the first kind may go.
  const opened = parseXlsx(
    sheetFile(
      { One: '<sheetData/><drawing r:id="rId1"/><legacyDrawing r:id="rId2"/>' },
      {
        '[Content_Types].xml': contentTypes({
          'xl/workbook.xml': 'spreadsheetml.sheet.main',
          'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
          'xl/drawings/drawing1.xml': 'drawing',
        }),
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['calcChain', 'calcChain.xml'],
        }),
        'xl/worksheets/_rels/sheet1.xml.rels': relationships({
          rId1: ['drawing', '../drawings/drawing1.xml'],
          rId2: ['vmlDrawing', '../drawings/notes.vml'],
        }),
        'xl/drawings/notes.vml': '<xml/>',
      },
    ),
  );
  // The same workbook is passed twice, so there is no edit at all that could cause the part to be
  // written.
  const read = new OfficePackage(saveWorkbook(opened, opened));
  const text = (part: string) => new TextDecoder().decode(read.partPeek(part));
  assert.doesNotMatch(text('[Content_Types].xml'), /drawing1/);
  // The element has to go together with its relationship, since an `r:id` that leads nowhere makes
  // the sheet invalid. The other one keeps its id `rId2`.
  assert.match(text(sheet1), /<sheetData\/><legacyDrawing r:id="rId2"\/>/);
  const links = (part: string) => read.relationships(part).map(link => link.id);
  assert.deepEqual([links(sheet1), links('xl/workbook.xml')], [['rId2'], ['rId1']]);
});

test('cells that name a format or a text that isn’t there are mended by the next save', () => {
  // There is no format 40, and the list of texts has one entry, so text 9 doesn't exist either. C1
  // is right and must stay as it is.
  const cells =
    '<row r="1"><c r="A1" s="40"><v>1</v></c><c r="B1" t="s"><v>9</v></c><c r="C1" t="s"><v>0</v></c></row>';
  const opened = parseXlsx(
    sheetFile(
      { One: `<sheetData>${cells}</sheetData>` },
      {
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['sharedStrings', 'sharedStrings.xml'],
        }),
        'xl/sharedStrings.xml': `<sst ${sheetNamespaces}><si><t>there</t></si></sst>`,
      },
    ),
  );
  assert.equal(opened.sheets[0].cells.valueAt(1, 3), 'there');
  const saved = new OfficePackage(saveWorkbook(opened, opened));
  // A1 loses its format number and B1 becomes an empty text of its own, so neither points to
  // anything missing.
  assert.match(
    new TextDecoder().decode(saved.partPeek(sheet1)),
    /<c r="A1"><v>1<\/v><\/c><c r="B1" t="str"><v><\/v><\/c><c r="C1" t="s"><v>0</,
  );
});

test('a save in slices gives the same file while editing goes on', async () => {
  const opened = parseXlsx(twoSheets());
  const editor = new WorkbookEditor(opened);
  setInput(editor, 1, 9, 9, 'first');
  const wanted = saveWorkbook(editor.book, opened);
  // The save gets the book as it is at this moment. The edit in the next line happens before the
  // slices are done and must not show in the file.
  const saving = saveWorkbookAsync(editor.book, opened);
  setInput(editor, 1, 9, 9, 'second');
  assert.deepEqual((await saving).bytes, wanted);
});

test('nothing of a deleted sheet stays in the file, be it new or old', () => {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  const source: TextSource = {
    path: '/home/ann/secret.csv',
    codePage: 65_001,
    firstLine: 1,
    cuts: { kind: 'delimited', delimiters: ',', qualifier: '"', consecutive: false },
    formats: [],
    signs: { trailingMinus: false },
    asks: false,
  };
  const secrets = [
    ['Secret', 'x'],
    ['secret', 5],
  ];
  // `Two` is stored in the opened file, while `New` exists only between two edits. Both get
  // everything that brings parts of its own, a table, a note, a chart and a text import, before
  // they are deleted.
  for (const sheet of ['Two', 'New']) {
    if (sheet === 'New') insertSheet(editor, 'New');
    runRecord(editor, { op: 'set_cells', sheet, at: 'A1', values: secrets });
    runRecord(editor, { op: 'create_table', sheet, at: 'A1:B2' });
    runRecord(editor, { op: 'add_note', sheet, at: 'A2', text: 'secret', author: 'Ann' });
    runRecord(editor, { op: 'insert_chart', sheet, at: 'A1:B2', form: 'column' });
    const { id } = editor.book.sheets.find(({ name }) => name === sheet)!;
    editor.transact('Import', () => connectText(editor, id, parseRange('A9:B10'), source));
    deleteSheet(editor, id);
  }
  const saved = new OfficePackage(saveWorkbook(editor.book, opened));
  assert.doesNotMatch(saved.partNames().join(' '), /table|chart|drawing|comment|connection|sheet2/i);
  // The word is in the cells, the header of the table, the note and the path of the import, so
  // this also finds leftovers in parts that stay, such as the shared texts or the workbook.
  for (const part of saved.partNames())
    assert.doesNotMatch(new TextDecoder().decode(saved.partPeek(part)), /secret/i, part);
});
