// The text of a shape as paragraphs with their levels, and how much room it takes.
//
// Whoever reads a diagram has no fonts at hand, so widths are those of a common sans serif.
import { attr, child, descendants, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import type { PresentationNode } from '#smartart/definition/walk.ts';
import { paragraphsOf } from '#smartart/model/read-model.ts';

export interface ShapeParagraph {
  readonly paragraph: XmlNode;
  /** 0 for the topmost text of the shape. */
  readonly level: number;
  readonly hasBullet: boolean;
  /** In points, where somebody chose it. */
  readonly ownSize?: number;
}

/** What a shape shows, top down. */
export function shapeParagraphs(node: PresentationNode): ShapeParagraph[] {
  const top = Math.min(...node.texts.map(each => each.depth));
  const firstBullet = Number(node.parameters.stBulletLvl ?? 2);
  return node.texts.flatMap(point =>
    paragraphsOf(point).map(paragraph => {
      const level = point.depth - top;
      const size = descendants(paragraph, 'rPr').map(each => numberAttr(each, 'sz'))[0];
      return {
        paragraph,
        level,
        hasBullet: firstBullet > 0 && level + 1 >= firstBullet,
        ...(size !== undefined && { ownSize: size / 100 }),
      };
    }),
  );
}

/** The size of a paragraph in a shape with that font size: what hangs below is smaller than what it hangs from. */
export function paragraphSize({ level, hasBullet, ownSize }: ShapeParagraph, font: number): number {
  return ownSize ?? (hasBullet && level > 0 ? Math.max(5, Math.round(font * 0.78)) : font);
}

/** How far bullets of that size push their text in, in points. */
export const bulletIndent = (size: number): number => 4.5 * Math.min(5, Math.max(1, Math.round(size / 5.4)));

/** The height of the paragraphs in lines of that width; all in points. Nothing where a word is too long. */
export function heightOfText(
  paragraphs: readonly ShapeParagraph[],
  font: number,
  width: number,
): number | undefined {
  let height = 0;
  for (const each of paragraphs) {
    const size = paragraphSize(each, font);
    const room = (width - (each.hasBullet ? bulletIndent(size) * (each.level + 1) : 0)) / size;
    let [lines, used] = [1, 0];
    for (const word of textContent(each.paragraph).split(/\s+/)) {
      const wide = widthOf(word);
      if (wide > room && each.ownSize === undefined) return undefined;
      if (used > 0 && used + 0.25 + wide > room) {
        lines++;
        used = wide;
      } else used += (used > 0 ? 0.25 : 0) + wide;
    }
    height += lines * size * 1.08 + size * (each.hasBullet ? 0.15 : 0.35);
  }
  return height;
}

/** In parts of the font size. */
function widthOf(word: string): number {
  let width = 0;
  for (const letter of word) {
    if (letter > '\u2e80') width += 1;
    else if (/[il.,;:'|!()[\]jtfI]/.test(letter)) width += 0.29;
    else width += /[A-ZmwMW@%]/.test(letter) ? 0.63 : 0.5;
  }
  return width;
}

/** Margins in points by the side's first letter. */
export type Margins = Readonly<Record<'l' | 't' | 'r' | 'b', number>>;

/** The margins around a shape's text at a font size. */
export function marginsOf(
  node: PresentationNode,
  font: number,
  stated: (type: string) => number | undefined,
): Margins {
  const margin = (side: string) => {
    const own = node.constraints.findLast(each => attr(each, 'type') === `${side}Marg`);
    if (own && attr(own, 'refType').endsWith('FontSz')) return font * numberAttr(own, 'fact', 1);
    return Math.max(0, stated(`${side}Marg`) ?? font * 0.56);
  };
  return { l: margin('l'), t: margin('t'), r: margin('r'), b: margin('b') };
}

/** The text size that somebody chose for a shape; nothing where it follows the layout. */
export function ownSizeOf(node: PresentationNode): number | undefined {
  const sizes = shapeParagraphs(node).map(each => each.ownSize);
  return sizes.every(size => size !== undefined) ? sizes[0] : undefined;
}

/** Whether an item's text follows the reading direction from right to left. */
export const isFromRight = (paragraph: XmlNode): boolean =>
  ['1', 'true'].includes(attr(child(paragraph, 'pPr'), 'rtl'));
