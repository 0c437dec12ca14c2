// `node tools/sheets/refreshed-at-random.ts [COUNT [FIRST]]`: reads the file of an imported list again and again, while it
// changes and a person works on the sheet, each time from a seed of its own. What is written beside a line has to stay with
// its number, sums have to count all lines, and a filter has to show those that it asks for.
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { connectText } from '#xlsx/edit/data/imports/connect-text.ts';
import { importedTexts } from '#xlsx/edit/data/imports/imported-texts.ts';
import { refreshingTexts } from '#xlsx/edit/data/imports/refresh/refresh-texts.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { columnName, type Range, rangeText } from '#xlsx/model/address.ts';
import type { CellValue } from '#xlsx/model/cell.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { oneOf, type Random, randomFrom, trySeeds } from './seeds.ts';

/**
 * One record of the imported file. Its number never changes and is never given twice, so it serves
 * as the key by which sheet, notes and expected list are matched.
 */
interface Line {
  readonly number: number;
  readonly name: string;
  readonly state: string;
  readonly sum: number;
}

const names = ['Ann', 'Ben', 'Carl', 'Dora', 'Emil', 'Fay', 'Gus', 'Hal'];

/** The list as it should be, whatever the sheet shows. */
class List {
  /**
   * The lines that the file holds now, in its order. Those in `own` exist on the sheet alone, so a
   * refresh has to leave them there although the file doesn't name them.
   */
  lines: Line[] = [];
  /** Those that the person wrote among them. */
  own: Line[] = [];
  /**
   * The state that the last filter asked for, or undefined while none was set; only then are
   * hidden rows checked.
   */
  filter: string | undefined;
  readonly columns: string[];
  /**
   * By the number of the line. An entry stays when the file drops its line, since the note has to
   * outlive it on the sheet.
   */
  readonly notes = new Map<number, string>();
  readonly #random: Random;
  #next = 1001;

  constructor(random: Random) {
    this.#random = random;
    this.columns = random(2) ? ['number', 'name', 'state', 'sum'] : ['state', 'number', 'name', 'sum'];
    // The bound is drawn anew before each round: four lines are sure, and the eighth can't come,
    // as 7 < 4 + 3 is false. So there are 4 to 7.
    for (let at = 0; at < 4 + random(4); at++) this.lines.push(this.newLine());
  }

