// The edits that go on from cells that are there.
import { keyOf, oneOf, optional, requireBoolean, requireNumber } from '#core/checks/value-checks.ts';
import { tr } from '#types/tr.ts';
import { fillingByExample } from '#xlsx/edit/data/examples/fill-by-example.ts';
import { kind } from '#xlsx/edit/records/edit-kind.ts';
import { type FillDirection, fillingLine } from './fill-line.ts';
import { fillingSeries, type SeriesOptions } from './series.ts';

/**
 * Both the directions that `to` may have and their labels: `keyOf(steps)` takes its allowed values
 * from these keys, so a direction added here is accepted at once. The labels are functions, so
 * `tr` runs when one is asked for, not while the module loads.
 */
const steps = {
  down: () => tr('Fill Down'),
  right: () => tr('Fill Right'),
  up: () => tr('Fill Up'),
  left: () => tr('Fill Left'),
};

export const fillKinds = {
  fill_cells: kind<{ readonly to: FillDirection }>({
    fields: { to: keyOf(steps) },
    step: ({ to }) => steps[to](),
    doing: () => tr('Filling…'),
    *run(editor, { sheet, ranges }, { to }) {
      // Ranges are filled one after another, and `yield*` hands on the pauses of each filling to
      // whoever runs the edit.
      for (const range of ranges) yield* fillingLine(editor, sheet, range, to);
    },
    repeats: true,
    inGroups: true,
    help: 'Goes on with the first row or column of “at” over the rest of it; formulas follow.',
  }),
  fill_series: kind<SeriesOptions>({
    fields: {
      kind: oneOf('linear', 'growth', 'day', 'weekday', 'month', 'year'),
      down: requireBoolean,
      step: requireNumber,
      stop: optional(requireNumber),
    },
    step: () => tr('Series'),
    doing: () => tr('Filling…'),
    // Only the first range is filled, so there has to be at least one; `inGroups` and `down` don't
    // change that.
    run: (editor, { sheet, ranges }, options) => fillingSeries(editor, sheet, ranges[0]!, options),
    inGroups: true,
    help: 'Goes on from the first number or date of “at” by equal steps, down or to the right.',
  }),
  flash_fill: kind({
    fields: {},
    step: () => tr('Flash Fill'),
    doing: () => tr('Filling…'),
    // The examples and the empty cells to fill come from one and the same range, the first.
    run: (editor, { sheet, ranges }) => fillingByExample(editor, sheet, ranges[0]!),
    help: 'Fills the empty cells of the column “at” from those beside them, as the filled ones show: "Ann" beside "Ann Smith" gives all first names.',
  }),
};
