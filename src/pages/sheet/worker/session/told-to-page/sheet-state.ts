// What the page shows of a workbook: made anew after each change, and small, since it travels from the worker.

import type { SeriesSource } from '#charts/data/series-source.ts';
import type { ChartFormName } from '#charts/design/forms.ts';
import type { ThemeFamily } from '#drawing/theme/theme-family.ts';
import { watchRows } from '#pages/sheet/checks/watch-actions.ts';
import { formulaState } from '#pages/sheet/formulas/formula-state.ts';
import { listedNames } from '#pages/sheet/formulas/names/name-actions.ts';
import { notesState } from '#pages/sheet/notes/notes-state.ts';
import { selectedChart } from '#pages/sheet/objects/charts/chart-actions.ts';
import { chartSheetObjects } from '#pages/sheet/objects/charts/chart-in-hand.ts';
import { fittingCharts } from '#pages/sheet/objects/charts/fitting-charts.ts';
import { selectedDiagram } from '#pages/sheet/objects/diagram-actions.ts';
import { type ObjectsState, objectsState } from '#pages/sheet/objects/objects-state.ts';
import { pivotState } from '#pages/sheet/pivots/pivot-state.ts';
import { protectionState } from '#pages/sheet/protection/protection-actions.ts';
import { hasWholeColumns, hasWholeRows, isOneCell } from '#pages/sheet/selection/selection.ts';
import { frameState } from '#pages/sheet/slicers/frame-state.ts';
import { sparklineState } from '#pages/sheet/sparklines/sparkline-state.ts';
import { tableState } from '#pages/sheet/tables/table-state.ts';
import { activeRule, checksEntries } from '#pages/sheet/validation/validation-actions.ts';
import type { OtherWays } from '#pages/sheet/worker/actions/clipboard/afterwards.ts';
import { importedHere } from '#pages/sheet/worker/actions/lists/imported-texts.ts';
import type { LongWork } from '#pages/sheet/worker/session/requests/long-work.ts';
import type { SheetSession } from '#pages/sheet/worker/session/sheet-session.ts';
import type { GridWindow } from '#pages/sheet/worker/window/grid-window.ts';
import type { Box } from '#types/scene.ts';
import { structuralIssues } from '#xlsx/calculation/audit/accessibility.ts';
import { hasLink } from '#xlsx/calculation/cell-links.ts';
import { cellOrBlank } from '#xlsx/edit/cells/enter.ts';
import { advancedFilterListOf } from '#xlsx/edit/data/filters/advanced-filter.ts';
import { hidesFieldList } from '#xlsx/edit/pivots/field-list.ts';
import { canEditCell } from '#xlsx/edit/protection/may-edit.ts';
import { isWindowHidden } from '#xlsx/edit/views/stored-windows.ts';
import { knownName } from '#xlsx/edit/workbook/names.ts';
import { filterAt, sheetFilter } from '#xlsx/filters/filter-place.ts';
import { ownTableStyles } from '#xlsx/grid/tables/table-styles.ts';
import { absoluteText, cellAddress, type Range } from '#xlsx/model/address.ts';
import { type Table, tableAt } from '#xlsx/model/sheet.ts';
import type { CellStyle } from '#xlsx/model/style.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { readPageSetup } from '#xlsx/print/page-setup.ts';
import { pictureIn } from '#xlsx/read/cells/cell-pictures.ts';
import { showsObjects } from '#xlsx/read/shown-objects.ts';
import { type CellInput, cellInput } from './cell-input.ts';
import { type OwnStyle, ownStyles, styleName } from './own-styles.ts';
import { toldCells } from './told-cells.ts';

export interface SheetTab {
  readonly id: number;
  readonly name: string;
  readonly kind: 'worksheet' | 'chart' | 'macro' | 'dialog';
  readonly state: 'visible' | 'hidden' | 'veryHidden';
  readonly color?: string;
}

export interface TableNames {
  readonly name: string;
  readonly columns: readonly string[];
  /** The active cell lies in it: its formulas needn't name it. */
  readonly isAround?: true;
}

const tablesOf = ({ sheets }: Workbook, around: Table | undefined): readonly TableNames[] =>
  sheets.flatMap(({ tables }) =>
    tables.map(table => ({
      name: table.name,
      columns: table.columns,
      ...(table === around && { isAround: true }),
    })),
  );