  newLine(): Line {
    const state = ['open', 'late'][this.#random(2)]!;
    return { number: this.#next++, name: names[this.#random(names.length)]!, state, sum: this.newSum() };
  }

  /**
   * A multiple of ten from 10 to 300.
   */
  newSum = () => 10 * (1 + this.#random(30));

  get all(): readonly Line[] {
    return [...this.lines, ...this.own];
  }

  /**
   * What the file says: the headers, then a row for each line in the present order of columns. No
   * line has a field `town`, so that column falls back to the same text everywhere. Lines of the
   * person's own are left out.
   */
  get rows(): readonly (readonly (string | number)[])[] {
    const field = (line: Line, column: string) => line[column as keyof Line] ?? 'Rome';
    return [this.columns, ...this.lines.map(line => this.columns.map(column => field(line, column)))];
  }

  change(at: number, change: Partial<Line>): void {
    this.lines[at] = { ...this.lines[at]!, ...change };
  }
}

/** What the program does that writes the file. */
const fileChanges: Readonly<Record<string, (list: List, random: Random) => void>> = {
  'a line at the end': list => void list.lines.push(list.newLine()),
  'a line on top': list => void list.lines.unshift(list.newLine()),
  'a line between': (list, random) =>
    void list.lines.splice(random(list.lines.length + 1), 0, list.newLine()),
  'a line less': ({ lines }, random) => void (lines.length > 3 && lines.splice(random(lines.length), 1)),
  'the other way round': list => void list.lines.reverse(),
  'by sums': list => void list.lines.sort((one, other) => one.sum - other.sum),
  'another sum': (list, random) => list.change(random(list.lines.length), { sum: list.newSum() }),
  'another state': (list, random) => list.change(random(list.lines.length), { state: 'done' }),
  'a column more': ({ columns }, random) =>
    void (columns.includes('town') || columns.splice(1 + random(4), 0, 'town')),
};

/**
 * The values of one sheet row, looked up by header. A cell that is empty gives null, which tells a
 * note without its line from a full line.
 */
interface Row {
  readonly row: number;
  readonly number: CellValue;
  readonly note: CellValue;
  readonly state: CellValue;
  readonly twice: CellValue;
  readonly sum: CellValue;
}

/** The list as the sheet shows it. */
class Shown {
  readonly columns: Readonly<Record<string, number>>;
  readonly lines: readonly Row[];
  /** From its headers to the last row with a line or a note. */
  readonly range: Range;
  /** The sums below, by their order. */
  readonly totals: readonly CellValue[];

  /**
   * Finds the list by its contents instead of a fixed address, because rows and columns are
   * inserted before it and the whole list is moved. The first row with a cell that says `number`
   * is taken for the headers. Everything is read once, so a `Shown` made before a change still
   * tells the old places.
   */
  constructor({ book }: WorkbookEditor) {
    const { cells } = book.sheets[0]!;
    const { rows, columns: width } = cells.usedBounds();
    const headers = Array.from({ length: rows }, (_, at) => at + 1).find(row =>
      Array.from({ length: width }, (__, at) => cells.valueAt(row, at + 1)).includes('number'),
    )!;
    const named = Array.from({ length: width }, (_, at) => [cells.valueAt(headers, at + 1), at + 1] as const);
    const columns = Object.fromEntries(
      named.flatMap(([name, at]) => (typeof name === 'string' ? [[name, at] as const] : [])),
    );
    const rowAt = (row: number): Row => {
      const at = (name: string) => cells.valueAt(row, columns[name]!);
      return {
        row,
        number: at('number'),
        note: at('note'),
        state: at('state'),
        twice: at('twice'),
        sum: at('sum'),
      };
    };
    const below = Array.from({ length: rows - headers }, (_, at) => rowAt(headers + 1 + at));
    this.columns = columns;
    // A row whose line has left the file still counts if it has a note. The row of sums doesn't:
    // it starts out with a calculated number under `note`, and only a text is accepted there.
    this.lines = below.filter(({ number, note }) => typeof number === 'number' || typeof note === 'string');
    const places = Object.values(columns);
    const [left, right] = [Math.min(...places), Math.max(...places)];
    this.range = { top: headers, left, bottom: this.lines.at(-1)!.row, right };
    // The sums are expected in the last used row, read from left to right; other values in that
    // row are dropped.
    this.totals = named.map(([, at]) => cells.valueAt(rows, at)).filter(value => typeof value === 'number');
  }

  place(name: string, row: number): string {
    return `${columnName(this.columns[name]!)}${row}`;
  }

  get text(): string {
    return this.lines.map(({ number, sum, note }) => [number, sum, note].join(' ').trim()).join(' | ');
  }
}

/**
 * Leaves out rows in which only a note remained, as there is no line to pick or compare.
 */
const numbered = ({ lines }: Shown) => lines.filter(({ number }) => number !== null);

/** What the person does on the sheet. */
const sheetChanges: Readonly<Record<string, (editor: WorkbookEditor, list: List, random: Random) => void>> = {
  'a note': (editor, list, random) => {
    // The text repeats the number of its line, so a note that ends up beside another line is
    // noticed, and a second note on the same line changes nothing.
    const shown = new Shown(editor);
    const { row, number } = numbered(shown)[random(numbered(shown).length)]!;
    const note = `note ${number}`;
    list.notes.set(Number(number), note);
    runRecord(editor, { op: 'set_cells', at: shown.place('note', row), values: [[note]] });
  },
  'a line of one’s own': (editor, list, random) => {
    const shown = new Shown(editor);
    // Never the first line, so the new row comes between two others, inside the ranges that the
    // sums name. The row number then means the inserted, empty row, and the columns read before
    // still hold. No `twice` formula is written here, which is why `fault` doesn't ask for one.
    const { row } = numbered(shown)[1 + random(numbered(shown).length - 1)]!;
    const line = list.newLine();
    list.own.push(line);
    runRecord(editor, { op: 'insert_lines', at: `${row}:${row}`, axis: 'row' });
    for (const [name, value] of Object.entries(line))
      runRecord(editor, { op: 'set_cells', at: shown.place(name, row), values: [[value]] });
  },
  'a line deleted': (editor, list, random) => {
    const lines = numbered(new Shown(editor));
    const { row, number, note } = lines[random(lines.length)]!;
    // At least three lines stay in the file, and a line with a note is kept so that `notes` needs
    // no change.
    if (list.lines.length < 4 || note !== null) return;
    runRecord(editor, { op: 'delete_lines', at: `${row}:${row}`, axis: 'row' });
    list.own = list.own.filter(each => each.number !== number);
    // The file loses the line, too; otherwise the next refresh would rightly bring it back.
    list.lines = list.lines.filter(each => each.number !== number);
  },
  sorted: (editor, _, random) => {
    const { range, columns } = new Shown(editor);
    const line = columnName(columns[['number', 'name', 'sum'][random(3)]!]!);
    // Without the headers, which would be sorted in among the lines, but with rows that have only
    // a note.
    const at = rangeText({ ...range, top: range.top + 1 });
    runRecord(editor, { op: 'sort_rows', at, by: [{ line, descending: random(2) === 0 }] });
  },
  filtered: (editor, list, random) => {
    const { range, columns, lines } = new Shown(editor);
    const text = ['open', 'late'][random(2)]!;
    // A filter for a state that no row has would hide the whole list, so it is skipped.
    if (!lines.some(({ state }) => state === text)) return;
    const column = columnName(columns.state!);
    runRecord(editor, { op: 'filter_rows', at: rangeText(range), column, texts: [text] });
    list.filter = text;
  },
  moved: (editor, _, random) => {
    const { range } = new Shown(editor);
    const [sheet] = editor.book.sheets;
    // The cut reaches down to the last used row, so that the sums move along with the list. The
    // target lies one to three rows lower and up to two columns to the right, so it overlaps the
    // place that is left.
    const cut = copiedCells(
      editor.book,
      sheet!,
      [{ ...range, bottom: sheet!.cells.usedBounds().rows }],
      true,
    );
    const [row, column] = [range.top + 1 + random(3), range.left + random(3)];
    pasteCells(editor, sheet!.id, { top: row, left: column, bottom: row, right: column }, cut);
  },
  'a row above': editor => void runRecord(editor, { op: 'insert_lines', at: '1:1', axis: 'row' }),
  'a column before': editor => void runRecord(editor, { op: 'insert_lines', at: 'A:A', axis: 'column' }),
};

/**
 * Lays out the sheet: the list from A1 and connected to its text, `twice` and `note` in E and F,
 * and the sums below. With five lines, `end` is 6, the formulas reach from row 2 to 6, and the
 * sums stand in D8 to F8 after an empty row.
 */
function start(list: List): WorkbookEditor {
  const editor = new WorkbookEditor(parseXlsx(sheetFile({ List: '<sheetData/>' })));
  const end = list.lines.length + 1;
  editor.transact('Import', () => {
    runRecord(editor, { op: 'set_cells', at: 'A1', values: list.rows.map(row => [...row]) });
    connectText(
      editor,
      1,
      { top: 1, left: 1, bottom: end, right: 4 },
      {
        path: '/lists/open.csv',
        codePage: 65_001,
        firstLine: 1,
        cuts: { kind: 'delimited', delimiters: ',', qualifier: '"', consecutive: false },
        formats: [],
        signs: { trailingMinus: true },
        asks: false,
      },
    );
  });
  const state = columnName(list.columns.indexOf('state') + 1);
  // Both orders of columns have `sum` fourth, so D is fixed, while `state` is in A or C. The order
  // of these three has to match that of the expected sums in `fault`.
  const sums = [
    `=SUM(D2:D${end})`,
    `=SUMIF(${state}2:${state}${end},"open",D2:D${end})`,
    `=SUMIF(F2:F${end},"note*",D2:D${end})`,
  ];
  const twice = list.lines.map((_, at) => [`=D${at + 2}*2`]);
  runRecord(editor, { op: 'set_cells', at: 'E1', values: [['twice', 'note'], ...twice] });
  runRecord(editor, { op: 'set_cells', at: `D${end + 2}`, values: [sums] });
  return editor;
}

const sumOf = (lines: readonly Line[]) => lines.reduce((sum, line) => sum + line.sum, 0);
const inOrder = (numbers: readonly CellValue[]) => numbers.toSorted().join(' ');

/**
 * Compares the sheet with the expected list and gives the first difference. The order of rows is
 * left open, since a person may have sorted them; a line that is missing or there twice still
 * shows, as all numbers are compared.
 */
function fault(editor: WorkbookEditor, list: List): string | undefined {
  const shown = new Shown(editor);
  const lines = numbered(shown);
  const [there, expected] = [lines, list.all].map(each => inOrder(each.map(({ number }) => number)));
  if (there !== expected) return `lines ${there} for ${expected}`;
  const { hiddenRows } = editor.book.sheets[0]!;
  for (const { row, number, note, twice, sum, state } of lines) {
    const line = list.all.find(each => each.number === number)!;
    if (sum !== line.sum || state !== line.state) return `${number} is ${state} ${sum}`;
    if ((note ?? undefined) !== list.notes.get(line.number)) return `${number} has “${note}”`;
    // Only lines from the file must have the formula, also those that a refresh has just added.
    if (twice !== sum * 2 && list.lines.includes(line)) return `${number} calculates ${twice}`;
    // With a filter, a row must be hidden exactly when its state is another one: a line that
    // became `done` has to vanish under a filter for `open`.
    if (list.filter !== undefined && (hiddenRows.has(row) ?? false) !== (state !== list.filter))
      return `${number} is ${state} with a filter for ${list.filter}`;
  }
  // Here rows without a number count as well, so a note whose line is gone must still be
  // somewhere.
  const notes = shown.lines.flatMap(({ note }) => note ?? []);
  if (inOrder(notes) !== inOrder([...list.notes.values()])) return `notes ${notes}`;
  const open = list.all.filter(({ state }) => state === 'open');
  const noted = list.all.filter(({ number }) => list.notes.has(number));
  const sums = [list.all, open, noted].map(sumOf).join(' ');
  return shown.totals.join(' ') === sums ? undefined : `totals ${shown.totals.join(' ')} for ${sums}`;
}

/**
 * Writes the fields without quotes, which works as no name, state or header has a comma in it. The
 * whole refresh must be one step for undo, because `tried` takes it back with a single call.
 */
function refresh(editor: WorkbookEditor, list: List): void {
  const bytes = new TextEncoder().encode(list.rows.map(row => row.join(',')).join('\n'));
  const files = importedTexts(editor.book).map(({ part }) => ({ part, bytes }));
  finished(editor.transactInSteps('Refresh', () => refreshingTexts(editor, files)));
}

/**
 * Four rounds of two changes on the sheet, one or two in the file, and a refresh. All choices come
 * from one source in a fixed order, so an additional draw or a new entry among the changes gives
 * old seeds another course.
 */
function tried(seed: number): string | undefined {
  const random = randomFrom(seed);
  const list = new List(random);
  let editor = start(list);
  const done: string[] = [];
  for (let step = 0; step < 4; step++) {
    for (let at = 0; at < 2; at++) {
      const [name, change] = oneOf(random, sheetChanges);
      done.push(name);
      change(editor, list, random);
    }
    // Reopening comes before the refresh, so the undo below always has its step in the present
    // editor.
    if (random(3) === 0) editor = new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, editor.saved)));
    const before = new Shown(editor).text;
    for (let at = 0; at <= random(2); at++) {
      const [name, change] = oneOf(random, fileChanges);
      done.push(`in the file ${name}`);
      change(list, random);
    }
    try {
      refresh(editor, list);
    } catch (error) {
      // Unlike a fault in the program, which ends the run, a refusal meant for the user is
      // reported with the seed: none of these changes may make a refresh impossible.
      if (error instanceof UserFacingError) return `${done.join('; ')}: ${error.message}`;
      throw error;
    }
    const after = new Shown(editor).text;
    const found = fault(editor, list);
    if (found) return `${done.join('; ')}: ${found}\n  ${before}\n  ${after}`;
    editor.undo();
    if (new Shown(editor).text !== before) return `${done.join('; ')}: an undo leaves something else`;
    // The next round goes on from the refreshed sheet, which is what `list` describes.
    editor.redo();
  }
  return undefined;
}

trySeeds('lists', tried);
