// Prefixes that pasted markup uses are declared on the root, as Word does it.
import { attribute, attributeEntries, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { type LosslessNode, serialize } from '#core/lossless/node.ts';

const compatibility = 'http://schemas.openxmlformats.org/markup-compatibility/2006';

/** `source` is the root that the elements came from; `write` gives the root they go to, and is asked only if needed. */
export function carryNamespaces(
  added: readonly LosslessNode[],
  source: LosslessNode,
  own: LosslessNode,
  write: () => LosslessNode,
): void {
  const declared = new Set(attributeEntries(own).map(([name]) => name));
  const text = added.map(serialize).join('');
  // A choice between markups names the prefixes that a program has to know.
  const required = new Set(
    Array.from(text.matchAll(/\bRequires=["']([^"']*)/g), ([, names]) => names!.split(/\s+/)).flat(),
  );
  const missing = attributeEntries(source).filter(([name]) => {
    const prefix = /^xmlns:(.+)$/.exec(name)?.[1];
    const isUsed = prefix !== undefined && (text.includes(`${prefix}:`) || required.has(prefix));
    return isUsed && !declared.has(name);
  });
  if (missing.length === 0) return;
  const root = write();
  for (const [name, uri] of missing) setAttribute(root, name, uri);
  const ignorable = (attribute(source, 'Ignorable') ?? '').split(/\s+/);
  const ignored = missing
    .map(([name]) => name.slice('xmlns:'.length))
    .filter(each => ignorable.includes(each));
  if (ignored.length === 0) return;
  if (!attributeEntries(root).some(([name]) => name === 'xmlns:mc'))
    setAttribute(root, 'xmlns:mc', compatibility);
  const known = attribute(root, 'Ignorable');
  const all = [known, ...ignored].filter(Boolean).join(' ');
  setAttribute(root, attributeName(root, 'Ignorable') ?? 'mc:Ignorable', all);
}
