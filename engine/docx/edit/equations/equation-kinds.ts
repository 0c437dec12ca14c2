// The edits of equations that scripts and agents know: formulas written on one line.
import {
  must,
  oneOf,
  optional,
  optionalBoolean,
  requireNonNegativeInteger,
} from '#core/checks/value-checks.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { localName } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { always, kind } from '#docx/edit/records/edit-kind.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { insertNodes, removeItems } from '#math/edit/change-items.ts';
import { itemsOf } from '#math/edit/items.ts';
import { type MathSyntax, readFormula } from '#math/input/new-equation.ts';
import { tr } from '#types/tr.ts';
import { type ChosenEquationOptions, setEquationOptions } from './equation-options.ts';
import { insertEquation } from './insert-equation.ts';
import { type Placement, placeEquation } from './place-equation.ts';
import { equationsIn } from './stored-equations.ts';
import { changeEquation, type EquationPlace, writingIn } from './write-equation.ts';

/**
 * Blanks alone are refused too, since trim leaves nothing of them. Whether the text can be read as
 * a formula isn't asked here; that shows in readFormula.
 */
const formula = must(
  value => typeof value === 'string' && value.trim() !== '',
  'must be a formula on one line',
);
const syntax = optional(oneOf('linear', 'latex'));
/**
 * Counting starts at 0, so 0 is a valid number; left out, it means the first equation, by the
 * default in equationOf.
 */
const number = optional(requireNonNegativeInteger);

interface Formula {
  readonly text: string;
  readonly syntax?: MathSyntax;
}

/**
 * For the kinds that change an equation already there; insert_equation goes without it.
 */
interface Numbered {
  /** Its place among the equations of the paragraph. */
  readonly equation?: number;
}

/** Does something to the equation with that number in the paragraph that an edit is about. */
const inEquation =
  (equation: number | undefined, command: (place: EquationPlace) => WordCommand): WordCommand =>
  edit => {
    // Only the start of the range counts: with several paragraphs selected, the number is looked
    // up in the first one.
    const { paragraph } = edit.range.start;
    // The number becomes an offset only when the command runs, so it is counted in the document as
    // that edit finds it.
    const { offset } = equationOf(edit.document, paragraph, equation);
    return command({ paragraph, offset })(edit);
  };

/**
 * Deleted equations are left out before counting: if the first of three is deleted, number 1 is
 * the third. A number past the end throws, so no other equation is changed by mistake.
 */
function equationOf(document: WordEditingDocument, paragraph: number, equation = 0) {
  const found = equationsIn(document.paragraph(paragraph)!.node).filter(each => !each.isDeleted)[equation];
  if (!found) throw new Error(`Paragraph ${paragraph} has no equation ${equation}.`);
  return found;
}

/** Puts a formula in place of what an equation says. */
const rewrite =
  ({ text, syntax }: Formula) =>
  (place: EquationPlace): WordCommand =>
  edit => {
    // Settled before the equation changes; the removal, the reading of the formula and the
    // insertion below all go by it.
    const writing = writingIn(edit, place);
    changeEquation(edit, place, equation => {
      // Removal below counts in items, so a run that yields none would stay behind. Each run is
      // tried alone in a shallow copy of the equation, and those without items are cut out
      // directly. The filter makes its own list, so splicing the children doesn't upset the loop.
      for (const run of elements(equation, 'r').filter(
        each => itemsOf({ ...equation, children: [each] }).length === 0,
      ))
        equation.children.splice(equation.children.indexOf(run), 1);
      removeItems(equation, 0, itemsOf(equation).length, writing.track);
      // The new nodes take the prefix that the equation itself has: “m:oMath” loses six characters
      // and leaves “m”; a bare “oMath” leaves nothing.
      const prefix = equation.name.slice(0, -localName(equation).length - 1);
      const nodes = readFormula(text, { ...writing, prefix }, syntax).map(cloneTree);
      // The items are counted again after the removal, so the formula goes behind whatever still
      // counts as one.
      insertNodes(equation, itemsOf(equation).length, nodes, writing.track);
    });
    return undefined;
  };

/**
 * Completes the sentence “text” is … in the help of both kinds that take a formula.
 */
const onOneLine =
  'a formula on one line such as x=(-b±√(b^2-4ac))/2a or ∑_(i=1)^n▒i^2; with “syntax”: "latex", as LaTeX';

export const equationKinds = {
  insert_equation: kind<Formula>({
    fields: { text: formula, syntax },
    step: () => tr('Insert Equation'),
    // Passes the syntax on along with the text.
    command: each => insertEquation(each),
    before: true,
    repeats: true,
    help: `Puts an equation before the text, or alone into an empty paragraph. “text” is ${onOneLine}.`,
  }),
  set_equation: kind<Formula & Numbered>({
    fields: { text: formula, syntax, equation: number },
    step: () => tr('Edit Equation'),
    // The number only finds the equation; the text and syntax left over are what rewrite needs.
    command: ({ equation, ...each }) => inEquation(equation, rewrite(each)),
    help: `Writes an equation of the paragraph anew; “equation” counts them from 0. “text” is ${onOneLine}.`,
  }),
  set_equation_options: kind<ChosenEquationOptions>({
    fields: {
      align: optional(oneOf('left', 'center', 'right')),
      integrals: optional(oneOf('around', 'beside')),
      sums: optional(oneOf('around', 'beside')),
      smallFractions: optionalBoolean,
    },
    step: () => tr('Equation Options'),
    command: setEquationOptions,
    anywhere: always,
    help: 'For all equations that say nothing of it: where those on lines of their own stand, and where limits of integrals and of other large operators do, around the sign or beside it. With “smallFractions”, fractions within others are smaller.',
  }),
  place_equation: kind<{ readonly to: Placement } & Numbered>({
    fields: { to: oneOf('inline', 'left', 'center', 'right'), equation: number },
    step: () => tr('Place Equation'),
    // The equation is found by its number first, then placed by its offset, as when it is
    // rewritten.
    command: ({ equation, to }) => inEquation(equation, place => placeEquation(place, to)),
    help: 'Has an equation stand within its line of text, or on one of its own.',
  }),
};
