// Names, circles, arrays without room, and how the workbook calculates.

import { type CommandRow, commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { decimalSign } from '#pages/shared/settings/lengths.ts';
import type { SheetRooms } from '#pages/sheet/sheet-rooms.ts';
import { does, type SheetNow, sheetNow } from '#pages/sheet/view/commands/command-list.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import type { CalculationSettings } from '#xlsx/model/workbook.ts';
import { mistakes } from './cell-hint.ts';
import { openEvaluation } from './evaluation-dialog.tsx';
import { openFunctionDialog } from './function-dialog.tsx';
import { openNewName } from './names/name-dialog.tsx';
import { openNameManager } from './names/name-manager.tsx';
import { openNamesFromSelection } from './names/names-from-selection.tsx';
import { openUseName } from './names/use-name-dialog.tsx';

/**
 * Each pair becomes a command further down, with the mode as the end of its id, such as
 * calculation.manual. The order here is their order in the table.
 */
const modes: readonly (readonly [CalculationSettings['mode'], string])[] = [
  ['automatic', tr('Automatic')],
  ['automaticExceptTables', tr('Automatic Except for Data Tables')],
  ['manual', tr('Manual')],
];

/** Digits that cells don't show are gone at once, so that is asked first. */
async function togglePrecision({ client, host }: SheetRooms, isOn: boolean): Promise<void> {
  // isOn is the state before the change. Switching off loses no digits, so it skips the question
  // and takes 0, the same answer as the first button, Round.
  const answer = isOn
    ? 0
    : await host.ask({
        message: tr('Round all numbers to the digits that they show?'),
        detail: tr('The other digits are lost for good once the workbook is saved and closed.'),
        buttons: [tr('Round'), tr('Cancel')],
        isExpected: true,
      });
  if (answer === 0) await client.run('setPrecisionAsDisplayed', !isOn);
}

/**
 * Shows the present settings in a form and sends what was changed to the worker, which lays it
 * over the settings it has. Fields that the form doesn't report therefore keep their values.
 */
function askCalculation({ view, client, formulas }: FormulasNow): void {
  const { iterate, maxIterations, maxChange, recalculateBeforeSave } = formulas;
  const rounds: readonly FormField[] = [
    { id: 'iterate', label: tr('Iterative Calculation'), kind: 'switch', value: iterate, isWide: true },
    {
      id: 'maxIterations',
      label: tr('Maximum iterations'),
      kind: 'number',
      value: maxIterations,
      least: 1,
      most: 32_767,
    },
    {
      id: 'maxChange',
      label: tr('Maximum change'),
      kind: 'text',
      value: String(maxChange).replace('.', decimalSign.state()),
    },
  ];
  const saving: FormField = {
    id: 'recalculateBeforeSave',
    label: tr('Recalculate workbook before saving'),
    kind: 'switch',
    value: recalculateBeforeSave,
    isWide: true,
  };
  openForm(view, tr('Calculation Options'), [{ fields: rounds }, { fields: [saving] }], changed => {
    // The field is text so that it can show the person's decimal sign: 0.001 may stand there as
    // 0,001, and the comma is turned back into a point before reading. An untouched field falls
    // back to the present value.
    const least = Number(String(changed.maxChange ?? maxChange).replace(',', '.'));
    // Written as a negation so that it also refuses NaN, which is neither above 0 nor at most 0.
    // An emptied field reads as 0 and is refused too.
    if (!(least > 0)) throw new UserFacingError(tr('The maximum change has to be a number above 0.'));
    // The number has to come after the spread, or the typed text in changed would replace it.
    return client.run('setCalculation', { ...changed, maxChange: least });
  });
}

/** It may be the cell that is active already: so its reason is told. */
async function goToCheck({ view, client }: SheetNow): Promise<void> {
  const isFound = await client.run('goToCheck');
  // Read after the run, because the run may have moved to another cell with another mistake.
  const check = view.sheet?.formulas.check;
  if (!isFound) view.host.notify(tr('No mistakes were found on this sheet.'));
  else if (check) view.host.notify(mistakes[check]);
}

export const nameCommands = commandTable(sheetNow, [
  {
    id: 'formula.insert',
    label: tr('Insert Function…'),
    icon: 'MathFormula',
    shortcut: 'Shift+F3',
    run: ({ view }) => openFunctionDialog(view),
  },
  {
    id: 'names.manage',
    label: tr('Name Manager…'),
    icon: 'TagMultiple',
    shortcut: 'Mod+F3',
    run: ({ view }) => openNameManager(view),
  },
  { id: 'names.define', label: tr('Define Name…'), icon: 'Tag', run: ({ view }) => openNewName(view) },
  {
    id: 'names.use',
    label: tr('Use in Formula…'),
    icon: 'TagMultiple',
    shortcut: 'F3',
    run: ({ view }) => openUseName(view),
  },
  {
    id: 'names.create',
    label: tr('Create from Selection…'),
    icon: 'TableFreezeRow',
    shortcut: 'Mod+Shift+F3',
    run: ({ view }) => openNamesFromSelection(view),
  },
]);

/**
 * Adds the formula state to the usual facts, so that the commands below can read it directly.
 * Without those facts it passes on the empty result instead of reading a sheet that isn't there.
 */
function formulaFacts(view: SheetRooms) {
  const now = sheetNow(view);
  return now && { ...now, formulas: now.sheet.formulas };
}

/**
 * Derived from the function, with the empty case taken out, so commands get the facts without
 * checking for them.
 */
type FormulasNow = NonNullable<ReturnType<typeof formulaFacts>>;
type Row = CommandRow<FormulasNow>;

export const formulaCommands = commandTable(formulaFacts, [
  {
    id: 'formula.evaluate',
    label: tr('Evaluate Formula…'),
    icon: 'DocumentSearch',
    now: ({ formulas }) => ({ enabled: formulas.isFormula }),
    run: ({ view }) => openEvaluation(view),
  },
  { id: 'checks.next', label: tr('Error Checking'), icon: 'ErrorCircle', run: goToCheck },
  {
    id: 'checks.convert',
    label: tr('Convert to Number'),
    // The sign beside the cell lists this command only while it is enabled, so this condition also
    // decides what its menu offers.
    now: ({ formulas }) => ({ enabled: formulas.check === 'numberStoredAsText' }),
    run: does('convertToNumbers'),
  },
  {
    id: 'checks.include',
    label: tr('Include These Cells'),
    now: ({ formulas }) => ({ enabled: formulas.check === 'formulaRange' }),
    run: does('includeNumbers'),
  },
  {
    id: 'checks.ignore',
    label: tr('Ignore Error'),
    // Open to whatever check is marked, unlike the two commands above, which each answer one kind.
    now: ({ formulas }) => ({ enabled: formulas.check !== undefined }),
    run: does('ignoreCellCheck'),
  },
  {
    id: 'formula.circles',
    label: tr('Circular References'),
    icon: 'ArrowSync',
    now: ({ formulas }) => ({ enabled: formulas.circular !== undefined }),
    run: does('goToCircle'),
  },
  {
    id: 'formula.obstructions',
    label: tr('Select Obstructing Cells'),
    // The same two causes that selectObstructions accepts. A table or the edge of the sheet gives
    // no obstructing cells to select.
    now: ({ formulas: { spill } }) => ({ enabled: spill === 'notBlank' || spill === 'merged' }),
    run: does('selectObstructions'),
  },
  ...modes.map(
    ([mode, label]): Row => ({
      id: `calculation.${mode}`,
      label,
      // The settings hold a single mode, so at most one of these commands is checked at a time.
      now: ({ formulas }) => ({ checked: formulas.mode === mode }),
      run: does('setCalculation', { mode }),
    }),
  ),
  {
    id: 'calculation.sheet',
    label: tr('Calculate Sheet'),
    shortcut: 'Shift+F9',
    run: does('calculateSheet'),
  },
  {
    id: 'formula.writing',
    label: tr('Region and Language…'),
    icon: 'Globe',
    run: ({ view }) => view.host.run('window.settings'),
  },
  {
    id: 'calculation.iterate',
    label: tr('Iterative Calculation'),
    now: ({ formulas }) => ({ checked: formulas.iterate }),
    // Sends this one setting alone; the worker keeps the mode, the limits and the rest as they
    // were.
    run: ({ client, formulas }) => client.run('setCalculation', { iterate: !formulas.iterate }),
  },
  { id: 'calculation.options', label: tr('Calculation Options…'), run: askCalculation },
  {
    id: 'calculation.precision',
    label: tr('Precision as Displayed'),
    now: ({ formulas }) => ({ checked: formulas.precisionAsDisplayed }),
    // Hands over the present state, not the wanted one: togglePrecision turns it round itself,
    // after asking where digits would be lost.
    run: ({ view, formulas }) => togglePrecision(view, formulas.precisionAsDisplayed),
  },
  {
    id: 'calculation.date1904',
    label: tr('Use 1904 Date System'),
    now: ({ formulas }) => ({ checked: formulas.date1904 }),
    // Here the wanted state is sent, already turned round, and nothing is asked first.
    run: ({ client, formulas }) => client.run('countDatesFrom1904', !formulas.date1904),
  },
]);
