/*
 * These tests edit small workbooks built in memory and compare both the model and the markup of
 * the package parts with what is expected. Most of them start from one fixture whose features meet
 * at row 5, so that a single insertion or deletion shows whether formulas, tables, notes, drawings
 * and the rest stay in step. Others check refusals, tables that lose all their rows, and dynamic
 * arrays. The last one compares a change at several places with the same changes made one by one,
 * down to the text of the saved parts.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { contentTypes, relationships, sheetFile, sheetNamespaces } from '#test-support/office-file.ts';
import { setInput } from '#xlsx/edit/cells/enter.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { sortRows } from '#xlsx/edit/data/sorting/sort-rows.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { parseRange } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { deleteCells, deleteLines, insertCells, insertLines, insertRowsApart } from './shift-lines.ts';

const x14 =
  'xmlns:x14="http://schemas.microsoft.com/office/spreadsheetml/2009/9/main" xmlns:xm="http://schemas.microsoft.com/office/excel/2006/main"';
/**
 * The cells B4:C6 are those of the table Stock. E6 names a table column without a row, so it takes
 * the value of its own row, 4 from C6.
 */
const data = `<sheetData>
  <row r="4"><c r="B4" t="str"><v>Item</v></c><c r="C4" t="str"><v>Qty</v></c></row>
  <row r="5"><c r="B5"><v>1</v></c><c r="C5"><v>2</v></c><c r="E5"><f>SUM(C5:C6)</f><v>6</v></c></row>
  <row r="6"><c r="B6"><v>3</v></c><c r="C6"><v>4</v></c><c r="E6"><f>Stock[Qty]</f><v>4</v></c></row></sheetData>`;
/** Everything here stands at row 5 or reaches over it. */
const around = `<protectedRanges><protectedRange sqref="B5:C6" name="Mine"/></protectedRanges>
  <autoFilter ref="H4:I9"><filterColumn colId="1"/></autoFilter><mergeCells count="1"><mergeCell ref="F5:G5"/></mergeCells>
  <conditionalFormatting sqref="C5:C6 K6"><cfRule type="expression" priority="1"><formula>C5&gt;$A5</formula></cfRule></conditionalFormatting>
  <dataValidations count="1"><dataValidation sqref="B5" type="list"><formula1>$K$5:$K$9</formula1></dataValidation></dataValidations>
  <hyperlinks><hyperlink ref="B5" location="Data!B5"/></hyperlinks>
  <rowBreaks count="1" manualBreakCount="1"><brk id="4" max="16383" man="1"/></rowBreaks>
  <drawing r:id="rId1"/><legacyDrawing r:id="rId3"/><tableParts count="1"><tablePart r:id="rId2"/></tableParts>
  <extLst><ext ${x14}><x14:sparklineGroups><x14:sparklineGroup><x14:sparklines><x14:sparkline><xm:f>Data!B5:C5</xm:f><xm:sqref>D5</xm:sqref></x14:sparkline></x14:sparklines></x14:sparklineGroup></x14:sparklineGroups></ext></extLst>`;
/**
 * Markers count from 0: row 4 here is row 5 of the sheet, and column 1 is column B.
 */
const marker = (name: string, row: number) =>
  `<xdr:${name}><xdr:col>1</xdr:col><xdr:colOff>0</xdr:colOff><xdr:row>${row}</xdr:row><xdr:rowOff>9</xdr:rowOff></xdr:${name}>`;

/**
 * Each call builds a new workbook, so that tests don't share state. The helpers read `editor.book`
 * when they are called and therefore show the state after the latest edit or undo.
 */
