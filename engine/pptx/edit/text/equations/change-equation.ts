// Writes an equation of a shape's text anew, or takes it out.
import { walk } from '#core/lossless/find.ts';
import { serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { SlideTextRun } from '#drawing/model/text.ts';
import { type MathSyntax, readFormula } from '#math/input/new-equation.ts';
import { drawingLetters, lettersLike } from '#math/model/letters.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { lineOf } from '#pptx/edit/text/runs/line-runs.ts';
import { changeShapeText } from '#pptx/edit/text/write-shape-text.ts';
import { checkedEquation } from '#text/reading/equation-markup.ts';

type EquationRun = SlideTextRun & { readonly equation: string };

/** An equation on a line of its own. */
export function newFormula(text: string, syntax: MathSyntax | undefined): string {
  const content = readFormula(text, { letters: drawingLetters() }, syntax).map(serialize).join('');
  return checkedEquation(`<m:oMathPara><m:oMath>${content}</m:oMath></m:oMathPara>`);
}

/** The markup of an equation that says something else now, in letters that look like its first ones. */
export function rewrittenFormula(run: EquationRun, text: string, syntax: MathSyntax | undefined): string {
  const { lang: language, fontSize: size } = run;
  const usual = drawingLetters({ ...(language && { language }), ...(size && { size }) });
  const tree = parseElement(run.equation);
  const zones = tree.name === 'm:oMath' ? [tree] : walk(tree, 'oMath');
  const [letter] = walk(tree, 'r');
  const letters = letter ? lettersLike(letter, usual) : usual;
  zones[0]!.children = readFormula(text, { letters }, syntax);
  return checkedEquation(serialize(tree));
}

/** Does something to one of the equations in a shape; nothing in its place takes it out. */
export function changeEquation(
  scope: EditScope,
  part: string,
  { shapeId, equation: wanted = 0 }: { readonly shapeId: string; readonly equation?: number },
  change: (run: EquationRun) => SlideTextRun | undefined,
): void {
  let count = 0;
  changeShapeText(scope, part, shapeId, lines => {
    const changed = lines.map(line => {
      if (!line.runs.some(isEquation)) return line;
      const runs = line.runs.flatMap(run => {
        if (!isEquation(run) || count++ !== wanted) return run;
        return change(run) ?? [];
      });
      return lineOf(line, runs);
    });
    if (count <= wanted) throw new Error(`Shape ${shapeId} has no equation ${wanted}`);
    return changed;
  });
}

const isEquation = (run: SlideTextRun): run is EquationRun => run.equation !== undefined;
