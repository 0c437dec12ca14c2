/*
 * Builds small old workbooks record by record, converts them and checks what the new ones hold.
 * The usual path is `opened`, which writes a described workbook, converts it and parses the
 * result, so that tests can look at cells, names and views as well as at the notice of what was
 * left out. Tests that need damaged bytes or further streams call `convert` themselves. Where the
 * model doesn't show enough, the markup in the package is matched instead. The last test runs over
 * sample files and compares recalculated values with the stored ones.
 */
import assert from 'node:assert/strict';
import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import { CompoundFile } from '#core/compound-file/read.ts';
import { writeCompoundFile } from '#core/compound-file/write.ts';
import { convertOld } from '#legacy/convert-old.ts';
import { blankDocumentBytes } from '#main/documents/blanks/blank-document.ts';
import { atom, holder } from '#test-support/documents/old-presentation.ts';
import { long, word } from '#test-support/documents/old-word-file.ts';
import {
  double,
  joined,
  type OldWorkbook,
  oldWorkbookFile,
  oldWorkbookStream,
  type Piece,
  place,
  record,
  text,
} from '#test-support/documents/old-workbook.ts';
import { sampleFiles } from '#test-support/samples.ts';
import { recalculated } from '#tools/sheets/recalculated.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { formControls, hasControls } from '#xlsx/drawings/controls/read-controls.ts';
import { olderPictures } from '#xlsx/drawings/older-pictures.ts';
import { geometryOf } from '#xlsx/edit/objects/object-named.ts';
import { customViews, showCustomView } from '#xlsx/edit/views/custom-views.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';

const blank = () => blankDocumentBytes('xlsx', { languageTag: 'en-US' });
/**
 * The name appears in the messages of refused files, which a test below matches.
 */
const convert = (bytes: Uint8Array, name = 'Old.xls') => convertOld({ bytes, name, blank });

/** The cells of a sheet by their addresses: a formula, then its value. */
const told = ({ cells }: Sheet): Readonly<Record<string, unknown>> =>
  Object.fromEntries(
    Array.from(cells.values(), cell => [
      cell.address,
      cell.formula === undefined ? cell.value : `=${cell.formula} ${cell.value}`,
    ]),
  );

const opened = (workbook: OldWorkbook) => {
  const { bytes, notice } = convert(oldWorkbookFile(workbook));
  return { book: parseXlsx(bytes), notice };
};

/**
 * A formula cell: its place, the stored value, six bytes of zeros, then the tokens behind their
 * length. `value` must be eight bytes long, whether it is a number or the mark of a text that
 * follows in a record of its own.
 */
const formula = (row: number, col: number, value: Uint8Array, rgce: Uint8Array) =>
  record(0x06, place(row, col), value, word(0), long(0), word(rgce.length), rgce);

