// Styles that both documents have look as in the revised one. Nobody has to read that of each text in them.
import { attribute } from '#core/lossless/attributes.ts';
import { setChild } from '#core/lossless/child-order.ts';
import { cloneTree, opened, remove } from '#core/lossless/edit.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { withOwnPrefix } from '#docx/edit/clipboard/own-prefix.ts';
import { mainPartRoot, writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';

/**
 * Gives the styles and defaults of the edited document the looks that the same ones have in the
 * revised document, without tracking it. Revised styles are indexed by keyOf and copied under the
 * edited document's prefix, because looksOf compares serialized text and another prefix would pass
 * for another look. Where looks differ, withLooksOf swaps them in and leaves the rest of the
 * style, with its list numbering, as it was. If either side has no styles to read, nothing
 * happens.
 */
export const withStylesOf =
  ({ package: source, part }: WordDocumentModel): WordCommand =>
  edit => {
    const name = source.related(part, 'styles');
    const theirs = name !== undefined && source.has(name) ? first(storedTree(source, name)) : undefined;
    const own = mainPartRoot(edit, 'styles');
    if (!theirs || !own) return undefined;
    const prefix = prefixOfRoot(own);
    const revised = new Map(
      elements(theirs).flatMap(each => {
        const key = keyOf(each);
        return key ? [[key, withOwnPrefix(cloneTree(each), theirs, prefix)] as const] : [];
      }),
    );
    const isChanged = (each: LosslessNode) => {
      const other = revised.get(keyOf(each) ?? '');
      return other !== undefined && looksOf(each) !== looksOf(other);
    };
    // Asked before writeMainPart, so that a styles part in which no look differs is not written.
    if (!elements(own).some(isChanged)) return undefined;
    const root = opened(writeMainPart(edit, 'styles'));
    root.children = root.children.map(each =>
      typeof each !== 'string' && isChanged(each) ? withLooksOf(each, revised.get(keyOf(each) ?? '')!) : each,
    );
    return undefined;
  };

/**
 * The type belongs to the key, so a paragraph style and a table style with the same styleId stay
 * apart. The key of the defaults has no blank and cannot meet that of a style.
 */
const keyOf = (node: LosslessNode): string | undefined => {
  if (hasLocalName(node, 'docDefaults')) return 'defaults';
  return hasLocalName(node, 'style') ? `${attribute(node, 'type')} ${attribute(node, 'styleId')}` : undefined;
};

const isLook = (node: LosslessNode) =>
  ['pPr', 'rPr', 'pPrDefault', 'rPrDefault'].some(name => hasLocalName(node, name));

/** Lists have other numbers in each document, so a style keeps its own. */
function plainLook(look: LosslessNode): LosslessNode {
  const copy = cloneTree(look);
  for (const list of elements(copy, 'numPr')) remove(copy, list);
  return copy;
}

const looksOf = (style: LosslessNode): string =>
  elements(style).filter(isLook).map(plainLook).map(serialize).join('');

function withLooksOf(style: LosslessNode, other: LosslessNode): LosslessNode {
  const copy = opened(cloneTree(style));
  const looks = elements(other).filter(isLook).map(plainLook);
  const own = first(copy, 'pPr');
  const list = first(own, 'numPr');
  if (own && list) {
    let paragraph = looks.find(each => hasLocalName(each, 'pPr'));
    // The revised style has no pPr, but the list needs one to stand in: an emptied copy of the old
    // one goes ahead of the other looks.
    if (!paragraph) looks.unshift((paragraph = { ...own, children: [] }));
    setChild(opened(paragraph), list);
  }
  // Nothing before the first look is filtered out, so its index holds in the kept children too. Of
  // name, basedOn, pPr and rPr it is 2, and the new looks go in right behind basedOn.
  const at = copy.children.findIndex(each => typeof each !== 'string' && isLook(each));
  const kept = copy.children.filter(each => typeof each === 'string' || !isLook(each));
  kept.splice(at < 0 ? kept.length : at, 0, ...looks);
  copy.children = kept;
  return copy;
}
