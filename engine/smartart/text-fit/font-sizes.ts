// Finds the font sizes at which the texts of a diagram fit their shapes; shapes of one kind share theirs.
import { attr, type XmlNode } from '#core/xml/node.ts';
import { isOfType } from '#smartart/definition/select-points.ts';
import { type PresentationNode, withDescendants } from '#smartart/definition/walk.ts';
import { element } from '#smartart/model/element.ts';
import type { Box } from '#smartart/placement/constraints.ts';
import type { Pass } from '#smartart/placement/pass.ts';
import { growsWithText } from '#smartart/placement/sizes.ts';
import {
  heightOfText,
  isVertical,
  marginsOf,
  ownSizeOf,
  type ShapeParagraph,
  shapeParagraphs,
} from './shape-text.ts';

const smallest = 5;
const pointsPerMillimeter = 72 / 25.4;

/** The font size of each shape with text, in points. */
export function fittingFonts(
  root: PresentationNode,
  pass: Pass,
  textBox: (node: PresentationNode, box: Box) => Box,
): Map<PresentationNode, number> {
  const shapes = [...withDescendants(root)].filter(each => showsText(each) && pass.placed.has(each));
  const kinds = kindsOf(root);
  const shared = new Map<string, number>();
  for (const node of shapes) {
    if (ownSizeOf(node) !== undefined) continue;
    const kind = kinds(node.name);
    const size = fittingFont(node, textBox(node, pass.placed.get(node)!), pass);
    shared.set(kind, Math.min(size, shared.get(kind) ?? size));
  }
  // Whoever writes in an empty shape goes on in the size of the others.
  const empty = [...withDescendants(root)].filter(each => isToBeWritten(each) && pass.placed.has(each));
  for (const node of empty) {
    const kind = kinds(node.name);
    if (!shared.has(kind)) shared.set(kind, fittingFont(node, textBox(node, pass.placed.get(node)!), pass));
  }
  return new Map(
    [...shapes, ...empty].map(node => [node, ownSizeOf(node) ?? shared.get(kinds(node.name)) ?? smallest]),
  );
}

const isToBeWritten = ({ algorithm, texts, items }: PresentationNode) =>
  algorithm === 'tx' && texts.length === 0 && items.length > 0;

/** Shapes beside a text may present its item, too: lines end at them. */
const showsText = ({ algorithm, texts }: PresentationNode) => algorithm === 'tx' && texts.length > 0;

/** What an empty shape shows while it is edited. */
const prompt: ShapeParagraph = {
  paragraph: element('p', {}, [element('r', {}, [{ ...element('t'), text: '[Text]' }])]),
  level: 0,
  bulletSteps: 0,
};

function fittingFont(node: PresentationNode, box: Box, { values, widthOf }: Pass): number {
  const written = shapeParagraphs(node);
  const paragraphs = written.length > 0 ? written : [prompt];
  const largest = values.get(node, 'primFontSz') ?? values.get(node, 'secFontSz') ?? values.largestFont;
  // Such a shape was made as high as its text.
  if (growsWithText(node)) return Math.max(smallest, Math.floor(largest));
  const isUpright = isVertical(node);
  const fits = (size: number) => {
    const margins = marginsOf(node, size, type => values.get(node, type));
    const across = box.w * pointsPerMillimeter - margins.l - margins.r;
    const down = box.h * pointsPerMillimeter - margins.t - margins.b;
    const height = heightOfText(paragraphs, size, isUpright ? down : across, widthOf);
    return height !== undefined && height <= (isUpright ? across : down);
  };
  let [low, high] = [smallest, Math.max(smallest, Math.floor(largest))];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (fits(middle)) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** Names of layout nodes whose font sizes the definition ties together, each to one of them. */
function kindsOf(root: PresentationNode): (name: string) => string {
  const tied = new Map<string, string>();
  const kind = (name: string): string => {
    let at = name;
    for (let next = tied.get(at); next !== undefined; next = tied.get(at)) at = next;
    return at;
  };
  for (const constraint of root.constraints) {
    if (!attr(constraint, 'type').endsWith('FontSz') || attr(constraint, 'op') !== 'equ') continue;
    const [first, ...others] = tiedNames(root, constraint);
    for (const name of others) {
      if (first && kind(name) !== kind(first)) tied.set(kind(name), kind(first));
    }
  }
  return kind;
}

/** A constraint without a name ties all shapes that present points of its type. */
function tiedNames(root: PresentationNode, constraint: XmlNode): readonly string[] {
  const [name, other] = [attr(constraint, 'forName'), attr(constraint, 'refForName')];
  if (name) return other ? [other, name] : [];
  const type = attr(constraint, 'ptType', 'all');
  const whom = attr(constraint, 'for') === 'ch' ? root.children : [...withDescendants(root)];
  const shapes = whom.filter(each => showsText(each) && isOfType(each.point, type));
  return [...new Set(shapes.map(each => each.name))];
}
