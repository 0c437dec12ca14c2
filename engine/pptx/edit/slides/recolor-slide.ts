// Gives all that a slide shows in accent colors shades of one color, darker at the top and lighter towards the foot.
import { attribute } from '#core/lossless/attributes.ts';
import { removeChildren, setChild } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { resolveColorText } from '#drawing/colors/color-text.ts';
import { isDarkColor } from '#drawing/colors/luminance.ts';
import type { SlideTextRun } from '#drawing/model/text.ts';
import { makeColorElement } from '#drawing/write/color.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { designOf } from '#pptx/edit/shapes/copy/source-look.ts';
import { editPart, idOf } from '#pptx/edit/shapes/edit-shape.ts';
import { readSlideShapes } from '#pptx/edit/shapes/shape-view.ts';
import { resolveRelationshipTarget } from '#pptx/stored/links/part-paths.ts';
import { partRelationships } from '#pptx/stored/links/relationships.ts';

/** From a dark to a light shade; white text reads on all of them. */
const shades = ['|lumMod=50000', '|lumMod=75000', '', '|lumMod=60000|lumOff=40000'];
/** The same for dark text. */
const lightShades = [
  '|lumMod=60000|lumOff=40000',
  '|lumMod=50000|lumOff=50000',
  '|lumMod=40000|lumOff=60000',
  '|lumMod=20000|lumOff=80000',
];

/** What shows an accent color, and where it lies on the slide. */
interface Painted {
  readonly id: string;
  readonly top: number;
  readonly paint: (color: string) => void;
}

/** `color` is one of the theme's accents (`theme:accent2`) or `#rrggbb`; `locked` are the ids of shapes that stay. */
export function recolorSlide(
  scope: EditScope,
  part: string,
  color: string,
  locked: ReadonlySet<string> = new Set(),
): void {
  const withDarkText = darkTexts(scope, part);
  editPart(scope, part, root => {
    const tree = first(first(root, 'cSld'), 'spTree');
    const painted = tree ? paintedIn(tree, locked, y => y) : [];
    const ordered = painted.toSorted((one, other) => one.top - other.top);
    for (const [at, { id, paint }] of ordered.entries()) {
      const step = ordered.length < 2 ? 2 : Math.round((at * (shades.length - 1)) / (ordered.length - 1));
      paint(color + (withDarkText.has(id) ? lightShades : shades)[step]);
    }
  });
  for (const { type, target } of partRelationships(scope.parts, part)) {
    if (/\/diagram(?:Colors|Drawing)$/.test(type))
      recolorDiagram(scope, resolveRelationshipTarget(part, target), color);
  }
}

/** The ids of the shapes whose text is dark. */
function darkTexts(scope: EditScope, part: string): ReadonlySet<string> {
  const { colors } = designOf(scope.parts, part);
  const isDark = ({ text, color }: SlideTextRun) =>
    text.trim() !== '' && isDarkColor(resolveColorText(color, colors) ?? '#000000');
  return new Set(
    readSlideShapes(scope.parts, part, scope.text(part)).flatMap(({ id, textLines = [] }) =>
      textLines.some(({ runs }) => runs.some(isDark)) ? [String(id)] : [],
    ),
  );
}

function paintedIn(
  parent: LosslessNode,
  locked: ReadonlySet<string>,
  onSlide: (y: number) => number,
): Painted[] {
  return elements(parent).flatMap((shape): Painted[] => {
    const name = localName(shape);
    if (name === 'grpSp') return paintedIn(shape, locked, y => onSlide(throughGroup(shape, y)));
    if ((name !== 'sp' && name !== 'cxnSp') || locked.has(idOf(shape))) return [];
    const properties = first(shape, 'spPr');
    const paint = properties && painterOf(shape, properties, name === 'cxnSp');
    const top = Number(attribute(first(first(properties, 'xfrm'), 'off'), 'y') ?? 0);
    return paint ? [{ id: idOf(shape), top: onSlide(top), paint }] : [];
  });
}

const fills = ['solidFill', 'gradFill', 'noFill', 'blipFill', 'pattFill', 'grpFill'];

/** Paints its fill and its line, as far as they show an accent: a style counts where the shape says nothing itself. */
function painterOf(
  shape: LosslessNode,
  properties: LosslessNode,
  isLine: boolean,
): ((color: string) => void) | undefined {
  const style = first(shape, 'style');
  const solid = (color: string) => create('a:solidFill', {}, [makeColorElement(color)]);
  const setFill = (owner: LosslessNode) => (color: string) => setChild(owner, solid(color));
  const fill = elements(properties).find(each => fills.includes(localName(each)));
  const fromStyle = attribute(first(style, 'fillRef'), 'idx') !== '0' && hasAccent(first(style, 'fillRef'));
  const isFilled = !isLine && (fill ? localName(fill) === 'solidFill' && hasAccent(fill) : fromStyle);
  const line = first(properties, 'ln');
  const stated = line && elements(line).find(each => fills.includes(localName(each)));
  const lineStyle = first(style, 'lnRef');
  const isLined = stated ? hasAccent(stated) : attribute(lineStyle, 'idx') !== '0' && hasAccent(lineStyle);
  if (!isFilled && !isLined) return undefined;
  return color => {
    if (isFilled) setFill(properties)(color);
    if (!isLined) return;
    const own = line ?? create('a:ln');
    removeChildren(own, 'solidFill');
    setFill(own)(color);
    if (!line) setChild(properties, own);
  };
}

const hasAccent = (node: LosslessNode | undefined): boolean =>
  node !== undefined &&
  walk(node, 'schemeClr').some(each => /^accent[1-6]$/.test(attribute(each, 'val') ?? ''));

/** From a group's own space to the one around it. */
function throughGroup(group: LosslessNode, y: number): number {
  const transform = first(first(group, 'grpSpPr'), 'xfrm');
  const read = (name: string, key: string) => Number(attribute(first(transform, name), key) ?? 0);
  const [from, inner, outer] = [read('chOff', 'y'), read('chExt', 'cy'), read('ext', 'cy')];
  return read('off', 'y') + (y - from) * (inner > 0 ? outer / inner : 1);
}

/** Its text keeps its colors. */
function recolorDiagram(scope: EditScope, part: string, color: string): void {
  if (!scope.parts.has(part)) return;
  const own = makeColorElement(color);
  editPart(scope, part, root => {
    const lists = ['fillClrLst', 'linClrLst', 'effectClrLst', 'spPr'].flatMap(name => walk(root, name));
    for (const accent of lists.flatMap(list => walk(list, 'schemeClr'))) {
      if (!/^accent[1-6]$/.test(attribute(accent, 'val') ?? '')) continue;
      const { children } = accent;
      Object.assign(accent, create(own.name, { val: attribute(own, 'val') ?? '' }, children));
    }
  });
}
