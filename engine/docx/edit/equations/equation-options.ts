// The options that a document has for all of its equations.
import { setAttribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import { bindingsAt } from '#core/lossless/namespaces.ts';
import { setProperty } from '#core/lossless/properties.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import { mathNamespace } from '#math/edit/carried-math.ts';

export interface ChosenEquationOptions {
  /** Of equations on lines of their own. */
  readonly align?: 'left' | 'center' | 'right';
  /** Where limits stand: above and below their sign, or behind it. */
  readonly integrals?: 'around' | 'beside';
  readonly sums?: 'around' | 'beside';
  /** Fractions within others are smaller, also on lines of their own. */
  readonly smallFractions?: boolean;
}

const places = { around: 'undOvr', beside: 'subSup' } as const;

/** Sets what is given, and leaves the rest. */
export const setEquationOptions =
  ({ align, integrals, sums, smallFractions }: ChosenEquationOptions): WordCommand =>
  edit => {
    const settings = writeMainPart(edit, 'settings');
    let properties = first(settings, 'mathPr');
    if (!properties) {
      properties = create('m:mathPr');
      if (bindingsAt(settings).m !== mathNamespace) setAttribute(properties, 'xmlns:m', mathNamespace);
      insertInOrder(settings, properties);
    }
    const prefix = properties.name.slice(0, -'mathPr'.length);
    const set = (name: string, value: string | undefined) =>
      value && setProperty(properties, `${prefix}${name}`, { [`${prefix}val`]: value });
    if (smallFractions !== undefined) set('smallFrac', smallFractions ? '1' : '0');
    set('defJc', align && { left: 'left', center: 'centerGroup', right: 'right' }[align]);
    set('intLim', integrals && places[integrals]);
    set('naryLim', sums && places[sums]);
    return undefined;
  };
