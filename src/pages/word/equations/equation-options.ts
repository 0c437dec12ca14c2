// Asks how the equations of a document stand that say nothing of it.
import type { ChosenEquationOptions } from '#docx/edit/equations/equation-options.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import type { FormField } from '#pages/shared/dialogs/forms/form.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { editable } from '#pages/word/commands/command-list.ts';
import type { WordEditor } from '#pages/word/word-editor.ts';
import { tr } from '#types/tr.ts';

/**
 * Shared by the fields for integrals and for other operators, which differ only in the value they
 * start with.
 */
const limits = [
  { value: 'around', label: tr('Above and below the sign') },
  { value: 'beside', label: tr('Behind the sign') },
];

function openEquationOptions(view: WordEditor): void {
  // Each setting falls back by itself, so a document that stores only `align: 'left'` still shows
  // limits beside integrals, around other operators, and fractions of the usual size. A document
  // without any settings shows all four fallbacks.
  const {
    align = 'center',
    integrals = 'beside',
    sums = 'around',
    smallFractions = false,
  } = view.session.document.model.equations ?? {};
  const sides = [
    { value: 'left', label: tr('Left') },
    { value: 'center', label: tr('Center') },
    { value: 'right', label: tr('Right') },
  ];
  // These ids are the property names of the `set_equation_options` edit, because the answers are
  // spread into it unchanged.
  const fields: readonly FormField[] = [
    { id: 'align', label: tr('Equations on their own line'), kind: 'choice', value: align, choices: sides },
    { id: 'integrals', label: tr('Limits of integrals'), kind: 'choice', value: integrals, choices: limits },
    { id: 'sums', label: tr('Limits of other operators'), kind: 'choice', value: sums, choices: limits },
    {
      id: 'smallFractions',
      label: tr('Smaller fractions within fractions'),
      kind: 'switch',
      value: smallFractions,
    },
  ];
  // The cast below isn't checked against the fields, so a new field or choice has to fit
  // `ChosenEquationOptions` by hand. An empty answer applies nothing, which also keeps the
  // fallbacks shown in the form from being written into the document.
  openForm(view, tr('Equation Options'), [{ fields }], changed => {
    if (Object.keys(changed).length > 0)
      view.apply({ op: 'set_equation_options', ...(changed as ChosenEquationOptions) });
  });
}

export const equationOptionCommands = commandTable(editable, [
  {
    id: 'equation.options',
    label: tr('Equation Options…'),
    icon: 'Settings',
    run: ({ view }) => openEquationOptions(view),
  },
]);
