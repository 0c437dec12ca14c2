// The edits of equations that scripts and agents know: formulas written on one line.
import { listOf, record } from '#core/checks/list-checks.ts';
import {
  must,
  oneOf,
  optional,
  requireNonNegativeInteger,
  requireNumber,
  requirePositive,
  requireString,
  stringOrNull,
} from '#core/checks/value-checks.ts';
import type { MathSyntax } from '#math/input/new-equation.ts';
import { kind } from '#pptx/edit/batch/operation-kind.ts';
import { insertShape } from '#pptx/edit/shapes/insert/shape-insert.ts';
import { textOfEquation } from '#text/reading/equation-markup.ts';
import { tr } from '#types/tr.ts';
import { boxAround } from './box-around.ts';
import { changeEquation, newFormula, rewrittenFormula } from './change-equation.ts';
import { type EquationPicture, showEquationsAsPicture } from './equation-picture.ts';

/**
 * Both edits that write a formula take these two values. Without a syntax, undefined goes on to
 * the formula reader, as no default is set here.
 */
interface Formula {
  readonly text: string;
  readonly syntax?: MathSyntax;
}

/**
 * Without a number the first equation is meant, because `changeEquation` falls back to 0. A number
 * past the last one makes it throw: with two equations in the shape, 0 and 1 are found and 2 is
 * refused.
 */
interface InShape {
  readonly shapeId: string;
  /** Its place among the equations of the shape. */
  readonly equation?: number;
}

/**
 * Width and height have to be positive, while left and top may be negative, which puts the box
 * partly off the slide.
 */
interface Box {
  readonly left: number;
  readonly top: number;
  readonly width: number;
  readonly height: number;
}

/**
 * A text of nothing but blanks is refused here, before any markup is made. Blanks around a formula
 * pass, as the text goes on untrimmed.
 */
const formula = {
  text: must(value => typeof value === 'string' && value.trim() !== '', 'must be a formula on one line'),
  syntax: optional(oneOf('linear', 'latex')),
};
const inShape = { shapeId: requireString, equation: optional(requireNonNegativeInteger) };

const onOneLine =
  'a formula on one line such as x=(-b±√(b^2-4ac))/2a or ∑_(i=1)^n▒i^2; with “syntax”: "latex", as LaTeX';

/**
 * Insertion builds a new run and a shape around it. Updating and removing both go through
 * `changeEquation` and differ only in what their callback returns: a run takes the old one's
 * place, undefined drops it.
 */
export const equationKinds = {
  'text.insertEquation': kind<Formula & { readonly shapeId?: string | null; readonly box: Box }>({
    fields: {
      ...formula,
      shapeId: stringOrNull,
      box: record({
        left: requireNumber,
        top: requireNumber,
        width: requirePositive,
        height: requirePositive,
      }),
    },
    // Hands on the id as it was given, so the list holds null or undefined when the caller names
    // none.
    creates: ({ shapeId }) => [shapeId],
    step: () => tr('Insert Equation'),
    // The text of the run is read back from the finished markup instead of being copied from the
    // operation, so that a run's text and its equation say the same, whichever syntax the formula
    // came in.
    run(scope, operation) {
      const equation = newFormula(operation.text, operation.syntax);
      const run = { text: textOfEquation(equation), equation };
      // Its box gets the equation's size once somebody can measure that.
      const shape = { ...operation.box, ...boxAround(run) };
      insertShape(scope, scope.partOf(operation), operation.shapeId, shape, operation.unit);
    },
    help: `Puts an equation on the slide, in a box of its own. “text” is ${onOneLine}.`,
    example: {
      shapeId: 'formula',
      box: { left: 60, top: 200, width: 300, height: 50 },
      text: 'x=(-b±√(b^2-4ac))/2a',
    },
  }),
  'text.updateEquation': kind<Formula & InShape>({
    fields: { ...formula, ...inShape },
    step: () => tr('Edit Equation'),
    // Takes the formula out of the operation, so that what remains only says where the equation
    // is: the slide, the shape and its number.
    run: (scope, { text, syntax, ...operation }) =>
      changeEquation(scope, scope.partOf(operation), operation, run => {
        const equation = rewrittenFormula(run, text, syntax);
        // Replaces the first stretch without vertical tabs, so that line breaks around the
        // equation stay: “\vx=1\v” keeps both breaks and gets new text between them. The
        // replacement is a function because a plain string would have its dollar signs read as
        // patterns such as $&.
        return { ...run, equation, text: run.text.replace(/[^\v]+/, () => textOfEquation(equation)) };
      }),
    help: `Writes an equation of a shape anew; “equation” counts them from 0. “text” is ${onOneLine}.`,
  }),
  'text.removeEquation': kind<InShape>({
    fields: inShape,
    step: () => tr('Delete'),
    // Undefined takes the run out of its line. The line itself stays, with its other runs or with
    // none.
    run: (scope, operation) => changeEquation(scope, scope.partOf(operation), operation, () => undefined),
    help: 'Takes an equation out of a shape; “equation” counts them from 0.',
  }),
  /** What programs without equations show of shapes that hold some. */
  'text.equationPictures': kind<{ readonly pictures: readonly EquationPicture[] }>({
    fields: {
      pictures: listOf(
        record({
          shapeId: requireString,
          picture: requireString,
          insets: record({
            left: requireNumber,
            top: requireNumber,
            right: requireNumber,
            bottom: requireNumber,
          }),
        }),
      ),
    },
    step: () => tr('Equation'),
    // One picture after the other: each call reads the part's text anew, so it finds its shape
    // where the call before has moved it.
    run(scope, operation) {
      const part = scope.partOf(operation);
      for (const picture of operation.pictures) showEquationsAsPicture(scope, part, picture);
    },
    // The window paints them for a save.
    help: false,
  }),
};
