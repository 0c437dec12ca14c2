// Conditional formats in the blocks in which a sheet stores them, ready to stand in other sheets.
import { attribute } from '#core/lossless/attributes.ts';
import { elements, textContent } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { detachedEntry, extensionLists } from '#xlsx/edit/markup/extension-lists.ts';
import { type StoredRule, storedRules, twinLink } from './stored-rules.ts';

export interface CopiedBlock extends StoredRule {
  /** What completes its rules for newer programs, by the rule: a block that holds nothing else. */
  readonly twins?: ReadonlyMap<string, LosslessNode>;
}

/** One entry for each block. */
export const blocksOf = (root: LosslessNode): readonly StoredRule[] =>
  [...Map.groupBy(storedRules(root), ({ block }) => block).values()].map(([first]) => first);

/** Blocks that can stand in other sheets too; newer ones hold no rule that only completes another. */
export function copiedBlocks(root: LosslessNode): readonly CopiedBlock[] {
  const own = new Set<unknown>(storedRules(root).map(({ rule }) => rule));
  return blocksOf(root).map(entry => {
    if (!entry.isExtension) return { ...entry, twins: twinsOf(root, entry) };
    const twins = elements(entry.block, 'cfRule').filter(rule => !own.has(rule));
    const children = entry.block.children.filter(node => !twins.includes(node as LosslessNode));
    return { ...entry, block: detachedEntry(root, entry.parent, { ...entry.block, children }) };
  });
}

function twinsOf(root: LosslessNode, { block }: StoredRule): ReadonlyMap<string, LosslessNode> {
  const linked = new Set(elements(block, 'cfRule').map(rule => textContent(twinLink(rule))));
  const twins = new Map<string, LosslessNode>();
  for (const list of extensionLists(root, 'conditionalFormattings')) {
    for (const wider of elements(list, 'conditionalFormatting')) {
      const rules = elements(wider, 'cfRule');
      for (const rule of rules) {
        const id = attribute(rule, 'id') ?? '';
        const children = wider.children.filter(
          node => node === rule || !rules.includes(node as LosslessNode),
        );
        if (linked.has(id)) twins.set(id, detachedEntry(root, list, { ...wider, children }));
      }
    }
  }
  return twins;
}
