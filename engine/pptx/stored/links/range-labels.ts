// The labels of linked cells, as a slide keeps them beside the link.
import { type RangeLabels, readUnnamed, writtenUnnamed } from '#core/linked-files/range-labels.ts';
import { create } from '#core/lossless/edit.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';

/**
 * Reader and writer share this `uri`, and the reader finds its `ext` by exact match. If it
 * changes, labels in decks already saved are no longer found.
 */
const uri = '{8F4B1C52-6E0D-4A97-B3C8-51D2E7A90F64}';
const namespace = 'urn:kestro:slides:range-labels';

/** `link` is the element that says that an object is linked. */
export function readRangeLabels(link: XmlNode): RangeLabels | undefined {
  // Other extensions may stand in the same list, so the `ext` is picked by `uri`, not by position.
  // A link without the list, the `ext` or its `labels` gives undefined.
  const own = children(child(link, 'extLst'), 'ext').find(each => attr(each, 'uri') === uri);
  const labels = child(own, 'labels');
  if (!labels) return undefined;
  const above = attr(labels, 'above');
  const corners = { first: attr(labels, 'first'), last: attr(labels, 'last'), end: attr(labels, 'end') };
  return { ...corners, ...(above && { above }), ...readUnnamed(attr(labels, 'unnamed')) };
}

export const linkElement = (labels: RangeLabels | undefined): LosslessNode =>
  create('p:link', { updateAutomatic: 1 }, labels ? [labelList(labels)] : []);

function labelList(labels: RangeLabels): LosslessNode {
  const { first, last, end, above } = labels;
  const unnamed = writtenUnnamed(labels);
  // `first`, `last` and `end` are written even when empty; `above` and `unnamed` only when they
  // say something, as the reader drops an empty `above` too.
  const all = {
    'xmlns:kerl': namespace,
    first,
    last,
    end,
    ...(above && { above }),
    ...(unnamed && { unnamed }),
  };
  return create('p:extLst', {}, [create('p:ext', { uri }, [create('kerl:labels', all)])]);
}