/** What each room tells of itself, by the name under which the page finds it; nothing where there is nothing to tell. */
const stateOf = {
  formulas: formulaState,
  notes: notesState,
  /** Pictures, shapes and charts. */
  objects(session: SheetSession, window: GridWindow): ObjectsState {
    const [chart, diagram] = [selectedChart(session), selectedDiagram(session)];
    return {
      ...(session.chart ? chartSheetObjects : objectsState)(session, window),
      ...(chart && { chart }),
      ...(diagram && { diagram }),
    };
  },
  watched: watchRows,
  /** The table that the active cell lies in. */
  table: tableState,
  /** Likewise the PivotTable. */
  pivot: pivotState,
  /** The list of its fields stays closed. */
  hidesPivotFields: ({ book }) => hidesFieldList(book),
  /** The small chart in the active cell. */
  sparkline: sparklineState,
  /** The selected slicer or timeline. */
  frame: frameState,
  /** What may be entered into the active cell. */
  rule: activeRule,
  /** Entries have to be judged before they are taken. */
  checksEntries,
  protection: protectionState,
  page: pageSummary,
  filter: filterState,
  view: viewState,
  /** How far the scroll bars reach, in device pixels. */
  extent: scrolledExtent,
  /** What the colors of the theme are called, and its fonts. */
  themeNames,
} satisfies Readonly<Record<string, (session: SheetSession, window: GridWindow) => unknown>>;

type Rooms = typeof stateOf;
type Silent = {
  [Room in keyof Rooms]: undefined extends ReturnType<Rooms[Room]> ? Room : never;
}[keyof Rooms];
type RoomStates = { readonly [Room in Exclude<keyof Rooms, Silent>]: ReturnType<Rooms[Room]> } & {
  readonly [Room in Silent]?: ReturnType<Rooms[Room]>;
};

export interface SheetState extends CellInput, RoomStates {
  readonly tabs: readonly SheetTab[];
  /** Parts of the file that could be read only as far as they aren't damaged. */
  readonly damaged: readonly string[];
  /** The id of the sheet in front. */
  readonly front: number;
  /** The sheets that are edited with the one in front. */
  readonly grouped: readonly number[];
  /** Those whose cells the formula that is being typed names together with those in front. */
  readonly spanned: readonly number[];
  /** There are no cells to work with. */
  readonly showsChart: boolean;
  /** A macro sheet is in front: its cells can only be looked at. */
  readonly showsMacros: boolean;
  /** The active cell. */
  readonly row: number;
  readonly column: number;
  /** Its address, or the name of what is selected. */
  readonly name: string;
  /** What a screen reader tells of the selection. */
  readonly told: string;
  /** Names of the workbook that the name box offers. */
  readonly names: readonly string[];
  /** Told while somebody types, who may name them and their columns. */
  readonly tables?: readonly TableNames[];
  readonly editable: boolean;
  /** The active cell has a link. */
  readonly linked: boolean;
  /** The active cell's value is a picture. */
  readonly holdsPicture: boolean;
  /** It lies in a text that can be refreshed. */
  readonly imported: boolean;
  readonly style: CellStyle;
  /** How large the selection is: "2R x 3C" while it grows. */
  readonly selected: { readonly rows: number; readonly columns: number; readonly single: boolean };
  /** Kinds of charts that suit the selected cells. */
  readonly fittingCharts: readonly ChartFormName[];
  /** What the chart in the document around this workbook is to show. */
  readonly pulledSeries?: readonly SeriesSource[] | undefined;
  readonly wholeRows: boolean;
  readonly wholeColumns: boolean;
  readonly merged: boolean;
  /** The active cell in the window, in device pixels. */
  readonly box: Box;
  readonly headings: { readonly width: number; readonly height: number };
  readonly scroll: { readonly x: number; readonly y: number };
  readonly zoom: number;
  readonly undo?: string;
  readonly redo?: string;
  readonly generation: number;
  readonly unsaved: boolean;
  /** Cells are marked as copied: whole rows or columns, or only some of their cells. */
  readonly copying?: 'lines' | 'cells';
  /** Copied cells can still be pasted, whether they are marked or not. */
  readonly holdsCopied: boolean;
  /** What was just done can be had in other ways, which are offered at its last cell; in device pixels. */
  readonly afterwards?: { readonly kind: keyof OtherWays; readonly x: number; readonly y: number };
  /** Something waits for an answer: whether dragged cells may replace what is there. */
  readonly question?: 'replace';
  /** The format painter waits for cells. */
  readonly painting: boolean;
  /** Something keeps people from using the workbook. */
  readonly hasIssues: boolean;
  /** Other programs open the workbook hidden. */
  readonly windowHidden: boolean;
  /** Entries are circled that their rules don't take. */
  readonly circled: boolean;
  /** What the next keys and clicks do with the selection, where that isn't as usual. */
  readonly mode?: 'extend' | 'add' | 'end';
  readonly work?: LongWork;
  /** The colors of the workbook's theme, in the order in which cells name them. */
  readonly theme: readonly string[];
  /** The cell style that the active cell follows. */
  readonly cellStyle: string;
  /** Cell styles as this workbook defines them. */
  readonly ownStyles: readonly OwnStyle[];
  /** Likewise of styles for tables. */
  readonly ownTableStyles: readonly string[];
}

