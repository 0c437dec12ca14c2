// The rows that a save wrote for a large sheet. Where much of it differs from what was opened, the next save compares it
// with these and writes what changed since, as if the saved file had been opened in between.
import { type Piece, rangeCopy, SplicedBytes } from '#core/bytes/spliced-bytes.ts';
import { ArrayAhead } from '#core/deflate/deflate-part.ts';
import { lastColumn } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import type { FileTables, RowTables } from '#xlsx/save/tables/file-tables.ts';
import { storedRows } from './stored-rows.ts';
import type { WrittenRows } from './write-rows.ts';

/** So many new bytes are worth it: fewer are written and compressed before anybody waits. */
const worthKeeping = 1024 * 1024;
/** Where more rows differ, either way takes about as long. */
const mostCompared = 2000;
/** Rows that are looked through between two pauses. */
const rowsPerStep = 20_000;

/** Rows that hold all cells of a version of a sheet, and what they rely on. */
export interface KeptRows extends Omit<WrittenRows, 'pieces' | 'awaitsResults' | 'lacksResults'> {
  readonly bytes: Uint8Array;
  readonly sheet: Sheet;
  /** The same sheet as it was opened. */
  readonly opened: Sheet | undefined;
  readonly references: References;
}

/** What the rows name by number. */
interface References {
  readonly formats: ReadonlyMap<number, number>;
  readonly texts: ReadonlyMap<number, NamedText>;
  readonly dynamicMark: number | undefined;
}

interface NamedText {
  readonly text: string;
  /** The entry's markup; nothing for one that the file had. */
  readonly markup: string | undefined;
}

const savedRows = new WeakMap<Workbook, Map<number, KeptRows>>();

/**
 * The rows of the last save, if it is quicker to go on from them than from what was opened, and if the tables of the new
 * file can hold all that they name where it was. Ask for those of all sheets before any is written.
 */
export function* keptRows(
  sheet: Sheet,
  then: Sheet | undefined,
  opened: Workbook,
  tables: FileTables,
): Generator<undefined, KeptRows | undefined> {
  const kept = savedRows.get(opened)?.get(sheet.id);
  if (!kept || kept.opened !== then || kept.sheet.part !== sheet.part) return undefined;
  if (kept.sheet.rowsHiddenByDefault !== sheet.rowsHiddenByDefault) return undefined;
  const shifts = sheet.shifts ?? [];
  if (kept.sheet.shifts?.some((shift, at) => shift !== shifts[at])) return undefined;
  if (then && shifts.length === 0 && isNearer(sheet, then, kept.sheet)) return undefined;
  return (yield* areInPlace(kept.references, sheet, tables)) ? kept : undefined;
}

/** Finds where each of the rows is that the last save wrote: the next one goes on from there. */
export function* findKeptRows(opened: Workbook): Generator<undefined> {
  for (const { bytes } of savedRows.get(opened)?.values() ?? []) yield* storedRows(bytes, 0, bytes.length);
}

/** Whether fewer rows differ from `one` than from `other`: somebody took back what had changed them. */
function isNearer({ cells }: Sheet, one: Sheet, other: Sheet): boolean {
  const changed = cells.changedRows(other.cells, mostCompared);
  return cells.changedRows(one.cells, changed) <= changed;
}

function* areInPlace(
  { formats, texts, dynamicMark }: References,
  { cells }: Sheet,
  tables: FileTables,
): Generator<undefined, boolean> {
  for (const [format, index] of formats) if (!tables.formats.keep(format, index)) return false;
  if (dynamicMark !== undefined && tables.dynamicMark.index() !== dynamicMark) return false;
  const gone = new Set(Array.from(texts.values(), ({ text }) => text));
  for (let top = 1; gone.size > 0 && top < cells.rowsEnd; top += rowsPerStep) {
    const rows = { top, left: 1, bottom: top + rowsPerStep - 1, right: lastColumn };
    cells.forEachValue(rows, (_row, _column, value) => {
      if (typeof value === 'string') gone.delete(value);
    });
    yield;
  }
  for (const [index, { text, markup }] of texts) {
    if (!tables.strings.keep(index, markup, !gone.has(text))) return false;
  }
  return true;
}

/** The tables, and what rows were told of them. */
export class NotedTables implements RowTables {
  readonly #tables: FileTables;
  readonly #formats: Map<number, number>;
  readonly #texts: Map<number, NamedText>;
  #dynamicMark: number | undefined;
  /** The rows name something that the next file may hold elsewhere. */
  isPassing = false;

  /** `kept` are rows that new ones stand between. */
  constructor(tables: FileTables, kept: KeptRows | undefined) {
    this.#tables = tables;
    this.#formats = new Map(kept?.references.formats);
    this.#texts = new Map(kept?.references.texts);
    this.#dynamicMark = kept?.references.dynamicMark;
  }

  get references(): References {
    return { formats: this.#formats, texts: this.#texts, dynamicMark: this.#dynamicMark };
  }

  readonly formats: RowTables['formats'] = {
    index: format => {
      const index = this.#tables.formats.index(format);
      this.#formats.set(format, index);
      return index;
    },
  };

  readonly strings: RowTables['strings'] = {
    index: (text, runs) => {
      const { strings } = this.#tables;
      const index = strings.index(text, runs);
      if (!this.#texts.has(index)) this.#texts.set(index, { text, markup: strings.added(index) });
      return index;
    },
  };

  readonly dynamicMark: RowTables['dynamicMark'] = {
    index: () => (this.#dynamicMark = this.#tables.dynamicMark.index()),
  };

  readonly spillErrors: RowTables['spillErrors'] = {
    marked: (sheet, cell) => {
      const marked = this.#tables.spillErrors.marked(sheet, cell);
      this.isPassing ||= marked !== cell;
      return marked;
    },
  };
}

/** Rows that are being written. Where they are worth it, they are compressed meanwhile, and the next save finds them again. */
export class FreshRows {
  readonly #source: Uint8Array;
  readonly #ahead = new ArrayAhead();

  /** `source` holds the stored rows. */
  constructor(source: Uint8Array) {
    this.#source = source;
  }

  /** So much is written now. */
  readonly grown = (pieces: readonly Piece[]): void => {
    if (this.#isWorthKeeping(pieces)) this.#ahead.follow(new SplicedBytes(pieces));
  };

  /** The written rows as they go into the file. */
  keep(
    { pieces, formulasChanged, textsGone }: WrittenRows,
    kept: Omit<KeptRows, 'bytes' | 'formulasChanged' | 'textsGone'>,
    book: Workbook,
  ): readonly Piece[] {
    if (!this.#isWorthKeeping(pieces)) return pieces;
    const rows = new SplicedBytes(pieces);
    const bytes = rangeCopy(rows, 0, rows.length);
    this.#ahead.finish(bytes);
    const sheets = savedRows.get(book) ?? new Map<number, KeptRows>();
    savedRows.set(book, sheets.set(kept.sheet.id, { ...kept, bytes, formulasChanged, textsGone }));
    return [{ source: bytes, start: 0, end: bytes.length }];
  }

  #isWorthKeeping(pieces: readonly Piece[]): boolean {
    const stored = this.#source;
    const fresh = pieces.reduce(
      (sum, { source, start, end }) => sum + (source === stored ? 0 : end - start),
      0,
    );
    return fresh >= worthKeeping;
  }
}
