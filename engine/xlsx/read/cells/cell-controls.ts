// Which cell formats show a checkbox. The file tells it in a part of its own, to which formats refer by a number.
import type { OfficePackage } from '#core/package/office-package.ts';
import {
  attr,
  child,
  childElements,
  children,
  numberAttr,
  textContent,
  type XmlNode,
} from '#core/xml/node.ts';

const featurePropertyBag = 'FeaturePropertyBag';

/** The numbers by which formats name checkboxes; `part` is the workbook's own. */
export function checkboxNumbers(source: OfficePackage, part: string): ReadonlySet<number> {
  const link = source.relationships(part).find(({ type }) => type.endsWith(`/${featurePropertyBag}`));
  if (!link || !source.has(link.target)) return new Set();
  return numbersIn(source.xml(link.target));
}

/** Bags lead from a list of all complements over their controls to the kind of the control. */
function numbersIn(root: XmlNode): ReadonlySet<number> {
  const bags = children(root, 'bag');
  const named = (bag: XmlNode | undefined, key: string) => {
    const node = children(bag, 'bagId').find(each => attr(each, 'k') === key);
    return node && bags[Number(textContent(node))];
  };
  const list = bags.find(bag => attr(bag, 'type') === 'XFComplements');
  const entries = children(child(list, 'a'), 'bagId').map(each => bags[Number(textContent(each))]);
  const found = new Set<number>();
  for (const [at, complement] of entries.entries()) {
    if (attr(named(named(complement, 'XFControls'), 'CellControl'), 'type') === 'Checkbox') found.add(at);
  }
  return found;
}

/** The number that a cell format names; -1 where it names none. */
export function complementOf(xf: XmlNode | undefined): number {
  for (const extension of children(child(xf, 'extLst'), 'ext')) {
    const complement = childElements(extension).find(({ name }) => name === 'xfComplement');
    if (complement) return numberAttr(complement, 'i', 0);
  }
  return -1;
}
