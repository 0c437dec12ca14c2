// The icons of conditional formats as paths, for menus and dialogs that show one.
import type { RuleIcon } from '#xlsx/conditional/conditional-looks.ts';
import { iconPrimitives } from './rule-marks.ts';

export interface IconPart {
  /** The data of a path, in a view box of "-1 -1 13 13". */
  readonly d: string;
  readonly fill: string;
}

const short = (number: number) => String(Number(number.toFixed(3)));

/** What lies on top comes last. */
export function conditionalIconParts(icon: RuleIcon): readonly IconPart[] {
  return iconPrimitives(icon, -1, -1, 13).flatMap((part): IconPart[] => {
    if (part.kind === 'rect') {
      const { x, y, width, height, fill = 'none' } = part;
      return [{ d: `M${short(x)} ${short(y)}h${short(width)}v${short(height)}h${short(-width)}Z`, fill }];
    }
    if (part.kind !== 'path') return [];
    const { x, y, commands, fill = 'none' } = part;
    const placed = commands.map(([letter, ...numbers]) =>
      letter === 'Z'
        ? 'Z'
        : letter + numbers.map((each, at) => short(each + (at % 2 === 0 ? x : y))).join(' '),
    );
    return [{ d: placed.join(''), fill }];
  });
}
