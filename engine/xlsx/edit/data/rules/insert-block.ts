// Where new conditional formats stand in a sheet's markup.
import { isElement, localName, type RawElement } from '#xlsx/raw-xml/element.ts';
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
