// The version of a drawing for older programs, whose place and size stand in a style text.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import type { LosslessNode } from '#core/lossless/node.ts';

/** Sets declarations of the element's style; null drops one. Elements without a style stay as they are. */
export function setVmlStyle(
  vml: LosslessNode | undefined,
  changes: Readonly<Record<string, string | null>>,
): void {
  const style = attribute(vml, 'style');
  if (!vml || style === undefined) return;
  const kept = style
    .split(';')
    .filter(each => each.trim() !== '' && !(each.slice(0, each.indexOf(':')).trim() in changes));
  const set = Object.entries(changes).flatMap(([name, value]) =>
    value === null ? [] : [`${name}:${value}`],
  );
  setAttribute(vml, 'style', [...kept, ...set].join(';'));
}

export const vmlPoints = (points: number): string => `${Math.round(points * 100) / 100}pt`;