function opened() {
  const links = {
    rId1: ['drawing', '../drawings/drawing1.xml'],
    rId2: ['table', '../tables/table1.xml'],
    rId3: ['vmlDrawing', '../drawings/vmlDrawing1.vml'],
    rId4: ['comments', '../comments1.xml'],
    rId5: ['tableSingleCells', '../tables/tableSingleCells1.xml'],
  } as const;
  const bytes = sheetFile(
    {
      Data: data + around,
      Other: '<sheetData><row r="1"><c r="A1"><f>Data!C5</f><v>2</v></c></row></sheetData>',
    },
    {
      '[Content_Types].xml': contentTypes({
        'xl/workbook.xml': 'spreadsheetml.sheet.main',
        'xl/worksheets/sheet1.xml': 'spreadsheetml.worksheet',
        'xl/worksheets/sheet2.xml': 'spreadsheetml.worksheet',
        'xl/tables/table1.xml': 'spreadsheetml.table',
      }),
      'xl/worksheets/_rels/sheet1.xml.rels': relationships(links),
      'xl/drawings/drawing1.xml': `<xdr:wsDr xmlns:xdr="urn:d"><xdr:twoCellAnchor>${marker('from', 4)}${marker('to', 8)}<xdr:pic><a14:cameraTool xmlns:a14="urn:a14" cellRange="$K$5:$L$9"/></xdr:pic></xdr:twoCellAnchor></xdr:wsDr>`,
      'xl/drawings/vmlDrawing1.vml':
        '<xml xmlns:v="urn:v" xmlns:x="urn:x"><v:shape id="n"><x:ClientData ObjectType="Note"><x:Anchor>2, 0, 3, 5, 4, 0, 7, 5</x:Anchor><x:Row>4</x:Row><x:Column>1</x:Column></x:ClientData></v:shape><x:FmlaLink>$K$5</x:FmlaLink></xml>',
      'xl/comments1.xml': `<comments ${sheetNamespaces}><authors/><commentList><comment ref="B5"><text/></comment></commentList></comments>`,
      'xl/tables/tableSingleCells1.xml': `<singleXmlCells ${sheetNamespaces}><singleXmlCell id="2" r="A5" connectionId="0"/></singleXmlCells>`,
      'xl/tables/table1.xml': `<table ${sheetNamespaces} id="1" name="Stock" displayName="Stock" ref="B4:C6"><autoFilter ref="B4:C6"/><tableColumns count="2"><tableColumn id="1" name="Item"/><tableColumn id="2" name="Qty"/></tableColumns></table>`,
    },
  );
  const editor = new WorkbookEditor(parseXlsx(bytes));
  // The part is read as raw text, which also shows markup that the model has no field for.
  const text = (part: string) => new TextDecoder().decode(editor.book.package.partPeek(`xl/${part}`));
  const formula = (address: string) => editor.book.sheets[0].cells.get(address)?.formula;
  return { editor, text, formula };
}

test('everything on the sheet follows inserted rows', () => {
  const { editor, text, formula } = opened();
  // Two rows come before row 5. What starts at row 5 moves to row 7, while what starts at row 4
  // and reaches over row 5 grows by two: the table goes from B4:C6 to B4:C8.
  insertLines(editor, 1, 'row', 5, 2);
  const [sheet, other] = editor.book.sheets;
  assert.equal(formula('E7'), 'SUM(C7:C8)');
  assert.equal(other.cells.get('A1')?.formula, 'Data!C7');
  assert.deepEqual(sheet.merges, [{ top: 7, left: 6, bottom: 7, right: 7 }]);
  assert.deepEqual(sheet.tables[0].range, { top: 4, left: 2, bottom: 8, right: 3 });
  const markup = text('worksheets/sheet1.xml');
  const wanted = [
    '<protectedRange sqref="B7:C8"',
    '<autoFilter ref="H4:I11"',
    'sqref="C7:C8 K8"',
    '<formula>C7&gt;$A7</formula>',
    '<dataValidation sqref="B7"',
    '<formula1>$K$7:$K$11</formula1>',
    '<hyperlink ref="B7" location="Data!B7"',
    '<brk id="6"',
    '<xm:f>Data!B7:C7</xm:f><xm:sqref>D7</xm:sqref>',
  ];
  for (const each of wanted) assert.ok(markup.includes(each), `${each} in ${markup}`);
  // The markers count from 0, so 4 and 8 become 6 and 10, while the camera's range counts from 1
  // and goes from rows 5 to 9 to rows 7 to 11.
  assert.match(text('drawings/drawing1.xml'), /<xdr:row>6<.*<xdr:row>10<.*cellRange="\$K\$7:\$L\$11"/);
  // The third and seventh numbers of the anchor are its top and bottom rows. Both move by the two
  // rows that the note's cell moves, from 3 to 5 and from 7 to 9; the columns and offsets stay.
  assert.match(text('drawings/vmlDrawing1.vml'), /2, 0, 5, 5, 4, 0, 9, 5.*<x:Row>6<.*\$K\$7</);
  assert.match(text('comments1.xml'), /ref="B7"/);
  assert.match(text('tables/tableSingleCells1.xml'), /r="A7"/);
  assert.match(text('tables/table1.xml'), /ref="B4:C8"><autoFilter ref="B4:C8"/);
  // Undo must bring back the markup of the sheet as well as the cells.
  editor.undo();
  assert.equal(text('worksheets/sheet1.xml').includes('sqref="B5:C6"'), true);
});

