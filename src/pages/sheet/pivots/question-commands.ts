// What is asked of a PivotTable beyond its fields: filters by conditions, calculations, and options.
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { tr } from '#types/tr.ts';
import { openCalculatedField, openCalculatedItem } from './calculation-dialogs.ts';
import { openConditionFilter, openTopFilter } from './filter-dialogs.ts';
import { openFieldSettings, openFilterPages, openGrouping, openMovePivot } from './more-dialogs.ts';
import { openPivotOptions } from './options-dialog.ts';
import type { PivotFieldState, PivotState } from './pivot-state.ts';

/**
 * Defines the PivotTable commands that mostly open a dialog or send an `editPivot` step, as one
 * table over shared facts. The first function gathers `Facts` from the view, and gives none where
 * the sheet state has no PivotTable. From these facts a command's `now` tells whether it is
 * available, and its `run` acts on them. Several `run` functions use `field!`, so they must not be
 * called while their `now` says disabled. `filterMenu` gives the order of the filter commands to
 * menus, and also names `pivot.filter`, which this table doesn't define.
 */
interface Facts {
  readonly view: SheetEditor;
  readonly pivot: PivotState;
  /** The field whose item is in the active cell. */
  readonly field: PivotFieldState | undefined;
  /**
   * False in a read-only view and for a PivotTable with a `limit`. Each `now` below starts from it
   * and only narrows it further.
   */
  readonly enabled: boolean;
}

/**
 * The commands that share this use `field!` when they run, and this condition is what makes that
 * hold.
 */
const ofField = ({ enabled, field }: Facts) => ({ enabled: enabled && field !== undefined });
/**
 * A condition on values needs a value to compare. With a field in the active cell but no values in
 * the report, the label filter is available while the value filter and Top 10 are not.
 */
const ofValues = (facts: Facts) => ({
  enabled: ofField(facts).enabled && facts.pivot.arrangement.values.length > 0,
});

export const questionCommands = commandTable(
  (view: SheetEditor): Facts | undefined => {
    const pivot = view.sheet?.pivot;
    if (!pivot) return undefined;
    // Found by caption, the text that is seen, while most commands pass on `name`. A field named
    // "Sales Amount" with the caption "Sales" is found as "Sales" and filtered as "Sales Amount".
    const field = pivot.fields.find(({ caption }) => caption === pivot.here);
    return { view, pivot, field, enabled: pivot.limit === undefined && !view.readOnly };
  },
  [
    {
      id: 'pivot.labelFilter',
      label: tr('Label Filter…'),
      icon: 'Filter',
      now: ofField,
      run: ({ view, pivot, field }) => openConditionFilter(view, pivot, field!.name, 'label'),
    },
    {
      id: 'pivot.dateFilter',
      label: tr('Date Filter…'),
      icon: 'CalendarLtr',
      // Two separate answers: a text field, or no field at all, makes the command absent, while a
      // date field in a read-only view leaves it present but disabled.
      now: ({ enabled, field }) => ({ enabled: enabled && field?.isDate === true, absent: !field?.isDate }),
      run: ({ view, pivot, field }) => openConditionFilter(view, pivot, field!.name, 'date'),
    },
    {
      id: 'pivot.valueFilter',
      label: tr('Value Filter…'),
      icon: 'NumberSymbol',
      now: ofValues,
      run: ({ view, pivot, field }) => openConditionFilter(view, pivot, field!.name, 'value'),
    },
    {
      id: 'pivot.top',
      label: tr('Top 10…'),
      icon: 'ArrowTrendingLines',
      now: ofValues,
      run: ({ view, pivot, field }) => openTopFilter(view, pivot, field!.name),
    },
    {
      id: 'pivot.clearFilter',
      label: tr('Clear Filter'),
      icon: 'FilterDismiss',
      now: ({ enabled, field }) => ({ enabled: enabled && field?.isFiltered === true }),
      // Naming the field limits the step to it; `pivot.clearFilters` sends the same step without a
      // field, for the whole report.
      run: ({ view, field }) =>
        view.client.run('editPivot', { op: 'clear_pivot_filters', field: field!.name }),
    },
    {
      id: 'pivot.clearFilters',
      label: tr('Clear All Filters'),
      icon: 'FilterDismiss',
      // One filtered field anywhere in the report is enough, even if the active cell lies in
      // another field or in none.
      now: ({ enabled, pivot }) => ({
        enabled: enabled && pivot.fields.some(({ isFiltered }) => isFiltered),
      }),
      run: ({ view }) => view.client.run('editPivot', { op: 'clear_pivot_filters' }),
    },
    {
      id: 'pivot.pages',
      label: tr('Show Report Filter Pages…'),
      icon: 'TabAdd',
      now: ({ enabled, pivot }) => ({ enabled: enabled && pivot.arrangement.filters.length > 0 }),
      run: ({ view, pivot }) => openFilterPages(view, pivot),
    },
    {
      id: 'pivot.groupItems',
      label: tr('Group Selection'),
      icon: 'GroupList',
      now: ofField,
      run: async ({ view, field }) => {
        // Asked for at the moment of running, since the facts hold only the field and not the
        // selected items. No answer counts as zero items. For a date field, one selected item
        // opens the dialog and three are grouped as they are; a field that can't be grouped by
        // steps sends even one item, and does nothing without an answer.
        const selected = await view.client.run('selectedPivotItems');
        // Who selects a single date or number means all of them, by months or by steps.
        if (field!.canBeGrouped && (selected?.items.length ?? 0) < 2)
          await openGrouping(view, field!.caption);
        else if (selected) await view.client.run('editPivot', { op: 'group_pivot_items', ...selected });
      },
    },
    {
      id: 'pivot.calculate',
      label: tr('Calculated Field…'),
      icon: 'MathFormula',
      run: ({ view, pivot }) => openCalculatedField(view, pivot),
    },
    {
      id: 'pivot.calculateItem',
      label: tr('Calculated Item…'),
      icon: 'MathFormula',
      now: ofField,
      run: ({ view, field }) => openCalculatedItem(view, field!.name),
    },
    {
      id: 'pivot.field',
      label: tr('Field Settings…'),
      icon: 'TableSettings',
      now: ofField,
      run: ({ view, field }) => openFieldSettings(view, field!),
    },
    {
      id: 'pivot.clear',
      label: tr('Clear All'),
      icon: 'Eraser',
      // Runs at once, without a dialog that asks first.
      run: ({ view }) => view.client.run('editPivot', { op: 'clear_pivot' }),
    },
    {
      id: 'pivot.move',
      label: tr('Move PivotTable…'),
      icon: 'TableMoveRight',
      run: ({ view }) => openMovePivot(view),
    },
    {
      id: 'pivot.options',
      label: tr('PivotTable Options…'),
      icon: 'Settings',
      run: ({ view, pivot }) => openPivotOptions(view, pivot),
    },
  ],
);

/** In the order in which menus show them. */
export const filterMenu = [
  'pivot.filter',
  'pivot.labelFilter',
  'pivot.dateFilter',
  'pivot.valueFilter',
  'pivot.top',
  'pivot.clearFilter',
];
