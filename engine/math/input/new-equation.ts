// Makes an equation of a text that says it on one line.
import type { LosslessNode } from '#core/lossless/node.ts';
import { type MathWriting, writtenPieces } from './formula.ts';
import { readLatex } from './latex-input.ts';
import { readLinear } from './linear-input.ts';
import { withTypedSigns } from './symbols.ts';

/** How formulas are typed: with the signs that they show, or as in LaTeX. */
export type MathSyntax = 'linear' | 'latex';

/** The content of an equation that a text says. */
export function readFormula(
  text: string,
  writing: MathWriting,
  syntax: MathSyntax = 'linear',
): LosslessNode[] {
  const line = text.replace(/\s+/g, ' ').trim();
  return writtenPieces(
    syntax === 'latex' ? readLatex(line) : readLinear(Array.from(withTypedSigns(line))),
    writing,
  );
}
