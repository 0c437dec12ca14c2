// Connectors name the objects that they are attached to by their ids, which copies change and deletions give back.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { removeChildren } from '#core/lossless/child-order.ts';
import { elements, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';

/** Ends without a new name are free from then on. */
export function renameEnds(within: LosslessNode, rename: (id: string) => string | undefined): void {
  for (const connector of walk(within, 'cNvCxnSpPr')) {
    const ends = elements(connector).filter(each => /^(?:st|end)Cxn$/.test(localName(each)));
    for (const end of ends) {
      const name = rename(attribute(end, 'id') ?? '');
      if (name === undefined) removeChildren(connector, localName(end));
      else setAttribute(end, 'id', name);
    }
  }
}

/** Nothing stays attached to what is gone. */
export function releaseEnds(root: LosslessNode, gone: readonly LosslessNode[]): void {
  const ids = new Set(gone.flatMap(each => walk(each, 'cNvPr').map(named => attribute(named, 'id') ?? '')));
  renameEnds(root, id => (ids.has(id) ? undefined : id));
}
