// What stored parts say of a sheet's cells outside of its cell data: rules, validations, links, filters, notes, objects
// and tables. Their places follow inserted and deleted lines; all else stays as it stands.
import { decodeXmlEntities, escapeText } from '#core/xml/entities.ts';
import { attr } from '#core/xml/node.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { shiftFormula } from '#xlsx/formula/rewrite/shift-formula.ts';
import { type Shift, shiftRange, shiftSpan } from '#xlsx/formula/rewrite/shift-range.ts';
import { parseRange, type Range, rangeText } from '#xlsx/model/address.ts';
import type { Sheet, Table } from '#xlsx/model/sheet.ts';

/**
 * Rewrites the places and formulas that stored XML holds about a sheet, by patterns on the text,
 * so that whatever they don't match is written back unchanged. shiftStoredParts goes through the
 * sheet's own part and the comments and drawings related to it; shiftTables does the table parts
 * and also gives the new list of tables. Both take the sheet as it was before the shift and belong
 * in the same step as the move of the cells. This first pattern finds the cell data, which is left
 * out because its formula elements would match as well.
 */
const cellData = /<(?:\w+:)?sheetData[\s>][\s\S]*<\/(?:\w+:)?sheetData>/;
const placed =
  /<(?:\w+:)?(?:conditionalFormatting|dataValidation|hyperlink|autoFilter|sortState|sortCondition|protectedRange|ignoredError|comment|threadedComment)\s[^<>]*>/g;
