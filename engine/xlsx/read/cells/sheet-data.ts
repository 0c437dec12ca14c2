// Reads the rows and cells of a worksheet from the bytes of its part, in one pass and without building a tree.
import type { Paced } from '#core/bytes/paced.ts';
import { MalformedXmlError } from '#core/xml/errors.ts';
import { lastColumn, lastRow } from '#xlsx/model/address.ts';
import { PackedKind } from '#xlsx/model/cells/packed-cells.ts';
import { PackedRows } from '#xlsx/model/cells/packed-rows.ts';
import { integerIn, numberIn, textIn } from './cell-bytes.ts';

/** What a row's tag says beside its number. */
export interface StoredRow {
  readonly row: number;
  readonly height?: number;
  readonly customHeight: boolean;
  readonly hidden: boolean;
  readonly style?: number;
  readonly outline: number;
  readonly collapsed: boolean;
}

/** A formula's tag with its text. */
export interface StoredFormula {
  readonly text: string;
  readonly attributes: ReadonlyMap<string, string>;
}

/** A cell that isn't packed: it has a formula, an error, or something rarer. */
export interface StoredCell {
  readonly row: number;
  readonly column: number;
  readonly style: number;
  /** The stored kind: "n", "s", "str", "inlineStr", "b", "e" or "d". */
  readonly type: string;
  /** The text of its value; nothing when none is stored. */
  readonly value?: string;
  readonly formula?: StoredFormula;
  /** The markup of a text that stands in the cell itself. */
  readonly inline?: string;
  /** Index of the rich value behind the value. */
  readonly valueMetadata?: number;
  /** Index of what the file says of the cell's formula: whether its array is dynamic. */
  readonly cellMetadata?: number;
}

export interface SheetDataReader {
  /** Also tells the rows that say nothing of themselves. */
  readonly everyRow?: boolean;
  row(row: StoredRow): void;
  cell(cell: StoredCell): void;
}

const noAttributes: ReadonlyMap<string, string> = new Map();

const less = 60;
const greater = 62;
const slash = 47;
const quote = 34;
const apostrophe = 39;
const equals = 61;
const colon = 58;
const space = 32;
const ampersand = 38;

/** So many rows lie between two pauses. */
const rowsAtOnce = 512;

/**
 * Reads the content of a `sheetData` element that lies between two offsets. Plain cells go into the packed rows;
 * rows that have more than a number, and all other cells, are handed to the reader.
 */
export function* readingSheetData(
  bytes: Uint8Array,
  from: number,
  to: number,
  reader: SheetDataReader,
): Paced<PackedRows> {
  const pass = new SheetDataPass(bytes, to, reader);
  for (let at = pass.run(from, rowsAtOnce); at < to; at = pass.run(at, rowsAtOnce)) {
    yield (at - from) / (to - from);
  }
  return pass.packed;
}

class SheetDataPass {
  readonly #bytes: Uint8Array;
  readonly #end: number;
  readonly #reader: SheetDataReader;
  readonly packed = new PackedRows();
  #row = 0;
  #column = 0;

  // The tag that `#tag` read last.
  #nameEnd = 0;
  #selfClosed = false;
  #tagPast = 0;

  // What the attributes of the last cell said.
  #cellColumn = 0;
  #cellStyle = 0;
  #typeStart = 0;
  #typeEnd = 0;
  #valueMetadata = 0;
  #cellMetadata = 0;

  constructor(bytes: Uint8Array, end: number, reader: SheetDataReader) {
    this.#bytes = bytes;
    this.#end = end;
    this.#reader = reader;
  }

  /** Goes on from that offset through so many rows; gives the offset where it stopped. */
  run(from: number, rows: number): number {
    let left = rows;
    let at = this.#next(from);
    while (at < this.#end) {
      const name = this.#nameAt(at + 1);
      if (name === 99 /* c */) at = this.#cell(at);
      else if (name === 114 /* row */) {
        if (left-- === 0) return at;
        at = this.#openRow(at);
      } else at = this.#isMark(at) ? this.#skipMark(at) : this.#tagEnd(at);
      at = this.#next(at);
    }
    return at;
  }

