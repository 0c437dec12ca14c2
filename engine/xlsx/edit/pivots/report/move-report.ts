// Takes a PivotTable to another place, also on another sheet; slicers and timelines go on filtering it.
import { changeParts, editPart } from '#xlsx/edit/markup/edit-markup.ts';
import { assertEditable } from '#xlsx/edit/pivots/limits.ts';
import { forgetSelection, moveLocation } from '#xlsx/edit/pivots/report/report-location.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import { insertSheet } from '#xlsx/edit/sheets/sheet-commands.ts';
import { moveConnections } from '#xlsx/edit/slicers/pivot-links.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Position, rangesMeet } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import { wholeArea } from '#xlsx/pivots/model/definition.ts';
import { definitionOf } from '#xlsx/pivots/reports.ts';
import { assertWithinSheet, formerReport, writeReport } from './write-report.ts';

/** The sheet is made before the one that the report leaves. Call it within a step. */
export function moveToNewSheet(editor: WorkbookEditor, home: Sheet, part: string): void {
  assertEditable(editor.book, part);
  const definition = definitionOf(editor.book, part);
  const target = insertSheet(editor, undefined, home.tab);
  // Report filters stand above, with a free row between.
  const above = definition.range.top - wholeArea(definition).top;
  const row = Math.max(above + 1, 3);
  moveReport(editor, editor.sheet(home.id), part, target, { row, column: 1 });
}

/** The report stands so many lines further on, perhaps on another sheet; its cells are up to the caller. */
export function placeReport(
  editor: WorkbookEditor,
  home: Sheet,
  part: string,
  target: Sheet,
  by: Position,
): void {
  if (target.id !== home.id) {
    moveConnections(editor, part, target);
    changeParts(editor, parts => {
      const links = parts.relationships(home.part).filter(each => each.target === part);
      // A part that nothing leads to would go.
      parts.relate(target.part, 'pivotTable', part);
      parts.unlink(home.part, new Set(links.map(({ id }) => id)));
    });
    forgetSelection(editor, home);
  }
  editPart(editor, part, root => {
    moveLocation(root, by);
    return true;
  });
}

/** `at` is its first cell, below its report filters. Call it within a step. */
export function moveReport(
  editor: WorkbookEditor,
  home: Sheet,
  part: string,
  target: Sheet,
  at: Position,
  mayCover = false,
): void {
  assertEditable(editor.book, part);
  assertUnprotected(target);
  const { area, ...before } = formerReport(editor.book, home, part);
  const { range } = definitionOf(editor.book, part);
  const by = { row: at.row - range.top, column: at.column - range.left };
  assertWithinSheet({ ...range, bottom: range.bottom + by.row, right: range.right + by.column });
  if (area) {
    const gone: Position[] = [];
    editor.sheet(home).cells.forEachIn(area, ({ row, column }) => gone.push({ row, column }));
    for (const { row, column } of gone) editor.removeCell(home, row, column);
    const merges = editor.sheet(home).merges.filter(each => !rangesMeet(each, area));
    editor.changeSheet(home, { merges });
  }
  placeReport(editor, home, part, target, by);
  writeReport(editor, target, part, { area: undefined, ...before }, mayCover);
}
