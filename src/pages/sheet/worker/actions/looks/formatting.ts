// Changes of how the selected cells look.
import { canonicalNumberFormat } from '#formats/number-format/stored-code.ts';
import { type Done, longChange } from '#pages/sheet/worker/session/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import { tr } from '#types/tr.ts';
import { formatCell } from '#xlsx/display/cell-text.ts';
import { cellOrBlank, clearingContents } from '#xlsx/edit/cells/enter.ts';
import { formatRange, formattingRange } from '#xlsx/edit/cells/looks/format.ts';
import { type MergeKind, mergeCells, unmergeCells } from '#xlsx/edit/cells/merge.ts';
import { clearCells, clearFormats } from '#xlsx/edit/clipboard/empty-cells.ts';
import { customNumberFormats, deleteNumberFormat } from '#xlsx/edit/data/formats/custom-number-formats.ts';
import { commonRange, lastColumn, lastRow, type Range } from '#xlsx/model/address.ts';
import { shownRanges } from '#xlsx/model/shown-ranges.ts';
import type { BorderLine, ColorChoice, StylePatch } from '#xlsx/model/style.ts';

const formatting = () => ({ doing: tr('Formatting…'), step: tr('Format Cells') });

/** Rows that a filter left out keep their look. */
export function format(session: SheetSession, patch: StylePatch): Done {
  const { editor, sheet, selection } = session;
  const stored = asStored(patch);
  return longChange(session, formatting(), function* () {
    for (const range of shownRanges(sheet, selection.ranges)) {
      yield* formattingRange(editor, sheet, range, stored);
    }
  });
}

/** A number format is typed as people read it; other programs expect its signs escaped. */
function asStored(patch: StylePatch): StylePatch {
  const format = patch.numberFormat ? canonicalNumberFormat(patch.numberFormat) : undefined;
  return format && 'code' in format ? { ...patch, numberFormat: format.code } : patch;
}

export type BorderPreset =
  | 'none'
  | 'all'
  | 'outside'
  | 'top'
  | 'bottom'
  | 'left'
  | 'right'
  | 'thickOutside'
  | 'topBottom'
  | 'doubleBottom';

interface Line {
  readonly line: BorderLine;
  readonly color?: ColorChoice;
}

/** The side that faces away from a range's edge belongs to the cells within. */
export function drawBorders(session: SheetSession, preset: BorderPreset, color?: ColorChoice): Done {
  const { editor, sheet } = session;
  const thin: Line = { line: 'thin', ...(color && { color }) };
  return longChange(session, { doing: tr('Formatting…'), step: tr('Borders') }, function* () {
    for (const range of session.selection.ranges) {
      const edge = (side: 'top' | 'bottom' | 'left' | 'right', line: Line) =>
        formatRange(editor, sheet, edgeOf(range, side), { borders: { [side]: line } });
      const outside = (line: Line) => {
        for (const side of ['top', 'bottom', 'left', 'right'] as const) edge(side, line);
      };
      switch (preset) {
        case 'none':
          yield* formattingRange(editor, sheet, range, {
            borders: { left: null, right: null, top: null, bottom: null, diagonal: null },
          });
          clearNeighbors(session, range);
          break;
        case 'all':
          yield* formattingRange(editor, sheet, range, {
            borders: { left: thin, right: thin, top: thin, bottom: thin },
          });
          break;
        case 'outside':
          outside(thin);
          break;
        case 'thickOutside':
          outside({ ...thin, line: 'medium' });
          break;
        case 'topBottom':
          edge('top', thin);
          edge('bottom', thin);
          break;
        case 'doubleBottom':
          edge('bottom', { ...thin, line: 'double' });
          break;
        default:
          edge(preset, thin);
      }
    }
  });
}

export type BoxSide =
  | 'top'
  | 'bottom'
  | 'left'
  | 'right'
  /** The lines between the cells. */
  | 'horizontal'
  | 'vertical'
  | 'diagonalUp'
  | 'diagonalDown';

/** Lines of an area; null takes one away, and what isn't named stays. */
export type BorderBox = { readonly [side in BoxSide]?: Line | null };

/** All that the dialog for cells changes, as one step. */
export function formatSelection(session: SheetSession, patch: StylePatch, box: BorderBox): Done {
  const { editor, sheet, selection } = session;
  return longChange(session, formatting(), function* () {
    for (const range of shownRanges(sheet, selection.ranges)) {
      if (Object.keys(patch).length > 0) yield* formattingRange(editor, sheet, range, patch);
    }
    for (const range of selection.ranges) {
      if (Object.keys(box).length > 0) frameCells(session, range, box);
    }
  });
}

function frameCells(session: SheetSession, range: Range, box: BorderBox): void {
  const { editor, sheet } = session;
  const { top, left, bottom, right } = range;
  const put = (area: Range, borders: NonNullable<StylePatch['borders']>) =>
    formatRange(editor, sheet, area, { borders });
  const { horizontal, vertical, diagonalUp, diagonalDown } = box;
  // Both neighbors carry the line between them, so that neither hides it. An area that ends with the sheet stays one
  // that does: its last line gets its own border below.
  if (horizontal !== undefined && bottom > top) {
    put({ ...range, bottom: bottom === lastRow ? bottom : bottom - 1 }, { bottom: horizontal });
    put({ ...range, top: top + 1 }, { top: horizontal });
  }
  if (vertical !== undefined && right > left) {
    put({ ...range, right: right === lastColumn ? right : right - 1 }, { right: vertical });
    put({ ...range, left: left + 1 }, { left: vertical });
  }
  if (diagonalUp !== undefined || diagonalDown !== undefined) {
    put(range, {
      diagonal: diagonalUp ?? diagonalDown ?? null,
      ...(diagonalUp !== undefined && { diagonalUp: diagonalUp !== null }),
      ...(diagonalDown !== undefined && { diagonalDown: diagonalDown !== null }),
    });
  }
  const edges = ['top', 'bottom', 'left', 'right'] as const;
  for (const side of edges) {
    const line = box[side];
    if (line !== undefined) put(edgeOf(range, side), { [side]: line });
  }
  if (edges.some(side => box[side] === null))
    clearNeighbors(
      session,
      range,
      edges.filter(side => box[side] === null),
    );
}

