// Which marks on cells say that their array formula is dynamic.
import type { OfficePackage } from '#core/package/office-package.ts';
import {
  attr,
  booleanAttr,
  child,
  childElements,
  children,
  descendants,
  numberAttr,
} from '#core/xml/node.ts';

/** The `cm` indexes of cells whose array formula decides its size itself. */
export function dynamicArrayMarks(source: OfficePackage, workbookPart: string): ReadonlySet<number> {
  const part = source.related(workbookPart, 'sheetMetadata');
  if (!part || !source.has(part)) return new Set();
  const root = source.xml(part);
  const types = children(child(root, 'metadataTypes'), 'metadataType').map(each => attr(each, 'name'));
  // Entries that aren't dynamic stay in the list as false, since `v` below finds its entry by
  // position.
  const entries = children(root, 'futureMetadata')
    .filter(each => attr(each, 'name') === 'XLDAPR')
    .flatMap(each => childElements(each))
    .map(entry => descendants(entry, 'dynamicArrayProperties').some(each => booleanAttr(each, 'fDynamic')));
  const marks = new Set<number>();
  children(child(root, 'cellMetadata'), 'bk').forEach((block, index) => {
    // `t` counts from 1 and `v` from 0: `t="1" v="0"` means the first type and the first entry. A
    // missing one leads to index -1, which finds nothing.
    const isDynamic = children(block, 'rc').some(
      each => types[numberAttr(each, 't', 0) - 1] === 'XLDAPR' && entries[numberAttr(each, 'v', -1)],
    );
    // `cm` counts blocks from 1, so the first block gives mark 1; the sheet reader takes 0 as no
    // mark.
    if (isDynamic) marks.add(index + 1);
  });
  return marks;
}
