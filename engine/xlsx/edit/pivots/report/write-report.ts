// Writes a report's cells and lines anew, from its definition and the records of its cache.
import { finished, type Paced } from '#core/bytes/paced.ts';
import { setAttribute } from '#core/lossless/attributes.ts';
import { putChild, setChild } from '#core/lossless/child-order.ts';
import { create, elementMaker } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { type LosslessNode, sameNamespace } from '#core/lossless/node.ts';
import { booleanAttr } from '#core/xml/node.ts';
import { tr } from '#types/tr.ts';
import { followReport } from '#xlsx/edit/charts/pivot/follow-report.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { PivotTableError } from '#xlsx/edit/pivots/cache/source-columns.ts';
import { evaluatorOf } from '#xlsx/edit/pivots/calculated-values.ts';
import { followReports } from '#xlsx/edit/slicers/follow-reports.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellKey, fieldHeaders } from '#xlsx/grid/pivots/pivot-buttons.ts';
import {
  lastColumn,
  lastRow,
  type Position,
  type Range,
  rangeHolds,
  rangesMeet,
  rangeText,
} from '#xlsx/model/address.ts';
import { blankCell, emptied, inheritedStyle } from '#xlsx/model/blank-cell.ts';
import { type Cell, isBlank } from '#xlsx/model/cell.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { captionsOf, type PivotCaptions } from '#xlsx/pivots/layout/captions.ts';
import { type LaidOutReport, layingOutPivot, type PivotCell } from '#xlsx/pivots/layout/lay-out.ts';
import type { AxisLine } from '#xlsx/pivots/layout/lines.ts';
import { plottedReport } from '#xlsx/pivots/layout/plotted-report.ts';
import { cacheRecords } from '#xlsx/pivots/model/cache.ts';
import { type PivotDefinition, summaryKinds, wholeArea } from '#xlsx/pivots/model/definition.ts';
import { cacheOf, definitionOf, formatCode, numberTexts, reportsArea } from '#xlsx/pivots/reports.ts';
import {
  type GivenLook,
  type KeptLook,
  KeptLooks,
  type LookOfCell,
  noteNewLooks,
  reportStyle,
} from './kept-looks.ts';
import { mergeLabels } from './merge-labels.ts';

/** The report would cover cells that hold something; whoever agrees to that asks again. */
export class CoveredCellsError extends PivotTableError {
  override name = 'CoveredCellsError';
}

/** What has to be known of a report before its definition changes. */
export interface FormerReport {
  /** Page fields included; nothing for a new one. */
  readonly area: Range | undefined;
  readonly captions: PivotCaptions;
  /** Its cells were those of this version. */
  readonly seen: { readonly book: Workbook; readonly sheet: Sheet };
}

/**
 * Take this before the definition is edited: `area` is read from the part as it stands, and `seen`
 * holds on to the workbook in which the old cells can still be looked up. `writingReport` needs
 * both to clear former cells and to find the looks people gave them.
 */
export const formerReport = (book: Workbook, sheet: Sheet, part: string): FormerReport => ({
  area: wholeArea(definitionOf(book, part)),
  captions: captionsOf(sheet, book.package.xml(part)),
  seen: { book, sheet },
});

/** Call it within a step. */
export const writeReport = (...report: Parameters<typeof writingReport>): void =>
  finished(writingReport(...report));

