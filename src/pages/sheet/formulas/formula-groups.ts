// What the ribbon's Formulas tab holds beside the functions.
import type { RibbonGroup } from '#pages/shared/commands/ribbon.ts';
import { button, large, menu, toggle } from '#pages/shared/commands/ribbon-controls.ts';
import { tr } from '#types/tr.ts';

/**
 * Groups, and the controls within each, are listed in reading order, with `break` entries between
 * runs of buttons. Controls name their commands only by id, so an id here has to match the command
 * that it is to run. Labels go through `tr` once, while the module loads, not each time the ribbon
 * is drawn. The nine calculation settings share one menu; calculating itself keeps a button of its
 * own.
 */
export const formulaGroups: readonly RibbonGroup[] = [
  {
    label: tr('Defined Names'),
    controls: [
      large('names.manage'),
      button('names.define', true),
      button('names.use', true),
      { kind: 'break' },
      button('names.create', true),
    ],
  },
  {
    label: tr('Auditing'),
    controls: [
      toggle('view.formulas', true),
      button('formula.evaluate', true),
      button('checks.next', true),
      { kind: 'break' },
      button('formula.circles', true),
      toggle('pane.watch', true),
    ],
  },
  {
    label: tr('Calculation'),
    controls: [
      menu(
        tr('Calculation Options'),
        'Settings',
        [
          'calculation.automatic',
          'calculation.automaticExceptTables',
          'calculation.manual',
          'calculation.iterate',
          'calculation.options',
          'calculation.precision',
          'calculation.date1904',
          'calculation.sheet',
          'formula.writing',
        ],
        true,
      ),
      large('formula.calculate'),
    ],
  },
];
