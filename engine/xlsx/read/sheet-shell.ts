// What a worksheet's part says around its cells: view, default sizes, columns, merges.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, attrIfAny, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { cellDataIn } from '#xlsx/markup/cell-data.ts';
import { lastColumn, lastRow, type Position, positionIn } from '#xlsx/model/address.ts';
import { LineMap, type LineRun } from '#xlsx/model/line-map.ts';
import type { FrozenPanes, Sheet, SheetView, ViewMode } from '#xlsx/model/sheet.ts';
import { hasFilterCriteria } from './filter-criteria.ts';
import { readSheetProtection } from './protection.ts';
import { rangesIn } from './ranges.ts';

/** Where the content of `sheetData` lies in the bytes of a worksheet, and the rest as a tree with it left empty. */
export interface SplitSheet {
  /**
   * The tree of everything around the cells. Its `sheetData` is there but empty, so rows must be
   * read from the bytes and never looked for here.
   */
  readonly shell: XmlNode;
  /**
   * Offset of the first byte of the content, as `subarray` counts. It is 0, like `dataEnd`, when
   * the sheet has no `sheetData`, which makes an empty range.
   */
  readonly dataStart: number;
  /**
   * Offset just past the content, so the bytes from `dataStart` up to but not including this one
   * belong to the cells.
   */
  readonly dataEnd: number;
}

/**
 * Each call decodes a complete piece without the `stream` option, so nothing carries over and one
 * decoder can serve all sheets.
 */
const decoder = new TextDecoder();

/** Splits a worksheet's bytes around its cells. A sheet without `sheetData` has none. */
export function splitSheet(bytes: Uint8Array): SplitSheet {
  const data = cellDataIn(bytes);
  if (!data) return { shell: parseXmlText(decoder.decode(bytes)), dataStart: 0, dataEnd: 0 };
  // Both cuts lie at tags, so no character is split between the two pieces. Only the surroundings
  // become text: with content from byte 900 to 50,000 in a part of 51,000 bytes, 1,900 bytes are
  // decoded and parsed.
  const shell = decoder.decode(bytes.subarray(0, data.from)) + decoder.decode(bytes.subarray(data.to));
  return { shell: parseXmlText(shell), dataStart: data.from, dataEnd: data.to };
}

/** What a worksheet's part says around its cells, read once for each version; nothing without such a part. */
export function storedShell(source: OfficePackage, part: string): XmlNode | undefined {
  // A sheet may have no part in the package, and asking for its version or bytes is avoided then.
  const version = source.has(part) ? source.partVersion(part) : undefined;
  return version && shellOf(version, source, part);
}

/**
 * The body doesn't use the version. It is a parameter so that the result is remembered by it, and
 * a changed part is parsed anew.
 */
const shellOf = remembered(
  (_version: object, source: OfficePackage, part: string): XmlNode => splitSheet(source.partPeek(part)).shell,
);

export type SheetShell = Pick<
  Sheet,
  | 'merges'
  | 'view'
  | 'protection'
  | 'defaultColumnWidth'
  | 'baseColumnWidth'
  | 'defaultRowHeight'
  | 'rowsHiddenByDefault'
  | 'defaultHeightIsChosen'
  | 'filtered'
  | 'columnWidths'
  | 'fittedColumns'
  | 'hiddenColumns'
  | 'columnStyles'
  | 'columnOutline'
  | 'collapsedColumns'
  | 'outlineSettings'
>;

/**
 * Works on the tree alone and never touches cells, so it takes the shell of `splitSheet` as it is.
 * Missing elements give defaults: 8 for the base column width, 15 for the row height, summaries
 * below and to the right. A missing default column width stays undefined, so callers can tell it
 * from a stored one.
 */
export function readSheetShell(root: XmlNode): SheetShell {
  const properties = child(root, 'sheetPr');
  const format = child(root, 'sheetFormatPr');
  const outline = child(properties, 'outlinePr');
  return {
    merges: children(child(root, 'mergeCells'), 'mergeCell').flatMap(each => rangesIn(attr(each, 'ref'))),
    view: readView(children(child(root, 'sheetViews'), 'sheetView')[0]),
    protection: readSheetProtection(root),
    defaultColumnWidth: numberAttr(format, 'defaultColWidth'),
    baseColumnWidth: numberAttr(format, 'baseColWidth', 8),
    defaultRowHeight: numberAttr(format, 'defaultRowHeight', 15),
    rowsHiddenByDefault: booleanAttr(format, 'zeroHeight') ?? false,
    defaultHeightIsChosen: booleanAttr(format, 'customHeight') ?? false,
    filtered: booleanAttr(properties, 'filterMode') === true || hasFilterCriteria(root),
    ...readColumns(children(child(root, 'cols'), 'col')),
    outlineSettings: {
      summaryBelow: booleanAttr(outline, 'summaryBelow') ?? true,
      summaryRight: booleanAttr(outline, 'summaryRight') ?? true,
    },
  };
}

/**
 * The view of a sheet that stores none, and the source of single fallbacks in `readView`. All such
 * sheets share this one object, so it must not be changed in place.
 */
export const plainView: SheetView = {
  showFormulas: false,
  showGridlines: true,
  showHeadings: true,
  showZeros: true,
  showOutline: true,
  rightToLeft: false,
  mode: 'normal',
  zoom: 100,
  zooms: {},
  topLeft: { row: 1, column: 1 },
  activeCell: { row: 1, column: 1 },
  selection: [{ top: 1, left: 1, bottom: 1, right: 1 }],
};

/** The attribute that keeps the zoom of each way of looking at a sheet. */
export const zoomNames: Readonly<Record<ViewMode, string>> = {
  normal: 'zoomScaleNormal',
  pageLayout: 'zoomScalePageLayoutView',
  pageBreakPreview: 'zoomScaleSheetLayoutView',
};