test('cells keep their values, texts and formulas, however they are stored', () => {
  // The second text has six characters, but only three fit in this record.
  const list = record(0xfc, long(2), long(2), text('Plain'), word(6), 0, 'Spl');
  // The rest of the text starts with a flag byte of its own. The 1 says two bytes per character,
  // though the first half had one, so a reader must switch in the middle of a text.
  const rest = record(0x3c, 1, 'i\0t\0ä\0');
  // The tokens are a relative reference, the number 2 and a multiplication. Row 0xffff means one
  // row up and column 0xc000 the same column, so A4 gets A3*2 and B4 gets B3*2.
  const shared = joined(0x4c, word(0xffff), word(0xc000), 0x1e, word(2), 0x05);
  // In the packed numbers the lowest two bits tell the kind: 2 is a whole number and 3 a whole
  // number to be divided by 100, so 725 becomes 7.25. The value of the last formula only announces
  // a text, which comes in the next record and is split as well.
  const { book, notice } = opened({
    book: [joined(list, rest)],
    sheets: {
      Data: [
        record(0xfd, place(0, 0), long(0)),
        record(0xfd, place(0, 1), long(1)),
        record(0x203, place(1, 0), double(2.5)),
        record(0xbd, word(1), word(1), word(15), long((7 << 2) | 2), word(15), long((725 << 2) | 3), word(2)),
        record(0x205, place(2, 0), 1, 0),
        record(0x205, place(2, 1), 0x2a, 1),
        record(0x204, place(2, 2), text('Label')),
        // Two cells have one formula: twice the cell above.
        formula(3, 0, double(1), joined(1, word(3), word(0))),
        record(0x4bc, word(3), word(3), 0, 1, 0, 2, word(shared.length), shared),
        formula(3, 1, double(2), joined(1, word(3), word(0))),
        // No new workbook has this function; the value stays.
        formula(4, 0, double(9), joined(0x42, 0, word(89))),
        formula(4, 1, joined(long(0), word(0), word(0xffff)), joined(0x42, 0, word(89))),
        joined(record(0x207, word(4), 0, 'Lo'), record(0x3c, 1, 'n\0g\0')),
      ],
    },
  });
  // Rows and columns count from 0 in the records, so `place(3, 0)` is A4. A5 and B5 show plain
  // values, as their formulas couldn't be carried over.
  assert.deepEqual(told(book.sheets[0]!), {
    A1: 'Plain',
    B1: 'Splitä',
    A2: 2.5,
    B2: 7,
    C2: 7.25,
    A3: true,
    B3: '#N/A',
    C3: 'Label',
    A4: '=A3*2 1',
    B4: '=B3*2 2',
    A5: 9,
    B5: 'Long',
  });
  assert.match(
    notice ?? '',
    /Not converted: 2 formulas, whose values stay\. The original file is not changed/,
  );
});

test('formulas are calculated on opening where another program saved the workbook', () => {
  const sheets = { Data: [record(0x204, place(0, 0), text('Word'))] };
  const calculates = (...book: readonly Uint8Array[]) =>
    opened({ book, sheets }).book.calculation.calculateOnOpen;
  const excel = record(0x809, word(0x600), word(5), long(0), long(0x100c9), long(0x406));
  // Without a record of its own the book asks for calculation on opening. With the record that
  // Excel writes at the start, the stored values are trusted.
  assert.deepEqual([calculates(), calculates(excel)], [true, false]);
});

test('each look of cells has one name, also where the file gives it several', () => {
  const named = (xf: number, name: string) => record(0x293, word(xf), text(name));
  // The first look of cells already has the name Normal, so Twin must not give it a second one.
  // Mine belongs to a look without a name and stays.
  const { book } = opened({ book: [named(0, 'Twin'), named(1, 'Mine')], sheets: { One: [] } });
  const styles = new TextDecoder().decode(book.package.bytes('xl/styles.xml'));
  assert.deepEqual(
    [...styles.matchAll(/<cellStyle name="(\w+)" xfId="(\d)"/g)].map(([, name, xf]) => [name, xf]),
    [
      ['Normal', '0'],
      ['Mine', '1'],
    ],
  );
});

test('dates that only Excel in East Asia can write so stay dates', () => {
  // A look of cells with number format 56, whose meaning depends on the country of the workbook.
  const date = record(0xe0, word(0), word(56), word(1), new Uint8Array(14));
  const shown = (country: number) => {
    // The cell must point to the added look, hence the 16. The number 37438 is the first of July
    // 2002.
    const cell = record(0x203, place(0, 0, 16), double(37_438));
    const { book } = opened({ book: [date, record(0x8c, word(1), word(country))], sheets: { Data: [cell] } });
    // Cells of the model count from 1, unlike `place`, so this is the same cell.
    return formatCell(book.sheets[0]!.cells.at(1, 1)!);
  };
  // The cell and its format are the same in both runs. Only the country differs, and it decides
  // between the two ways to write the date.
  assert.deepEqual([81, 82].map(shown), ['7月1日', '2002-07-01']);
});