  /** The next "<" at or after the position, or the end. */
  #next(at: number): number {
    const bytes = this.#bytes;
    let next = at;
    while (next < this.#end && bytes[next] !== less) next++;
    return next;
  }

  /**
   * Notes where the name of the tag ends and gives its first letter when the name is one that
   * this pass knows by it ("c", "row", "f", "v", "is"), else 0.
   */
  #nameAt(from: number): number {
    const bytes = this.#bytes;
    let start = from;
    let at = from;
    for (; ; at++) {
      const code = bytes[at];
      if (code === colon) start = at + 1;
      else if (code <= space || code === greater || code === slash || at >= this.#end) break;
    }
    this.#nameEnd = at;
    const length = at - start;
    const first = bytes[start];
    if (length === 1) return first;
    if (length === 3 && first === 114 && bytes[start + 1] === 111) return 114;
    return length === 2 && first === 105 && bytes[start + 1] === 115 ? 105 : 0;
  }

  /** Past the end of a tag whose attributes don't matter. */
  #tagEnd(at: number): number {
    const bytes = this.#bytes;
    let next = at;
    while (next < this.#end) {
      const code = bytes[next++];
      if (code === greater) {
        this.#selfClosed = bytes[next - 2] === slash;
        return next;
      }
      if (code === quote || code === apostrophe) {
        while (next < this.#end && bytes[next] !== code) next++;
        next++;
      }
    }
    throw this.#broken(at);
  }

