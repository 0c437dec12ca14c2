// Labels of outer items that reach over all that lies in them, where a PivotTable asks for that.
import { restyled } from '#xlsx/edit/cells/enter.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import { type Range, rangesMeet } from '#xlsx/model/address.ts';
import type { SheetRef } from '#xlsx/model/sheet.ts';
import type { LaidOutReport } from '#xlsx/pivots/layout/lay-out.ts';
import type { AxisLine } from '#xlsx/pivots/layout/lines.ts';
import type { PivotDefinition } from '#xlsx/pivots/model/definition.ts';
import { placesOfFields } from '#xlsx/pivots/model/definition.ts';

/** The first and last of each run of lines that lie in one item of the level; single lines are none. */
function runsOf(lines: readonly AxisLine[], level: number): readonly (readonly [from: number, to: number])[] {
  const runs: [number, number][] = [];
  let before = '';
  lines.forEach(({ type, path }, at) => {
    const key = type === 'data' && path.length > level + 1 ? path.slice(0, level + 1).join() : '';
    if (key !== '' && key === before) runs.at(-1)![1] = at;
    else if (key !== '') runs.push([at, at]);
    before = key;
  });
  return runs.filter(([from, to]) => to > from);
}

function mergedLabels(
  definition: PivotDefinition,
  report: LaidOutReport,
  { top, left }: Range,
): readonly Range[] {
  const { rows, columns, firstDataRow, firstDataColumn, firstHeaderRow } = report;
  const places = placesOfFields(definition);
  const down = definition.rows.slice(0, -1).flatMap((_, level) => {
    const { column } = places[level]!;
    // Compact labels share their column with those of inner items.
    if (column === places[level + 1]!.column) return [];
    return runsOf(rows, level).map(([from, to]) => ({
      top: top + firstDataRow + from,
      bottom: top + firstDataRow + to,
      left: left + column,
      right: left + column,
    }));
  });
  const across = definition.columns.slice(0, -1).flatMap((_, level) =>
    runsOf(columns, level).map(([from, to]) => ({
      top: top + firstHeaderRow + level,
      bottom: top + firstHeaderRow + level,
      left: left + firstDataColumn + from,
      right: left + firstDataColumn + to,
    })),
  );
  return [...down, ...across];
}

/** Those of the former layout go. Call it once the cells are written. */
export function mergeLabels(
  editor: WorkbookEditor,
  ref: SheetRef,
  definition: PivotDefinition,
  report: LaidOutReport,
  body: Range,
  before: Range | undefined,
): void {
  const merged = definition.mergesLabels ? mergedLabels(definition, report, body) : [];
  const { merges } = editor.sheet(ref);
  const kept = merges.filter(each => !(before && rangesMeet(each, before)));
  if (merged.length === 0 && kept.length === merges.length) return;
  editor.changeSheet(ref, { merges: [...kept, ...merged] });
  for (const { top, left } of merged) {
    const cell = editor.sheet(ref).cells.at(top, left);
    if (cell) editor.putCell(ref, restyled(editor, cell, { horizontal: 'center', vertical: 'center' }));
  }
}
