// Which values richer than numbers and texts the cells of a workbook name.
import { attr, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';

/** The numbers that cells name, with the rich values behind them. */
export function richValues(root: XmlNode): readonly (readonly [number: number, value: number])[] {
  const types = children(child(root, 'metadataTypes'), 'metadataType').map(each => attr(each, 'name'));
  const future = children(root, 'futureMetadata').find(each => attr(each, 'name') === 'XLRICHVALUE');
  const entries = children(future, 'bk').map(each => numberAttr(descendants(each, 'rvb')[0], 'i', -1));
  return children(child(root, 'valueMetadata'), 'bk').flatMap((block, at) => {
    const entry = children(block, 'rc').find(each => types[numberAttr(each, 't', 0) - 1] === 'XLRICHVALUE');
    const value = entry && entries[numberAttr(entry, 'v', -1)];
    return value === undefined ? [] : [[at + 1, value] as const];
  });
}
