// Formulas in tables: fields such as `= SUM(ABOVE)`.
import { fieldCodeAt } from '#docx/edit/references/fields/field-commands.ts';
import { proposedSum } from '#docx/edit/tables/grid/proposed-sum.ts';
import { tableAt } from '#docx/edit/tables/grid/table-at.ts';
import { ownPicture } from '#docx/read/fields/values/number-marks.ts';
import { punctuationOf } from '#formats/locale/punctuation.ts';
import { regionalMoney } from '#formats/locale/regional-money.ts';
import { commandTable } from '#pages/shared/commands/command-table.ts';
import { openForm } from '#pages/shared/dialogs/forms/open-form.ts';
import { region } from '#pages/shared/settings/settings.ts';
import { addField, setCode } from '#pages/word/commands/references/field-commands.ts';
import type { WordRooms } from '#pages/word/word-rooms.ts';
import { tr } from '#types/tr.ts';

/**
 * Lets a formula field in a table be written or changed through a form. `formulaAt` supplies what
 * the form starts with, either the field at the caret or a proposed sum, and notes which of the
 * two it was. On confirming, that note decides whether the code of the field is replaced or a new
 * field is added.
 */
const pictures = ['#,##0', '#,##0.00', '0', '0.00', '0%', '0.00%'];

/** An amount in the money of the person's region. */
function amountPicture(): string {
  const { before, behind } = regionalMoney(region());
  // Quotes and backslashes are taken out because the picture later stands in quotes inside the
  // field code, where they would end it early or be read as marks.
  return `${before}#,##0.00${behind}`.replace(/["\\]/g, '');
}

/**
 * The decimal mark comes from the document, but the mark between groups of digits from the
 * person's region.
 */
const inRegion = (picture: string, decimal: string | undefined) =>
  ownPicture(picture, decimal, punctuationOf(region()).group);

interface TypedFormula {
  readonly formula: string;
  readonly format: string;
}

/** The formula that stands at the caret; else a sum of what lies above, or beside in the first row. */
function formulaAt(view: WordRooms): TypedFormula & { readonly isThere: boolean } {
  const code = fieldCodeAt(view.session, view.selection)?.code.trim();
  // A field of another kind doesn't count as a formula: the form then starts with a sum, and
  // confirming adds a field.
  if (code?.startsWith('=')) {
    // For example, `=SUM(ABOVE) \# "0.00"` gives the formula `=SUM(ABOVE)` and, once its quotes
    // are gone, the format `0.00`. Without the switch the format stays empty.
    const [formula = '', format = ''] = code.split(/\s*\\#\s*/);
    return { formula, format: format.replace(/^"|"$/g, ''), isThere: true };
  }
  const { document } = view.session;
  // The `!` relies on the caret being in a table, which the command's facts make sure of.
  const { formula, picture } = proposedSum(document, view.selection.focus.paragraph)!;
  return { formula, format: inRegion(picture, document.model.decimalSymbol), isThere: false };
}

function openFormulaForm(view: WordRooms): void {
  const { isThere, ...before } = formulaAt(view);
  const { decimalSymbol } = view.session.document.model;
  const formats = [...pictures, amountPicture()].map(each => inRegion(each, decimalSymbol));
  // A format that isn't among the usual ones goes on top, so that the field's own format can be
  // shown and kept. An empty one needs no entry, as Automatic stands for it.
  const choices = before.format && !formats.includes(before.format) ? [before.format, ...formats] : formats;
  openForm(
    view,
    tr('Formula'),
    [
      {
        fields: [
          { id: 'formula', label: tr('Formula'), kind: 'text', value: before.formula },
          {
            id: 'format',
            label: tr('Number Format'),
            kind: 'choice',
            value: before.format,
            choices: [
              { value: '', label: tr('Automatic') },
              ...choices.map(value => ({ value, label: value })),
            ],
          },
        ],
      },
    ],
    changed => {
      // Values that `changed` lacks keep what the form started with.
      const { formula, format } = { ...before, ...changed } as TypedFormula;
      // The equals sign may be typed or left out: `SUM(LEFT)` and `=SUM(LEFT)` both give
      // `=SUM(LEFT)`. An empty format adds no switch at all.
      const code = `=${formula.trim().replace(/^=/, '')}${format && ` \\# "${format}"`}`;
      if (isThere) setCode(view, code);
      else addField(view, code, tr('Formula'));
    },
  );
}

export const tableFormulaCommands = commandTable(
  (view: WordRooms) =>
    tableAt(view.session.document, view.selection.focus.paragraph) && { view, enabled: view.mayEdit },
  [
    {
      id: 'table.formula',
      label: tr('Formula…'),
      icon: 'MathFormula',
      run: ({ view }) => openFormulaForm(view),
    },
  ],
);
