// Where new conditional formats stand in a sheet's markup.
import {
  isElement,
  localName,
  type RawElement,
  rawChildren,
  rawElement,
  sameNamespace,
  setChildren,
} from '#xlsx/raw-xml/element.ts';
import { worksheetOrder } from '#xlsx/raw-xml/schema-order.ts';

/** Behind the last element that the schema puts no later than conditional formats. */
export function insertBlock(root: RawElement, block: RawElement): void {
  const rank = worksheetOrder.indexOf('conditionalFormatting');
  const last = root.children.findLastIndex(node => {
    const place = isElement(node) ? worksheetOrder.indexOf(localName(node.name)) : -1;
    return place >= 0 && place <= rank;
  });
  root.children.splice(last + 1, 0, block);
}

/** Among the rules that have the same cells: some programs go by the places of rules, not by their priorities. */
export function insertRule(root: RawElement, sqref: string, rule: RawElement): void {
  const block = rawChildren(root, 'conditionalFormatting').find(
    ({ attrs }) => attrs.get('sqref') === sqref && !attrs.has('pivot'),
  );
  if (!block) {
    insertBlock(root, rawElement(sameNamespace(root, 'conditionalFormatting'), { sqref }, [rule]));
    return;
  }
  block.children.push(rule);
  sortBlock(block);
}

/** The rules of each block in the order in which they count. */
export function sortRules(root: RawElement): void {
  for (const block of rawChildren(root, 'conditionalFormatting')) sortBlock(block);
}

function sortBlock(block: RawElement): void {
  const priority = ({ attrs }: RawElement) => Number(attrs.get('priority') ?? 0);
  const rules = rawChildren(block, 'cfRule').toSorted((one, other) => priority(one) - priority(other));
  const others = block.children.filter(node => !isElement(node) || localName(node.name) !== 'cfRule');
  setChildren(block, [...rules, ...others]);
}
