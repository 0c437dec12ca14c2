// `node tools/sheets/followed-at-random.ts [COUNT [FIRST]]`: changes two open workbooks, of which one reads the other, each
// time from a seed of its own. A formula has to show what the same formula shows within the workbook that it reads, also
// after an undo in either of them, and once that one was closed with or without a save.
import type { SourceStep } from '#pages/sheet/formulas/links/heard-steps.ts';
import { selectedRange } from '#pages/sheet/selection/selection.ts';
import { actions } from '#pages/sheet/worker/actions/actions.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { openSession } from '#test-support/sheet-session.ts';
import { UserFacingError } from '#types/errors.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { type Range, rangeText } from '#xlsx/model/address.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { oneOf, type Random, randomFrom, trySeeds } from './seeds.ts';

/** `#` stands for the other workbook. */
const formulas = [
  '#Data!B3',
  '#Data!$C$4',
  'SUM(#Data!B2:B5)',
  'SUM(#Data!B3:D4)',
  'INDEX(#Data!B2:D6,2,2)',
  'SUM(#Data!C:C)',
  'SUM(#Data!4:4)',
  'VLOOKUP("k4",#Data!A2:D6,3,FALSE)',
  '#Data!B2+#Data!D6',
  '#amount',
];

const written = ({ editor }: SheetSession) => saveWorkbook(editor.book, editor.saved);

/** A list, with the same formulas on a sheet beside it. */
function sourceFile(): Uint8Array {
  // Data is what the links read and what the edits change. Own holds the same formulas within the
  // workbook and is never edited, so its results are the measure. Other is a second home for cut
  // cells.
  const session = openSession(
    sheetFile({ Data: '<sheetData/>', Own: '<sheetData/>', Other: '<sheetData/>' }),
  );
  const own = formulas.map(text => [`=${text.replaceAll('#', '')}`]);
  // Each row of the list stands in the sheet row of its number, and no two numbers are alike: B3
  // is 1003 and C4 is 2004, so a link to a wrong cell shows.
  const list = [2, 3, 4, 5, 6].map(row => [`k${row}`, 1000 + row, 2000 + row, 3000 + row]);
  for (const record of [
    { op: 'set_cells', sheet: 'Data', at: 'A1', values: [['k', 'a', 'b', 'c'], ...list] },
    { op: 'define_name', name: 'amount', refersTo: '=Data!$D$3' },
    { op: 'set_cells', sheet: 'Own', at: 'A1', values: own },
  ] as const)
    runRecord(session.editor, record);
  return written(session);
}

/** Each formula has its number to its left. */
function readerFile(source: Uint8Array): Uint8Array {
  const session = openSession(sheetFile({ Here: '<sheetData/>' }));
  const links = [{ address: 'Rates.xlsx', bytes: source }];
  for (const [at, text] of formulas.entries()) {
    const row = at + 1;
    // The labels f0, f1 and so on move along with their formulas, which is how `fault` finds them
    // after rows or columns were inserted.
    runRecord(session.editor, { op: 'set_cells', at: `A${row}`, values: [[`f${at}`]] });
    session.select(selectedRange({ top: row, left: 2, bottom: row, right: 2 }, { row, column: 2 }), true);
    // A cell is reached through its sheet, as in `[Rates.xlsx]Data!B3`, but a defined name through
    // the file alone, as in `Rates.xlsx!amount`.
    const typed = text.replaceAll('#Data', '[Rates.xlsx]Data').replace('#amount', 'Rates.xlsx!amount');
    // Nothing waits for the result, so the formula has to be in its cell when the call returns:
    // the next round selects another cell, and the file is written right after the last.
    void actions.enter(session, `=${typed}`, 'down', { links });
  }
  return written(session);
}

const files = { source: sourceFile(), reader: readerFile(sourceFile()) };

/**
 * Two open sessions, and what is needed to close the source without a save: `#file` holds its
 * bytes as last saved, and `#ifDropped` the step that then takes the reader back to them. The
 * latter comes with each answer, so it is only as recent as the last `follow`.
 */
class Pair {
  source = openSession(files.source);
  reader = openSession(files.reader);
  #file = files.source;
  #ifDropped: SourceStep | undefined;

  /** Formulas that changed ask once more, as in the window. */
  follow(): void {
    for (let round = 0; round < 2; round++)
      for (const { link, reads, asOf } of actions.linkedFiles(this.reader)) {
        const answer = actions.answerReader(this.source, reads, asOf)!;
        actions.followSource(this.reader, Number(link), answer);
        this.#ifDropped = answer.ifDropped;
      }
  }