test('a sheet keeps its own page, whatever its custom views have', () => {
  // The records 0x1aa and 0x1ab enclose what belongs to the view, here a header.
  const view = [record(0x1aa, new Uint8Array(64)), record(0x14, text('&CTheirs')), record(0x1ab, word(1))];
  // The header of the view comes last, so a reader that ignored the enclosing records would
  // overwrite the sheet's own.
  const { book } = opened({ sheets: { One: [record(0x14, text('&COurs')), ...view] } });
  const markup = new TextDecoder().decode(book.package.bytes(book.sheets[0]!.part));
  assert.match(markup, /<oddHeader>&amp;COurs<\/oddHeader>/);
});

test('custom views come over with what their sheets look like', () => {
  // Sixteen different bytes, so that a wrong order in the written id shows.
  const id = Array.from({ length: 16 }, (_, at) => at + 1);
  const named = record(
    0x1a9,
    long(0),
    long(9),
    id,
    new Uint8Array(18),
    word(0xcf7),
    long(0),
    word(0),
    text('Mine'),
  );
  // Half as large, without grid lines, with a frozen row.
  const begin = joined(
    id,
    long(2),
    long(50),
    long(64),
    long(3),
    long(0x8038),
    new Uint8Array(8),
    double(0),
    double(1),
  );
  // The last word is the first row below the frozen part. Row 7 counted from 0 is the 8 that is
  // expected further down.
  const view = [
    record(0x1aa, begin, word(0xffff), word(7)),
    record(0x14, text('&CTheirs')),
    record(0x1ab, word(1)),
  ];
  // The sheets get the ids 4 and 9, and the view names 9 as the one in front. That is the second
  // sheet, hence `front: 2`.
  const { book } = opened({ book: [record(0x13d, word(4), word(9)), named], sheets: { One: [], Two: view } });
  // The first three groups of the id are stored with their lowest byte first, so the bytes 1 to 4
  // read 04030201. The last two groups keep their order.
  assert.deepEqual(customViews(book), [
    { id: '{04030201-0605-0807-090A-0B0C0D0E0F10}', name: 'Mine', front: 2 },
  ]);
  const editor = new WorkbookEditor(book);
  // Until the view is shown, its settings only lie beside those of the sheet. Showing it must
  // bring them into the sheet's own view.
  showCustomView(editor, customViews(book)[0]!.id);
  const { zoom, showGridlines, frozen, paneTopLeft } = editor.book.sheets[1]!.view;
  assert.deepEqual([zoom, showGridlines, frozen?.rows, paneTopLeft?.row], [50, false, 1, 8]);
  const markup = new TextDecoder().decode(editor.book.package.bytes(editor.book.sheets[1]!.part));
  // A sheet's own header stands behind its custom views in the markup. Matching it there proves
  // that the sheet has taken it over, not just that the view holds it.
  assert.match(markup, /<\/customSheetViews>.*<oddHeader>&amp;CTheirs</);
});

test('names that are addresses in larger sheets, and names too long for sheets, are written so that they can stand', () => {
  // A reference to the first cell of a sheet, by way of entry 0 in the list of sheet references.
  const firstCell = joined(0x3a, word(0), word(0), word(0));
  // The 7 is the length of `firstCell` in bytes and must change with it.
  const named = (flags: number, name: string) =>
    record(0x18, word(flags), 0, name.length, word(7), word(0), word(0), long(0), 0, name, firstCell);
  // The second record makes entry 0 of the references point to sheet 1, counted from 0, which is
  // the one with the long name. The names below therefore refer to that sheet.
  const names = [
    record(0x1ae, word(2), word(0x401)),
    record(0x17, word(1), word(0), word(1), word(1)),
    named(0, 'Tax1'),
    // The print area of no sheet.
    named(0x20, '\x06'),
  ];
  // Sheet names may have 31 characters, so the end is cut off, together with the slash that no
  // sheet name may hold.
  const long40 = 'A name of forty letters, which is long/er';
  const { book } = opened({
    book: names,
    sheets: { One: [formula(0, 0, double(1), joined(0x43, long(1)))], [long40]: [] },
  });
  // Tax1 became an address when sheets grew to column XFD, so the name gets an underscore. The
  // formula refers to it by number, counted from 1, and must show the new spelling.
  assert.deepEqual(told(book.sheets[0]!), { A1: '=_Tax1 1' });
  assert.equal(book.sheets[1]!.name, 'A name of forty letters, which ');
  // The new sheet name has to appear in references too, in quotes because of its spaces. The print
  // area isn't in the list.
  assert.deepEqual(
    book.names.map(({ name, formula }) => [name, formula]),
    [['_Tax1', "'A name of forty letters, which '!$A$1"]],
  );
});