/** The same with pauses. */
export function* writingReport(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string,
  { area: before, captions, seen }: FormerReport,
  mayCover = false,
): Paced<void> {
  // This is the workbook before anything is written here. Code after `writeLines` asks for
  // `editor.book` again, because this one still has the old location and lines.
  const { book } = editor;
  const cachePart = book.package.related(part, 'pivotCacheDefinition')!;
  const system = book.date1904 ? 1904 : 1900;
  const records = cacheRecords(book.package, cachePart, system);
  // Without records nothing can be calculated, so it stops here while the sheet and the definition
  // part are still untouched by this function.
  if (!records) throw new PivotTableError(tr('The PivotTable was saved without its data. Refresh it first.'));
  const definition = definitionOf(book, part);
  const report = yield* layingOutPivot(definition, {
    cache: cacheOf(book, cachePart),
    records,
    system,
    captions,
    evaluate: evaluatorOf(book),
    textOf: numberTexts(book, editor.options.locale),
  });
  const { range } = definition;
  // Page fields stand above the body with one empty row between. With 2 page rows `above` is 3: a
  // body meant for row 1 moves down to row 4, and the whole begins at row 1. A body meant for row
  // 6 stays, and the whole begins at row 3.
  const above = report.pageRows > 0 ? report.pageRows + 1 : 0;
  const top = Math.max(range.top, above + 1);
  const body = {
    top,
    left: range.left,
    bottom: top + report.height - 1,
    right: range.left + report.width - 1,
  };
  // Each column of page fields takes a name, a value and a gap, the last one no gap. One such
  // column ends at `left + 1`, two end at `left + 4`, which may be further right than the body.
  const whole = {
    ...body,
    top: top - above,
    right: Math.max(body.right, report.pageRows > 0 ? range.left + report.pageColumns * 3 - 2 : 0),
  };
  // The room is checked before the first write, so a refusal leaves no half-written report. A
  // report that waits as an error cell ends quietly here instead, and its lines, cells, slicers
  // and charts stay as they were.
  try {
    assertRoom(editor, ref, part, whole, before, mayCover);
  } catch (error) {
    if (error instanceof PivotTableError && isWithoutRoom(editor.sheet(ref), definition)) return;
    throw error;
  }
  // A missing attribute counts as true, so formats are kept unless the part says otherwise.
  const keepsFormats = booleanAttr(book.package.xml(part), 'preserveFormatting') ?? true;
  const looks = keepsFormats ? new KeptLooks(seen.book, seen.sheet, part) : undefined;
  // The definition part goes first: the layout and the field headers below are read from
  // `editor.book`, and have to show the new location and lines rather than the old ones.
  writeLines(editor, part, definition, report, body);
  // Where no layout is found for the part, the cells are still written, but without header buttons
  // and without the looks people gave them.
  const layout = pivotLayouts(editor.book, editor.sheet(ref)).find(each => each.part === part);
  const headers = layout ? fieldHeaders(layout, definitionOf(editor.book, part)) : new Set<string>();
  const kept = layout && looks?.in(editor, layout);
  writeCells(editor, ref, report, { body, whole, before, headers }, kept);
  // What cells took along may be told by other fields now.
  if (kept) noteNewLooks(editor, ref, part, placesIn(whole));
  mergeLabels(editor, ref, definition, report, body, before);
  followReports(editor, part);
  followReport(editor, ref, {
    part,
    name: definition.name,
    body,
    plotted: plottedReport(definition, report),
  });
}

/** Some programs store a report that has no room as a cell with an error. It waits there until there is room for it. */
const isWithoutRoom = ({ cells }: Sheet, { range: { top, left, bottom, right } }: PivotDefinition): boolean =>
  top === bottom && left === right && cells.valueAt(top, left) === '#SPILL!';

export function assertWithinSheet({ bottom, right }: Range): void {
  if (bottom <= lastRow && right <= lastColumn) return;
  throw new PivotTableError(tr('The PivotTable has no room on the sheet. Move it, or show fewer fields.'));
}

/** Throws when a report can't lie there; `part` and `before` are its own, where it has them already. */
export function assertRoom(
  editor: WorkbookEditor,
  ref: SheetRef,
  part: string | undefined,
  area: Range,
  before: Range | undefined,
  mayCover: boolean,
): void {
  const sheet = editor.sheet(ref);
  assertWithinSheet(area);
  if (sheet.tables.some(({ range }) => rangesMeet(range, area))) {
    throw new PivotTableError(tr('A PivotTable report cannot overlap a table.'));
  }
  // A merge that touches the report's former area is let through, even where it reaches beyond
  // that area. For a new report `before` is undefined, and any merge in the way refuses.
  if (sheet.merges.some(merge => rangesMeet(merge, area) && !(before && rangesMeet(merge, before)))) {
    throw new PivotTableError(tr('A PivotTable report cannot overlap merged cells.'));
  }
  if (reportsArea(editor.book, sheet, part).some(other => rangesMeet(other, area))) {
    throw new PivotTableError(tr('A PivotTable report cannot overlap another PivotTable report.'));
  }
  // Consent covers filled cells only. Sheet edges, tables, merges and other reports have refused
  // above, whatever `mayCover` says.
  if (mayCover) return;
  let isCovering = false;
  sheet.cells.forEachIn(area, cell => {
    // Cells of the former area don't count, as they are the report's own. If it grows from A3:B6
    // to A3:C6, only something in C3:C6 is in the way.
    isCovering ||= !isBlank(cell) && !(before && rangeHolds(before, cell.row, cell.column));
  });
  if (isCovering) {
    throw new CoveredCellsError(
      tr('There’s already data in {range}, where the PivotTable needs room.', { range: rangeText(area) }),
    );
  }
}

