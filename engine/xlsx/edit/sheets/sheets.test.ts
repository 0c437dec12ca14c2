/*
 * Runs the commands for whole tabs on small workbooks that are built in memory. A test makes the
 * bytes of a file, parses them, puts an editor around the workbook and calls commands on it. What
 * it expects is then looked up in the editor's book and parts, or in a second workbook, parsed
 * from what a save gives. A save also takes the workbook that the editor began with, so tests that
 * save keep hold of it. No workbook is shared between tests.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { macroSheet } from '#xlsx/model/workbook.ts';
import { allReports } from '#xlsx/pivots/reports.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { copySheet } from './copy-sheet.ts';
import { copyTab } from './copy-tab.ts';
import { insertMacroSheet } from './insert-macro-sheet.ts';
import {
  deleteSheet,
  insertSheet,
  moveSheet,
  renameSheet,
  setSheetState,
  setTabColor,
} from './sheet-commands.ts';
import { copyName, nextSheetName, validateSheetName } from './sheet-names.ts';

/**
 * Three sheets, where a conditional format on One and a chart both refer to Two. `text` and
 * `names` ask the editor at each call, so they show the state after the latest edit or undo.
 */
function opened() {
  // This formula stands in the markup of the sheet and not in a cell, so a rename has to reach it
  // through the stored formulas. Its > is escaped, and the checks look for it in that form.
  const rule =
    '<conditionalFormatting sqref="A1"><cfRule type="expression"><formula>Two!A1&gt;1</formula></cfRule></conditionalFormatting>';
  const chart = '<c:chart xmlns:c="urn:c"><c:f>Two!$A$1:$A$3</c:f></c:chart>';
  const bytes = sheetFile(
    { One: `<sheetData/>${rule}`, Two: '<sheetData/>', Three: '<sheetData/>' },
    { 'xl/charts/chart1.xml': chart },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  const text = (part: string) => new TextDecoder().decode(editor.book.package.partPeek(part));
  return { editor, text, names: () => editor.book.sheets.map(sheet => sheet.name) };
}

test('sheet names follow the rules that people know', () => {
  const { book } = opened().editor;
  // One name for each way to fail: empty, blank, 32 characters, a forbidden sign, an apostrophe in
  // front, the reserved word in capitals, and a name that Two has in another case.
  const refused = ['', ' ', 'a'.repeat(32), 'a/b', "'a", 'HISTORY', 'two'];
  for (const name of refused) assert.ok(validateSheetName(book, name), name);
  // A sheet may change the case of its own name, because its id is left out when taken names are
  // looked for.
  assert.equal(validateSheetName(book, 'TWO', book.sheets[1].id), undefined);
  assert.equal(validateSheetName(book, 'a'.repeat(31)), undefined);
  // None of One, Two and Three ends in a number, so the highest is 0 and the next is 1.
  assert.equal(nextSheetName(book), 'Sheet1');
  assert.equal(copyName(book, 'Two'), 'Two (2)');
  // " (2)" takes 4 of the 31 characters, which leaves 27 for the stem.
  assert.equal(copyName(book, `${'x'.repeat(31)}`), `${'x'.repeat(27)} (2)`);
});

test('everything that refers to a sheet follows its name, and its end', () => {
  const { editor, text, names } = opened();
  const [one, two] = editor.book.sheets;
  // Row and column are counted from 1. Two!A1 holds 7, so A2 on One is 14, the value that has to
  // come back after the undo below.
  setInput(editor, two, 1, 1, '7');
  setInput(editor, one, 2, 1, '=Two!A1*2');
  renameSheet(editor, two, 'Q 2');
  // The new name has a space, so formulas must put it in quotes.
  assert.equal(editor.sheet(one).cells.get('A2')?.formula, "'Q 2'!A1*2");
  assert.match(text(one.part), /'Q 2'!A1&gt;1/);
  assert.match(text('xl/charts/chart1.xml'), /'Q 2'!\$A\$1:\$A\$3/);
  deleteSheet(editor, two);
  // A formula whose sheet is gone shows the error as its value.
  assert.equal(editor.sheet(one).cells.get('A2')?.value, '#REF!');
  assert.deepEqual(names(), ['One', 'Three']);
  // One undo for each command: the first brings the sheet back, the second its old name. Cells and
  // the chart must follow both.
  editor.undo();
  editor.undo();
  assert.deepEqual(names(), ['One', 'Two', 'Three']);
  assert.equal(editor.sheet(one).cells.get('A2')?.value, 14);
  assert.match(text('xl/charts/chart1.xml'), /Two!\$A\$1/);
});

test('a sheet that comes after the last one was deleted is saved with what it holds', () => {
  // Both rounds begin with this same workbook, each in an editor of its own, so what the first
  // round does must not show in the second.
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>', Two: '<sheetData/>' }));
  for (const add of [
    (editor: WorkbookEditor) => insertSheet(editor, 'New', 1),
    (editor: WorkbookEditor) => copySheet(editor, editor.book.sheets[0]!),
  ]) {
    const editor = new WorkbookEditor(opened);
    // The sheet that goes gets a text of its own. If the save confused the new sheet with the
    // deleted one, this text could turn up in the result.
    setInput(editor, editor.book.sheets[1]!, 1, 1, 'deleted');
    deleteSheet(editor, editor.book.sheets[1]!);
    // The sheet is added only after the deletion, so it comes second, where Two was. The copy goes
    // there too, as the end is then place 1.
    setInput(editor, add(editor), 1, 1, 'typed');
    const { sheets } = parseXlsx(saveWorkbook(editor.book, opened));
    // One stays empty in A1, and the added sheet has what was typed into it.
    assert.deepEqual(
      sheets.map(({ cells }) => cells.valueAt(1, 1)),
      [null, 'typed'],
    );
  }
});

test('tabs are inserted, moved and hidden, and one always stays visible', () => {
  const { editor, names } = opened();
  // Without a name it becomes Sheet1, and place 1 puts it between One and Two.
  const added = insertSheet(editor, undefined, 1);
  assert.deepEqual(names(), ['One', 'Sheet1', 'Two', 'Three']);
  assert.equal(editor.book.activeSheet, added.id);
  setInput(editor, added, 1, 1, 'new');
  // Without the moved sheet there are three others, so 3 is the place after the last of them.
  moveSheet(editor, added, 3);
  assert.deepEqual(names(), ['One', 'Two', 'Three', 'Sheet1']);
  // After a move the places run from 0 without gaps.
  assert.deepEqual(
    editor.book.sheets.map(sheet => sheet.tab),
    [0, 1, 2, 3],
  );
  // All but One are hidden. That leaves it as the last visible tab, which may be neither hidden
  // nor deleted.
  for (const sheet of editor.book.sheets.slice(1)) setSheetState(editor, sheet, 'hidden');
  assert.throws(() => setSheetState(editor, editor.book.sheets[0], 'hidden'), /at least one visible/);
  assert.throws(() => deleteSheet(editor, editor.book.sheets[0]), /at least one visible/);
});

test('a copy has its own objects, tables and names, and refers to itself', () => {
  // The formula in C1 names this table. On the copy it has to name the copied table, or it would
  // go on adding up the cells of One.
  const table =
    '<table xmlns="urn:t" id="4" name="Stock" displayName="Stock" ref="A1:B2"><tableColumns count="2"><tableColumn id="1" name="Item"/><tableColumn id="2" name="Qty"/></tableColumns></table>';
  const cells =
    '<row r="1"><c r="A1" t="str"><v>Item</v></c><c r="B1" t="str"><v>Qty</v></c><c r="C1"><f>SUM(Stock[Qty])</f><v>5</v></c></row><row r="2"><c r="B2"><v>5</v></c></row>';
  // Three cases: a name for the whole workbook that points to One, a name that belongs to One by
  // its index 0, and a name that points to two sheets.
  const names =
    '<definedNames><definedName name="Area">One!$A$1:$B$2</definedName><definedName name="Local" localSheetId="0">One!$B$2</definedName><definedName name="Both">One!$A$1+Two!$A$1</definedName></definedNames>';
  const bytes = sheetFile(
    {
      One: `<sheetPr codeName="Macros"/><sheetData>${cells}</sheetData><drawing r:id="rId1"/><tableParts count="1"><tablePart r:id="rId2"/></tableParts>`,
      Two: '<sheetData/>',
    },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({
        rId1: ['drawing', '../drawings/drawing1.xml'],
        rId2: ['table', '../tables/table1.xml'],
      }),
      'xl/drawings/drawing1.xml': '<d/>',
      'xl/drawings/_rels/drawing1.xml.rels': relationships({ rId1: ['chart', '../charts/chart1.xml'] }),
      'xl/charts/chart1.xml': '<c:chart xmlns:c="urn:c"><c:f>One!$A$1:$A$3</c:f></c:chart>',
      'xl/tables/table1.xml': table,
      'xl/workbook.xml': `<workbook ${sheetNamespaces}><sheets><sheet name="One" sheetId="1" r:id="rId1"/><sheet name="Two" sheetId="2" r:id="rId2"/></sheets>${names}</workbook>`,
    },
  );
  const opened = parseXlsx(bytes);
  const editor = new WorkbookEditor(opened);
  // This is typed before the copy is made and was never saved, so the copy must take the cells as
  // they are in the editor and not as in the file.
  setInput(editor, 1, 2, 1, 'pens');
  // Place 1 puts the copy between One and Two.
  copySheet(editor, 1, 1);
  const read = parseXlsx(saveWorkbook(editor.book, opened));
  const [, copy, two] = read.sheets;
  assert.deepEqual([copy.name, two.name, read.activeSheet], ['One (2)', 'Two', copy.id]);
  const markup = new TextDecoder().decode(read.package.partPeek(copy.part));
  // The code name must not come along to the copy.
  assert.doesNotMatch(markup, /codeName/);
  // The markup given for One has no page setup, but the copy is expected to have one. It must
  // stand before the drawing, as the format fixes the order of these elements.
  assert.match(markup, /<pageSetup paperSize="9" orientation="portrait"\/><drawing/);
  // The formula is taken where a cell has one, else the value, so C1 is compared by its formula
  // and not by its result.
  assert.deepEqual(
    ['A2', 'B2', 'C1'].map(address => copy.cells.get(address)?.formula ?? copy.cells.get(address)?.value),
    ['pens', 5, 'SUM(Stock2[Qty])'],
  );
  assert.deepEqual([copy.tables[0].name, copy.tables[0].part], ['Stock2', 'xl/tables/table2.xml']);
  assert.match(new TextDecoder().decode(read.package.partPeek('xl/charts/chart2.xml')), /'One \(2\)'!\$A\$1/);
  // The names of the original stay as they were. The copy gets its own Area and Local, both bound
  // to it and pointing to its cells, while Both, which also points to Two, isn't copied.
  assert.deepEqual(
    read.names.map(({ name, formula, sheet }) => [name, formula, sheet]),
    [
      ['Area', 'One!$A$1:$B$2', undefined],
      ['Local', 'One!$B$2', 1],
      ['Both', 'One!$A$1+Two!$A$1', undefined],
      ['Area', "'One (2)'!$A$1:$B$2", copy.id],
      ['Local', "'One (2)'!$B$2", copy.id],
    ],
  );
});