  /** Whether no element begins or ends there, but a comment or the like: "<!" or "<?". */
  #isMark(at: number): boolean {
    const next = this.#bytes[at + 1];
    return next === 33 || next === 63;
  }

  /** Past a comment, a processing instruction or a CDATA section. */
  #skipMark(at: number): number {
    const bytes = this.#bytes;
    const isComment = bytes[at + 2] === 45;
    let next = at + 2;
    while (next < this.#end) {
      const code = bytes[next++];
      if (code === greater && (!isComment || (bytes[next - 2] === 45 && bytes[next - 3] === 45))) return next;
    }
    throw this.#broken(at);
  }

  #broken(at: number): MalformedXmlError {
    return new MalformedXmlError(`the tag at ${at} never ends`);
  }

  /** Calls back with where each attribute's name and value lie; gives the position past the tag. */
  #attributes(
    from: number,
    visit: (name: number, nameEnd: number, value: number, valueEnd: number) => void,
  ): number {
    const bytes = this.#bytes;
    const end = this.#end;
    let at = from;
    while (at < end) {
      while (bytes[at] <= space) at++;
      if (bytes[at] === greater) {
        this.#selfClosed = false;
        return at + 1;
      }
      if (bytes[at] === slash) {
        this.#selfClosed = true;
        return at + 2;
      }
      const name = at;
      while (at < end && bytes[at] !== equals && bytes[at] > space) at++;
      const nameEnd = at;
      while (at < end && bytes[at] !== quote && bytes[at] !== apostrophe) at++;
      const mark = bytes[at];
      const value = ++at;
      while (at < end && bytes[at] !== mark) at++;
      visit(name, nameEnd, value, at);
      at++;
    }
    throw this.#broken(from);
  }

  #openRow(at: number): number {
    const bytes = this.#bytes;
    let row = this.#row + 1;
    let more: Map<string, string> | undefined;
    const past = this.#attributes(this.#nameEnd, (name, nameEnd, value, valueEnd) => {
      if (nameEnd - name === 1 && bytes[name] === 114) row = integerIn(bytes, value, valueEnd) || row;
      else if (bytes[name] !== 115 || nameEnd - name !== 5) {
        // Everything but "spans", which only repeats what the cells say.
        more ??= new Map();
        more.set(textIn(bytes, name, nameEnd), textIn(bytes, value, valueEnd));
      }
    });
    if (row > lastRow) throw new MalformedXmlError(`the row at ${at} lies below the sheet's last one`);
    this.#row = row;
    this.#column = 0;
    if (more || this.#reader.everyRow) this.#reader.row(storedRow(row, more ?? new Map()));
    return past;
  }

  #cell(at: number): number {
    const bytes = this.#bytes;
    let next = this.#cellTag(this.#nameEnd);
    const column = this.#cellColumn;
    if (column > lastColumn)
      throw new MalformedXmlError(`the cell at ${at} lies right of the sheet's last column`);
    this.#column = column;
    if (this.#selfClosed) {
      this.#addPlain(PackedKind.blank, 0, '');
      return next;
    }
    let valueStart = -1;
    let valueEnd = 0;
    let formula: StoredFormula | undefined;
    let inline: string | undefined;
    for (;;) {
      next = this.#next(next);
      if (next >= this.#end) throw this.#broken(at);
      if (bytes[next + 1] === slash) break;
      if (this.#isMark(next)) {
        next = this.#skipMark(next);
        continue;
      }
      const name = this.#nameAt(next + 1);
      const start = next;
      if (name === 102 /* f */) {
        const attributes = this.#formulaTag(this.#nameEnd);
        next = this.#tagPast;
        const end = this.#selfClosed ? next : this.#contentEnd(next);
        formula = { text: textIn(bytes, next, end), attributes };
        if (!this.#selfClosed) next = this.#tagEnd(end);
      } else {
        next = this.#tagEnd(next);
        if (this.#selfClosed) continue;
        if (name === 118 /* v */) {
          valueStart = next;
          valueEnd = this.#contentEnd(next);
          next = this.#tagEnd(valueEnd);
        } else {
          next = this.#elementEnd(start, next);
          if (name === 105 /* is */) inline = textOf(bytes, start, next);
        }
      }
    }
    this.#finishCell(valueStart, valueEnd, formula, inline);
    return this.#tagEnd(next);
  }

  /** The attributes of a formula's tag, which most don't have; `#tagPast` tells where it ends. */
  #formulaTag(from: number): ReadonlyMap<string, string> {
    const bytes = this.#bytes;
    if (bytes[from] === greater) {
      this.#selfClosed = false;
      this.#tagPast = from + 1;
      return noAttributes;
    }
    const attributes = new Map<string, string>();
    this.#tagPast = this.#attributes(from, (name, nameEnd, value, valueEnd) => {
      attributes.set(textIn(bytes, name, nameEnd), textIn(bytes, value, valueEnd));
    });
    return attributes;
  }

  /** Reads the attributes of a cell's tag into the pass's fields. */
  #cellTag(from: number): number {
    const bytes = this.#bytes;
    this.#cellColumn = this.#column + 1;
    this.#cellStyle = 0;
    this.#typeStart = this.#typeEnd = 0;
    this.#valueMetadata = 0;
    this.#cellMetadata = 0;
    let at = from;
    for (;;) {
      while (bytes[at] <= space) at++;
      const name = bytes[at];
      if (name === greater || name === slash || at >= this.#end) break;
      const nameStart = at;
      while (bytes[at] !== equals && bytes[at] > space && at < this.#end) at++;
      const length = at - nameStart;
      while (bytes[at] !== quote && bytes[at] !== apostrophe && at < this.#end) at++;
      const mark = bytes[at];
      const value = ++at;
      if (name === 114 /* r */) at = this.#reference(value);
      while (bytes[at] !== mark && at < this.#end) at++;
      if (name === 115 /* s */ && length === 1) this.#cellStyle = integerIn(bytes, value, at);
      else if (name === 116 /* t */ && length === 1) {
        this.#typeStart = value;
        this.#typeEnd = at;
      } else if (name === 118 /* vm */) this.#valueMetadata = integerIn(bytes, value, at);
      else if (name === 99 /* cm */) this.#cellMetadata = integerIn(bytes, value, at);
      at++;
    }
    this.#selfClosed = bytes[at] === slash;
    return at + (this.#selfClosed ? 2 : 1);
  }

  /** The address of a cell; it may also say another row than the tag around it. */
  #reference(from: number): number {
    const bytes = this.#bytes;
    let at = from;
    let column = 0;
    for (let letter = (bytes[at] | 32) - 96; letter > 0 && letter <= 26; letter = (bytes[++at] | 32) - 96) {
      column = column * 26 + letter;
    }
    let row = 0;
    for (let digit = bytes[at] - 48; digit >= 0 && digit <= 9; digit = bytes[++at] - 48)
      row = row * 10 + digit;
    if (column > 0) this.#cellColumn = column;
    if (row > 0 && row <= lastRow) this.#row = row;
    return at;
  }

  #finishCell(
    start: number,
    end: number,
    formula: StoredFormula | undefined,
    inline: string | undefined,
  ): void {
    const bytes = this.#bytes;
    const isPlain = !formula && inline === undefined && !this.#valueMetadata;
    if (isPlain && this.#addValue(start, end)) return;
    this.#reader.cell({
      row: this.#row,
      column: this.#column,
      style: this.#cellStyle,
      type: this.#typeStart ? textIn(bytes, this.#typeStart, this.#typeEnd) : 'n',
      value: start < 0 ? undefined : textIn(bytes, start, end),
      formula,
      inline,
      valueMetadata: this.#valueMetadata || undefined,
      cellMetadata: this.#cellMetadata || undefined,
    });
  }

  /** Packs a cell that has only a value; false for kinds of value that need a record. */
  #addValue(start: number, end: number): boolean {
    const bytes = this.#bytes;
    const type = this.#typeStart ? bytes[this.#typeStart] : 110;
    if (start < 0 || start === end) this.#addPlain(PackedKind.blank, 0, '');
    // Digits that are written as entities, or in a section of their own.
    else if (bytes[start] === ampersand || bytes[start] === less) return false;
    else if (type === 110 /* n */) {
      const value = numberIn(bytes, start, end);
      if (!Number.isFinite(value)) return false;
      this.#addPlain(PackedKind.number, value, '');
    } else if (type === 115 /* s */ && this.#typeEnd - this.#typeStart === 1) {
      this.#addPlain(PackedKind.text, integerIn(bytes, start, end), 's');
    } else if (type === 98 /* b */) {
      this.#addPlain(PackedKind.boolean, bytes[start] === 49 || bytes[start] === 116 ? 1 : 0, 'b');
    } else return false;
    return true;
  }

  #addPlain(kind: number, value: number, type: string): void {
    if (this.packed.add(this.#row, this.#column, kind, value, this.#cellStyle)) return;
    this.#reader.cell({
      row: this.#row,
      column: this.#column,
      style: this.#cellStyle,
      type: type || 'n',
      value: kind === PackedKind.blank ? undefined : String(value),
    });
  }

  /** Where a text content ends: at the next end tag, past comments and CDATA sections. */
  #contentEnd(from: number): number {
    let at = this.#next(from);
    while (at < this.#end && this.#isMark(at)) {
      const isData = this.#bytes[at + 2] === 91;
      at = isData ? this.#dataEnd(at) : this.#skipMark(at);
      at = this.#next(at);
    }
    return at;
  }

  #dataEnd(from: number): number {
    const bytes = this.#bytes;
    for (let at = from; at < this.#end; at++) {
      if (bytes[at] === greater && bytes[at - 1] === 93 && bytes[at - 2] === 93) return at + 1;
    }
    throw this.#broken(from);
  }

  /** Past the end tag of the element whose start tag lies between the two positions. */
  #elementEnd(start: number, past: number): number {
    let at = past;
    let depth = 1;
    while (depth > 0) {
      at = this.#next(at);
      if (at >= this.#end) throw this.#broken(start);
      if (this.#isMark(at)) {
        at = this.#bytes[at + 2] === 91 ? this.#dataEnd(at) : this.#skipMark(at);
        continue;
      }
      const closes = this.#bytes[at + 1] === slash;
      at = this.#tagEnd(at);
      if (closes) depth--;
      else if (!this.#selfClosed) depth++;
    }
    return at;
  }
}

const decoder = new TextDecoder();

function textOf(bytes: Uint8Array, start: number, end: number): string {
  return decoder.decode(bytes.subarray(start, end));
}

function storedRow(row: number, attributes: ReadonlyMap<string, string>): StoredRow {
  const flag = (name: string) => /^(?:1|true)$/.test(attributes.get(name) ?? '');
  const height = Number(attributes.get('ht') ?? Number.NaN);
  return {
    row,
    height: height >= 0 ? height : undefined,
    customHeight: flag('customHeight'),
    hidden: flag('hidden'),
    style: flag('customFormat') ? Number(attributes.get('s') ?? 0) : undefined,
    outline: Number(attributes.get('outlineLevel') ?? 0),
    collapsed: flag('collapsed'),
  };
}