function* placesIn({ top, left, bottom, right }: Range): Generator<Position> {
  for (let row = top; row <= bottom; row++)
    for (let column = left; column <= right; column++) yield { row, column };
}

interface Areas {
  readonly body: Range;
  /** With the page fields. */
  readonly whole: Range;
  readonly before: Range | undefined;
  /** The cells with the names of its fields. */
  readonly headers: ReadonlySet<string>;
}

/** `kept` are the looks that people gave cells. */
function writeCells(
  editor: WorkbookEditor,
  ref: SheetRef,
  report: LaidOutReport,
  { body, whole, before, headers }: Areas,
  kept: LookOfCell | undefined,
): void {
  // Keys are places on the sheet, "row column", while the report counts from the corner of its
  // body: with the body at row 4, column 1, its cell at row 2, column 1 gets the key "6 2". The
  // lookups below have to build their keys in the same way.
  const placed = new Map<string, PivotCell>();
  for (const cell of report.cells) placed.set(`${body.top + cell.row} ${body.left + cell.column}`, cell);
  const wasOurs = (row: number, column: number) => before !== undefined && rangeHolds(before, row, column);
  // Places are gathered before anything is removed, so no edit happens during the walk over the
  // cells. Both areas are walked because a report that shrank or moved leaves cells outside its
  // new area.
  const old: [number, number][] = [];
  for (const area of before ? [before, whole] : [whole]) {
    editor.sheet(ref).cells.forEachIn(area, ({ row, column }) => {
      if (!placed.has(`${row} ${column}`)) old.push([row, column]);
    });
  }
  for (const [row, column] of old) {
    const sheet = editor.sheet(ref);
    const cell = sheet.cells.at(row, column);
    // A place in both areas is listed twice. The first round has removed its cell by then, so the
    // second finds none.
    if (!cell) continue;
    // Former cells of the report go entirely. Others go when their style is the one they would
    // inherit anyway. If they have a style of their own, they keep it and lose only their content,
    // and blank ones stay untouched.
    if (wasOurs(row, column) || cell.styleIndex === inheritedStyle(sheet, row, column))
      editor.removeCell(ref, row, column);
    else if (!isBlank(cell)) editor.putCell(ref, emptied(cell));
  }
  const codes = new Map<number, string>();
  const codeOf = (id: number) => codes.get(id) ?? codes.set(id, formatCode(editor.book, id)).get(id)!;
  const styled = (cell: Cell, look: GivenLook, own: KeptLook | undefined): Cell => {
    const styleIndex = reportStyle(editor.book, cell.styleIndex, look, own);
    return { ...cell, styleIndex, style: editor.book.formats.style(styleIndex) };
  };
  for (const [place, { kind, value, numberFormat, indent }] of placed) {
    const [row, column] = place.split(' ').map(Number) as [number, number];
    // A cell of the former report is treated as unknown and starts from a blank one. Otherwise its
    // old report style would stay on, and what people gave it comes back through `kept` instead.
    const sheet = editor.sheet(ref);
    // Where the report comes to lie, cells may have a format already.
    const known = wasOurs(row, column) ? undefined : sheet.cells.at(row, column);
    // An indent of 0 still aligns left; only a cell without any indent is 'general'.
    const look = {
      ...(numberFormat !== undefined && { numberFormat: codeOf(numberFormat) }),
      horizontal: indent === undefined ? ('general' as const) : ('left' as const),
      indent: indent ?? 0,
      hasButton: headers.has(cellKey(row, column)),
    };
    const own = kept?.(row, column);
    // The kinds 'd' and 'm' are stored as numbers too. Any other kind is its own value type.
    const valueType = kind === 'n' || kind === 'd' || kind === 'm' ? 'n' : kind;
    const cell = emptied(known ?? blankCell(sheet, row, column));
    editor.putCell(ref, { ...styled(cell, look, own), value, valueType });
  }
  // Places that the report leaves empty may have been given a look as well. They get a blank cell
  // only where `kept` knows one, so the rest of the area stays without cells.
  if (!kept) return;
  for (let row = whole.top; row <= whole.bottom; row++) {
    for (let column = whole.left; column <= whole.right; column++) {
      const own = placed.has(`${row} ${column}`) ? undefined : kept(row, column);
      const blank = own && blankCell(editor.sheet(ref), row, column);
      if (blank)
        editor.putCell(ref, styled(blank, { horizontal: 'general', indent: 0, hasButton: false }, own));
    }
  }
}