test('what stood on deleted rows alone goes, and the rest closes up', () => {
  const { editor, text, formula } = opened();
  deleteLines(editor, 1, 'row', [{ from: 5, to: 5 }]);
  // The formula comes up from E6. It names a column of the table and no row, so its text stays the
  // same.
  assert.equal(formula('E5'), 'Stock[Qty]');
  // `Data!C5` named only a deleted cell, so the formula on the other sheet ends in an error.
  assert.equal(editor.book.sheets[1].cells.get('A1')?.value, '#REF!');
  const markup = text('worksheets/sheet1.xml');
  // The sparkline was all that the extension list held, so the list itself must go too and not
  // stay behind empty.
  for (const gone of ['<dataValidation', '<hyperlink', '<brk', 'sparkline', '<extLst']) {
    assert.ok(!markup.includes(gone), gone);
  }
  // The rule is written for the first of its cells: the next one takes the place of the deleted one.
  assert.ok(markup.includes('<formula>C5&gt;$A5</formula>'), markup);
  // Its only entry stood at A5, and the part goes with it.
  assert.ok(!editor.book.package.has('xl/tables/tableSingleCells1.xml'));
  assert.doesNotMatch(text('comments1.xml') + text('drawings/vmlDrawing1.vml'), /<comment |<v:shape/);
});

test('tables gain and lose columns with those of the sheet', () => {
  const { editor, text, formula } = opened();
  // The new column C falls between the two table columns, so the table gets a third one. Its
  // made-up name must also stand in the header cell C4, as headers and column names have to agree.
  insertLines(editor, 1, 'column', 3, 1);
  const [table] = editor.book.sheets[0].tables;
  assert.deepEqual(table.columns, ['Item', 'Column1', 'Qty']);
  assert.equal(editor.book.sheets[0].cells.get('C4')?.value, 'Column1');
  assert.match(text('tables/table1.xml'), /count="3">.*name="Column1".*name="Qty"/);
  // Qty stands in column D after the insertion. Deleting that column takes the formula from F6
  // back to E6 and leaves it without the column it names.
  deleteLines(editor, 1, 'column', [{ from: 4, to: 4 }]);
  assert.equal(formula('E6'), '#REF!');
  // These are the last two columns of the table, so the table goes, with its part and the
  // reference to it in the sheet.
  deleteLines(editor, 1, 'column', [{ from: 2, to: 3 }]);
  assert.equal(editor.book.sheets[0].tables.length, 0);
  assert.ok(!editor.book.package.has('xl/tables/table1.xml'));
  assert.doesNotMatch(text('worksheets/sheet1.xml'), /tablePart/);
});