test('workbooks that can’t be read say why, and damaged ones give what is left', () => {
  const stream = oldWorkbookStream({ sheets: { Kept: [record(0x203, place(0, 0), double(4))] } });
  const locked = oldWorkbookStream({ book: [], sheets: { One: [] } }).slice();
  // The opening record takes 20 bytes, four of them its header. The record that announces
  // encryption has to come directly behind it.
  const secret = joined(locked.subarray(0, 20), record(0x2f, word(0), word(1), word(2)), locked.subarray(20));
  // Three different refusals: a password, a version that is too old, given as a bare stream
  // without a container, and a stream that ends after 60 bytes.
  const cases: readonly (readonly [Uint8Array, RegExp])[] = [
    [writeCompoundFile({ Workbook: secret }), /Old\.xls is password-protected.*save it as Old\.xlsx/],
    [joined(word(0x409), word(6), word(0), word(16), word(0)), /made by Excel 4/],
    [
      writeCompoundFile({ Workbook: stream.subarray(0, 60) }),
      /isn't an Excel 97-2003 workbook or it is damaged/,
    ],
  ];
  for (const [bytes, wanted] of cases) assert.throws(() => convert(bytes), wanted);
  // The length of the first format of cells is damaged: the walk goes on behind it.
  const hurt = stream.slice();
  // Skips the opening record of 20 bytes and one of 4 + 21, then hits the upper byte of the next
  // record's length. That length grows to at least 39168 bytes, more than a record can have.
  hurt[20 + 4 + 21 + 3] = 0x99;
  assert.deepEqual(told(parseXlsx(convert(writeCompoundFile({ Workbook: hurt })).bytes).sheets[0]!), {
    A1: 4,
  });
});

test('a form keeps its controls, also behind a chart, and its protection', () => {
  // Nine words that anchor an object: a flag, then column, offset, row and offset for the upper
  // left corner and again for the lower right. This one reaches from column 1, row 1 to column 3,
  // row 2, counted from 0.
  const place = [0, 1, 0, 1, 0, 3, 0, 2, 0].flatMap(word);
  const shape = (type: number) =>
    holder(0xf004, 0, atom(0xf00a, type, long(1), long(0)), atom(0xf010, 0, place), atom(0xf011, 0));
  const object = (type: number) =>
    record(0x5d, word(21), word(18), word(type), word(1), word(0), long(0), long(0), long(0), long(0));
  const checkBox = shape(201);
  const formWith = (...before: readonly Uint8Array[]) => {
    // The check box must come last, because its bytes are cut off the end of the drawing below.
    const drawing = holder(0xf002, 0, holder(0xf003, 0, holder(0xf004, 0), ...before, checkBox));
    const chart = [object(5), record(0x809, word(0x600), word(0x20)), record(0x0a)];
    const first = drawing.subarray(0, drawing.length - checkBox.length);
    // With a chart in between, the drawing is split. Its holders still count the bytes of the
    // check box, which arrive only behind the chart in a continuing record, so the reader has to
    // join both pieces.
    const pieces =
      before.length > 0 ? [record(0xec, first), ...chart, record(0x3c, checkBox)] : [record(0xec, drawing)];
    // The object records stand in the order of the shapes, and type 11 is the check box.
    return opened({ sheets: { Form: [record(0x12, word(1)), ...pieces, object(11)] } });
  };
  for (const [{ book, notice }, missing] of [
    [formWith(), undefined],
    [formWith(shape(201)), 'Not converted: 1 chart'],
  ] as const) {
    const [sheet] = book.sheets;
    assert.ok(sheet!.protection);
    assert.ok(hasControls(book, sheet!));
    // The notice may name the chart but not the control.
    assert.equal(notice?.match(/Not converted: [^.]*/)?.[0], missing);
  }
});

