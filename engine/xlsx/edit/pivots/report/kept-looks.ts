// The looks that people gave cells of a PivotTable. They belong to what a cell shows, not to its place: sorted, filtered
// or refreshed, the report takes them along, and what comes instead looks as the report itself says.
import { patchedFormat } from '#xlsx/edit/cells/looks/style-patch.ts';
import { inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type CellNames, cellNames } from '#xlsx/pivots/data/cell-names.ts';
import { pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { cacheOf, definitionOf, formatCode } from '#xlsx/pivots/reports.ts';

/** What the report itself says of a cell's look. */
export interface GivenLook {
  readonly numberFormat?: string;
  readonly horizontal: 'general' | 'left';
  readonly indent: number;
  readonly hasButton: boolean;
}

/** Only what somebody chose. */
export interface KeptLook {
  /** It has the font, fill and all else but the number format and alignment. */
  readonly styleIndex?: number;
  /** It holds as long as the report gives none that is new. */
  readonly numberFormat?: { readonly code: string; readonly insteadOf: ReadonlySet<string> };
  readonly isAligned?: true;
}

export function namesOfReport(book: Workbook, sheet: Sheet, part: string): CellNames | undefined {
  const layout = pivotLayouts(book, sheet).find(each => each.part === part);
  return layout && cellNames(layout);
}

export class KeptLooks {
  readonly #cells = new Map<string, KeptLook>();
  /** The number format that somebody chose for all results of a value field: new ones get it, too. */
  readonly #formats = new Map<string, KeptLook['numberFormat']>();
  /** A font or fill that all of the report has. */
  readonly #common: Pick<KeptLook, 'styleIndex'> = {};

  /** The report as it is in that version. */
  constructor(book: Workbook, sheet: Sheet, part: string) {
    const names = namesOfReport(book, sheet, part);
    if (!names) return;
    const chosen = lookReader(book, sheet, part, names);
    const looks = new Map<string, number | undefined>();
    sheet.cells.forEachIn(names.area, cell => {
      const { look, rest } = chosen(cell);
      if (look) this.#cells.set(names.nameAt(cell.row, cell.column), look);
      if (isBlank(cell)) return;
      looks.set(rest, look?.styleIndex);
      const group = names.groupAt(cell.row, cell.column);
      const format = look?.numberFormat;
      const isShared = !this.#formats.has(group) || this.#formats.get(group)?.code === format?.code;
      this.#formats.set(group, isShared ? format : undefined);
    });
    const [only] = looks.values();
    if (looks.size === 1 && only !== undefined) this.#common = { styleIndex: only };
  }

  get isEmpty(): boolean {
    return this.#cells.size === 0;
  }

  /** By the names of the new layout; a cell that wasn't there before takes what others have in common. */
  at(names: CellNames, row: number, column: number): KeptLook | undefined {
    const own = this.#cells.get(names.nameAt(row, column));
    if (own) return own;
    const numberFormat = this.#formats.get(names.groupAt(row, column));
    return { ...this.#common, ...(numberFormat && { numberFormat }) };
  }

  /** Only what somebody chose for that very cell. */
  ownAt(names: CellNames, row: number, column: number): KeptLook | undefined {
    return this.#cells.get(names.nameAt(row, column));
  }
}

/** Tells what somebody chose of a cell's look: nothing where it is just as the report gave it. */
function lookReader(book: Workbook, sheet: Sheet, part: string, names: CellNames) {
  const { formats } = sheet.cells.tables;
  const { fields, values, rows, columns, pages } = definitionOf(book, part);
  const cache = cacheOf(book, book.package.related(part, 'pivotCacheDefinition')!);
  const ofLabels = [...rows, ...columns, ...pages.map(({ field }) => field)].map(
    at => fields[at]?.numberFormat ?? cache.fields[at]?.numberFormat ?? 0,
  );
  const labels = new Set(['General', ...ofLabels.map(id => formatCode(book, id))]);
  const results = values.map(({ numberFormat = 0 }) => new Set([formatCode(book, numberFormat)]));
  const known = new Map<number, string>();
  const restOf = (index: number) =>
    known.get(index) ?? known.set(index, restOfLook(formats.style(index))).get(index)!;
  return ({ row, column, style, styleIndex }: Cell) => {
    const value = names.valueAt(row, column);
    const insteadOf = value === undefined ? labels : (results[value] ?? labels);
    const { numberFormat: code, horizontal } = style;
    const rest = restOf(styleIndex);
    const inherited = inheritedStyle(sheet, row, column);
    const isGiven =
      code === formats.style(inherited).numberFormat || (code !== 'General' && insteadOf.has(code));
    const look: KeptLook = {
      ...(!isGiven && { numberFormat: { code, insteadOf } }),
      ...(horizontal !== 'general' && (value !== undefined || horizontal !== 'left') && { isAligned: true }),
      ...(rest !== restOf(inherited) && { styleIndex }),
    };
    if (look.isAligned) return { look: { ...look, styleIndex }, rest };
    return { look: Object.keys(look).length > 0 ? look : undefined, rest };
  };
}

function restOfLook({
  numberFormat,
  builtinNumberFormat,
  horizontal,
  indent,
  pivotButton,
  ...rest
}: CellStyle): string {
  return JSON.stringify(rest);
}

/** The format of a cell that looks as the report says, but for what somebody chose; `base` is what it has without both. */
export function reportStyle(
  { formats, theme }: Workbook,
  base: number,
  { numberFormat, horizontal, indent, hasButton }: GivenLook,
  kept: KeptLook = {},
): number {
  const from = kept.styleIndex ?? base;
  const style = formats.style(from);
  const isKept = kept.numberFormat?.insteadOf.has(numberFormat ?? 'General');
  const code = isKept ? kept.numberFormat!.code : (numberFormat ?? formats.style(base).numberFormat);
  const isAligned = kept.isAligned || (style.horizontal === horizontal && style.indent === indent);
  const patch = {
    ...(code !== style.numberFormat && { numberFormat: code }),
    ...(!isAligned && { horizontal, indent }),
    ...((style.pivotButton === true) !== hasButton && { pivotButton: hasButton }),
  };
  return Object.keys(patch).length > 0 ? patchedFormat(formats, from, patch, theme) : from;
}