test('what is written into a header names the column, in formulas too', () => {
  const { editor, text, formula } = opened();
  setInput(editor, 1, 4, 3, 'On [hand]');
  // Brackets within a column name are marked with an apostrophe in a formula, as they would
  // otherwise end or open a name.
  assert.equal(formula('E6'), "Stock[On '[hand']]");
  assert.equal(editor.book.sheets[0].cells.get('E6')?.value, 4);
  // Column names are compared without regard to case, so `item` clashes with `Item` and gets a
  // number.
  setInput(editor, 1, 4, 3, 'item');
  assert.deepEqual(editor.book.sheets[0].tables[0].columns, ['Item', 'item2']);
  // A header is text even when it looks like a number: the value is the string, not 2024.
  setInput(editor, 1, 4, 2, '2024');
  assert.equal(editor.book.sheets[0].cells.get('B4')?.value, '2024');
  assert.match(text('tables/table1.xml'), /name="2024".*name="item2"/);
});

test('formulas follow two columns that exchange their names in one step', () => {
  const { editor, formula } = opened();
  setInput(editor, 1, 7, 5, '=SUM(Stock[[Item]:[Qty]])');
  // Both names change within one step. After the first input alone two headers would read Qty, so
  // the formulas have to be matched to the columns by the names before and after the whole step.
  editor.transact('Exchange', () => {
    setInput(editor, 1, 4, 2, 'Qty');
    setInput(editor, 1, 4, 3, 'Item');
  });
  assert.deepEqual(editor.book.sheets[0].tables[0].columns, ['Qty', 'Item']);
  // E6 still means column C, which is now called Item, and the two ends of the range in E7
  // exchange their names likewise.
  assert.deepEqual([formula('E6'), formula('E7')], ['Stock[Item]', 'SUM(Stock[[Qty]:[Item]])']);
});

test('cells alone move right and down, and back', () => {
  const { editor, formula } = opened();
  const range = { top: 5, left: 11, bottom: 6, right: 11 };
  setInput(editor, 1, 5, 11, '=C5');
  setInput(editor, 1, 6, 11, '=K5');
  // K5 and K6 go to K7 and K8. The formula that named K5 follows to K7, while C5 lies outside
  // column K and stays.
  insertCells(editor, 1, range, 'down');
  assert.equal(formula('K8'), 'K7');
  // The range now covers K7:K8, where the cells have landed, and moves them on to column L.
  insertCells(editor, 1, { ...range, top: 7, bottom: 8 }, 'right');
  assert.equal(formula('L7'), 'C5');
  // The two deletions undo the insertions in reverse order, first left and then up, so that the
  // formula is back in K5.
  deleteCells(editor, 1, { ...range, top: 7, bottom: 8 }, 'left');
  deleteCells(editor, 1, range, 'up');
  assert.equal(formula('K5'), 'C5');
});

test('a change that would lose or part something is refused, and leaves all as it was', () => {
  const array = '<row r="2"><c r="A2"><f t="array" ref="A2:A4">{1;2;3}</f><v>1</v></c></row>';
  // One filled cell in the last row and last column is enough to block an insertion of either rows
  // or columns.
  const last = '<row r="1048576"><c r="XFD1048576"><v>1</v></c></row>';
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ One: `<sheetData>${array}${last}</sheetData>` })));
  const tabled = opened().editor;
  // Row 3 cuts through the array A2:A4, row 4 is the header of the table, and B5 alone is narrower
  // than the table's columns B to C, so its rows would come apart.
  const refused: [RegExp, () => void][] = [
    [/XFD1048576 would be pushed off/, () => insertLines(editor, 1, 'row', 9, 1)],
    [/XFD1048576 would be pushed off/, () => insertLines(editor, 1, 'column', 9, 1)],
    [/part of an array/, () => deleteLines(editor, 1, 'row', [{ from: 3, to: 3 }])],
    [/header row/, () => deleteLines(tabled, 1, 'row', [{ from: 4, to: 4 }])],
    [/cells of the table/, () => insertCells(tabled, 1, { top: 5, left: 2, bottom: 5, right: 2 }, 'down')],
  ];
  const [book, other] = [editor.book, tabled.book];
  for (const [message, edit] of refused) assert.throws(edit, message);
  // The books are compared by identity: a refused edit must leave the very same object in the
  // editor, not an equal copy.
  assert.deepEqual([editor.book === book, tabled.book === other], [true, true]);
});