test('a control in a group lies on the sheet itself, where it stood', () => {
  // The group has its own coordinates from 0 to 100 and spans four columns and four rows of the
  // sheet.
  const group = holder(
    0xf004,
    0,
    atom(0xf009, 0, [0, 0, 100, 100].flatMap(long)),
    atom(0xf00a, 0, long(1), long(1)),
    atom(0xf010, 0, [0, 0, 0, 0, 0, 4, 0, 4, 0].flatMap(word)),
    atom(0xf011, 0),
  );
  // In the group's coordinates the control fills the lower right quarter, from 50 to 100 both
  // ways.
  const within = atom(0xf00f, 0, [50, 50, 100, 100].flatMap(long));
  const member = holder(0xf004, 0, atom(0xf00a, 201, long(2), long(2)), within, atom(0xf011, 0));
  const drawing = holder(0xf002, 0, holder(0xf003, 0, holder(0xf004, 0), holder(0xf003, 0, group, member)));
  const object = (type: number) =>
    record(0x5d, word(21), word(18), word(type), word(type), word(0), long(0), long(0), long(0), long(0));
  // The member is the last piece of the drawing and can be cut off by its length, so that the
  // object of the group comes before it.
  const first = drawing.subarray(0, drawing.length - member.length);
  const pieces = [record(0xec, first), object(0), record(0xec, member), object(11)];
  const { book, notice } = opened({ fontSize: 14, sheets: { Form: pieces } });
  const [sheet] = book.sheets;
  const geometry = geometryOf(new WorkbookEditor(book, { digitWidth: 10 }), sheet!);
  const { x, y, width, height } = formControls(book, sheet!, { geometry, pointsPerUnit: 1 })[0]!.box;
  // Half of four columns, and of four rows.
  const [right, bottom] = [geometry.columns.start(5), geometry.rows.start(5)];
  assert.deepEqual(
    [x, y, width, height].map(Math.round),
    [right, bottom, right, bottom].map(end => Math.round(end / 2)),
  );
  assert.equal(notice, undefined);
});

test('words that an object has no room for stay out of sight', () => {
  const place = [0, 1, 0, 1, 0, 3, 0, 1, 0].flatMap(word);
  // An empty atom that only tells that the shape has text. It has to be last in the box, since the
  // drawing is split before it.
  const letters = atom(0xf00d, 0);
  const box = holder(
    0xf004,
    0,
    atom(0xf00a, 202, long(1), long(0)),
    atom(0xf010, 0, place),
    atom(0xf011, 0),
    letters,
  );
  const drawing = holder(0xf002, 0, holder(0xf003, 0, holder(0xf004, 0), box));
  const object = record(0x5d, word(21), word(18), word(6), word(1), word(0), new Uint8Array(16));
  // Here `told` is the record of the text, not the helper above. It announces 4 characters and 16
  // bytes of formatting, which the two continuing records must match.
  const told = record(0x1b6, word(0x212), word(0), new Uint8Array(6), word(4), word(16), long(0));
  // Two runs of eight bytes. The second starts at character 4, the end of the text.
  const runs = record(0x3c, word(0), word(0), long(0), word(4), word(0), long(0));
  const first = drawing.subarray(0, drawing.length - letters.length);
  const pieces = [record(0xec, first), object, record(0xec, letters), told, record(0x3c, 0, 'Gone'), runs];
  const { bytes } = convert(oldWorkbookFile({ sheets: { Form: pieces } }));
  const markup = strFromU8(unzipSync(bytes)['xl/drawings/drawing1.xml']!);
  assert.match(markup, /<a:bodyPr [^>]*vertOverflow="clip".*>Gone</);
});

