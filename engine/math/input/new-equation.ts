// Makes an equation of a text that says it on one line.
import type { LosslessNode } from '#core/lossless/node.ts';
import { type MathWriting, writtenPieces } from './formula.ts';
import { readLinear } from './linear-input.ts';

/** How formulas are typed: with the signs that they show, or as in LaTeX. */
export type MathSyntax = 'linear' | 'latex';

/** The content of an equation that a text says. */
export function readFormula(
  text: string,
  writing: MathWriting,
  _syntax: MathSyntax = 'linear',
): LosslessNode[] {
  return writtenPieces(readLinear(Array.from(text.replace(/\s+/g, ' ').trim())), writing);
}
