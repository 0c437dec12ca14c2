// Reads what belongs to an old workbook as a whole: its sheets by name, texts, looks, names and links.
import { f64, guidText, stretch, tried, u8, u16, u32 } from '#legacy/shared/bytes.ts';
import { biffError } from '#legacy/workbook/formula/constants.ts';
import type { SheetSpan, SupBook } from '#legacy/workbook/formula/context.ts';
import { newFunctionName } from '#legacy/workbook/formula/function-table.ts';
import { type BiffRecord, biffRecords, joinedData } from '#legacy/workbook/records/biff-records.ts';
import { bookRecord } from '#legacy/workbook/records/record-types.ts';
import {
  ContinuedReader,
  flaggedText,
  longText,
  type RichText,
  shortText,
} from '#legacy/workbook/records/texts.ts';
import { cellAt } from '#xlsx/formula/language/reference.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { BookSheet, BookWindow, KeptValue, OldBook, OldLink, OldName, OldView } from './book.ts';
import {
  type FormatExtras,
  type OldCellFormat,
  type OldFont,
  type OldStyle,
  readCellFormat,
  readFont,
  readFormatExtras,
  readStyle,
} from './looks.ts';
import { regionalFormats } from './regional-formats.ts';

/** A damaged record is passed over; the others are read all the same. */
export function readBook(stream: Uint8Array): OldBook {
  // One reader gathers all records, since some only make sense with those before them.
  const reader = new BookReader();
  for (const record of biffRecords(stream)) {
    // The records of the sheets lie behind the first end record, and they must not be mixed with
    // those of the workbook.
    if (record.type === bookRecord.eof) break;
    tried(
      () => reader.take(record),
      () => reader.miss(record),
    );
  }
  // Called once all records are in, because it joins lists that may be filled in any order.
  return reader.book();
}

/**
 * A link while it is being read: its names and values arrive in later records and are added to the
 * same object.
 */
interface OpenLink {
  readonly kind: SupBook['kind'];
  readonly path: string;
  readonly sheets: readonly string[];
  readonly names: { readonly name: string; readonly sheet?: number }[];
  readonly values: Map<number, KeptValue[]>;
}

/**
 * `take` files each record, `miss` fills the place of a damaged one, and `book` joins the results.
 * Fonts, formats, names and links are referred to by their places in the lists, so nothing may be
 * sorted or left out on the way.
 */
class BookReader {
  readonly #sheets: BookSheet[] = [];
  #texts: readonly RichText[] = [];
  readonly #fonts: OldFont[] = [];
  readonly #xfs: OldCellFormat[] = [];
  /**
   * By the place of the format in `#xfs`. They are kept apart until `book`, so it doesn't matter
   * which of the two records comes first.
   */
  readonly #extras = new Map<number, FormatExtras>();
  readonly #styles: OldStyle[] = [];
  readonly #formats = new Map<number, string>();
  #country = 0;
  #palette: readonly string[] | undefined;
  #theme: Uint8Array | undefined;
  readonly #books: OpenLink[] = [];
  /**
   * State between records: the linked sheet to which the kept values that follow belong.
   */
  #linkSheet = 0;
  #xtis: readonly SheetSpan[] = [];
  readonly #names: OldName[] = [];
  #date1904 = false;
  /**
   * This and the other initial values hold when the workbook has no record that says otherwise.
   */
  #fullPrecision = true;
  #isCalculated = true;
  #window: BookWindow | undefined;
  /** The numbers by which views name sheets. */
  #tabs: readonly number[] = [];
  readonly #views: OldView[] = [];
  /**
   * Three separate records fill one field each, in any order.
   */
  #protection = { structure: false, windows: false, hash: 0 };
  #shownCells: Range | undefined;
  readonly #drawingGroup: BiffRecord[] = [];