test('what another program made stays behind its picture, with its file', () => {
  const png = atom(0xf01e, 0x6e0, new Uint8Array(17), 1, 2, 3);
  const group = holder(0xf000, 0, holder(0xf001, 1, atom(0xf007, 6, new Uint8Array(36), png)));
  const place = [0, 1, 0, 1, 0, 3, 0, 2, 0].flatMap(word);
  // The property 0x4104 holds the number of the picture in the group above, counted from 1.
  const picture = holder(
    0xf004,
    0,
    atom(0xf00a, 75, long(1), long(0)),
    atom(0xf00b, 1, word(0x4104), long(1)),
    atom(0xf010, 0, place),
    atom(0xf011, 0),
  );
  const drawing = holder(0xf002, 0, holder(0xf003, 0, holder(0xf004, 0), picture));
  // Each part of an object record is its type, its length and its data. Measuring the data here
  // keeps the lengths right when it changes.
  const part = (type: number, ...data: readonly Piece[]) => {
    const own = joined(...data);
    return joined(word(type), word(own.length), own);
  };
  // The 5 counts the bytes from the 2 through the second `long(0)`, and the 8 counts the letters
  // of the name.
  const source = joined(word(5), long(0), 2, long(0), 3, 8, 0, 0, 'Equation');
  // The number 0xa7, in eight hexadecimal digits, gives the name of the storage below,
  // MBD000000A7. Both must change together.
  const object = record(
    0x5d,
    part(21, word(8), word(1), word(0), new Uint8Array(12)),
    part(8, word(9)),
    part(9, word(source.length), source, long(0xa7)),
    long(0),
  );
  const stream = oldWorkbookStream({
    book: [record(0xeb, group)],
    sheets: { Sums: [record(0xec, drawing), object] },
  });
  // The stored length includes the closing zero, so Formula has 8.
  const named = (text: string) => joined(long(text.length + 1), text, 0);
  // Three texts follow 28 bytes, the middle one empty. The last is the program that the new file
  // must name, rather than the shorter name in the object record.
  const description = joined(new Uint8Array(28), named('Formula'), long(0), named('Equation.3'));
  const { bytes, notice } = convert(
    writeCompoundFile({
      Workbook: stream,
      'MBD000000A7/\x01CompObj': description,
      'MBD000000A7/Equation Native': Uint8Array.of(4, 5),
    }),
  );
  assert.equal(notice, undefined);
  const parts = unzipSync(bytes);
  const [element] = /<oleObject .*?>/.exec(strFromU8(parts['xl/worksheets/sheet1.xml']!)) ?? [];
  assert.match(element ?? '', / progId="Equation.3" dvAspect="DVASPECT_ICON" shapeId="1025"/);
  // The streams of the storage become a compound file of their own, without the name of the
  // storage before them.
  const file = new CompoundFile(parts['xl/embeddings/oleObject1.bin']!);
  assert.deepEqual(file.stream('Equation Native'), Uint8Array.of(4, 5));
  const book = parseXlsx(bytes);
  const [sheet] = book.sheets;
  const geometry = geometryOf(new WorkbookEditor(book, { digitWidth: 7 }), sheet!);
  const [shown] = olderPictures(book, sheet!, { geometry, pointsPerUnit: 1 });
  // The anchor starts at column 1 and row 1 counted from 0, which are number 2 for the geometry.
  assert.deepEqual([shown?.box.x, shown?.box.y], [geometry.columns.start(2), geometry.rows.start(2)]);
});

test('formulas of real workbooks give the values that were stored with them', t => {
  const files = sampleFiles('xls');
  // Samples may be absent, and then the test is skipped rather than failed.
  if (files.length === 0) return t.skip('There are no samples');
  let [equal, all] = [0, 0];
  for (const file of files) {
    const bytes = readFileSync(file);
    let made: Uint8Array;
    try {
      made = convert(bytes, basename(file)).bytes;
    } catch (error) {
      // Files may be refused for a known reason. Any other error fails the test, so that a crash
      // doesn't pass as a refusal.
      assert.match((error as Error).message, /password-protected|made by|damaged/);
      continue;
    }
    for (const result of recalculated(parseXlsx(made))) {
      all++;
      if (result.equal) equal++;
    }
  }
  // One value in a hundred may differ: of 1000 results at least 990 must be equal.
  assert.ok(equal >= all * 0.99, `${equal} of ${all}`);
});
