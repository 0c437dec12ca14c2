// `node tools/sheets/moved-at-random.ts [COUNT [FIRST]]`: moves cells of a list in every way, each time from a seed of its
// own, and tells where something that names cells doesn't mean the same ones as a formula that named them, too: names, rules,
// checks, links, charts and sparklines. An undo and a saved file have to say the same as well.
import { finished } from '#core/bytes/paced.ts';
import { sheetFile } from '#test-support/office-file.ts';
import { UserFacingError } from '#types/errors.ts';
import { copiedCells } from '#xlsx/edit/clipboard/copied-cells.ts';
import { insertingCopied } from '#xlsx/edit/clipboard/insert-cells.ts';
import { pasteCells } from '#xlsx/edit/clipboard/paste-cells.ts';
import { rewriteStoredFormulas } from '#xlsx/edit/markup/stored-formulas.ts';
import type { SheetEditRecord } from '#xlsx/edit/records/edit-kinds.ts';
import { runRecord } from '#xlsx/edit/records/run-record.ts';
import { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { absoluteText, lastColumn, lastRow, parseRange, type Range, rangeText } from '#xlsx/model/address.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { parseXlsx } from '#xlsx/read/workbook.ts';
import { saveWorkbook } from '#xlsx/save/save-workbook.ts';
import { type Random, randomFrom, trySeeds } from './seeds.ts';

const [rows, columns] = [20, 8];
const named = ['B3:B8', 'B4:E4', 'E2:E20', 'H3:H6', 'D5:D6', 'A20:C20'].map(parseRange);

/** A list, and a sheet on which each of the ranges is named in every way. */
function workbook(isTable: boolean): Workbook {
  const empty = parseXlsx(sheetFile({ List: '<sheetData/>', Names: '<sheetData/>' }));
  const editor = new WorkbookEditor(empty);
  const run = (record: SheetEditRecord) => runRecord(editor, record);
  const cell = (row: number, column: number) => (row === 0 ? `Head ${column}` : row * 100 + column);
  const list = Array.from({ length: rows }, (_, row) =>
    Array.from({ length: columns }, (__, column) => cell(row, column)),
  );
  run({ op: 'set_cells', at: 'A1', values: list });
  if (isTable) run({ op: 'create_table', at: 'A1:H20' });
  for (const [at, range] of named.entries()) {
    const [sheet, row] = ['Names', at + 1];
    const text = `List!${absoluteText(range)}`;
    run({ op: 'set_cells', sheet, at: `A${row}`, values: [[`=SUM(${text})`]] });
    run({ op: 'define_name', name: `range_${at}`, refersTo: `=${text}` });
    run({ op: 'set_validation', sheet, at: `B${row}`, type: 'list', first: `=${text}` });
    const test = { kind: 'formula', formula: `=SUM(${text})>1` } as const;
    run({ op: 'add_rule', sheet, at: `C${row}`, rule: { test, format: { bold: true } } });
    run({ op: 'set_link', sheet, at: `D${row}`, location: `List!${rangeText(range)}` });
    run({ op: 'insert_sparklines', sheet, at: `E${row}`, kind: 'line', source: `List!${rangeText(range)}` });
    run({ op: 'insert_chart', at: rangeText(range), form: 'line', to: `Names!G${row}:K${row + 9}` });
  }
  return parseXlsx(saveWorkbook(editor.book, empty));
}

/** What every place names, in an order that stays: formulas first. */
function references(editor: WorkbookEditor): readonly string[] {
  const found: string[] = [];
  const note = (text: string) => {
    const [reference = text] = /List!(?:#REF!|[$A-Z\d:]+)|#REF!/.exec(text) ?? [];
    found.push(reference.replaceAll('$', '').replace('List!', ''));
    return text;
  };
  editor.book.sheets[1]!.cells.forEachFormula(({ formula = '' }) => note(formula));
  for (const { formula } of editor.book.names) note(formula);
  rewriteStoredFormulas(editor, 'List', note);
  return found;
}

/** Often one that is named. */
function someCells(random: Random): Range {
  if (random(3) === 0) return named[random(named.length)]!;
  const [top, left] = [random(rows) + 1, random(columns) + 1];
  return { top, left, bottom: top + random(4), right: left + random(3) };
}

/** All cells of its rows, all of its columns, or the range itself. */
const shapes = [
  (range: Range): Range => ({ ...range, left: 1, right: lastColumn }),
  (range: Range): Range => ({ ...range, top: 1, bottom: lastRow }),
  (range: Range): Range => range,
];

/** Does something to the list, and tells what. */
function change(editor: WorkbookEditor, random: Random): string {
  const shape = shapes[random(3)]!;
  const [range, target] = [shape(someCells(random)), shape(someCells(random))];
  const [isDown, isRows] = [random(2) === 0, range.right === lastColumn];
  const at = rangeText(range);
  const lines = { at, axis: isRows ? 'row' : 'column' } as const;
  const isLines = isRows || range.bottom === lastRow;
  const cut = () => copiedCells(editor.book, editor.book.sheets[0]!, [range], true);
  const place = { row: target.top, column: target.left };
  const kinds: Readonly<Record<string, () => unknown>> = {
    insert: () =>
      runRecord(
        editor,
        isLines
          ? { op: 'insert_lines', ...lines }
          : { op: 'insert_cells', at, move: isDown ? 'down' : 'right' },
      ),
    delete: () =>
      runRecord(
        editor,
        isLines ? { op: 'delete_lines', ...lines } : { op: 'delete_cells', at, move: isDown ? 'up' : 'left' },
      ),
    cut: () => pasteCells(editor, 1, { ...target, bottom: target.top, right: target.left }, cut()),
    reorder: () =>
      editor.transact('Move', () =>
        finished(insertingCopied(editor, 1, place, cut(), isDown ? 'down' : 'right')),
      ),
  };
  const kind = Object.keys(kinds)[random(4)]!;
  kinds[kind]!();
  return `${kind} ${at}${isDown ? ' by rows' : ''}, target ${rangeText(target)}`;
}

const opening = [workbook(true), workbook(false)];

/** Where one place names other cells than a formula that named the same ones at `first`. */
function disagreement(first: readonly string[], now: readonly string[]): string | undefined {
  // A chart whose numbers are all gone has fewer series.
  if (now.length !== first.length) return undefined;
  const expected = (place: number) => now[first.indexOf(first[place]!)];
  const other = now.findIndex((reference, place) => reference !== expected(place));
  return other < 0 ? undefined : `${first[other]} became ${now[other]} and ${expected(other)}`;
}

/** What is wrong once the last change is made; it is taken back and made again on the way. */
function fault(editor: WorkbookEditor, opened: Workbook, before: readonly string[]): string | undefined {
  const now = references(editor);
  const saved = references(new WorkbookEditor(parseXlsx(saveWorkbook(editor.book, opened))));
  // A save may order the parts anew.
  if (saved.toSorted().join() !== now.toSorted().join()) return 'the saved file says something else';
  editor.undo();
  const isBack = references(editor).join() === before.join();
  editor.redo();
  return isBack ? disagreement(references(new WorkbookEditor(opened)), now) : 'an undo leaves something else';
}

/** Some changes up to the first fault, with what it is; nothing when all is right. */
function tried(seed: number): string | undefined {
  const random = randomFrom(seed);
  const opened = opening[seed % 2]!;
  const editor = new WorkbookEditor(opened);
  const done: string[] = [];
  for (let step = 0; step < 3; step++) {
    const [before, { book }] = [references(editor), editor];
    try {
      done.push(change(editor, random));
    } catch (error) {
      // Some cells of a table may not move alone.
      if (error instanceof UserFacingError) return undefined;
      throw error;
    }
    const found = editor.book === book ? undefined : fault(editor, opened, before);
    if (found) return `${done.join('; ')}: ${found}`;
  }
  return undefined;
}

trySeeds('lists', tried);
