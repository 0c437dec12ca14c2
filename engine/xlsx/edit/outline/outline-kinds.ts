// The edits of groups of rows and columns.
import { oneOf, requireBoolean } from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { usedRows } from '#xlsx/edit/cells/used-rows.ts';
import { always, kind } from '#xlsx/edit/records/edit-kind.ts';
import { clearOutline, groupLines, toggleDetail, ungroupLines } from './outline-commands.ts';
import type { OutlineAxis } from './outline-groups.ts';

/**
 * Shared by the edits that work on one axis.
 */
const axis = oneOf('row', 'column');

export const outlineKinds = {
  group_lines: kind<{ readonly axis: OutlineAxis; readonly how: 'group' | 'ungroup' }>({
    fields: { axis, how: oneOf('group', 'ungroup') },
    step: ({ how }) => (how === 'group' ? tr('Group') : tr('Ungroup')),
    run(editor, { sheet, ranges }, { axis, how }) {
      // Each range is a call of its own, so lines in two ranges change twice: grouping rows 2 to 5
      // and 4 to 8 raises 4 and 5 by two levels.
      const change = how === 'group' ? groupLines : ungroupLines;
      for (const range of ranges) {
        // Only grouping narrows the range with usedRows; ungrouping takes it as given, and passes
        // over lines without a level anyway.
        const { top, left, bottom, right } = how === 'group' ? usedRows(sheet, range) : range;
        change(editor, sheet, axis, axis === 'row' ? { from: top, to: bottom } : { from: left, to: right });
      }
    },
    repeats: true,
    help: 'Groups the rows or columns of “at”, so that they can be folded away, or parts them.',
  }),
  show_detail: kind<{ readonly axis: OutlineAxis; readonly shown: boolean }>({
    fields: { axis, shown: requireBoolean },
    step: ({ shown }) => (shown ? tr('Show Detail') : tr('Hide Detail')),
    // Goes by the active cell alone, whatever the selected ranges are; its row or column is the
    // line to toggle.
    run: (editor, { sheet, active }, { axis, shown }) =>
      toggleDetail(editor, sheet, axis, active[axis], shown),
    repeats: true,
    help: 'Opens or closes the grouped rows or columns that belong to the cell.',
  }),
  clear_outline: kind({
    fields: {},
    step: () => tr('Clear Outline'),
    // No axes are passed, so rows and columns are both cleared.
    run: (editor, { sheet }) => clearOutline(editor, sheet),
    anywhere: always,
    help: 'Takes all groups of rows and columns away; what is hidden stays hidden.',
  }),
};
