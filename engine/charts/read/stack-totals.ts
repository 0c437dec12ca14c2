// Sums above piled bars. The format has no place for them: they are told in an extension that other programs pass over.
import { child, children, type XmlNode } from '#core/xml/node.ts';

export const totalsExtension = {
  uri: '{7C1F0E0B-3A52-4B0E-9D5C-2B8E6F3C9A41}',
  namespace: 'urn:kestro:charts:stack-totals',
} as const;

const isMarked = (node: XmlNode | undefined): boolean =>
  children(child(node, 'extLst'), 'ext').some(({ attributes }) => attributes.uri === totalsExtension.uri);

/** The plot without what is only there for other programs. */
export function ownPlot(plot: XmlNode): XmlNode {
  const helpers = plot.children.filter(node => node.name.endsWith('Chart') && isMarked(node));
  if (helpers.length === 0) return plot;
  const axes = new Set<string | undefined>(
    helpers.flatMap(group => children(group, 'axId')).map(({ attributes }) => attributes.val),
  );
  const isOwn = (node: XmlNode) =>
    !helpers.includes(node) && !(node.name.endsWith('Ax') && axes.has(child(node, 'axId')?.attributes.val));
  return { ...plot, children: plot.children.filter(isOwn) };
}

/** The text of a label that tells a share, and whether the label is there for that alone. */
export function shareTextOf(label: XmlNode): 'own' | 'whole' | undefined {
  const [told] = children(child(label, 'extLst'), 'ext').flatMap(each => children(each, 'share'));
  return told && (told.attributes.isWhole === '1' ? 'whole' : 'own');
}

/** What the chart says of the sums; nothing where they don't show. */
export const stackTotalsOf = (root: XmlNode): XmlNode | undefined =>
  children(child(root, 'extLst'), 'ext').flatMap(each => child(each, 'stackTotals') ?? [])[0];
