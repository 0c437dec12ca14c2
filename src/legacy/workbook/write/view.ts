// How a sheet is looked at: its window, panes and selection.
import { u8, u16 } from '#legacy/shared/bytes.ts';
import { attributes } from '#legacy/shared/markup.ts';
import type { PartRecords } from '#legacy/workbook/read/sheet-records.ts';
import { sheetRecord } from '#legacy/workbook/records/record-types.ts';
import { cellAddress } from '#xlsx/model/address.ts';
import { rangeOfBytes } from './ranges.ts';

/**
 * The place is the number by which records name a pane. The order also decides which pane
 * `paneMarkup` falls back to.
 */
const paneNames = ['bottomRight', 'topRight', 'bottomLeft', 'topLeft'] as const;

/** The options of the window record, by their bits. */
const option = {
  formulas: 1,
  gridLines: 2,
  headings: 4,
  frozen: 8,
  zeros: 0x10,
  usualGridColor: 0x20,
  rightToLeft: 0x40,
  outline: 0x80,
  selected: 0x200,
  pageBreaks: 0x800,
} as const;

/**
 * Rows and columns count from 0 in the records. Larger ones are held at the last cell of a sheet,
 * row 1,048,576 and column 16,384.
 */
const cell = (row: number, col: number) =>
  cellAddress(Math.min(row, 1_048_575) + 1, Math.min(col, 16_383) + 1);

export function sheetViews(sheet: PartRecords, isFront: boolean): string {
  const window = sheet.data(sheetRecord.window);
  // Without a window record the usual things are shown. The bit for the usual grid color isn't in
  // this default, so the two attributes about that color ask for `window` too.
  const flags = window ? u16(window, 0) : option.gridLines | option.headings | option.zeros | option.outline;
  const has = (bit: number) => (flags & bit) !== 0;
  // For fields at the end of the record, which may be too short to have them; 0 counts as not set.
  const scale = (at: number) =>
    window && window.length >= at + 2 ? u16(window, at) || undefined : undefined;
  const zoom = sheet.data(sheetRecord.zoom);
  // The zoom is a fraction: 3 and 4 give 75 percent. A divisor of 0 gives no zoom, and the result
  // is held between 10 and 400 below.
  const percent = zoom && u16(zoom, 2) > 0 ? Math.round((u16(zoom, 0) * 100) / u16(zoom, 2)) : undefined;
  const [top, left] = window ? [u16(window, 2), u16(window, 4)] : [0, 0];
  const values = attributes({
    showFormulas: has(option.formulas),
    showGridLines: has(option.gridLines) ? undefined : 0,
    showRowColHeaders: has(option.headings) ? undefined : 0,
    showZeros: has(option.zeros) ? undefined : 0,
    rightToLeft: has(option.rightToLeft),
    tabSelected: isFront || has(option.selected),
    showOutlineSymbols: has(option.outline) ? undefined : 0,
    defaultGridColor: !window || has(option.usualGridColor) ? undefined : 0,
    view: has(option.pageBreaks) ? 'pageBreakPreview' : undefined,
    topLeftCell: top > 0 || left > 0 ? cell(top, left) : undefined,
    colorId: window && !has(option.usualGridColor) ? u16(window, 6) & 0x7f : undefined,
    zoomScale: percent !== undefined ? Math.min(Math.max(percent, 10), 400) : undefined,
    zoomScaleNormal: scale(12),
    zoomScaleSheetLayoutView: scale(10),
    workbookViewId: 0,
  });
  // The panes come before the selections, since `selections` keeps just those of panes that exist.
  const pane = paneMarkup(sheet, has(option.frozen), { top, left });
  return `<sheetViews><sheetView${values}>${pane.markup}${selections(sheet, pane.names)}</sheetView></sheetViews>`;
}

interface Pane {
  readonly markup: string;
  /** The panes that there are. */
  readonly names: readonly (typeof paneNames)[number][];
}

/** Of its own first cell, a pane says only what the other panes don't share: the row below a split, the column behind one. */
function paneMarkup(
  sheet: PartRecords,
  isFrozen: boolean,
  window: { readonly top: number; readonly left: number },
): Pane {
  const pane = sheet.data(sheetRecord.pane);
  const [x, y] = pane ? [u16(pane, 0), u16(pane, 2)] : [0, 0];
  // An undivided sheet has the one pane topLeft, whose selection is written without a pane name.
  if (!pane || (x === 0 && y === 0)) return { markup: '', names: ['topLeft'] };
  // Without a split of columns only the left panes remain, without one of rows only the top ones,
  // and with both all four.
  const names = paneNames.filter(name => {
    if (x === 0) return name.endsWith('Left');
    return y > 0 || name.startsWith('top');
  });
  // An active pane that doesn't exist is replaced by the first that does: bottomRight with both
  // splits, bottomLeft with rows alone, topRight with columns alone.
  const active = paneNames[u8(pane, 8)];
  const values = attributes({
    xSplit: x || undefined,
    ySplit: y || undefined,
    topLeftCell: cell(y > 0 ? u16(pane, 4) : window.top, x > 0 ? u16(pane, 6) : window.left),
    activePane: active && names.includes(active) ? active : names[0],
    state: isFrozen ? 'frozen' : undefined,
  });
  return { markup: `<pane${values}/>`, names };
}

export function selections(sheet: PartRecords, panes: Pane['names']): string {
  const found = new Map<string, string>();
  // The first record of a pane wins; later ones for the same pane, and those for panes that aren't
  // there, are passed over.
  for (const { data } of sheet.all(sheetRecord.selection)) {
    const pane = paneNames[u8(data, 0)];
    if (!pane || !panes.includes(pane) || found.has(pane)) continue;
    // Ranges of 6 bytes follow a head of 9, and the stored count is cut to those that fit: 21
    // bytes hold two at most. With none left, the active cell itself is the selection.
    const count = Math.min(u16(data, 7), Math.floor((data.length - 9) / 6));
    const ranges = Array.from({ length: count }, (_, index) => rangeOfBytes(data, 9 + index * 6));
    const values = attributes({
      pane: pane === 'topLeft' ? undefined : pane,
      activeCell: cell(u16(data, 1), u16(data, 3)),
      activeCellId: u16(data, 5) || undefined,
      sqref: ranges.join(' ') || cell(u16(data, 1), u16(data, 3)),
    });
    found.set(pane, `<selection${values}/>`);
  }
  return [...found.values()].join('');
}
