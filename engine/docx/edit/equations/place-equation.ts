// Whether an equation stands within its line of text, or alone and where.
import { declarePrefixes } from '#core/lossless/declare-prefixes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, parentOf } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { ensure, setProperty } from '#core/lossless/properties.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { mathNamespace } from '#math/edit/carried-math.ts';
import { equationsIn, type StoredEquation } from './stored-equations.ts';
import type { EquationPlace } from './write-equation.ts';

/**
 * `inline` is an equation with no `oMathPara` around it; the other three are written as `jc` in
 * the `oMathParaPr` of one that has it.
 */
export type Placement = 'inline' | 'left' | 'center' | 'right';

/** `usual` is where the document has equations that say nothing of it. */
export function placementOf({ display }: StoredEquation, usual: Placement = 'center'): Placement {
  if (!display) return 'inline';
  // Read from the start tag as text, so that the prefix of the attribute doesn't matter: `<m:jc
  // m:val="right"/>` gives `right`, and no `jc` gives undefined.
  const stated = /val="(\w+)"/.exec(first(first(display, 'oMathParaPr'), 'jc')?.open ?? '')?.[1];
  if (stated === undefined) return usual;
  // Any other stated value, such as `centerGroup`, counts as the middle.
  return stated === 'left' || stated === 'right' ? stated : 'center';
}

export const placeEquation =
  ({ paragraph, offset }: EquationPlace, placement: Placement): WordCommand =>
  edit => {
    const node = edit.paragraph(paragraph);
    const equation = equationsIn(node).find(each => each.offset === offset);
    if (!equation) return undefined;
    // What is replaced in its parent: the whole display with all its equations, or the bare
    // equation.
    const outer = equation.display ?? equation.node;
    const holder = parentOf(node, outer)!;
    // Keeps the colon, so `m:oMath` gives `m:`; `put` cuts it off again to declare the prefix.
    const prefix = equation.node.name.slice(0, -'oMath'.length);
    // What is taken apart or put around may have stood where their prefix was declared.
    const put = (...nodes: readonly LosslessNode[]) => {
      holder.children.splice(holder.children.indexOf(outer), 1, ...nodes);
      const around = bindingsAt(first(edit.document.tree)!);
      for (const each of nodes) declarePrefixes(each, { [prefix.slice(0, -1)]: mathNamespace }, around);
    };
    if (placement === 'inline') {
      // All equations of the display go into the text, not just the one at `offset`, and its
      // alignment goes with the dropped `oMathPara`.
      if (equation.display) put(...elements(equation.display, 'oMath'));
      return undefined;
    }
    const display = equation.display ?? create(`${prefix}oMathPara`, {}, [equation.node]);
    if (!equation.display) put(display);
    const look = ensure(display, `${prefix}oMathParaPr`);
    // The middle is written out too, so that the equation no longer follows `usual`.
    setProperty(look, `${prefix}jc`, { [`${prefix}val`]: placement });
    return undefined;
  };