  saveSource(): void {
    this.#file = written(this.source);
    this.source = openSession(this.#file);
  }

  dropSource(): void {
    // The reader has a single linked file, hence link 1. Its values go back first, then the source
    // opens again without its unsaved changes.
    if (this.#ifDropped) actions.followSource(this.reader, 1, this.#ifDropped);
    this.source = openSession(this.#file);
  }

  /** Nothing once the sheet is deleted. */
  get data() {
    // Found by what it isn't called, since the edits rename it and an undo may bring an older name
    // back.
    return this.source.editor.book.sheets.find(({ name }) => name !== 'Own' && name !== 'Other');
  }

  edit(record: SheetEditRecord): void {
    // The sheet's present name replaces whatever the record says, which is why some records below
    // carry an empty one.
    runRecord(this.source.editor, { ...record, sheet: this.data!.name } as SheetEditRecord);
  }

  /** The first formula that shows something else than within the other workbook. */
  get fault(): string | undefined {
    const own = this.source.editor.book.sheets.find(({ name }) => name === 'Own')!.cells;
    const shown = new Map<unknown, unknown>();
    const { cells } = this.reader.editor.book.sheets[0]!;
    cells.forEachIn({ top: 1, left: 1, bottom: 60, right: 40 }, ({ row, column, value }) => {
      if (typeof value === 'string') shown.set(value, cells.valueAt(row, column + 1));
    });
    const wrong = formulas.findIndex((_, at) => shown.get(`f${at}`) !== own.valueAt(at + 1, 1));
    if (wrong < 0) return undefined;
    return `${formulas[wrong]} shows ${shown.get(`f${wrong}`)} for ${own.valueAt(wrong + 1, 1)}`;
  }
}

/**
 * One or two rows by one or two columns, from within the list to one line past its end at row 7 or
 * column E.
 */
function someCells(random: Random): Range {
  const [top, left] = [1 + random(6), 1 + random(4)];
  return { top, left, bottom: top + random(2), right: left + random(2) };
}

const someLines = (random: Random) => {
  const [row, column] = [1 + random(7), 'ABCDE'[random(5)]!];
  return random(2) === 0
    ? ({ axis: 'row', at: `${row}:${row}` } as const)
    : ({ axis: 'column', at: `${column}:${column}` } as const);
};

/**
 * Runs on over all seeds so that no name or value comes twice. A seed makes the same moves
 * wherever the run starts, but the numbers in them may differ.
 */
let names = 0;

/** Done in the workbook that is read. */
const there: Readonly<Record<string, (pair: Pair, random: Random) => void>> = {
  'insert lines': (pair, random) => pair.edit({ op: 'insert_lines', ...someLines(random) }),
  'delete lines': (pair, random) => pair.edit({ op: 'delete_lines', ...someLines(random) }),
  'insert cells': (pair, random) =>
    pair.edit({ op: 'insert_cells', at: rangeText(someCells(random)), move: random(2) ? 'down' : 'right' }),
  'delete cells': (pair, random) =>
    pair.edit({ op: 'delete_cells', at: rangeText(someCells(random)), move: random(2) ? 'up' : 'left' }),
  cut: ({ source: { editor }, data }, random) => {
    // One time in four the cells move to another sheet, where the links have to follow them.
    const home = random(4) === 0 ? editor.book.sheets.find(({ name }) => name === 'Other')! : data!;
    const cut = copiedCells(editor.book, data!, [someCells(random)], true);
    const { top, left } = someCells(random);
    pasteCells(editor, home.id, { top, left, bottom: top, right: left }, cut);
  },
  'a value': (pair, random) => {
    const { top, left } = someCells(random);
    const at = rangeText({ top, left, bottom: top, right: left });
    pair.edit({ op: 'set_cells', at, values: [[5000 + ++names]] });
  },
  'another name': pair => pair.edit({ op: 'rename_sheet', sheet: '', name: `D ${++names}` }),
  'another place': (pair, random) => pair.edit({ op: 'move_sheet', sheet: '', position: random(3) }),
  'delete the sheet': pair => pair.edit({ op: 'delete_sheet', sheet: '' }),
  undo: pair => actions.undo(pair.source),
  redo: pair => actions.redo(pair.source),
};

/** Done in its reader, or with the files. */
const here: Readonly<Record<string, (pair: Pair, random: Random) => void>> = {
  'insert a row': ({ reader }, random) => {
    const row = 1 + random(7);
    runRecord(reader.editor, { op: 'insert_lines', axis: 'row', at: `${row}:${row}` });
  },
  'insert a column': ({ reader }) => {
    runRecord(reader.editor, { op: 'insert_lines', axis: 'column', at: 'A:A' });
  },
  'a value': ({ reader }) => {
    // Far from the formulas, this only gives the reader a step of its own to undo.
    runRecord(reader.editor, { op: 'set_cells', at: 'Z9', values: [[++names]] });
  },
  undo: pair => actions.undo(pair.reader),
  redo: pair => actions.redo(pair.reader),
  'the other saved and opened again': pair => pair.saveSource(),
  'the other closed without a save': pair => pair.dropSource(),
  'both saved and opened again': pair => {
    pair.reader = openSession(written(pair.reader));
    pair.saveSource();
  },
};

function tried(seed: number): string | undefined {
  const random = randomFrom(seed);
  const pair = new Pair();
  pair.follow();
  const done: string[] = [];
  for (let step = 0; step < 8 && pair.data; step++) {
    // Of 0 to 4, the values 2, 3 and 4 go to the source: three changes in five.
    const isThere = random(5) > 1;
    const [name, change] = oneOf(random, isThere ? there : here);
    done.push(`${isThere ? 'there' : 'here'} ${name}`);
    // Changes of the source may still be untold here. The reader has to hear them before the
    // source is saved or closed, or `#ifDropped` would belong to an older state.
    if (!isThere) pair.follow();
    try {
      change(pair, random);
    } catch (error) {
      // A change that the editor refuses ends the run without a fault; any other error stops the
      // whole program.
      if (error instanceof UserFacingError) return undefined;
      throw error;
    }
    // Several changes may be told at once.
    if (isThere && random(3) === 0) continue;
    pair.follow();
    if (pair.fault) return `${done.join('; ')}: ${pair.fault}`;
  }
  return undefined;
}

trySeeds('pairs of workbooks', tried);
