// Where new conditional formats stand in a sheet's markup.
import { attribute } from '#core/lossless/attributes.ts';
import { insertInOrder } from '#core/lossless/child-order.ts';
import { create } from '#core/lossless/edit.ts';
import { elements } from '#core/lossless/find.ts';
import { type LosslessNode, localName, sameNamespace } from '#core/lossless/node.ts';

/** Among the rules that have the same cells: some programs go by the places of rules, not by their priorities. */
export function insertRule(root: LosslessNode, sqref: string, rule: LosslessNode): void {
  const block = elements(root, 'conditionalFormatting').find(
    each => attribute(each, 'sqref') === sqref && attribute(each, 'pivot') === undefined,
  );
  if (!block) {
    insertInOrder(root, create(sameNamespace(root, 'conditionalFormatting'), { sqref }, [rule]));
    return;
  }
  block.children.push(rule);
  sortBlock(block);
}

/** The rules of each block in the order in which they count. */
export function sortRules(root: LosslessNode): void {
  for (const block of elements(root, 'conditionalFormatting')) sortBlock(block);
}

function sortBlock(block: LosslessNode): void {
  const priority = (element: LosslessNode) => Number(attribute(element, 'priority') ?? 0);
  const rules = elements(block, 'cfRule').toSorted((one, other) => priority(one) - priority(other));
  const others = block.children.filter(node => typeof node === 'string' || localName(node) !== 'cfRule');
  block.children = [...rules, ...others];
}