export interface ThemeNames {
  readonly colorSchemeName?: string;
  readonly family?: ThemeFamily;
  readonly heading: string;
  readonly body: string;
}

/** What the ribbon shows of the page setup. */
export interface PageSummary {
  readonly landscape: boolean;
  readonly paperSize: number;
  readonly scale: number;
  readonly fit: string;
  readonly gridlines: boolean;
  readonly headings: boolean;
  readonly header: string;
  readonly footer: string;
}

function pageSummary({ book, sheet }: SheetSession): PageSummary {
  const { landscape, paperSize, scale, fit, gridlines, headings, headerFooter } = readPageSetup(book, sheet);
  return {
    landscape,
    paperSize,
    scale,
    fit: fit ? `${fit.width}x${fit.height}` : '',
    gridlines,
    headings,
    header: headerFooter.oddHeader,
    footer: headerFooter.oddFooter,
  };
}

/** What is shown beside the cells, and how. */
function viewState({ book, sheet, showsNotes }: SheetSession) {
  const { view, outlineSettings } = sheet;
  return {
    gridlines: view.showGridlines,
    headings: view.showHeadings,
    objects: showsObjects(book),
    formulas: view.showFormulas,
    notes: showsNotes,
    frozen: view.frozen !== undefined,
    split: view.split !== undefined,
    mode: view.mode,
    rightToLeft: view.rightToLeft,
    summaries: outlineSettings,
    outline: view.showOutline,
  };
}

/** Some empty lines can always be scrolled to. */
function scrolledExtent({ sheet }: SheetSession, { columns, rows, scroll, place }: GridWindow) {
  const extentOf = (axis: typeof rows, scrolled: number, end: number, length: number) =>
    Math.max(axis.distanceOf(Math.min(end, axis.lines.last)), scrolled) + length;
  return {
    x: extentOf(columns, scroll.x, 30, place.width),
    y: extentOf(rows, scroll.y, Math.max(sheet.cells.rowsEnd + 20, 100), place.height),
  };
}

function themeNames({ book: { theme } }: SheetSession): ThemeNames {
  return {
    colorSchemeName: theme.colorSchemeName,
    heading: theme.majorFont,
    body: theme.minorFont,
    ...(theme.family && { family: theme.family }),
  };
}

