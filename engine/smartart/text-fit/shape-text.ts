// The text of a shape as paragraphs with their levels, and how much room it takes.
import { attr, child, descendants, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import type { PresentationNode } from '#smartart/definition/walk.ts';
import type { TextWidths } from '#smartart/model/letter-widths.ts';
import { paragraphsOf } from '#smartart/model/read-model.ts';

export interface ShapeParagraph {
  readonly paragraph: XmlNode;
  /** 0 for the topmost text of the shape. */
  readonly level: number;
  /** How many steps its bullet is from the margin; 0 without a bullet. */
  readonly bulletSteps: number;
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
        bulletSteps: firstBullet > 0 ? Math.max(0, level + 2 - firstBullet) : 0,
        ...(size !== undefined && { ownSize: size / 100 }),
      };
    }),
  );
}

/** The size of a paragraph in a shape with that font size: what hangs below is smaller than what it hangs from. */
export function paragraphSize({ level, bulletSteps, ownSize }: ShapeParagraph, font: number): number {
  return ownSize ?? (bulletSteps && level > 0 ? Math.max(5, Math.round(font * 0.78)) : font);
}

/** How wide a step of bullets of that size is, in points. Beside large ones, words would touch them at the usual widest. */
export const bulletIndent = (size: number): number =>
  Math.max(4.5 * Math.min(5, Math.max(1, Math.round(size / 5.4))), 0.65 * size);

/** Lines of diagrams lie closer than usual, at nine tenths. */
const lineHeight = 1.1;

/** The height of the paragraphs in lines of that width; all in points. Nothing where a word is too long. */
export function heightOfText(
  paragraphs: readonly ShapeParagraph[],
  font: number,
  width: number,
  widthOf: TextWidths,
): number | undefined {
  let height = 0;
  let behind = 0;
  for (const each of paragraphs) {
    const size = paragraphSize(each, font);
    const room = (width - bulletIndent(size) * each.bulletSteps) / size;
    const isBold = ['1', 'true'].includes(attr(descendants(each.paragraph, 'rPr')[0], 'b'));
    const blank = widthOf(' ', isBold);
    let [lines, used] = [1, 0];
    for (const word of textContent(each.paragraph).split(/\s+/)) {
      const wide = widthOf(word, isBold);
      if (wide > room && each.ownSize === undefined) return undefined;
      if (used > 0 && used + blank + wide > room) {
        lines++;
        used = wide;
      } else used += (used > 0 ? blank : 0) + wide;
    }
    height += behind + lines * size * lineHeight;
    behind = size * (each.bulletSteps ? 0.15 : 0.35);
  }
  return height;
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

/** What somebody said of a shape's text as a whole, such as that it runs from below to above. */
export const ownBody = ({ texts }: PresentationNode): XmlNode | undefined =>
  texts
    .map(each => child(child(each.stored, 't'), 'bodyPr'))
    .find(body => body && Object.keys(body.attributes).length > 0);

/** Whether the lines of a shape's text stand upright. */
export const isVertical = (node: PresentationNode): boolean => {
  const direction = attr(ownBody(node), 'vert', 'horz');
  return direction !== 'horz' && !direction.startsWith('wordArt');
};
