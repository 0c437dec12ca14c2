// Namespaces that are younger than the first programs for a kind of document.
import { attribute, attributeEntries, attributeName, setAttribute } from './attributes.ts';
import type { LosslessNode } from './node.ts';

const compatibility = 'http://schemas.openxmlformats.org/markup-compatibility/2006';

/**
 * The prefix of a namespace in a part whose root may be written. Where the part doesn't know it yet, it is declared as
 * `prefix`, and older programs are told that they may pass it over.
 */
export function youngerPrefix(root: LosslessNode, prefix: string, uri: string): string {
  const declared = attributeEntries(root).find(([name, own]) => own === uri && name.startsWith('xmlns:'));
  if (declared) return declared[0].slice('xmlns:'.length);
  setAttribute(root, `xmlns:${prefix}`, uri);
  const ignorable = attributeName(root, 'Ignorable');
  if (!ignorable) setAttribute(root, 'xmlns:mc', compatibility);
  const known = attribute(root, 'Ignorable');
  setAttribute(root, ignorable ?? 'mc:Ignorable', [known, prefix].filter(Boolean).join(' '));
  return prefix;
}