const placeAttribute = /(\s(?:sqref|ref)=")([^"]*)(")/g;
const placeElement = /(<(?:\w+:)?sqref>)([^<]*)(<\/(?:\w+:)?sqref>)/g;
/**
 * The closing tag must repeat the name of the opening one, prefix included, so that f doesn't end
 * at the tag of another element.
 */
const formulaElement =
  /(<((?:\w+:)?(?:f|formula|formula1|formula2|calculatedColumnFormula))(?:\s[^<>]*)?>)([^<]+)(<\/\2>)/g;

/** Ranges parted by blanks; those whose cells are gone are left out. */
function shiftedRanges(text: string, shift: Shift): string {
  return text
    .split(/\s+/)
    .flatMap(token => {
      // A token that can't be read as a range is kept as it is. So is one that doesn't move, in
      // its own spelling. When row 7 is deleted, "A1:A3 B7" becomes "A1:A3"; if nothing is left
      // the result is empty, which callers take as a sign to keep the old text.
      const range = readRange(token);
      if (!range) return [token];
      const moved = shiftRange(range, shift);
      return moved === range ? [token] : moved ? [rangeText(moved)] : [];
    })
    .join(' ');
}

function readRange(text: string): Range | undefined {
  try {
    return parseRange(text);
  } catch {
    return undefined;
  }
}

/** Call it within the step that moves the cells. */
export function shiftStoredParts(editor: WorkbookEditor, sheet: Sheet, shift: Shift): void {
  const source = editor.book.package;
  const rewrite = (part: string, change: (text: string) => string) => {
    if (!source.has(part)) return;
    const text = new TextDecoder().decode(source.partPeek(part));
    const written = change(text);
    // A part is replaced only if its text has changed.
    if (written !== text) editor.replacePart(part, new TextEncoder().encode(written));
  };
  // A new sheet has no part until it is saved, and so nothing stored to shift.
  if (!source.has(sheet.part)) return;
  const places = (text: string) => shiftedPlaces(text, sheet, shift);
  rewrite(sheet.part, text => {
    const cells = cellData.exec(text);
    // An empty sheetData element that closes itself doesn't match, and then the whole text can be
    // searched.
    if (!cells) return places(text);
    return places(text.slice(0, cells.index)) + cells[0] + places(text.slice(cells.index + cells[0].length));
  });
  // Tables are related to the sheet too, but shiftTables takes care of them.
  for (const { type, target, external } of source.relationships(sheet.part)) {
    if (external) continue;
    if (/\/(?:comments|threadedComment)$/.test(type)) rewrite(target, places);
    else if (type.endsWith('/vmlDrawing')) rewrite(target, text => shiftedNotes(text, shift));
    else if (type.endsWith('/drawing')) rewrite(target, text => shiftedAnchors(text, shift));
  }
}

function shiftedPlaces(text: string, { name }: Sheet, shift: Shift): string {
  return text
    .replace(placed, tag =>
      tag.replace(placeAttribute, (whole, open: string, ranges: string, close: string) => {
        const moved = shiftedRanges(ranges, shift);
        // An element whose cells are all gone keeps a valid place.
        return moved ? open + moved + close : whole;
      }),
    )
    .replace(placeElement, (whole, open: string, ranges: string, close: string) => {
      const moved = shiftedRanges(ranges, shift);
      return moved ? open + moved + close : whole;
    })
    .replace(formulaElement, (whole, open: string, _name, content: string, close: string) => {
      const formula = decodeXmlEntities(content);
      // The formula stands on the sheet that is shifted, so references without a sheet name move
      // too. It is compared in decoded form, and one that doesn't change keeps its own escapes.
      const moved = shiftFormula(formula, name, name, shift);
      return moved === formula ? whole : open + escapeText(moved) + close;
    });
}

/** A line counted from 0, which stays at the edge of what was deleted. */
function shiftedIndex(index: number, { axis, at, count }: Shift): number {
  // shiftSpan counts from 1. With rows 3 to 5 deleted, index 7 is row 8, which becomes row 5 and
  // so index 4. Index 3 lies in the deleted rows and becomes 2, the row that now follows the gap.
  const span = shiftSpan(index + 1, index + 1, { axis, at, count });
  return (span?.[0] ?? at) - 1;
}

function shiftedNotes(text: string, shift: Shift): string {
  // The legacy drawing names the cell of a note in these two elements, counted from 0.
  const element = shift.axis === 'row' ? 'Row' : 'Column';
  return text.replace(
    new RegExp(`(<x:${element}>)\\s*(\\d+)\\s*(</x:${element}>)`, 'g'),
    (_, open: string, index: string, close: string) => open + shiftedIndex(Number(index), shift) + close,
  );
}

const anchor = /<((?:\w+:)?(?:twoCellAnchor|oneCellAnchor))(\s[^<>]*)?>[\s\S]*?<\/\1>/g;

function shiftedAnchors(text: string, shift: Shift): string {
  const element = shift.axis === 'row' ? 'row' : 'col';
  const marker = new RegExp(`(<(?:\\w+:)?${element}>)\\s*(\\d+)\\s*(</(?:\\w+:)?${element}>)`, 'g');
  return text.replace(anchor, (whole, _name, attributes = '') => {
    // An object that is set not to move with cells keeps its anchor.
    if (/editAs="absolute"/.test(attributes)) return whole;
    // Both ends of a two-cell anchor are shifted, each for itself, so lines inserted between them
    // stretch the object.
    return whole.replace(
      marker,
      (_, open: string, index: string, close: string) => open + shiftedIndex(Number(index), shift) + close,
    );
  });
}

/** The sheet's tables at their new places; columns that are inserted into one get names, deleted ones go. */
export function shiftTables(editor: WorkbookEditor, sheet: Sheet, shift: Shift): readonly Table[] {
  return sheet.tables.flatMap(table => {
    const range = shiftRange(table.range, shift);
    // shiftRange gives back the same range if nothing moves, and then the table and its part stay
    // untouched.
    if (range === table.range) return [table];
    if (!range) return [];
    const columns = shift.axis === 'column' ? shiftedColumns(table, range, shift) : table.columns;
    const source = editor.book.package;
    if (source.has(table.part)) {
      const text = new TextDecoder().decode(source.partPeek(table.part));
      const written = writtenTable(
        text,
        range,
        columns,
        attr(source.xml(table.part), 'totalsRowCount') === '1',
      );
      editor.replacePart(table.part, new TextEncoder().encode(written));
    }
    return [{ ...table, range, columns }];
  });
}

function shiftedColumns(table: Table, range: Range, { at, count }: Shift): readonly string[] {
  const place = at - table.range.left;
  // The width is the same, so the table has moved as a whole or not at all, and its names stay.
  if (range.right - range.left + 1 === table.columns.length) return table.columns;
  if (count < 0) {
    // Deletion may begin left of the table. For a table from column 3 and columns 2 to 4 deleted,
    // place is -1, from is 0 and -1 + 3 - 0 = 2 names go.
    const from = Math.max(place, 0);
    return table.columns.toSpliced(from, place - count - from);
  }
  const taken = new Set(table.columns.map(name => name.toLowerCase()));
  const added: string[] = [];
  // Names in a table must differ regardless of case, so numbers that are taken are passed over.
  for (let number = 1; added.length < count; number++) {
    const name = `Column${number}`;
    if (!taken.has(name.toLowerCase())) added.push(name);
  }
  return table.columns.toSpliced(place, 0, ...added);
}

const columnElement = /<((?:\w+:)?tableColumn)\b(?:[^<>]*\/>|[^<>]*>[\s\S]*?<\/\1>)/g;

function writtenTable(text: string, range: Range, names: readonly string[], hasTotals: boolean): string {
  // The filter doesn't cover the totals row: a table down to row 10 with totals is filtered down
  // to row 9.
  const filtered = hasTotals ? { ...range, bottom: range.bottom - 1 } : range;
  const stored = new Map<string, string>();
  let largest = 0;
  for (const [element] of text.matchAll(columnElement)) {
    const name = decodeXmlEntities(/\sname="([^"]*)"/.exec(element)?.[1] ?? '');
    // Columns that stay keep their whole element, with its id and any formula in it; names are
    // matched without regard to case.
    stored.set(name.toLowerCase(), element);
    largest = Math.max(largest, Number(/\sid="(\d+)"/.exec(element)?.[1] ?? 0));
  }
  // Ids of new columns go on from the largest in the part, so none is used twice.
  const columns = names.map(
    name => stored.get(name.toLowerCase()) ?? `<tableColumn id="${++largest}" name="${escapeText(name)}"/>`,
  );
  return text
    .replace(/(<(?:\w+:)?table\s[^<>]*?\sref=")[^"]*/, `$1${rangeText(range)}`)
    .replace(/(<(?:\w+:)?autoFilter\s[^<>]*?ref=")[^"]*/, `$1${rangeText(filtered)}`)
    .replace(
      /(<(?:\w+:)?tableColumns)[^<>]*>[\s\S]*?(<\/(?:\w+:)?tableColumns>)/,
      (_, open: string, close: string) => `${open} count="${names.length}">${columns.join('')}${close}`,
    );
}
