// Which look typed text takes, and which links and controls it goes into.
import { attribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { anyLocalName, hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { codeText } from '#docx/edit/references/fields/scan-fields.ts';
import { buttonText } from '#docx/read/fields/drawn-by-code.ts';
import type { InlineItem, PlacedItem } from './inline-items.ts';
import { isInLink, linkStretches } from './link-stretches.ts';
import { isRevision } from './rebuild-inline.ts';
import { textNodes } from './run-text.ts';

/** The links and controls around an item, without its tracked changes. */
export const containersOf = ({ wrappers }: Pick<InlineItem, 'wrappers'>): readonly LosslessNode[] =>
  wrappers.filter(each => !isRevision(each));

/** The links and controls that hold two items. */
export function containersOfBoth(
  before: PlacedItem | undefined,
  after: PlacedItem | undefined,
): readonly LosslessNode[] {
  const [left, right] = [before, after].map(item => (item ? containersOf(item) : []));
  return left!.filter((each, at) => each === right![at]);
}

/**
 * What typed text between two items goes into: all that holds both, and the innermost control that ends here, since its
 * text is typed inside it. One that begins here counts where nothing stands before it, or `entersControl` says so.
 */
export function containersBetween(
  before: PlacedItem | undefined,
  after: PlacedItem | undefined,
  entersControl = false,
): readonly LosslessNode[] {
  const [left, right] = [before, after].map(item => (item ? containersOf(item) : []));
  const shared = containersOfBoth(before, after);
  const inside = (own: readonly LosslessNode[]) => {
    const other = own.findIndex((each, at) => at >= shared.length && !hasLocalName(each, 'sdt'));
    const to = other < 0 ? own.length : other;
    return to > shared.length ? own.slice(0, to) : undefined;
  };
  return inside(left!) ?? (before && !entersControl ? undefined : inside(right!)) ?? shared;
}

/** The control that holds all of the items, with what stands around it: text that is replaced in it leaves it there. */
export function controlAround(items: readonly InlineItem[]): readonly LosslessNode[] {
  const [one = [], ...others] = items.map(containersOf);
  const shared = one.findIndex((each, at) => others.some(other => other[at] !== each));
  const common = shared < 0 ? one : one.slice(0, shared);
  return common.slice(0, common.findLastIndex(each => hasLocalName(each, 'sdt')) + 1);
}

/**
 * The item whose run typed text looks like: the first character that it replaces, or the one before the caret
 * (`after`: behind it), preferring text in the same link or control. A prompt looks as what it asks for is meant to.
 */
export function sourceRun(
  placed: readonly PlacedItem[],
  lo: number,
  hi: number,
  after: boolean,
  containers: readonly LosslessNode[],
): PlacedItem | undefined {
  const prompt =
    hi > lo ? placed.find(item => item.start === lo && item.parts && item.text !== '') : undefined;
  const asked = prompt && buttonText(codeText(prompt.node)) ? prompt.parts : undefined;
  const written = asked?.find(({ node }) => first(node, 'instrText'));
  if (prompt && written) return { ...prompt, node: written.node };
  const texts = placed.filter(item => !item.marker && !item.atomic && item.text !== '');
  const links = linkStretches(placed);
  const inLink = isInLink(links, lo, hi);
  const sameContainers = texts.filter(item => {
    const own = containersOf(item);
    if (isInLink(links, item.start, item.end) !== inLink) return false;
    return own.length === containers.length && own.every((each, at) => each === containers[at]);
  });
  const candidates = sameContainers.length > 0 ? sameContainers : texts;
  const replaced = hi > lo || after ? candidates.find(item => item.start <= lo && item.end > lo) : undefined;
  return (
    replaced ??
    candidates.findLast(item => item.start < lo && item.end >= lo) ??
    candidates.find(item => item.start >= lo) ??
    candidates.at(-1) ??
    placed.findLast(item => item.end <= lo && item.atomic && item.marker && endsField(item.node))
  );
}

const endsField = (node: LosslessNode) =>
  hasLocalName(node, 'r') &&
  attribute(first(node, 'fldChar'), 'fldCharType') === 'end' &&
  first(node, 'rPr') !== undefined;

const RECORDS = ['ins', 'del', 'moveFrom', 'moveTo', 'rPrChange'];

/** Run properties without records of tracked changes; nothing when no others are left. */
export function plainProperties(
  properties: LosslessNode | undefined,
  isDropped: (property: LosslessNode) => boolean = () => false,
): LosslessNode | undefined {
  if (properties === undefined) return undefined;
  const kept = elements(properties).filter(each => !anyLocalName(each, RECORDS) && !isDropped(each));
  return kept.length > 0 ? create(properties.name, {}, kept.map(cloneTree)) : undefined;
}

const isStyle = (property: LosslessNode, name: string) =>
  hasLocalName(property, 'rStyle') && attribute(property, 'val') === name;

/** How text is set that is typed beside a run, or in a paragraph without any. */
export function typedLook(
  source: PlacedItem | undefined,
  mark: LosslessNode,
  inLink = false,
): LosslessNode | undefined {
  const look = source ? first(source.node, 'rPr') : first(first(mark, 'pPr'), 'rPr');
  return plainProperties(
    look,
    property => (!inLink && isStyle(property, 'Hyperlink')) || isStyle(property, 'PlaceholderText'),
  );
}

/** A run of typed text in the look of another run, or of the paragraph's mark where there is no text. */
export function typedRun(
  source: PlacedItem | undefined,
  mark: LosslessNode,
  inLink: boolean,
  text: string,
  prefix: string,
): LosslessNode {
  const properties = typedLook(source, mark, inLink);
  const { name, open, close } = source && !source.atomic ? source.node : create(`${prefix}:r`);
  const children = [...(properties ? [properties] : []), ...textNodes(prefix, text)];
  return opened({ name, open, close, children });
}
