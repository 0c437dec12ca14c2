// Sums above piled bars. The format has no place for them: they are told in an extension that other programs pass over.
import { child, children, type XmlNode } from '#core/xml/node.ts';

export const totalsExtension = {
  uri: '{7C1F0E0B-3A52-4B0E-9D5C-2B8E6F3C9A41}',
  namespace: 'urn:kestro:charts:stack-totals',
} as const;

export const hasStackTotals = (root: XmlNode): boolean =>
  children(child(root, 'extLst'), 'ext').some(each => child(each, 'stackTotals') !== undefined);