function writeLines(
  editor: WorkbookEditor,
  part: string,
  definition: PivotDefinition,
  report: LaidOutReport,
  body: Range,
): void {
  editPart(editor, part, root => {
    // An existing element is edited rather than replaced, which keeps attributes that aren't set
    // here.
    const location = first(root, 'location') ?? create(sameNamespace(root, 'location'));
    setAttribute(location, 'ref', rangeText(body));
    setAttribute(location, 'firstHeaderRow', report.firstHeaderRow);
    setAttribute(location, 'firstDataRow', report.firstDataRow);
    setAttribute(location, 'firstDataCol', report.firstDataColumn);
    for (const [name, value] of [
      ['rowPageCount', report.pageRows],
      ['colPageCount', report.pageColumns],
    ] as const) {
      setAttribute(location, name, value > 0 ? value : undefined);
    }
    setChild(root, location);
    // An axis without fields still has a line when there are values to show. With neither, no list
    // is made.
    const hasLines = (fields: readonly number[]) => fields.length > 0 || definition.values.length > 0;
    for (const [name, lines, fields] of [
      ['rowItems', report.rows, definition.rows],
      ['colItems', report.columns, definition.columns],
    ] as const) {
      const list = lines.length > 0 && hasLines(fields) ? linesMarkup(root, name, lines) : undefined;
      putChild(root, name, list);
    }
    return true;
  });
}

/**
 * Lines name summaries differently from value fields, and `count` is the trap: it becomes
 * 'countA', while 'count' stands for `countNums`. Kinds not listed here keep their name.
 */
const storedKinds: Readonly<Record<string, string>> = {
  average: 'avg',
  count: 'countA',
  countNums: 'count',
  stdDevp: 'stdDevP',
  varp: 'varP',
};

/**
 * Each line stores only where it departs from the line before. The data paths [0,0], [0,1], [1,0]
 * give two places, then `r` 1 with the single place 1, then both places 1 and 0 again. Zeros are
 * left out of `v`, `r` and `i`, since a missing attribute means 0.
 */
function linesMarkup(root: LosslessNode, name: string, lines: readonly AxisLine[]): LosslessNode {
  const made = elementMaker(root);
  const place = (at: number) => made('x', { v: at || undefined });
  let before: readonly number[] = [];
  const items = lines.map(({ type, path, value }) => {
    let repeated = 0;
    while (type === 'data' && repeated < path.length && before[repeated] === path[repeated]) repeated++;
    // A subtotal stores just the last step of its path: [0,1] gives `r` 1 and the place 1. A grand
    // total has one place of 0, whatever its path.
    if (type !== 'data' && type !== 'grand') repeated = path.length - 1;
    // Lines of every type are remembered, so a data line after a subtotal is compared with the
    // subtotal's path.
    before = path;
    const kind = summaryKinds.some(each => each === type) ? (storedKinds[type] ?? type) : type;
    const places = type === 'grand' ? [place(0)] : path.slice(repeated).map(place);
    return made(
      'i',
      { t: type === 'data' ? undefined : kind, r: repeated || undefined, i: value || undefined },
      places,
    );
  });
  return made(name, { count: items.length }, items);
}
