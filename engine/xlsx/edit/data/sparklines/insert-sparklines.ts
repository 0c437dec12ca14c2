// Puts small charts into cells: one for each row or column of numbers.
import { newGuid } from '#core/bytes/new-guid.ts';
import { create } from '#core/lossless/edit.ts';
import { editSheetMarkup } from '#xlsx/edit/markup/edit-markup.ts';
import { assertUnprotected } from '#xlsx/edit/protection/may-edit.ts';
import type { WorkbookEditor } from '#xlsx/edit/workbook-editor.ts';
import type { SparklineKind } from '#xlsx/grid/sparklines/sparkline-group.ts';
import type { Range } from '#xlsx/model/address.ts';
import type { Sheet, SheetRef } from '#xlsx/model/sheet.ts';
import { sparklineElements } from './paired-cells.ts';
import { editGroups, groupsOf, liesIn, setSparklines, sparklinesIn } from './stored-groups.ts';

/**
 * Each pair becomes one element, so 'Series' gives x14:colorSeries with that rgb. The order of the
 * list is the order in the markup, where the format's schema expects a fixed sequence of colors
 * ahead of x14:sparklines.
 */
const usualColors = [
  ['Series', 'FF376092'],
  ['Negative', 'FFD00000'],
  ['Axis', 'FF000000'],
  ['Markers', 'FFD00000'],
  ['First', 'FFD00000'],
  ['Last', 'FFD00000'],
  ['High', 'FFD00000'],
  ['Low', 'FFD00000'],
] as const;

const identifiers = 'http://schemas.microsoft.com/office/spreadsheetml/2015/revision2';

/** Those that were in the cells go. Call it within a step. */
export function insertSparklines(
  editor: WorkbookEditor,
  ref: SheetRef,
  place: Range,
  kind: SparklineKind,
  source: Sheet,
  data: Range,
): void {
  assertUnprotected(editor.sheet(ref));
  // Built before anything is removed: if the location and the data don't fit together, this throws
  // while the old sparklines are still in place.
  const entries = sparklineElements(place, source, data);
  removeSparklines(editor, ref, [place]);
  editSheetMarkup(editor, ref, root => {
    // A line is the format's default type, so it is passed as undefined instead of being named.
    const attributes = {
      'xmlns:xr2': identifiers,
      type: kind === 'line' ? undefined : kind,
      displayEmptyCellsAs: 'gap',
      'xr2:uid': newGuid(),
    };
    const colors = usualColors.map(([name, rgb]) => create(`x14:color${name}`, { rgb }));
    const group = create('x14:sparklineGroup', attributes, [
      ...colors,
      create('x14:sparklines', {}, entries),
    ]);
    // The list is looked up only now, since the removal above may have dropped an emptied list
    // together with its extension. groupsOf then makes a new one.
    groupsOf(root).children.push(group);
    return true;
  });
}

/** Call it within a step. */
export function removeSparklines(editor: WorkbookEditor, ref: SheetRef, areas: readonly Range[]): void {
  // The groups found may also have sparklines outside the areas, so the filter keeps those. Groups
  // that end up empty are dropped by editGroups afterwards.
  editGroups(editor, ref, areas, found => {
    for (const group of found)
      setSparklines(
        group,
        sparklinesIn(group).filter(each => !liesIn(each, areas)),
      );
  });
}