test('a table whose rows are all deleted keeps an empty one', () => {
  const { editor } = opened();
  // Rows 5 and 6 are all the data rows. Row 5 is emptied and only row 6 is deleted, which leaves
  // the table at B4:C5.
  deleteLines(editor, 1, 'row', [{ from: 5, to: 6 }]);
  const [sheet] = editor.book.sheets;
  assert.deepEqual(sheet.tables[0].range, { top: 4, left: 2, bottom: 5, right: 3 });
  // A missing cell and a blank one both count as empty.
  assert.equal(sheet.cells.get('B5')?.value ?? null, null);
});

test('cells across a whole table are rows of it', () => {
  const { editor } = opened();
  const rows = () => editor.book.sheets[0].tables[0].range;
  const across = { top: 5, left: 2, bottom: 6, right: 3 };
  // The range is exactly as wide as the table, so the two new rows belong to it and its bottom
  // goes from 6 to 8.
  insertCells(editor, 1, across, 'down');
  assert.deepEqual(rows(), { ...across, top: 4, bottom: 8 });
  // All four data rows, 5 to 8, are named here; one is kept empty, as when whole rows are deleted.
  deleteCells(editor, 1, { ...across, bottom: 8 }, 'up');
  assert.deepEqual(rows(), { ...across, top: 4, bottom: 5 });
});

test('a dynamic array leaves nothing behind when cells move, are sorted, cut or replaced', () => {
  const cut = (editor: WorkbookEditor, from: string, to: string) => {
    const range = parseRange(from);
    pasteCells(editor, 1, parseRange(to), { book: editor.book, sheet: 1, range, cut: true });
  };
  // Each entry holds a change and the filled cells expected after it. The array comes from one
  // formula in A1, so wherever that formula ends up its four results must follow, and without it
  // none may remain. Cutting A1 to A3, for example, fills A3:A6; cutting only the results A3:A4
  // puts plain values in C1:C2 and the array fills its old cells again.
  const steps: Record<string, [(editor: WorkbookEditor) => void, string]> = {
    'insert down': [each => insertCells(each, 1, parseRange('A2'), 'down'), 'A1:1 A2:2 A3:3 A4:4'],
    'insert right': [each => insertCells(each, 1, parseRange('A2'), 'right'), 'A1:1 A2:2 A3:3 A4:4'],
    'insert at the formula': [each => insertCells(each, 1, parseRange('A1'), 'right'), 'B1:1 B2:2 B3:3 B4:4'],
    'delete up': [each => deleteCells(each, 1, parseRange('A2:A3'), 'up'), 'A1:1 A2:2 A3:3 A4:4'],
    'delete left': [each => deleteCells(each, 1, parseRange('A3'), 'left'), 'A1:1 A2:2 A3:3 A4:4'],
    'delete the formula': [each => deleteCells(each, 1, parseRange('A1'), 'up'), ''],
    'insert a row': [each => insertLines(each, 1, 'row', 3, 1), 'A1:1 A2:2 A3:3 A4:4'],
    'delete its row': [each => deleteLines(each, 1, 'row', [{ from: 1, to: 1 }]), ''],
    'sort down': [
      each => sortRows(each, 1, parseRange('A1:A4'), [{ line: 1, descending: true }]),
      'A1:1 A2:2 A3:3 A4:4',
    ],
    'sort its results': [
      each => sortRows(each, 1, parseRange('A2:A4'), [{ line: 1, descending: true }]),
      'A1:1 A2:2 A3:3 A4:4',
    ],
    'cut all': [each => cut(each, 'A1:A4', 'C1'), 'C1:1 C2:2 C3:3 C4:4'],
    'cut the formula': [each => cut(each, 'A1', 'A3'), 'A3:1 A4:2 A5:3 A6:4'],
    'cut the rest': [each => cut(each, 'A3:A4', 'C1'), 'A1:1 C1:3 A2:2 C2:4 A3:3 A4:4'],
    replace: [
      each => runRecord(each, { op: 'replace_texts', at: 'A1:A4', find: '3', text: '9' }),
      'A1:1 A2:2 A3:3 A4:4',
    ],
  };
  for (const [name, [change, expected]] of Object.entries(steps)) {
    const opened = parseXlsx(sheetFile({ One: '<sheetData/>' }));
    const editor = new WorkbookEditor(opened);
    setInput(editor, 1, 1, 1, '=SEQUENCE(4)');
    // Blank cells are left out, as a change may leave cells that hold only a format. The parameter
    // asks just for a book, so that it takes an editor as well as a workbook read from a saved
    // file.
    const filled = ({ book }: { readonly book: Workbook }) =>
      [...book.sheets[0].cells.values()]
        .filter(cell => cell.value !== null)
        .map(cell => `${cell.address}:${cell.value}`)
        .join(' ');
    change(editor);
    assert.equal(filled(editor), expected, name);
    // Results left over in the file would show only after saving and reading again.
    assert.equal(filled({ book: parseXlsx(saveWorkbook(editor.book, opened)) }), expected, `${name}, saved`);
    // A change that did nothing records no step, and the latest one is then still the typing of
    // the formula. Undoing that would empty the sheet.
    if (editor.undoLabel !== 'Typing') editor.undo();
    assert.equal(filled(editor), 'A1:1 A2:2 A3:3 A4:4', `${name}, undone`);
  }
});