export function sheetState(session: SheetSession): SheetState {
  const { editor, sheet, selection, book } = session;
  const { row, column } = selection.active;
  const cell = cellOrBlank(editor, sheet, row, column);
  const window = session.window();
  const merge = window.look.cells.merged(row, column);
  const range = selection.ranges.at(-1)!;
  const work = session.work ?? session.reading;
  const name = selectionName(session);
  const told = Object.entries(stateOf).map(([room, tell]) => [room, tell(session, window)] as const);
  return {
    ...(Object.fromEntries(told.filter(([, state]) => state !== undefined)) as unknown as RoomStates),
    tabs: tabsOf(session),
    damaged: book.package.damagedParts(),
    front: session.chart?.id ?? sheet.id,
    grouped: session.chart ? [] : session.group.others,
    spanned: session.spanned,
    showsChart: session.chart !== undefined,
    showsMacros: session.showsMacros,
    row,
    column,
    name,
    told: toldCells(session, name),
    names: listedNames(book).flatMap(({ name, sheet: home }) => (home === undefined ? [name] : [])),
    ...(session.typing && { tables: tablesOf(book, tableAt(sheet, row, column)) }),
    ...cellInput(editor, sheet, cell),
    editable:
      (!editor.options.viewOnly || session.reading !== undefined) &&
      !session.showsMacros &&
      canEditCell(sheet, cell, editor.openedRanges(sheet)),
    linked: hasLink(book, sheet, row, column),
    holdsPicture: pictureIn(book, cell) !== undefined,
    imported: importedHere(session).length > 0,
    style: window.look.cells.style(row, column, cell),
    selected: {
      rows: range.bottom - range.top + 1,
      columns: range.right - range.left + 1,
      single: isOneCell(selection, window.look.cells.merges),
    },
    fittingCharts: fittingCharts(session),
    pulledSeries: session.outerChart?.pulled,
    wholeRows: selection.ranges.every(hasWholeRows),
    wholeColumns: selection.ranges.every(hasWholeColumns),
    merged: merge !== undefined,
    box: window.boxOf(merge ?? { top: row, bottom: row, left: column, right: column }),
    headings: window.headings,
    scroll: window.scroll,
    zoom: sheet.view.zoom / 100,
    ...(editor.undoLabel && { undo: editor.undoLabel }),
    ...(editor.redoLabel && { redo: editor.redoLabel }),
    generation: session.generation,
    unsaved: editor.hasUnsavedChanges || session.typing !== undefined,
    ...(session.copied?.isMarked && { copying: copiedKind(session.copied.ranges[0]) }),
    holdsCopied: session.copied !== undefined,
    ...offered(session, window),
    ...(session.question && { question: session.question.kind }),
    painting: session.painter !== undefined,
    windowHidden: isWindowHidden(book),
    hasIssues: session.contrast.isHardToRead || structuralIssues(book).length > 0,
    circled: session.circled === sheet.id,
    ...(session.ending ? { mode: 'end' } : session.mode && { mode: session.mode.kind }),
    ...(work && { work }),
    theme: book.theme.colors,
    cellStyle: styleName(book, cell.styleIndex),
    ownStyles: ownStyles(book),
    ownTableStyles: ownTableStyles(book),
  };
}

const copiedKind = (range: Range) => (hasWholeRows(range) || hasWholeColumns(range) ? 'lines' : 'cells');

function offered({ afterwards, sheet }: SheetSession, window: GridWindow): Pick<SheetState, 'afterwards'> {
  if (afterwards?.sheet !== sheet.id) return {};
  const { x, y, width, height } = window.boxOf(afterwards.range);
  return { afterwards: { kind: afterwards.kind, x: window.mirrored ? x : x + width, y: y + height } };
}

function tabsOf({ book }: SheetSession): SheetTab[] {
  const worksheets = book.sheets.map(({ id, name, state, tab, tabColor }) => ({
    tab,
    shown: { id, name, state, kind: 'worksheet' as const, ...(tabColor && { color: tabColor }) },
  }));
  const others = [...book.chartSheets, ...book.otherSheets].map(
    ({ id, name, state, tab, kind, tabColor }) => ({
      tab,
      shown: { id, name, state, kind, ...(tabColor && { color: tabColor }) },
    }),
  );
  return [...worksheets, ...others].sort((one, other) => one.tab - other.tab).map(({ shown }) => shown);
}

/** A defined name that stands for just this selection, else the active cell's address. */
function selectionName({ book, sheet, selection }: SheetSession): string {
  const { ranges, active } = selection;
  const [range] = ranges;
  const text = absoluteText(range);
  const quoted = `'${sheet.name.replaceAll("'", "''")}'!${text}`;
  const named =
    ranges.length === 1 &&
    book.names.find(
      ({ formula, hidden }) => !hidden && (formula === `${sheet.name}!${text}` || formula === quoted),
    );
  return named ? knownName(named) : cellAddress(active.row, active.column);
}

export interface FilterState {
  /** Headers have buttons: those of the table here, or else those of the sheet. */
  readonly hasButtons: boolean;
  /** Rows may be missing. */
  readonly isActive: boolean;
}

function filterState({ book, sheet, selection, reading }: SheetSession): FilterState {
  // The filter stands behind the rows.
  if (reading) return { hasButtons: false, isActive: false };
  const { row, column } = selection.active;
  const isInTable = tableAt(sheet, row, column) !== undefined;
  const place = isInTable ? filterAt(book, sheet, row, column) : sheetFilter(book, sheet);
  const isActive = place?.active === true || advancedFilterListOf(book, sheet) !== undefined;
  return { hasButtons: place !== undefined, isActive };
}
