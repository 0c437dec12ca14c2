// What earlier versions of other programs would lose or change of a document.

import { attribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { storyParts } from '#docx/edit/save/edited-parts.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { tr } from '#types/tr.ts';

/**
 * One line of the result: a kind of feature and how often the document uses it.
 */
export interface LostFeature {
  readonly label: string;
  /** The version that brought it: earlier ones don't know it. */
  readonly since: number;
  /**
   * At least 1, as kinds that don't occur are left out.
   */
  readonly count: number;
}

/** Elements by their names; where one name means several things, with the prefix that documents use. */
const features: readonly (readonly [elements: string, since: number, label: string])[] = [
  ['oMath', 2007, tr('Equations')],
  ['c:chart', 2007, tr('Charts')],
  ['relIds', 2007, tr('SmartArt graphics')],
  ['sdt', 2007, tr('Content controls')],
  ['wsp', 2010, tr('Shapes and text boxes')],
  ['wgp wpc', 2010, tr('Groups and canvases')],
  ['w14:glow w14:shadow w14:reflection w14:textOutline w14:textFill', 2010, tr('Text effects')],
  ['ligatures numForm numSpacing stylisticSets cntxtAlts', 2010, tr('Letter forms of OpenType fonts')],
  ['w14:checkbox', 2010, tr('Check box controls')],
  ['repeatingSection', 2013, tr('Repeating sections')],
  ['cx:chart', 2016, tr('Charts of newer kinds')],
  ['svgBlip', 2016, tr('Icons and other vector pictures')],
];

/**
 * From each element name to the index of its row. Names in one row share that index, so w14:glow
 * and w14:shadow add to the same count.
 */
const byName = new Map(features.flatMap(([names], at) => names.split(' ').map(name => [name, at] as const)));

/** Those that the document uses, the oldest first. */
export function lostInOlderPrograms({ package: source, part }: WordDocumentModel): readonly LostFeature[] {
  // By the index of the row in the table above.
  const counts = new Map<number, number>();
  const visit = (node: LosslessNode) => {
    // The local name finds an element whatever its prefix. The full name comes second, for rows
    // with a prefix: c:chart and cx:chart are both "chart" locally and must stay apart.
    const feature = byName.get(localName(node)) ?? byName.get(node.name);
    if (feature !== undefined) counts.set(feature, (counts.get(feature) ?? 0) + 1);
    // Goes on inside a counted element too, so a content control within another counts as well.
    for (const each of elements(node)) visit(each);
  };
  for (const story of storyParts(source, part)) visit(storedTree(source, story));
  // Goes through the table, not the map, so that the result doesn't depend on which element was
  // met first.
  const found = features.flatMap(([, since, label], at): readonly LostFeature[] => {
    const count = counts.get(at);
    return count === undefined ? [] : [{ label, since, count }];
  });
  // These two aren't told by elements of the text but by parts of their own, so they are counted
  // separately.
  const beside = [
    {
      label: tr('Answers to comments, and comments that are done'),
      since: 2013,
      count: threadsIn(source, part),
    },
    { label: tr('Web add-ins'), since: 2013, count: source.partNames().filter(isAddIn).length },
  ];
  return [...found, ...beside.filter(({ count }) => count > 0)];
}

/**
 * The number may be missing, and other parts in the same folder, such as taskpanes.xml, don't
 * match.
 */
const isAddIn = (name: string) => /^word\/webextensions\/webextension\d*\.xml$/i.test(name);

function threadsIn(source: OfficePackage, part: string): number {
  // Only the end of the type is compared, so what stands before it may differ.
  const extended = source.relationships(part).find(({ type }) => type.endsWith('/commentsExtended'));
  // A relationship may name a part that the package doesn't hold; that counts as none.
  if (!extended || !source.has(extended.target)) return 0;
  const root = first(storedTree(source, extended.target));
  // A comment that is both an answer and done counts once. A done of "0" doesn't count.
  return elements(root!).filter(
    each =>
      attribute(each, 'paraIdParent') !== undefined || /^(?:1|true)$/.test(attribute(each, 'done') ?? ''),
  ).length;
}
