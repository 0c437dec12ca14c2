// PivotTables that are copied or cut as a whole, with their report filters, are PivotTables again where they are pasted. A
// copy shows the same data, and slicers filter it, too; to another workbook it brings its data along.
import { cloneTree } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { sameNamespace } from '#core/lossless/node.ts';
import { storedRoot } from '#core/package/stored-trees.ts';
import { patchedFormat } from '#xlsx/edit/cells/looks/style-patch.ts';
import { type CopiedCells, fromSheet, sourceSheet } from '#xlsx/edit/clipboard/copied-cells.ts';
import { type Placement, wholeLandings } from '#xlsx/edit/clipboard/placement.ts';
import { editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { placeReport } from '#xlsx/edit/pivots/report/move-report.ts';
import { reportEntry } from '#xlsx/edit/slicers/pivot-links.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { cellKey, fieldHeaders } from '#xlsx/grid/pivots/pivot-buttons.ts';
import { isWithin, type Position, type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { pivotLayouts } from '#xlsx/pivots/data/layouts.ts';
import { wholeArea } from '#xlsx/pivots/model/definition.ts';
import { allReports, definitionOf, type ReportPlace } from '#xlsx/pivots/reports.ts';
import { connectionsOf } from '#xlsx/slicers/connections.ts';
import { storeArrived, storeReport } from './store-report.ts';

/** Call it once the cells are there. Where a table or another report stands, they stay plain cells. */
export function pasteReports(
  editor: WorkbookEditor,
  ref: SheetRef,
  copied: CopiedCells,
  placement: Placement,
): void {
  if (copied.gathered || editor.sheet(ref).protection) return;
  const reports = copied.carried ? arrivingReports(editor, copied) : ownReports(editor, copied);
  const going = new Set(copied.cut ? reports.map(({ part }) => part) : []);
  for (const { area, store } of reports) {
    for (const target of wholeLandings(area, fromSheet(copied, placement))) {
      if (!isFree(editor, ref, target, going)) continue;
      const part = store(editor.sheet(ref), { row: target.top - area.top, column: target.left - area.left });
      markFields(editor, ref, part);
    }
  }
}

interface CopiedReport {
  /** Of one that this workbook has. */
  readonly part?: string;
  /** With its report filters. */
  readonly area: Range;
  /** Puts it on the sheet, so many lines further on, and gives its part. */
  readonly store: (sheet: Sheet, by: Position) => string;
}

function ownReports(editor: WorkbookEditor, copied: CopiedCells): readonly CopiedReport[] {
  const { book, range, cut } = copied;
  const home = sourceSheet(copied);
  // Data that was read anew since has its items in other places.
  const isSame = (part: string) =>
    editor.book.package.has(part) && editor.book.package.partVersion(part) === book.package.partVersion(part);
  return allReports(book).flatMap(report => {
    const { sheet, part, cache } = report;
    const area = wholeArea(definitionOf(book, part));
    if (sheet.id !== home.id || !isWithin(area, range) || !cache || !isSame(cache)) return [];
    if (!cut) return [{ part, area, store: (target, by) => copyReport(editor, copied, report, target, by) }];
    const move: CopiedReport['store'] = (target, by) => {
      placeReport(editor, editor.sheet(home.id), part, target, by);
      return part;
    };
    return isSame(part) ? [{ part, area, store: move }] : [];
  });
}

/** Slicers and timelines that filter the report filter its copy, too. */
function copyReport(
  editor: WorkbookEditor,
  { book }: CopiedCells,
  { part, cache }: ReportPlace,
  target: Sheet,
  by: Position,
): string {
  const root = cloneTree(storedRoot(book.package, part));
  const made = storeReport(editor, target, root, cache!, by);
  const copy = allReports(editor.book).find(each => each.part === made)!;
  for (const kind of ['slicer', 'timeline'] as const)
    for (const { cachePart } of connectionsOf(editor.book, part, kind))
      editPart(editor, cachePart, slicer => {
        const list = first(slicer, 'pivotTables');
        list?.children.push(reportEntry(editor.book, copy, sameNamespace(slicer, 'pivotTable')));
        return list !== undefined;
      });
  return made;
}

const arrivingReports = (editor: WorkbookEditor, { carried }: CopiedCells): readonly CopiedReport[] =>
  (carried?.reports ?? []).map(report => ({
    area: report.area,
    store: (sheet, by) => storeArrived(editor, sheet, report, by),
  }));

function isFree(
  editor: WorkbookEditor,
  ref: SheetRef,
  target: Range,
  going: ReadonlySet<string | undefined>,
): boolean {
  const { book } = editor;
  const { tables, id } = editor.sheet(ref);
  const others = allReports(book).filter(each => each.sheet.id === id && !going.has(each.part));
  return (
    !tables.some(({ range }) => rangesMeet(range, target)) &&
    !others.some(({ part }) => rangesMeet(wholeArea(definitionOf(book, part)), target))
  );
}

/** Other programs show the arrows of fields by the formats of their cells, which pasted ones lack. */
function markFields(editor: WorkbookEditor, ref: SheetRef, part: string): void {
  const { book } = editor;
  const sheet = editor.sheet(ref);
  const layout = pivotLayouts(book, sheet).find(each => each.part === part);
  if (!layout) return;
  const headers = fieldHeaders(layout, definitionOf(book, part));
  const marked: Parameters<WorkbookEditor['putCell']>[1][] = [];
  sheet.cells.forEachIn(layout.whole, cell => {
    if (!headers.has(cellKey(cell.row, cell.column))) return;
    const styleIndex = patchedFormat(book.formats, cell.styleIndex, { pivotButton: true }, book.theme);
    marked.push({ ...cell, styleIndex, style: book.formats.style(styleIndex) });
  });
  for (const cell of marked) editor.putCell(ref, cell);
}