const zoomIn = (node: XmlNode, name: string): number | undefined => {
  const percent = numberAttr(node, name);
  // Zero counts as not stored, like a missing attribute; other values are brought into 10 to 400.
  // So 5 becomes 10, 900 becomes 400, and 0 leaves the choice to the caller.
  return percent ? Math.min(Math.max(percent, 10), 400) : undefined;
};

function readView(node: XmlNode | undefined): SheetView {
  if (!node) return plainView;
  const pane = child(node, 'pane');
  // A pane without a state is a split one. Without any pane the state is `split` too, but both
  // distances are 0, so neither `frozen` nor `split` is set below.
  const state = attr(pane, 'state', 'split');
  const topLeft = positionIn(attrIfAny(node, 'topLeftCell')) ?? plainView.topLeft;
  const paneTopLeft = positionIn(attrIfAny(pane, 'topLeftCell'));
  // For frozen panes these two are counts of columns and rows; for a split they are passed on just
  // as stored.
  const x = numberAttr(pane, 'xSplit', 0);
  const y = numberAttr(pane, 'ySplit', 0);
  const active = attr(pane, 'activePane', 'topLeft');
  const selections = children(node, 'selection');
  // Both sides of the comparison default to `topLeft`, so a sheet without panes finds its plain
  // selection. If no selection belongs to the active pane, the first one stands in, and without
  // any the active cell becomes A1.
  const selection = selections.find(each => attr(each, 'pane', 'topLeft') === active) ?? selections[0];
  const activeCell = positionIn(attrIfAny(selection, 'activeCell')) ?? plainView.activeCell;
  const view = attr(node, 'view');
  // An unknown way of looking at the sheet counts as the normal one.
  const mode = view === 'pageLayout' || view === 'pageBreakPreview' ? view : 'normal';
  // May come out empty; the active cell is then selected by itself, so `selection` always holds at
  // least one range.
  const selected = rangesIn(attr(selection, 'sqref'));
  return {
    frozen: state === 'split' ? undefined : frozenPanes(x, y, topLeft),
    split: state === 'split' && (x > 0 || y > 0) ? { x, y } : undefined,
    showFormulas: booleanAttr(node, 'showFormulas') ?? false,
    showGridlines: booleanAttr(node, 'showGridLines') ?? true,
    showHeadings: booleanAttr(node, 'showRowColHeaders') ?? true,
    showZeros: booleanAttr(node, 'showZeros') ?? true,
    showOutline: booleanAttr(node, 'showOutlineSymbols') ?? true,
    rightToLeft: booleanAttr(node, 'rightToLeft') ?? false,
    mode,
    zoom: zoomIn(node, 'zoomScale') ?? 100,
    zooms: Object.fromEntries(
      Object.entries(zoomNames).flatMap(([each, name]) => {
        // Only zooms that are stored get an entry, so a missing key means that the file says
        // nothing about that mode.
        const percent = zoomIn(node, name);
        return percent ? [[each, percent]] : [];
      }),
    ),
    topLeft,
    paneTopLeft,
    activeCell,
    selection:
      selected.length > 0
        ? selected
        : [
            {
              top: activeCell.row,
              left: activeCell.column,
              bottom: activeCell.row,
              right: activeCell.column,
            },
          ],
  };
}

/** Frozen panes from the stored counts; the first frozen cell is where the window was scrolled to. */
function frozenPanes(columns: number, rows: number, topLeft: Position): FrozenPanes | undefined {
  // A frozen state with both counts at zero freezes nothing.
  if (!columns && !rows) return undefined;
  // The frozen lines must fit on the sheet from where they start. With one frozen row, a start at
  // `lastRow` still fits; with two it would run past the end, and the start falls back to 1.
  // Columns are checked apart from rows.
  return {
    columns,
    rows,
    top: topLeft.row + rows <= lastRow + 1 ? topLeft.row : 1,
    left: topLeft.column + columns <= lastColumn + 1 ? topLeft.column : 1,
  };
}

function readColumns(columns: readonly XmlNode[]) {
  // Builds one map for each property from the same `col` elements; an element adds a run only
  // where it has a value.
  const runs = <T>(valueIn: (column: XmlNode) => T | undefined): LineMap<T> =>
    LineMap.of(
      columns.flatMap((column): LineRun<T>[] => {
        const value = valueIn(column);
        // Without `min` the run starts at 0 and is dropped; without `max` it covers one column. A
        // `min` of 3 and `max` of 5 with width 12 give the run 3 to 5 with 12. Since `to` is
        // capped at `lastColumn`, a run that starts beyond it ends before its start and is dropped
        // too.
        const from = numberAttr(column, 'min', 0);
        const to = Math.min(numberAttr(column, 'max', from), lastColumn);
        return value === undefined || from < 1 || to < from ? [] : [{ from, to, value }];
      }),
    );
  // Turns false into undefined, so that the map has runs for true alone. The casts to
  // `LineMap<true>` below rely on it.
  const flag = (name: string) => (column: XmlNode) => booleanAttr(column, name) || undefined;
  // A style of 0 is a real index and is kept, whereas an outline level of 0 means no outline and
  // is left out.
  return {
    columnWidths: runs(column => numberAttr(column, 'width')),
    fittedColumns: runs(flag('bestFit')) as LineMap<true>,
    hiddenColumns: runs(flag('hidden')) as LineMap<true>,
    columnStyles: runs(column => numberAttr(column, 'style')),
    columnOutline: runs(column => numberAttr(column, 'outlineLevel') || undefined),
    collapsedColumns: runs(flag('collapsed')) as LineMap<true>,
  };
}