test('lines that come or go at several places at once leave what they do one after the other', () => {
  // The spans are turned to run from last to first, so that deleting one doesn't renumber those
  // still to come.
  const spans = (...lines: readonly (readonly [number, number])[]) =>
    lines.map(([from, to]) => ({ from, to })).toReversed();
  const gone = { row: spans([1, 2], [5, 5], [8, 9]), column: spans([1, 1], [3, 3], [6, 7]) };
  const ways: readonly (readonly [
    atOnce: (editor: WorkbookEditor) => void,
    inTurn: (editor: WorkbookEditor) => void,
  ])[] = [
    ...(['row', 'column'] as const).map(
      axis =>
        [
          (editor: WorkbookEditor) => deleteLines(editor, 1, axis, gone[axis].toReversed()),
          (editor: WorkbookEditor) => {
            // Going from the end, each span still has its original numbers. The call with all
            // spans at once gets them in ascending order, as `deleteLines` requires.
            for (const span of gone[axis]) deleteLines(editor, 1, axis, [span]);
          },
        ] as const,
    ),
    [
      editor => insertRowsApart(editor, 1, [2, 5, 5, 6, 9]),
      editor => {
        // Row 5 appears twice and gets two new rows before it. The order is descending for the
        // same reason as with the deletions.
        for (const row of [9, 6, 5, 5, 2]) insertLines(editor, 1, 'row', row, 1);
      },
    ],
  ];
  for (const way of ways) {
    const [atOnce, inTurn] = way.map(change => {
      const { editor } = opened();
      // The formulas land in G5, K6 and L7, so that their own places move by different amounts,
      // and they mix fixed and relative references.
      for (const [at, column] of [4, 8, 9].entries())
        setInput(editor, 1, 5 + at, column + 3, '=SUM($B$4:C6)+C$5');
      const before = editor.book;
      // The outer step joins the single changes into one, so that both ways are finished once and
      // in the same manner.
      editor.transact('Lines', () => change(editor));
      const { package: saved } = parseXlsx(saveWorkbook(editor.book, before));
      // Each part is compared with its name in front, so a part that is missing or extra in one of
      // the results also shows up as a difference.
      return saved.partNames().map(name => `${name}\n${new TextDecoder().decode(saved.partPeek(name))}`);
    });
    assert.deepEqual(atOnce, inTurn);
  }
});