  take(record: BiffRecord): void {
    const { type, data } = record;
    switch (type) {
      case bookRecord.bof:
        // Excel tells there on which systems it saved the workbook; others say nothing.
        this.#isCalculated = u32(data, 8) !== 0;
        return;
      case bookRecord.boundSheet:
        this.#sheets.push(readSheetName(data));
        return;
      case bookRecord.sharedTexts:
        this.#texts = readTexts(record);
        return;
      case bookRecord.font:
        this.#fonts.push(readFont(data));
        return;
      case bookRecord.format:
        this.#formats.set(u16(data, 0), longText(data, 2).text);
        return;
      case bookRecord.xf:
        this.#xfs.push(readCellFormat(data));
        return;
      case bookRecord.xfExtension: {
        const { xf, extras } = readFormatExtras(data);
        this.#extras.set(xf, extras);
        return;
      }
      case bookRecord.style:
        this.#styles.push(readStyle(data));
        return;
      case bookRecord.country:
        this.#country = u16(data, 2);
        return;
      case bookRecord.palette:
        this.#palette = readPalette(data);
        return;
      case bookRecord.theme:
        // The theme begins at byte 16 and can run on into continuing records, so they are joined
        // first. With another number at byte 12, no theme is kept.
        if (u32(data, 12) === 0) this.#theme = joinedData(record).subarray(16);
        return;
      case bookRecord.supBook:
        this.#books.push(readSupBook(joinedData(record)));
        return;
      case bookRecord.externName:
        this.#readOtherName(data);
        return;
      case bookRecord.crnSheet:
        // Must be set before the values are read, as they don't name their sheet themselves.
        this.#linkSheet = u16(data, 2);
        return;
      case bookRecord.crn:
        this.#readKeptValues(joinedData(record));
        return;
      case bookRecord.externSheet:
        this.#xtis = readSpans(joinedData(record));
        return;
      case bookRecord.name:
        this.#names.push(readName(joinedData(record)));
        return;
      case bookRecord.date1904:
        this.#date1904 = u16(data, 0) !== 0;
        return;
      case bookRecord.precision:
        this.#fullPrecision = u16(data, 0) !== 0;
        return;
      case bookRecord.window:
        this.#window = readWindow(data);
        return;
      case bookRecord.tabIds:
        // Two bytes for each tab; an odd byte at the end is dropped, so 5 bytes give 2 tabs.
        this.#tabs = Array.from({ length: data.length >> 1 }, (_, at) => u16(data, at * 2));
        return;
      case bookRecord.view:
        this.#views.push(readView(data));
        return;
      case bookRecord.protect:
        this.#protection = { ...this.#protection, structure: u16(data, 0) !== 0 };
        return;
      case bookRecord.windowProtect:
        this.#protection = { ...this.#protection, windows: u16(data, 0) !== 0 };
        return;
      case bookRecord.password:
        this.#protection = { ...this.#protection, hash: u16(data, 0) };
        return;
      case bookRecord.shownCells:
        // Rows and columns count from 0 in the record and from 1 here: a last column of 255
        // becomes 256.
        this.#shownCells = {
          top: u16(data, 2) + 1,
          bottom: u16(data, 4) + 1,
          left: u8(data, 6) + 1,
          right: u8(data, 7) + 1,
        };
        return;
      case bookRecord.drawingGroup:
        // Kept whole, with the pieces that continue it, and not only its body.
        this.#drawingGroup.push(record);
        return;
    }
  }

  /** Others go by their places in the lists, so that a damaged record keeps its own. */
  miss({ type }: BiffRecord): void {
    // As many zero bytes as `readCellFormat` needs, which reads further than `readFont`.
    const nothing = new Uint8Array(20);
    // Without this, each later font would move down by one, and formats would point to the wrong
    // ones.
    if (type === bookRecord.font) this.#fonts.push(readFont(nothing));
    if (type === bookRecord.xf) this.#xfs.push(readCellFormat(nothing));
    if (type === bookRecord.name) {
      this.#names.push({ name: '', hidden: true, isFunction: false, rgce: nothing, rgcb: nothing });
    }
    // The kind `other` keeps the place for formulas without counting among the links to workbooks.
    if (type === bookRecord.supBook) {
      this.#books.push({ kind: 'other', path: '', sheets: [], names: [], values: new Map() });
    }
  }

  /**
   * Turns stored numbers and names into final ones. The repaired names go both to the lists and to
   * the context of formulas, so that the two agree.
   */
  book(): OldBook {
    // A password hash alone doesn't count as protection.
    const isProtected = this.#protection.structure || this.#protection.windows;
    // Holds the same objects as `#books`, which `indexOf` relies on below. The own workbook
    // followed by two linked ones gets the link numbers 0, 1 and 2, where 0 means none.
    const links = this.#books.filter(({ kind }) => kind === 'book');
    // All names are repaired together, because each must differ from those before it.
    const sheetNames = fittingSheetNames(this.#sheets.map(({ name }) => name));
    const names = this.#names.map(({ name }) => fittingName(name));
    // Views name their front sheet by a tab number, which becomes its place here; an unknown one
    // falls back to 0. Formats of the workbook are spread after the regional ones, so they win
    // where both have a number.
    return {
      sheets: this.#sheets.map((sheet, index) => ({ ...sheet, name: sheetNames[index]! })),
      texts: this.#texts,
      views: this.#views.map(view => ({ ...view, front: Math.max(this.#tabs.indexOf(view.front), 0) })),
      fonts: this.#fonts,
      xfs: this.#xfs.map((xf, index) => {
        // `index` is the place in `#xfs`, the number under which the extension was filed.
        const extras = this.#extras.get(index);
        return extras ? { ...xf, extras } : xf;
      }),
      styles: this.#styles,
      formats: new Map([...regionalFormats(this.#country), ...this.#formats]),
      names: this.#names.map((each, index) => ({ ...each, name: names[index]! })),
      date1904: this.#date1904,
      fullPrecision: this.#fullPrecision,
      isCalculated: this.#isCalculated,
      drawingGroup: this.#drawingGroup,
      context: {
        xtis: this.#xtis,
        supBooks: this.#books.map(book => ({ ...book, link: links.indexOf(book) + 1 })),
        sheetNames,
        names: this.#names.map(({ sheet, isFunction }, index) => {
          // A function that `newFunctionName` renames is a newer built-in one, so only those whose
          // name stays the same are marked as macros.
          const name = newFunctionName(names[index]!);
          return {
            name,
            ...(sheet !== undefined && { sheet }),
            ...(isFunction && name === names[index] && { isMacro: true as const }),
          };
        }),
      },
      links: links.map((book): OldLink => ({ ...book, names: book.names.map(({ name }) => name) })),
      ...(this.#palette && { palette: this.#palette }),
      ...(this.#theme && { theme: this.#theme }),
      ...(this.#window && { window: this.#window }),
      ...(this.#shownCells && { shownCells: this.#shownCells }),
      ...(isProtected && { protection: this.#protection }),
    };
  }

  /**
   * Belongs to the link read last; with no link before it, the name is dropped.
   */
  #readOtherName(data: Uint8Array): void {
    const book = this.#books.at(-1);
    if (!book) return;
    // Only links to workbooks have a sheet there. It counts from 1, with 0 for a name of the whole
    // workbook, so 3 becomes 2 below and 0 leaves the field out.
    const sheet = book.kind === 'book' ? u16(data, 2) : 0;
    const name = shortText(data, 6).text;
    book.names.push(sheet > 0 ? { name, sheet: sheet - 1 } : { name });
  }

  /**
   * One record has the values of neighboring cells in a single row, for the link read last and the
   * sheet in `#linkSheet`.
   */
  #readKeptValues(data: Uint8Array): void {
    const book = this.#books.at(-1);
    if (!book) return;
    // The last column is stored before the first.
    const [last, first, row] = [u8(data, 0), u8(data, 1), u16(data, 2)];
    const values = book.values.get(this.#linkSheet) ?? [];
    // Filed before the loop, so that values read ahead of a failure are kept.
    book.values.set(this.#linkSheet, values);
    let at = 4;
    for (let col = first; col <= last; col++) {
      const type = u8(data, at);
      // A value takes nine bytes with its type, even if it needs fewer: one at 4 is followed by
      // the next at 13. Only a text has its own length and replaces this. Unknown types add no
      // value but still move on by nine.
      let next = at + 9;
      if (type === 1) values.push({ row, col, value: f64(data, at + 1) });
      else if (type === 2) {
        const found = longText(data, at + 1);
        values.push({ row, col, value: found.text });
        next = found.end;
      } else if (type === 4) values.push({ row, col, value: u8(data, at + 1) !== 0 });
      else if (type === 16) values.push({ row, col, value: { error: biffError(u8(data, at + 1)) } });
      at = next;
    }
  }
}

function readSheetName(data: Uint8Array): BookSheet {
  // Two bits allow four states but only three are listed; 3 counts as visible.
  const state = (['visible', 'hidden', 'veryHidden'] as const)[u8(data, 4) & 3] ?? 'visible';
  // Whatever is neither 0 nor 2 is taken for a sheet of macros.
  const type = u8(data, 5);
  return {
    at: u32(data, 0),
    state,
    kind: type === 0 ? 'sheet' : type === 2 ? 'chart' : 'macros',
    name: shortText(data, 6).text,
  };
}

/** Some programs wrote names that are too long or hold signs that sheets can't have. */
function fittingSheetNames(names: readonly string[]): readonly string[] {
  // In lower case, since Excel takes names that differ only in case for the same.
  const taken = new Set<string>();
  return names.map(name => {
    // Quotes are replaced only at the ends, the other signs everywhere. A name that is empty gets
    // a stem, so that a number can be added to it.
    const stem = name.replace(/[\\/?*[\]:\0]/g, '_').replace(/^'|'$/g, '_') || 'Sheet';
    let fitting = stem.slice(0, longestSheetName);
    // The stem is shortened to make room for the number: of 31 letters, 27 stay in front of "
    // (2)". It starts from the stem each time, so numbers don't pile up.
    for (let count = 2; taken.has(fitting.toLowerCase()); count++) {
      const end = ` (${count})`;
      fitting = stem.slice(0, longestSheetName - end.length) + end;
    }
    taken.add(fitting.toLowerCase());
    return fitting;
  });
}

const longestSheetName = 31;

/** New sheets are larger: what was a name is the address of a cell now, and gets a sign in front. */
const fittingName = (name: string): string => (cellAt(name, 0)?.end === name.length ? `_${name}` : name);

/**
 * Texts may run across the border of a record, so they are read through the continuing pieces and
 * not from the body alone.
 */
function readTexts(record: BiffRecord): readonly RichText[] {
  const reader = new ContinuedReader(record);
  // The second number of the head is the count of texts; the first one isn't used.
  const count = u32(reader.bytes(8), 4);
  const texts: RichText[] = [];
  // The list grows as texts are read, so a count that is far too high ends with the data.
  while (texts.length < count && !reader.isAtEnd) {
    const text = tried(() => reader.richText());
    // Behind a text that fails, the start of the next one is unknown. Those before it keep their
    // places.
    if (!text) break;
    texts.push(text);
  }
  return texts;
}

/** The colors that replace the usual ones from number 8 on. */
function readPalette(data: Uint8Array): readonly string[] {
  // At most 56 colors, which are the numbers 8 to 63. Each takes four bytes, of which the first
  // three are used.
  const count = Math.min(u16(data, 0), 56);
  return Array.from({ length: count }, (_, index) =>
    Array.from(stretch(data, 2 + index * 4, 3), byte => byte.toString(16).padStart(2, '0'))
      .join('')
      .toUpperCase(),
  );
}

const ownBook = 0x401;
const addIns = 0x3a01;

/**
 * The marks of the own workbook and of add-ins count only when the body is exactly four bytes
 * long. In a longer body, the same two bytes begin the text of the path.
 */
function readSupBook(data: Uint8Array): OpenLink {
  const [count, kind] = [u16(data, 0), u16(data, 2)];
  // Made anew on each call, because names and values are added to these objects later.
  const open = { path: '', sheets: [], names: [], values: new Map() };
  if (data.length === 4 && kind === ownBook) return { ...open, kind: 'self' };
  if (data.length === 4 && kind === addIns) return { ...open, kind: 'addIn' };
  const { text, end } = longText(data, 2);
  // A link to another program names it before its topic; one to a workbook that was never saved is empty.
  const isOther = count === 0 && text.includes('\x03');
  const sheets: string[] = [];
  // Ends at the count or at the end of the data, whichever comes first, so there can be fewer
  // sheets than announced.
  for (let at = end; sheets.length < count && at < data.length; ) {
    const name = longText(data, at);
    sheets.push(name.text);
    at = name.end;
  }
  return { ...open, kind: isOther ? 'other' : 'book', path: linkedPath(text), sheets };
}

/** Stored paths have signs for their parts: a drive, its root, folders up. */
function linkedPath(stored: string): string {
  // Without the sign 1 in front, nothing is encoded, and only a leading sign 2 is removed.
  if (!stored.startsWith('\x01')) return stored.replace(/^\x02/, '');
  let path = '';
  // Starts behind the leading sign. The signs 1, C, then "dir", 3 and "a.xls" become C:\dir\a.xls.
  // Control characters without a meaning here are dropped.
  for (let at = 1; at < stored.length; at++) {
    const sign = stored[at]!;
    if (sign === '\x01') {
      // Takes the letter behind the sign as well, so it isn't added again as text. An @ stands for
      // a network path, which begins with two backslashes.
      const drive = stored[++at] ?? '';
      path += drive === '@' ? '\\\\' : `${drive}:\\`;
    } else if (sign === '\x02') path += '\\';
    else if (sign === '\x03') path += '\\';
    else if (sign === '\x04') path += '..\\';
    else if (sign === '\x05') {
      // An address of the web with its length in front.
      return stored.slice(at + 2);
    } else if (sign >= ' ') path += sign;
  }
  return path;
}

/**
 * Six bytes for each span behind the count. Their order must stay, since formulas name a span by
 * its place.
 */
function readSpans(data: Uint8Array): readonly SheetSpan[] {
  return Array.from({ length: u16(data, 0) }, (_, index) => ({
    supBook: u16(data, 2 + index * 6),
    first: u16(data, 4 + index * 6),
    last: u16(data, 6 + index * 6),
  }));
}

/**
 * The place in the list is the stored code, so the order must not change: 6 is Print_Area.
 */
const builtInNames = [
  'Consolidate_Area',
  'Auto_Open',
  'Auto_Close',
  'Extract',
  'Database',
  'Criteria',
  'Print_Area',
  'Print_Titles',
  'Recorder',
  'Data_Form',
  'Auto_Activate',
  'Auto_Deactivate',
  'Sheet_Title',
  '_FilterDatabase',
];

/**
 * The text is followed by `length` bytes of formula, and all that remains goes to `rgcb`.
 * `letters` counts characters and not bytes, so the formula can only be found from `end`.
 */
function readName(data: Uint8Array): OldName {
  const flags = u16(data, 0);
  const [letters, length, sheet] = [u8(data, 3), u16(data, 4), u16(data, 8)];
  const { text, end } = flaggedText(data, 14, letters);
  // A built-in name is stored as one character whose code is the place in the list. A code beyond
  // the list gives nothing, and the text is then kept as it is.
  const builtIn = flags & 0x20 ? builtInNames[text.charCodeAt(0)] : undefined;
  return {
    name: builtIn ? `_xlnm.${builtIn}` : text,
    hidden: (flags & 1) !== 0,
    isFunction: (flags & 2) !== 0,
    rgce: stretch(data, end, length),
    rgcb: data.subarray(end + length),
    ...(sheet > 0 && { sheet: sheet - 1 }),
  };
}

/** Its sheet is told by the number of the tab. */
function readView(data: Uint8Array): OldView {
  // `front` is still a tab number here; `book` turns it into a place among the sheets.
  return {
    id: guidText(data, 8),
    name: longText(data, 50).text,
    front: u16(data, 4),
    isPersonal: (u16(data, 46) & 1) !== 0,
  };
}

function readWindow(data: Uint8Array): BookWindow {
  // The stored bit says that tabs are shown, so it is turned round: flags of 0x38 contain 0x20 and
  // give false.
  return {
    hidesTabs: (u16(data, 8) & 0x20) === 0,
    front: u16(data, 10),
    firstTab: u16(data, 12),
    tabRatio: u16(data, 16),
  };
}
