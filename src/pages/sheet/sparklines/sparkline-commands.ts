// Small charts in cells: how they come in, and the ribbon's tab for the one in the active cell.
import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { ColorChoice, RibbonTab } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, rows, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { decimalText } from '#pages/shared/settings/lengths.ts';
import type { SheetEditor } from '#pages/sheet/sheet-editor.ts';
import { colorChoice } from '#pages/sheet/view/commands/format-commands.ts';
import { tr } from '#types/tr.ts';
import type { SparklineChange } from '#xlsx/edit/data/sparklines/change-sparklines.ts';
import type { PointKind, SparklineKind } from '#xlsx/grid/sparklines/sparkline-group.ts';
import {
  openEmptyCells,
  openGroupData,
  openMarkerColors,
  openNewSparklines,
  openSparklineAxis,
  openSparklineData,
} from './sparkline-dialogs.ts';
import type { SparklineState } from './sparkline-state.ts';

/**
 * What each command is given to work with, built anew from the view by the first argument of
 * `commandTable` below. `sparkline` is undefined when the sheet's state has none to report.
 */
interface Facts {
  readonly view: SheetEditor;
  readonly sparkline: SparklineState | undefined;
  readonly enabled: boolean;
}

/**
 * The edit names no cells; it carries only the settings that change, so those left out keep their
 * values.
 */
const change = ({ view }: Facts, changed: SparklineChange) =>
  view.client.edit({ op: 'change_sparklines', ...changed });
/**
 * The state shared by commands that need a sparkline to work on. Where a `run` below asserts
 * `sparkline!`, it relies on this having disabled the command otherwise.
 */
const here = ({ sparkline, enabled }: Facts) => ({ enabled: enabled && sparkline !== undefined });

/**
 * One list for three uses: the commands that insert, those that change the type, and the controls
 * for both. Its order is the order in the menu and in the ribbon. The longer text, with dots
 * because a form follows, is for inserting; the shorter one is for the type.
 */
const kinds: readonly (readonly [kind: SparklineKind, insert: string, label: string, icon: string])[] = [
  ['line', tr('Line Sparklines…'), tr('Line'), 'DataLine'],
  ['column', tr('Column Sparklines…'), tr('Column'), 'DataBarVertical'],
  ['stacked', tr('Win/Loss Sparklines…'), tr('Win/Loss'), 'DataWaterfall'],
];

/**
 * The order matters: the ribbon puts the first three in one row and the rest in the next. The same
 * list also gives the form for marker colors its fields.
 */
const points: readonly (readonly [kind: PointKind, label: string])[] = [
  ['high', tr('High Point')],
  ['low', tr('Low Point')],
  ['negative', tr('Negative Points')],
  ['first', tr('First Point')],
  ['last', tr('Last Point')],
  ['markers', tr('Markers')],
];

/**
 * These ids begin with `sparklines.`, those for an existing sparkline with `sparkline.`. Both are
 * made from the same kinds, so the one letter keeps `sparklines.line` and `sparkline.line` apart.
 */
const insertRows = kinds.map(
  ([kind, label]): CommandRow<Facts> => ({
    id: `sparklines.${kind}`,
    label,
    // There is no `now` on these rows, because inserting needs no sparkline to be there already.
    run: ({ view }) => openNewSparklines(view, kind),
  }),
);
const kindRows = kinds.map(
  ([kind, , label, icon]): CommandRow<Facts> => ({
    id: `sparkline.${kind}`,
    label,
    icon,
    // Without a sparkline the comparison is with undefined, so no type is checked.
    now: facts => ({ ...here(facts), checked: facts.sparkline?.kind === kind }),
    run: facts => change(facts, { kind }),
  }),
);
const pointRows = points.map(
  ([kind, label]): CommandRow<Facts> => ({
    id: `sparkline.${kind}`,
    label,
    // Compared with true, so that a missing sparkline gives false and not undefined.
    now: facts => ({ ...here(facts), checked: facts.sparkline?.shown[kind] === true }),
    // The kind of point is itself the key of the change: with high points shown, the command sends
    // { high: false } and leaves the other kinds alone.
    run: facts => change(facts, { [kind]: !facts.sparkline?.shown[kind] }),
  }),
);

/**
 * The facts come from the view's present sheet, and a view that is read-only disables whatever
 * goes through `here`.
 */
