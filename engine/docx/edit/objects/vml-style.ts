// The version of a drawing for older programs, whose place and size stand in a style text.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

/** The declarations of an element's style by their names in lower case. */
export function vmlStyle(vml: LosslessNode): ReadonlyMap<string, string> {
  const declarations = (attribute(vml, 'style') ?? '').split(';').filter(each => each.includes(':'));
  return new Map(declarations.map(each => [nameOf(each), each.slice(each.indexOf(':') + 1).trim()]));
}

const nameOf = (declaration: string): string =>
  declaration.slice(0, declaration.indexOf(':')).trim().toLowerCase();

/**
 * Sets declarations of the element's style by their names in lower case; null drops one. Elements without a style stay
 * as they are.
 */
export function setVmlStyle(
  vml: LosslessNode | undefined,
  changes: Readonly<Record<string, string | null>>,
): void {
  const style = attribute(vml, 'style');
  if (!vml || style === undefined) return;
  const kept = style.split(';').filter(each => each.trim() !== '' && !(nameOf(each) in changes));
  const set = Object.entries(changes).flatMap(([name, value]) =>
    value === null ? [] : [`${name}:${value}`],
  );
  setAttribute(vml, 'style', [...kept, ...set].join(';'));
}

export const vmlPoints = (points: number): string => `${Math.round(points * 100) / 100}pt`;

/** The declarations of a size in points; one in percent of the page would win over them. */
export const vmlSize = (width: number, height: number) => ({
  width: vmlPoints(width),
  height: vmlPoints(height),
  'mso-width-percent': null,
  'mso-height-percent': null,
});

/** Puts the older version in line with the text: what placed it goes. */
export function putVmlInLine(vml: LosslessNode): void {
  const gone = [...vmlStyle(vml).keys()].filter(name =>
    /^(?:position|margin-left|margin-top|z-index|mso-(?:position|wrap-distance)-.*)$/.test(name),
  );
  setVmlStyle(vml, Object.fromEntries(gone.map(name => [name, null])));
  vml.children = vml.children.filter(
    each => typeof each === 'string' || !/^(?:wrap|anchorlock)$/.test(localName(each)),
  );
}