/** How the active cell would look with each of the codes. */
export function sampleTexts(session: SheetSession, codes: readonly string[]): readonly string[] {
  const { editor, sheet, book, options, selection } = session;
  const cell = cellOrBlank(editor, sheet, selection.active.row, selection.active.column);
  const value = cell.value === null ? 1234.5 : cell.value;
  const look = { date1904: book.date1904, locale: options.locale };
  return codes.map(numberFormat => {
    const style = { ...cell.style, numberFormat, builtinNumberFormat: undefined };
    return formatCell({ ...cell, value, style }, look);
  });
}

export const customFormats = ({ book }: SheetSession): readonly string[] => customNumberFormats(book);

export function deleteFormat(session: SheetSession, code: string): boolean {
  return deleteNumberFormat(session.editor, code);
}

function edgeOf({ top, left, bottom, right }: Range, side: 'top' | 'bottom' | 'left' | 'right'): Range {
  if (side === 'top') return { top, left, bottom: top, right };
  if (side === 'bottom') return { top: bottom, left, bottom, right };
  return side === 'left' ? { top, left, bottom, right: left } : { top, left: right, bottom, right };
}

/** The lines that the cells around a range draw towards it. */
function clearNeighbors(
  { editor, sheet }: SheetSession,
  { top, left, bottom, right }: Range,
  wanted: readonly ('top' | 'bottom' | 'left' | 'right')[] = ['top', 'bottom', 'left', 'right'],
): void {
  const opposite = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' } as const;
  const facing = wanted.map(side => opposite[side]);
  const sides = [
    [top > 1, { top: top - 1, bottom: top - 1, left, right }, 'bottom'],
    [bottom < lastRow, { top: bottom + 1, bottom: bottom + 1, left, right }, 'top'],
    [left > 1, { top, bottom, left: left - 1, right: left - 1 }, 'right'],
    [right < lastColumn, { top, bottom, left: right + 1, right: right + 1 }, 'left'],
  ] as const;
  for (const [isInside, range, side] of sides) {
    if (!facing.includes(side)) continue;
    const used =
      isInside && commonRange(range, { top: 1, left: 1, bottom: sheet.cells.rowsEnd, right: lastColumn });
    if (!used) continue;
    let has = false;
    editor.sheet(sheet).cells.forEachIn(used, cell => {
      has ||= cell.style.borders[side] !== undefined;
    });
    if (has) formatRange(editor, sheet, used, { borders: { [side]: null } });
  }
}

export type Clearing = 'all' | 'contents' | 'formats';

export function clear(session: SheetSession, what: Clearing): Done {
  const { editor, sheet, selection } = session;
  const step = what === 'formats' ? tr('Clear Formats') : tr('Clear');
  return longChange(session, { doing: tr('Clearing…'), step }, function* () {
    for (const range of shownRanges(sheet, selection.ranges)) {
      if (what !== 'formats') yield* clearingContents(editor, sheet, range);
      if (what === 'formats') clearFormats(editor, sheet, range);
      if (what === 'all') clearCells(editor, sheet, range);
    }
  });
}

/** Whether merging takes content away: of each merged area only one cell keeps it. */
export function mergeLoses({ sheet, selection }: SheetSession, kind: MergeKind): boolean {
  return selection.ranges.some(range => {
    const perArea = new Map<number, number>();
    sheet.cells.forEachValue(range, (row, _column, value) => {
      const area = kind === 'across' ? row : 0;
      if (value !== null && value !== '') perArea.set(area, (perArea.get(area) ?? 0) + 1);
    });
    return [...perArea.values()].some(count => count > 1);
  });
}

export function merge(session: SheetSession, kind: MergeKind | 'unmerge'): void {
  const { editor, sheet, selection } = session;
  session.change(kind === 'unmerge' ? tr('Unmerge Cells') : tr('Merge Cells'), () => {
    if (kind === 'unmerge') unmergeCells(editor, sheet, selection.ranges);
    else mergeCells(editor, sheet, selection.ranges, kind);
  });
}

/** More decimals, or fewer, by the active cell's format. */
export function changeDecimals(session: SheetSession, by: 1 | -1): void {
  const { row, column } = session.selection.active;
  const cell = cellOrBlank(session.editor, session.sheet, row, column);
  format(session, { numberFormat: withDecimals(cell.style.numberFormat, cell.value, by) });
}

function withDecimals(code: string, value: unknown, by: 1 | -1): string {
  if (code === 'General' || code === '@') {
    const shown = typeof value === 'number' ? (/\.(\d+)$/.exec(String(value))?.[1].length ?? 0) : 0;
    const places = Math.min(Math.max(shown + by, 0), 30);
    return places > 0 ? `0.${'0'.repeat(places)}` : '0';
  }
  // The digits of each section's number; what stands in quotes or brackets isn't one.
  return code.replace(/"[^"]*"|\\.|\[[^\]]*\]|[#0?,]*[0?#](?:\.[0?#]+)?/g, part => {
    if (!/^[#0?,.]+$/.test(part)) return part;
    const [whole, decimals = ''] = part.split('.');
    const places = by > 0 ? `${decimals}0` : decimals.slice(0, -1);
    return places ? `${whole}.${places}` : whole;
  });
}