export const sparklineCommands = commandTable(
  (view: SheetEditor): Facts => ({ view, sparkline: view.sheet?.sparkline, enabled: !view.readOnly }),
  [
    ...insertRows,
    ...kindRows,
    ...pointRows,
    {
      id: 'sparkline.color',
      label: tr('Sparkline Color'),
      icon: 'PaintBrush',
      now: facts => ({ ...here(facts), value: facts.sparkline?.colors.series ?? '' }),
      // A call without a color does nothing. Otherwise only the color of the series is sent, and
      // the colors of the points stay as they are.
      run: (facts, value) => (value ? change(facts, { colors: { series: colorChoice(value) } }) : undefined),
    },
    {
      id: 'sparkline.colors',
      label: tr('Marker Colors…'),
      icon: 'Color',
      now: here,
      // `points` is handed over so that the form uses the same labels and order as the ribbon.
      run: ({ view, sparkline }) => openMarkerColors(view, sparkline!, points),
    },
    {
      id: 'sparklines.clear',
      label: tr('Clear Sparklines'),
      icon: 'Eraser',
      run: ({ view }) => view.client.edit({ op: 'remove_sparklines' }),
    },
    {
      id: 'sparkline.data',
      label: tr('Edit Single Sparkline’s Data…'),
      now: here,
      run: ({ view, sparkline }) => openSparklineData(view, sparkline!),
    },
    {
      id: 'sparkline.groupData',
      label: tr('Edit Group Location & Data…'),
      now: here,
      // Unlike its neighbours, this form is given no state of the sparkline, since its fields do
      // not start from the present ranges.
      run: ({ view }) => openGroupData(view),
    },
    {
      id: 'sparkline.empty',
      label: tr('Hidden & Empty Cells…'),
      now: here,
      run: ({ view, sparkline }) => openEmptyCells(view, sparkline!),
    },
    {
      id: 'sparkline.axis',
      label: tr('Axis…'),
      icon: 'Ruler',
      now: here,
      run: ({ view, sparkline }) => openSparklineAxis(view, sparkline!),
    },
    {
      id: 'sparkline.group',
      label: tr('Group'),
      icon: 'Group',
      now: here,
      run: ({ view }) => view.client.edit({ op: 'group_sparklines' }),
    },
    {
      id: 'sparkline.ungroup',
      label: tr('Ungroup'),
      icon: 'GroupDismiss',
      now: here,
      run: ({ view }) => view.client.edit({ op: 'ungroup_sparklines' }),
    },
    {
      id: 'sparkline.weight',
      label: tr('Line Weight'),
      // The weight can be changed only for the line type, though the present value is shown for
      // the other types too.
      now: facts => ({
        enabled: here(facts).enabled && facts.sparkline?.kind === 'line',
        value: facts.sparkline ? decimalText(facts.sparkline.weight) : '',
      }),
      run: (facts, text) => {
        // A comma is accepted as the decimal sign: 0,75 becomes 0.75. A missing text or one that
        // is no number gives NaN and an empty one gives 0. None of these is above 0, nor is a
        // negative number, so nothing is sent.
        const weight = Number(text?.replace(',', '.'));
        return weight > 0 ? change(facts, { weight }) : undefined;
      },
    },
  ],
);

/**
 * Made from `kinds`, so a kind added there appears here without further work, as it does in the
 * ribbon's Type group.
 */
export const sparklineMenu = menu(
  tr('Sparklines'),
  'DataLine',
  [...kinds.map(([kind]) => `sparklines.${kind}`), '', 'sparklines.clear'],
  true,
);

/** `theme` are the colors to choose from. */
export const sparklineTab = (theme: readonly ColorChoice[]): RibbonTab => ({
  id: 'sparkline',
  label: tr('Sparkline'),
  contextual: true,
  groups: [
    {
      label: tr('Sparkline'),
      controls: [
        menu(
          tr('Edit Data'),
          'TableEdit',
          ['sparkline.groupData', 'sparkline.data', '', 'sparkline.empty'],
          true,
        ),
      ],
    },
    {
      label: tr('Type'),
      controls: kinds.map(
        ([kind]) => ({ kind: 'toggle', command: `sparkline.${kind}`, large: true }) as const,
      ),
    },
    {
      label: tr('Show'),
      controls: [
        ...points.slice(0, 3).map(([kind]) => toggle(`sparkline.${kind}`, true)),
        rows,
        ...points.slice(3).map(([kind]) => toggle(`sparkline.${kind}`, true)),
      ],
    },
    {
      label: tr('Style'),
      controls: [
        { kind: 'color', command: 'sparkline.color', theme, first: '#376092' },
        {
          kind: 'typed',
          command: 'sparkline.weight',
          choices: [0.25, 0.5, 0.75, 1, 1.5, 2.25, 3].map(decimalText),
          width: 70,
        },
        rows,
        button('sparkline.colors', true),
      ],
    },
    {
      label: tr('Group'),
      controls: [
        large('sparkline.axis'),
        button('sparkline.group', true),
        button('sparklines.clear', true),
        rows,
        button('sparkline.ungroup', true),
      ],
    },
  ],
});
