// One line of a stored border.
import { attr, child, childElements, type XmlNode } from '#core/xml/node.ts';
import type { Border, BorderLine } from '#xlsx/model/style.ts';
import { type ColorSource, readColor } from './colors.ts';

/** The side that one of these names stands for (older and newer files differ); nothing where it has no line. */
export function readBorderSide(
  borders: XmlNode,
  names: readonly string[],
  colors: ColorSource,
): Border | undefined {
  const found = childElements(borders).find(each => names.includes(each.name));
  const line = attr(found, 'style', 'none');
  if (line === 'none') return undefined;
  return { line: line as BorderLine, color: readColor(child(found, 'color'), colors) };
}
