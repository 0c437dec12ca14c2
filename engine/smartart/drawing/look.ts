// How the shapes of a diagram look: its quick style says how strong fills and lines are, its colors which they take.
import { attr, child, childElements, descendants, type XmlNode } from '#core/xml/node.ts';
import { hslOf } from '#drawing/colors/color-spaces.ts';
import { type ColorsBySlot, parseCssColor, resolveColorText } from '#drawing/colors/color-text.ts';
import { readColor } from '#drawing/colors/read-color.ts';
import { type PresentationNode, withDescendants } from '#smartart/definition/walk.ts';
import { element } from '#smartart/model/element.ts';
import type { DiagramParts } from './diagram-parts.ts';

export interface Look {
  /** The `style` element of the shape. */
  readonly style: XmlNode;
  /** Camera, light and raised edges, as the last of the shape's properties. */
  readonly solid: readonly XmlNode[];
}

export type Looks = (node: PresentationNode) => Look;

/** The looks of the shapes below a node, over which lists of colors are spread. */
export function looksOf(
  { quickStyle, colors, theme }: Pick<DiagramParts, 'quickStyle' | 'colors' | 'theme'>,
  root: PresentationNode,
): Looks {
  const byName = (root: XmlNode | undefined) =>
    new Map(descendants(root, 'styleLbl').map(label => [attr(label, 'name'), label]));
  const [styles, palettes] = [byName(quickStyle), byName(colors)];
  const places = stylePlaces(root);
  return node => {
    const label = styles.get(node.styleLabel) ?? styles.get('node1');
    const style = child(label, 'style');
    const palette = palettes.get(node.styleLabel) ?? palettes.get('node1');
    const { at, count } = places.get(node) ?? { at: 0, count: 1 };
    const reference = (name: string, list: string) => {
      const own = child(style, name);
      const color = colorAt(child(palette, list), { at, count }, theme) ?? childElements(own)[0];
      return element(
        name,
        own?.attributes ?? { idx: name === 'fontRef' ? 'minor' : '1' },
        color ? [color] : [],
      );
    };
    const references = [
      reference('lnRef', 'linClrLst'),
      reference('fillRef', 'fillClrLst'),
      reference('effectRef', 'effectClrLst'),
      reference('fontRef', 'txFillClrLst'),
    ];
    // A style that somebody gave an item is not for shapes that hold only its text.
    const chosen = child(child(node.items[0]?.stored, 'prSet'), 'style');
    const isFilled = attr(child(style, 'fillRef'), 'idx') !== '0';
    return {
      style: element('style', {}, chosen && isFilled ? childElements(chosen) : references),
      solid: childElements(label).filter(each => each.name === 'scene3d' || each.name === 'sp3d'),
    };
  };
}

export interface StylePlace {
  readonly at: number;
  readonly count: number;
}

/** Which of how many shapes of its style each one is. What isn't seen counts with the one before it. */
export function stylePlaces(root: PresentationNode): ReadonlyMap<PresentationNode, StylePlace> {
  const drawn = [...withDescendants(root)].filter(({ shape }) => shape !== undefined);
  const isSeen = ({ shape }: PresentationNode) => !['1', 'true'].includes(attr(shape, 'hideGeom'));
  const alike = Map.groupBy(drawn, ({ styleLabel }) => styleLabel);
  return new Map(
    [...alike.values()].flatMap(group => {
      const count = group.filter(isSeen).length;
      let seen = 0;
      return group.map(node => [node, { at: isSeen(node) ? seen++ : Math.max(0, seen - 1), count }] as const);
    }),
  );
}

/** A list's color for one of several shapes: in turns, or spread from the first shape to the last. */
function colorAt(
  list: XmlNode | undefined,
  { at, count }: StylePlace,
  theme: ColorsBySlot | undefined,
): XmlNode | undefined {
  const colors = childElements(list);
  if (colors.length < 2) return colors[0];
  switch (attr(list, 'meth', 'span')) {
    case 'repeat':
      return colors[at % colors.length];
    case 'cycle': {
      const turn = at % (2 * colors.length - 2);
      return colors[turn < colors.length ? turn : 2 * colors.length - 2 - turn];
    }
    default: {
      const way = (at / Math.max(1, count - 1)) * (colors.length - 1);
      const from = Math.min(Math.floor(way), colors.length - 2);
      const between = theme && colorBetween([colors[from]!, colors[from + 1]!], way - from, theme);
      return between ?? colors[Math.round(way)];
    }
  }
}

/** What is added to the first of two colors on the way to the second. Nothing where the theme doesn't tell them. */
function colorBetween(
  colors: readonly [XmlNode, XmlNode],
  share: number,
  theme: ColorsBySlot,
): XmlNode | undefined {
  const [from, to] = colors.map(color => parseCssColor(resolveColorText(readColor(color), theme) ?? ''));
  if (!from || !to) return undefined;
  const [one, other] = [hslOf(from.rgb), hslOf(to.rgb)];
  const added = {
    hueOff: (other[0] - one[0]) * 60_000,
    satOff: (other[1] - one[1]) * 100_000,
    lumOff: (other[2] - one[2]) * 100_000,
    alphaOff: (to.alpha - from.alpha) * 100_000,
  };
  const steps = Object.entries(added).map(([name, whole]) =>
    element(name, { val: Math.round(whole * share) }),
  );
  return { ...colors[0], children: [...colors[0].children, ...steps] };
}
