// Letters that a person gave a whole chart, for another one in its place.
import { attribute, attributeEntries, setAttribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { ensure } from '#core/lossless/properties.ts';
import { allTextBodies } from './looks.ts';

/**
 * Goes from the text body to its first paragraph and on to that paragraph's default letters; a
 * missing step gives undefined.
 */
const lettersOf = (body: LosslessNode | undefined) => first(first(body && first(body, 'p'), 'pPr'), 'defRPr');

/** What the chart says of all its texts, and no text in another way. */
export function carryLetters(from: LosslessNode, to: LosslessNode): void {
  const shared = lettersOf(first(from, 'txPr'));
  if (!shared) return;
  // A text that doesn't state an attribute doesn't object to it. With size 1200 for the chart and
  // 1400 for one title, the size is dropped, but a bold that no text contradicts is carried.
  const others = walk(from, 'defRPr');
  const attributes = attributeEntries(shared).filter(([name, value]) =>
    others.every(each => (attribute(each, name) ?? value) === value),
  );
  const children = elements(shared).filter(child => {
    // Children such as fills must match to the last character of their markup.
    const text = serialize(child);
    return others.every(each => serialize(first(each, localName(child)) ?? child) === text);
  });
  if (attributes.length + children.length === 0) return;
  for (const body of allTextBodies(to))
    for (const paragraph of elements(body, 'p')) {
      const runs = elements(paragraph, 'r').map(run => ensure(run, 'a:rPr'));
      // Runs are written as well, since their own properties win over the paragraph's defaults.
      // Each place gets its own copy of a child.
      for (const letters of [ensure(ensure(paragraph, 'a:pPr'), 'a:defRPr'), ...runs]) {
        for (const [name, value] of attributes) setAttribute(letters, name, value);
        for (const child of children) setChild(letters, cloneTree(child));
      }
    }
}
