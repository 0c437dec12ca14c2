// Names, circles, arrays without room, and how the workbook calculates.
import { command } from '#pages/shared/commands/command.ts';
import type { CommandArea } from '#pages/sheet/view/commands/command-list.ts';
import type { SheetView } from '#pages/sheet/view/sheet-view.ts';
import { tr } from '#types/tr.ts';
import type { CalculationSettings } from '#xlsx/model/workbook.ts';
import { openEvaluation } from './evaluation-dialog.tsx';
import { openFunctionDialog } from './function-dialog.tsx';
import { openNewName } from './names/name-dialog.tsx';
import { openNameManager } from './names/name-manager.tsx';
import { openNamesFromSelection } from './names/names-from-selection.tsx';
import { openUseName } from './names/use-name-dialog.tsx';

const modes: readonly (readonly [CalculationSettings['mode'], string])[] = [
  ['automatic', tr('Automatic')],
  ['automaticExceptTables', tr('Automatic Except for Data Tables')],
  ['manual', tr('Manual')],
];

/** Digits that cells don't show are gone at once, so that is asked first. */
async function togglePrecision({ client, host }: SheetView, isOn: boolean): Promise<void> {
  const answer = isOn
    ? 0
    : await host.ask({
        message: tr('Round all numbers to the digits that they show?'),
        detail: tr('The other digits are lost for good once the workbook is saved and closed.'),
        buttons: [tr('Round'), tr('Cancel')],
      });
  if (answer === 0) await client.run('setPrecisionAsDisplayed', !isOn);
}

export const formulaCommands: CommandArea = (view, { formulas }) => {
  const { client } = view;
  return [
    command('formula.insert', tr('Insert Function'), () => openFunctionDialog(view), {
      shortcut: 'Shift+F3',
      icon: 'MathFormula',
    }),
    command('names.manage', tr('Name Manager'), () => openNameManager(view), {
      shortcut: 'Mod+F3',
      icon: 'TagMultiple',
    }),
    command('names.define', tr('Define Name'), () => openNewName(view), { icon: 'Tag' }),
    command('names.use', tr('Use in Formula'), () => openUseName(view), { icon: 'TagMultiple' }),
    command('names.create', tr('Create from Selection'), () => openNamesFromSelection(view), {
      shortcut: 'Mod+Shift+F3',
      icon: 'TableFreezeRow',
    }),
    command('formula.evaluate', tr('Evaluate Formula'), () => openEvaluation(view), {
      icon: 'DocumentSearch',
      enabled: formulas.isFormula,
    }),
    command(
      'checks.next',
      tr('Error Checking'),
      async () => {
        if (!(await client.run('goToCheck'))) view.host.notify(tr('No mistakes were found on this sheet.'));
      },
      { icon: 'ErrorCircle' },
    ),
    command('checks.convert', tr('Convert to Number'), () => client.run('convertToNumbers'), {
      enabled: formulas.check === 'numberStoredAsText',
    }),
    command('checks.include', tr('Include These Cells'), () => client.run('includeNumbers'), {
      enabled: formulas.check === 'formulaRange',
    }),
    command('checks.ignore', tr('Ignore Error'), () => client.run('ignoreCellCheck'), {
      enabled: formulas.check !== undefined,
    }),
    command('formula.circles', tr('Circular References'), () => client.run('goToCircle'), {
      icon: 'ArrowSync',
      enabled: formulas.circular !== undefined,
    }),
    command('formula.obstructions', tr('Select Obstructing Cells'), () => client.run('selectObstructions'), {
      enabled: formulas.spill === 'notBlank' || formulas.spill === 'merged',
    }),
    ...modes.map(([mode, label]) =>
      command(`calculation.${mode}`, label, () => client.run('setCalculation', { mode }), {
        checked: formulas.mode === mode,
      }),
    ),
    command('calculation.sheet', tr('Calculate Sheet'), () => client.run('calculateSheet'), {
      shortcut: 'Shift+F9',
    }),
    command('formula.writing', tr('Region and Language…'), () => view.host.run('window.settings'), {
      icon: 'Globe',
    }),
    command(
      'calculation.iterate',
      tr('Iterative Calculation'),
      () => client.run('setCalculation', { iterate: !formulas.iterate }),
      { checked: formulas.iterate },
    ),
    command(
      'calculation.precision',
      tr('Precision as Displayed'),
      () => togglePrecision(view, formulas.precisionAsDisplayed),
      { checked: formulas.precisionAsDisplayed },
    ),
    command(
      'calculation.date1904',
      tr('Use 1904 Date System'),
      () => client.run('countDatesFrom1904', !formulas.date1904),
      { checked: formulas.date1904 },
    ),
  ];
};
