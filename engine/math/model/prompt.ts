// What an equation shows until somebody writes into it.
import { tr } from '#types/tr.ts';
import type { FontOf } from './fonts.ts';
import type { MathNode } from './math-node.ts';

const isEmpty = (formula: MathNode): boolean =>
  formula.kind === 'row' && formula.items.length === 0 && formula.argument === '';

/** The formula itself, or words that ask for one where it says nothing yet. */
export const orPrompt = (formula: MathNode, fontOf: FontOf): MathNode =>
  isEmpty(formula)
    ? {
        kind: 'row',
        argument: '',
        font: fontOf(undefined, false),
        items: [
          {
            kind: 'text',
            text: promptText(),
            font: { ...fontOf(undefined, true), color: '#666666' },
            style: 'plain',
            normal: true,
          },
        ],
      }
    : formula;

export const promptText = (): string => tr('Type equation here.');