test('slicers on a copied sheet get names of their own', () => {
  // The drawing shows two slicers, but the slicer part defines only City. So City has to be
  // renamed on a copy, in both parts alike, and Other keeps its name.
  const bytes = sheetFile(
    { One: '<sheetData/><drawing r:id="rId1"/>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({
        rId1: ['drawing', '../drawings/drawing1.xml'],
        rId2: ['slicer', '../slicers/slicer1.xml'],
      }),
      'xl/drawings/drawing1.xml': '<d xmlns:s="urn:s"><s:slicer name="City"/><s:slicer name="Other"/></d>',
      'xl/slicers/slicer1.xml': '<slicers><slicer name="City" cache="Slicer_City"/></slicers>',
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  copySheet(editor, 1);
  // A second copy of the same sheet must pass over the name that the first one took: City 1, then
  // City 2.
  copySheet(editor, 1);
  const source = editor.book.package;
  const text = (part: string) => new TextDecoder().decode(source.partPeek(part));
  const named = source.partNames().filter(part => /slicer\d|drawing\d/.test(part) && !part.includes('_rels'));
  // The names within a part are joined with commas, which shows for each drawing and slicer part
  // which names it holds together. Three sheets with two such parts give six entries.
  const found = named.map(part => [...text(part).matchAll(/ name="([^"]+)"/g)].map(match => match[1]).join());
  assert.deepEqual(found.sort(), ['City', 'City 1', 'City 1,Other', 'City 2', 'City 2,Other', 'City,Other']);
});

test('shapes on a copied sheet get numbers of their own, by which all parts name them', () => {
  const shape = (id: number) => `<v:shape id="_x0000_s${id}"/>`;
  // Shape numbers come in blocks of 1024: 1025 is the first of block 1 and 3073 the first of block
  // 3, and the idmap lists those blocks. The control, the drawing and the VML all name the shape
  // 3073.
  const bytes = sheetFile(
    { One: '<sheetData/><controls><control shapeId="3073" r:id="rId9" name="Button"/></controls>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({
        rId1: ['drawing', '../drawings/drawing1.xml'],
        rId2: ['vmlDrawing', '../drawings/vmlDrawing1.vml'],
      }),
      'xl/drawings/drawing1.xml':
        '<d xmlns:x="urn:x"><x:cNvPr id="2"/><x:cNvPr id="3073"><x:compatExt spid="_x0000_s3073"/></x:cNvPr></d>',
      'xl/drawings/vmlDrawing1.vml': `<xml><o:idmap v:ext="edit" data="1,3"/>${shape(1025)}${shape(3073)}</xml>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  const copy = copySheet(editor, 1);
  const text = (part: string) => new TextDecoder().decode(editor.book.package.partPeek(part));
  // The copy gets the next free blocks, 4 and 5, and a shape keeps its place within its block:
  // 1025 becomes 4 × 1024 + 1 = 4097, and 3073 becomes 5 × 1024 + 1 = 5121.
  assert.equal(
    text('xl/drawings/vmlDrawing2.vml'),
    `<xml><o:idmap v:ext="edit" data="4,5"/>${shape(4097)}${shape(5121)}</xml>`,
  );
  assert.match(text(copy.part), /<control shapeId="5121"/);
  // The drawing follows where it names the VML shape. The id 2 names no such shape and stays.
  assert.match(text('xl/drawings/drawing2.xml'), /id="2".*id="5121"><x:compatExt spid="_x0000_s5121"/);
});

test('macro sheets show their cells, which follow other sheets but can’t be changed', () => {
  // The stored result is 6 although Two!B1 is empty. The check for 6 below thus expects the value
  // from the file, as working it out again would give 0.
  const macros = '<row r="1"><c r="A1"><f>Two!B1*2</f><v>6</v></c></row>';
  const opened = parseXlsx(
    sheetFile(
      { One: '<sheetData/>', Two: '<sheetData/>' },
      {
        'xl/macrosheets/sheet1.xml': `<xm:macrosheet xmlns:xm="urn:xm" ${sheetNamespaces}><sheetData>${macros}</sheetData></xm:macrosheet>`,
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['xlMacrosheet', 'macrosheets/sheet1.xml'],
          rId2: ['worksheet', 'worksheets/sheet2.xml'],
        }),
      },
    ),
  );
  const editor = new WorkbookEditor(opened);
  editor.showSheet(1);
  // The formula on the macro sheet follows the rename even though its cells can't be edited.
  renameSheet(editor, 2, 'Second');
  const { value, formula } = editor.sheet(1).cells.at(1, 1)!;
  assert.deepEqual([editor.book.activeSheet, value, formula], [1, 6, 'Second!B1*2']);
  assert.throws(() => setInput(editor, 1, 1, 1, 'typed'), /only be looked at/);
  // `copyTab` refuses by the kind of the tab, before anything is changed.
  assert.throws(() => copyTab(editor, 1), /only be looked at/);
});

test('chart sheets are renamed, colored, copied, moved and deleted as all others', () => {
  const drawing = 'xl/drawings/drawing1.xml';
  // The relationship type makes the second sheet a chart sheet, whatever folder its part is in.
  const opened = parseXlsx(
    sheetFile(
      { One: '<sheetData/>', Chart: '<drawing r:id="rId1"/>' },
      {
        'xl/worksheets/_rels/sheet2.xml.rels': relationships({
          rId1: ['drawing', '../drawings/drawing1.xml'],
        }),
        [drawing]: '<xdr:wsDr xmlns:xdr="urn:xdr"/>',
        'xl/_rels/workbook.xml.rels': relationships({
          rId1: ['worksheet', 'worksheets/sheet1.xml'],
          rId2: ['chartsheet', 'worksheets/sheet2.xml'],
        }),
      },
    ),
  );
  const editor = new WorkbookEditor(opened);
  renameSheet(editor, 2, 'Sales');
  setTabColor(editor, 2, '#00B050');
  moveSheet(editor, 2, 0);
  const read = parseXlsx(saveWorkbook(editor.book, opened));
  const { name, tab, tabColor } = read.chartSheets[0];
  // Renaming, coloring and moving don't bring a tab to the front, so sheet 1 is still the active
  // one.
  assert.deepEqual([name, tab, tabColor, read.activeSheet], ['Sales', 0, '#00B050', 1]);
  // Place 1 is right behind Sales, which was moved to 0. The copy gets id 3 and is shown.
  copyTab(editor, 2, 1);
  const copied = parseXlsx(saveWorkbook(editor.book, opened));
  assert.deepEqual(
    [copied.chartSheets.map(each => each.name), copied.activeSheet],
    [['Sales', 'Sales (2)'], 3],
  );
  // Each chart sheet needs a drawing part of its own, and the save must have written the copied
  // one.
  const [own, other] = copied.chartSheets.map(each => copied.package.related(each.part, 'drawing'));
  assert.ok(own && other && own !== other && copied.package.has(other));
  // Both may go although they are the only charts, because the worksheet One stays visible.
  deleteSheet(editor, 3);
  deleteSheet(editor, 2);
  assert.deepEqual(parseXlsx(saveWorkbook(editor.book, opened)).chartSheets, []);
});

test('a protected structure keeps its sheets', () => {
  const workbook = `<workbook ${sheetNamespaces}><workbookProtection lockStructure="1"/><sheets><sheet name="One" sheetId="1" r:id="rId1"/><sheet name="Two" sheetId="2" r:id="rId2"/></sheets></workbook>`;
  const sheets = { One: '<sheetData/>', Two: '<sheetData/>' };
  const editor = new WorkbookEditor(parseXlsx(sheetFile(sheets, { 'xl/workbook.xml': workbook })));
  const commands = [
    () => insertSheet(editor),
    () => renameSheet(editor, 1, 'New'),
    () => copySheet(editor, 1),
    () => moveSheet(editor, 1, 1),
    () => setSheetState(editor, 1, 'hidden'),
    () => deleteSheet(editor, 1),
  ];
  // The commands can share one editor, since each checks the protection before it changes
  // anything.
  for (const command of commands) assert.throws(command, /structure is protected/);
});

test('the rows of a new sheet are as high as those of its neighbors', () => {
  // The height differs from the 15 that a new sheet has in a plain workbook, so the new sheet can
  // only have it from the workbook it is put in.
  const old = '<sheetFormatPr defaultRowHeight="12.75"/><sheetData/>';
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ Old: old })));
  insertSheet(editor, 'New', 1);
  const saved = parseXlsx(saveWorkbook(editor.book, editor.saved));
  assert.deepEqual(
    saved.sheets.map(({ defaultRowHeight }) => defaultRowHeight),
    [12.75, 12.75],
  );
});

test('a copied table isn’t called like a cell', () => {
  const bytes = sheetFile(
    { One: '<sheetData/><tableParts><tablePart r:id="rId1"/></tableParts>' },
    {
      'xl/worksheets/_rels/sheet1.xml.rels': relationships({ rId1: ['table', '../tables/table1.xml'] }),
      'xl/tables/table1.xml':
        '<table xmlns="urn:t" id="4" name="Jan" displayName="Jan" ref="A1:A2"><tableColumns count="1"><tableColumn id="1" name="Item"/></tableColumns></table>',
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  copySheet(editor, 1);
  // Jan2 would be a cell, in column JAN, so an underscore comes before the number. Stock2 above
  // needs none, because no column has five letters.
  assert.equal(editor.book.sheets[1]!.tables[0]!.name, 'Jan_2');
});

test('new and copied sheets have the results of formulas that came in the same step', () => {
  const { editor } = opened();
  const [one] = editor.book.sheets;
  setInput(editor, one, 1, 2, '=A1*10');
  // The outer step holds several edits, and the later ones build on results of the first: A1
  // becomes 3, B1 on One 30, and the formula on New 31. Both the copy and New must show these
  // results once the step is done.
  editor.transact('Report', () => {
    setInput(editor, one, 1, 1, '=1+2');
    copySheet(editor, one);
    setInput(editor, insertSheet(editor, 'New'), 1, 1, '=One!B1+1');
  });
  const shown = (name: string, cell: string) =>
    editor.book.sheets.find(sheet => sheet.name === name)?.cells.get(cell)?.value;
  assert.deepEqual([shown('One (2)', 'A1'), shown('One (2)', 'B1'), shown('New', 'A1')], [3, 30, 31]);
});

test('a new macro sheet is one for other programs, too', () => {
  const opened = parseXlsx(sheetFile({ One: '<sheetData/>' }));
  const editor = new WorkbookEditor(opened);
  // Place 0 puts it before One.
  const { id } = insertMacroSheet(editor, 0);
  assert.equal(macroSheet(editor.book, id)?.cells.valueAt(1, 1), null);
  const saved = parseXlsx(saveWorkbook(editor.book, opened));
  assert.deepEqual(
    saved.otherSheets.map(({ kind, name, tab }) => [kind, name, tab]),
    [['macro', 'Macro1', 0]],
  );
  // This height comes from the markup that was written for the new part.
  assert.equal(macroSheet(saved, id)?.defaultRowHeight, 15);
  const types = new TextDecoder().decode(saved.package.bytes('[Content_Types].xml'));
  assert.match(types, /macrosheets\/sheet1\.xml" ContentType="application\/vnd\.ms-excel\.macrosheet\+xml"/);
  editor.undo();
  // The whole insertion is one step, and undoing it gives back the very same workbook object.
  assert.equal(editor.book, opened);
});

test('a sheet that was never saved leaves nothing of its PivotTable behind, in the window or in the file', () => {
  const { editor } = opened();
  const list = insertSheet(editor, 'Pay');
  const values = [
    ['Name', 'Salary'],
    ['Cassandra', 71234],
  ];
  runRecord(editor, { op: 'set_cells', sheet: 'Pay', at: 'A1', values });
  // Each call makes a sheet with the same name and a PivotTable at the same cell, so leftovers of
  // a deleted one would meet the next.
  const sum = () => {
    const report = insertSheet(editor, 'Report');
    const fields = { rows: ['Name'], columns: [], filters: [], values: [{ field: 'Salary' }] };
    runRecord(editor, { op: 'create_pivot', sheet: 'Report', at: 'A3', source: 'Pay!A1:B2', fields });
    return report;
  };
  // Deleting, undoing and redoing take the report away, bring it back once and take it away again.
  deleteSheet(editor, sum());
  editor.undo();
  assert.equal(allReports(editor.book).length, 1);
  editor.redo();
  const again = sum();
  // Only the new report may be found, not the deleted one of the same name.
  assert.equal(allReports(editor.book).length, 1);
  deleteSheet(editor, again);
  deleteSheet(editor, list);
  insertSheet(editor, 'Empty');
  // The save is given a freshly built workbook with the same content as the one the editor began
  // with.
  const { package: saved } = parseXlsx(saveWorkbook(editor.book, opened().editor.book));
  // Parts are searched by name and by content, since a cache could keep the typed values even when
  // no sheet shows them.
  const kept = saved
    .partNames()
    .filter(
      name => /pivot/i.test(name) || /Cassandra|71234/.test(new TextDecoder().decode(saved.partPeek(name))),
    );
  assert.deepEqual(kept, []);
});
