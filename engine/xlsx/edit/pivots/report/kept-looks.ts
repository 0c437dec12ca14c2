// The looks that people gave cells of a PivotTable. They belong to what a cell shows, not to its place: sorted, filtered
// or refreshed, the report takes them along, and what comes instead looks as the report itself says.
import { booleanAttr } from '#core/xml/node.ts';
import { applyStylePatch, patchedFormat } from '#xlsx/edit/cells/looks/style-patch.ts';
import { patchBetween } from '#xlsx/edit/data/formats/look-changes.ts';
import type { WorkbookStep } from '#xlsx/edit/workbook-step.ts';
import type { Position } from '#xlsx/model/address.ts';
import { blankCell, inheritedStyle } from '#xlsx/model/blank-cell.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { CellStyle, StylePatch } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { type CellNames, cellNames } from '#xlsx/pivots/data/cell-names.ts';
import { type PivotLayout, pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { cacheOf, definitionOf, formatCode } from '#xlsx/pivots/reports.ts';
import { type ChangedLook, RememberedLooks, rememberLooks } from './remembered-looks.ts';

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
  /** What the definition remembers of a cell that comes back. */
  readonly patch?: StylePatch;
}

export class KeptLooks {
  readonly #cells = new Map<string, KeptLook>();
  /** The cells that were there: whatever the definition says of them, they look as they did. */
  readonly #seen = new Set<string>();
  readonly #book: Workbook;
  readonly #layout: PivotLayout | undefined;
  /** Looks of which the definition says nothing yet, such as those from other programs. */
  readonly #untold: ChangedLook[] = [];

  /** The report as it is in that version. */
  constructor(book: Workbook, sheet: Sheet, part: string) {
    this.#book = book;
    this.#layout = pivotLayouts(book, sheet).find(each => each.part === part);
    if (!this.#layout) return;
    const names = cellNames(this.#layout);
    const remembered = new RememberedLooks(book, this.#layout);
    const chosen = lookReader(book, sheet, part, names);
    const untold = untoldChange(book, sheet);
    sheet.cells.forEachIn(names.area, cell => {
      const { row, column } = cell;
      const look = chosen(cell);
      const name = look || !remembered.isEmpty ? names.nameAt(row, column) : '';
      if (!remembered.isEmpty) this.#seen.add(name);
      if (look) {
        this.#cells.set(name, look);
        const patch = untold(cell, look, remembered.at(row, column));
        if (patch) this.#untold.push({ row, column, patch });
      }
    });
  }

  /** How the cells of the new layout look; nothing where nobody chose anything. Call it within a step. */
  in(step: WorkbookStep, layout: PivotLayout): LookOfCell | undefined {
    if (this.#layout && this.#untold.length > 0)
      rememberLooks(step, { book: this.#book, layout: this.#layout }, this.#untold, layout);
    const remembered = new RememberedLooks(step.book, layout);
    if (this.#cells.size === 0 && remembered.isEmpty) return undefined;
    const names = cellNames(layout);
    return (row, column) => {
      const name = names.nameAt(row, column);
      const own = this.#cells.get(name);
      if (own || this.#seen.has(name)) return own;
      const patch = remembered.at(row, column);
      return patch && { patch };
    };
  }
}

export type LookOfCell = (row: number, column: number) => KeptLook | undefined;

/** What the definition doesn't say yet of the look that somebody chose; `remembered` is what it says. */
function untoldChange(book: Workbook, sheet: Sheet) {
  const { formats } = sheet.cells.tables;
  const nothing = {};
  const known = new Map<StylePatch, Map<string, StylePatch | undefined>>();
  return (
    { row, column, style, styleIndex }: Cell,
    look: KeptLook | undefined,
    remembered: StylePatch = nothing,
  ): StylePatch | undefined => {
    const base = inheritedStyle(sheet, row, column);
    const isAligned = look?.isAligned === true || isAligning(remembered);
    const isFormatted = look?.numberFormat !== undefined || remembered.numberFormat !== undefined;
    const key = [styleIndex, base, isAligned, isFormatted].join();
    const patches = known.get(remembered) ?? known.set(remembered, new Map()).get(remembered)!;
    if (!patches.has(key)) {
      const told = applyStylePatch(formats.style(base), remembered, book.theme);
      const { numberFormat, numberFormatBuiltin, horizontal, indent, ...rest } =
        patchBetween(told, style) ?? {};
      const patch: StylePatch = {
        ...rest,
        ...(isFormatted && numberFormat !== undefined && { numberFormat }),
        ...(isAligned && horizontal !== undefined && { horizontal }),
        ...(isAligned && indent !== undefined && { indent }),
      };
      patches.set(key, Object.keys(patch).length > 0 ? patch : undefined);
    }
    return patches.get(key);
  };
}

const isAligning = ({ horizontal }: StylePatch) => horizontal !== undefined && horizontal !== 'general';

/** Somebody gave cells of a report another look: its definition takes note. Call it within a step. */
export function noteNewLooks(
  step: WorkbookStep,
  ref: SheetRef,
  part: string,
  cells: Iterable<Position>,
): void {
  const sheet = step.sheet(ref);
  const { book } = step;
  const layout = pivotLayouts(book, sheet).find(each => each.part === part);
  const keepsFormats = booleanAttr(book.package.xml(part), 'preserveFormatting') ?? true;
  if (!layout || !keepsFormats || !book.package.related(part, 'pivotCacheDefinition')) return;
  const remembered = new RememberedLooks(book, layout);
  const chosen = lookReader(book, sheet, part, cellNames(layout));
  const untold = untoldChange(book, sheet);
  const looks: ChangedLook[] = [];
  for (const { row, column } of cells) {
    const cell = sheet.cells.at(row, column) ?? blankCell(sheet, row, column);
    const patch = untold(cell, chosen(cell), remembered.at(row, column));
    if (patch) looks.push({ row, column, patch });
  }
  if (looks.length > 0) rememberLooks(step, { book, layout }, looks);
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
  return ({ row, column, style, styleIndex }: Cell): KeptLook | undefined => {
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
    if (look.isAligned) return { ...look, styleIndex };
    return Object.keys(look).length > 0 ? look : undefined;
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
  const before = kept.styleIndex ?? base;
  const from = kept.patch ? patchedFormat(formats, before, kept.patch, theme) : before;
  const style = formats.style(from);
  const isKept = kept.numberFormat?.insteadOf.has(numberFormat ?? 'General');
  const given = isKept ? kept.numberFormat!.code : (numberFormat ?? formats.style(base).numberFormat);
  const code = kept.patch?.numberFormat ?? given;
  const isChosen = kept.isAligned || (kept.patch && isAligning(kept.patch));
  const isAligned = isChosen || (style.horizontal === horizontal && style.indent === indent);
  const patch = {
    ...(code !== style.numberFormat && { numberFormat: code }),
    ...(!isAligned && { horizontal, indent }),
    ...((style.pivotButton === true) !== hasButton && { pivotButton: hasButton }),
  };
  return Object.keys(patch).length > 0 ? patchedFormat(formats, from, patch, theme) : from;
}
