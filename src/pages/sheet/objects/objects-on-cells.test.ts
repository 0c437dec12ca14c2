/*
 * Carries cells with charts or check boxes on them to another place, and checks that these came
 * along and what they refer to afterwards. Each case opens a fresh session `here` with two sheets
 * and another, `there`, with one, puts the objects in, selects the cells around them and then
 * copies, cuts or drags. A helper turns each sheet of both sessions into short texts, which are
 * compared with the expected ones. Cases within one workbook expect `there` to stay empty; the
 * others go through the carried form of the copied cells.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import {
  carryCopied,
  copySelection,
  cutSelection,
  insertCarried,
  insertCopied,
  pasteCarried,
  pasteOwn,
} from '#pages/sheet/worker/actions/clipboard/clipboard.ts';
import { leaveCopied, moveCarried } from '#pages/sheet/worker/actions/clipboard/cut-between-books.ts';
import { Pointer } from '#pages/sheet/worker/pointer/pointer.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { controlsOf } from '#xlsx/edit/controls/set-control.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { parseRange } from '#xlsx/model/address.ts';

/** Of each sheet, what its charts read, and the row above which they begin. */
const chartsOf = ({ book: { package: source, sheets } }: SheetSession) =>
  sheets.map(({ part }) => {
    const drawing = source.related(part, 'drawing');
    if (!drawing) return '';
    const found = (name: string, pattern: RegExp) =>
      [...new TextDecoder().decode(source.partPeek(name)).matchAll(pattern)].map(([, text]) => text);
    // What the charts read stands in their own parts, but where they begin stands in the drawing,
    // so both are searched.
    const charts = source.relationships(drawing).filter(({ type }) => type.endsWith('/chart'));
    const read = charts.flatMap(({ target }) => found(target, /<c:f>(.*?)</g));
    // Quotes around sheet names are dropped, so the expected texts hold with or without them. A
    // sheet without charts gives an empty text.
    return [...read, ...found(drawing, /<xdr:from>.*?<xdr:row>(\d+)/g)].join(' ').replaceAll("'", '');
  });

const opened = (names: readonly string[]) =>
  openSession(sheetFile(Object.fromEntries(names.map(name => [name, '<sheetData/>']))));

test('charts come along with their cells however these move, and go on showing their numbers', async () => {
  const insertElsewhere = async (here: SheetSession, there: SheetSession) => {
    there.selectCell(3, 2);
    // A cut takes two steps: the cells arrive `there` first, and what that returns is then needed
    // to take them away `here`. A copy leaves its source alone and needs only the first.
    if (here.copied?.cut) leaveCopied(here, (await moveCarried(there, carryCopied(here)!, [], 'down'))!, []);
    else await insertCarried(there, carryCopied(here)!, 'down');
  };
  // Each entry holds the way to move, then the texts expected for the sheets of `here`, then those
  // for `there`.
  const ways: readonly [(here: SheetSession, there: SheetSession) => unknown, string[], string[]][] = [
    [
      here => {
        // From A1 to A5 is four rows down, so the chart goes from row 1 to row 5, and its range
        // from A1:A3 to A5:A7.
        cutSelection(here);
        here.showSheet(2);
        here.selectCell(5, 1);
        return pasteOwn(here);
      },
      ['', 'Two!$A$5:$A$7 5'],
      [''],
    ],
    [
      here => {
        cutSelection(here);
        here.selectCell(9, 3);
        return insertCopied(here, 'down');
      },
      ['One!$C$9:$C$11 9', ''],
      [''],
    ],
    [
      here => {
        here.size = { width: 700, height: 420, scale: 1 };
        const { x, y, height } = here.window().boxOf(parseRange('A1:E9'));
        // The pointer takes hold of the lower edge of the selected cells and pulls it 200 pixels
        // down with Shift held. The cells end up two rows lower.
        const at = { x: x + 20, y: y + height, shift: true, control: false, clicks: 1 };
        const pointer = new Pointer(here);
        pointer.down(at);
        pointer.move({ ...at, y: at.y + 200 });
        return pointer.up();
      },
      ['One!$A$3:$A$5 3', ''],
      [''],
    ],
    [
      (here, there) => {
        copySelection(here);
        return insertElsewhere(here, there);
      },
      ['One!$A$1:$A$3 1', ''],
      ['Other!$B$3:$B$5 3'],
    ],
    [
      (here, there) => {
        cutSelection(here);
        return insertElsewhere(here, there);
      },
      ['', ''],
      ['Other!$B$3:$B$5 3'],
    ],
  ];
  for (const [move, left, arrived] of ways) {
    const [here, there] = [opened(['One', 'Two']), opened(['Other'])];
    here.names.file = 'Here.xlsx';
    runRecord(here.editor, { op: 'set_cells', at: 'A1', values: [[5], [7], [6]] });
    // The chart covers C2:D8, which lies wholly within A1:E9, selected below. It begins at row 1,
    // as the drawing counts rows from zero.
    runRecord(here.editor, { op: 'insert_chart', at: 'A1:A3', form: 'line', to: 'C2:D8' });
    here.select(selectedRange(parseRange('A1:E9')));
    await move(here, there);
    // The source text of the move serves as the message, as the ways have no names.
    assert.deepEqual([chartsOf(here), chartsOf(there)], [left, arrived], String(move));
  }
});

