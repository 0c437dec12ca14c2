// The ribbon's tabs for PivotTables; they are there while the active cell lies in one.
import type { Choice, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';
import { filterMenu } from './question-commands.ts';

/**
 * Builds the ribbon's two contextual PivotTable tabs as plain data: tabs hold groups, groups hold
 * controls, and controls name commands by id. Nothing is run or looked up here, so an id has to
 * match the one under which its command is defined; `pivot.options` and `pivot.groupItems`, for
 * example, come from `questionCommands`. The `styles` passed in go unchanged to the gallery of the
 * Design tab and are the only part that differs between calls. `filterMenu` is spread into the
 * Filters menu, so a command added to that list turns up here too, ahead of the commands on all
 * fields and on report pages.
 */
export const pivotTabs = (styles: readonly Choice[]): readonly RibbonTab[] => [
  {
    id: 'pivotAnalyze',
    label: tr('PivotTable Analyze'),
    contextual: true,
    groups: [
      {
        label: tr('PivotTable'),
        controls: [
          { kind: 'typed', command: 'pivot.name', choices: [], width: 130 },
          rows,
          button('pivot.options', true),
        ],
      },
      {
        label: tr('Active Field'),
        controls: [
          large('pivot.value'),
          button('pivot.field', true),
          button('pivot.expand', true),
          button('pivot.ascending', true),
          button('pivot.filter', true),
          rows,
          button('pivot.collapse', true),
          button('pivot.descending', true),
        ],
      },
      {
        label: tr('Group'),
        controls: [
          button('pivot.groupItems', true),
          button('pivot.group', true),
          rows,
          button('pivot.ungroup', true),
        ],
      },
      {
        label: tr('Filter'),
        controls: [
          menu(tr('Filters'), 'Filter', [...filterMenu, '', 'pivot.clearFilters', 'pivot.pages'], true),
          large('slicer.insert'),
          large('timeline.insert'),
          large('pivot.chart'),
        ],
      },
      {
        label: tr('Data'),
        controls: [large('pivot.refresh'), large('data.refreshAll'), large('pivot.source')],
      },
      {
        label: tr('Actions'),
        controls: [
          menu(tr('Clear'), 'Eraser', ['pivot.clear', 'pivot.clearFilters'], true),
          large('pivot.move'),
        ],
      },
      {
        label: tr('Calculations'),
        controls: [
          menu(tr('Fields & Items'), 'MathFormula', ['pivot.calculate', 'pivot.calculateItem'], true),
        ],
      },
      { label: tr('Show'), controls: [{ kind: 'toggle', command: 'pane.pivot', large: true }] },
    ],
  },
  {
    id: 'pivotDesign',
    label: tr('Design'),
    contextual: true,
    groups: [
      {
        label: tr('Layout'),
        controls: [
          menu(
            tr('Subtotals'),
            'TextNumberListLtr',
            ['pivot.subtotals.none', 'pivot.subtotals.bottom', 'pivot.subtotals.top'],
            true,
          ),
          menu(tr('Grand Totals'), 'Autosum', ['pivot.totalRow', 'pivot.totalColumn'], true),
          menu(
            tr('Report Layout'),
            'TableSimple',
            ['pivot.compact', 'pivot.outline', 'pivot.tabular', '', 'pivot.repeat', 'pivot.once'],
            true,
          ),
          menu(tr('Blank Rows'), 'TableMoveBelow', ['pivot.blankRows', 'pivot.noBlankRows'], true),
        ],
      },
      {
        label: tr('PivotTable Style Options'),
        controls: [
          toggle('pivot.rowHeaders', true),
          toggle('pivot.rowStripes', true),
          rows,
          toggle('pivot.columnHeaders', true),
          toggle('pivot.columnStripes', true),
        ],
      },
      {
        label: tr('PivotTable Styles'),
        controls: [{ kind: 'gallery', command: 'pivot.style', choices: styles }],
      },
    ],
  },
];