test('check boxes come along with their cells, and write into the same ones or those that came, too', async () => {
  /** Where each begins, in rows, and its linked cell. */
  const boxes = ({ editor, book }: SheetSession) =>
    book.sheets.map(({ id }) =>
      controlsOf(editor, id)
        .map(({ box, properties }) => `${box.y / 15} ${properties.fmlaLink}`.replaceAll("'", ''))
        .toSorted(),
    );
  const before = ['1 $B$2', '2 $H$1'];
  const elsewhere = async (here: SheetSession, there: SheetSession) => {
    there.selectCell(5, 2);
    // Nothing asks for room to be made here, unlike in the test of the charts: the cells are
    // pasted over those at B5.
    if (!here.copied?.cut) return pasteCarried(there, carryCopied(here)!, undefined);
    return leaveCopied(here, (await moveCarried(there, carryCopied(here)!, []))!, []);
  };
  const to = (sheet: number) => (here: SheetSession) => {
    here.showSheet(sheet);
    here.selectCell(5, 2);
    return pasteOwn(here);
  };
  // The cells go from A1 to B5, so the boxes move from rows 1 and 2 to 5 and 6. The linked B2 is
  // among the cells: a cut takes the link along to C6, while a copy in the same sheet keeps B2. H1
  // is not among them: its link stays within the workbook and is empty in another one.
  const cases = [
    [copySelection, to(1), [[...before, '5 $B$2', '6 $H$1'], []], [[]]],
    [cutSelection, to(1), [['5 $C$6', '6 $H$1'], []], [[]]],
    [cutSelection, to(2), [[], ['5 Two!$C$6', '6 One!$H$1']], [[]]],
    [copySelection, elsewhere, [before, []], [['5 Other!$C$6', '6 ']]],
    [cutSelection, elsewhere, [[], []], [['5 Other!$C$6', '6 ']]],
  ] as const;
  for (const [take, put, left, arrived] of cases) {
    const [here, there] = [opened(['One', 'Two']), opened(['Other'])];
    for (const [at, fmlaLink] of ['B2', 'H1'].entries()) {
      runRecord(here.editor, { op: 'insert_control', at: `C${at + 2}`, type: 'CheckBox' });
      // The control just put in is taken to be the last of the list, and its name is needed to set
      // the link.
      const control = controlsOf(here.editor, 1).at(-1)!.name;
      runRecord(here.editor, { op: 'set_control', control, change: { fmlaLink } });
    }
    here.select(selectedRange(parseRange('A1:D4')));
    take(here);
    await put(here, there);
    assert.deepEqual([boxes(here), boxes(there)], [left, arrived], `${take.name} ${put}`);
  }
});
