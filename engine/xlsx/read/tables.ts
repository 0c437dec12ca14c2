// Reads the tables of a worksheet: their names, ranges and columns.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, booleanAttr, child, children, numberAttr, type XmlNode } from '#core/xml/node.ts';
import type { Table, TableLook } from '#xlsx/model/sheet.ts';
import { decodeXstring } from './cells/shared-strings.ts';
import { hasFilterCriteria } from './filter-criteria.ts';
import { rangesIn } from './ranges.ts';

/**
 * Follows a worksheet's relationships to its table parts and makes a `Table` of each, in the order
 * of the relationships. Links out of the package, other types and targets that the package lacks
 * are passed over, and so is a table whose `ref` holds no range. Without counts of its own, a
 * table has one header row and no totals row. Its look comes from `storedLook`, by way of
 * `readLook`.
 */
export function readTables(source: OfficePackage, sheetPart: string): Table[] {
  return source
    .relationships(sheetPart)
    .filter(each => !each.external && each.type.endsWith('/table') && source.has(each.target))
    .flatMap(({ target }): Table[] => {
      const root = source.xml(target);
      const range = rangesIn(attr(root, 'ref'))[0];
      if (!range) return [];
      const columns = children(child(root, 'tableColumns'), 'tableColumn');
      return [
        {
          name: decodeXstring(attr(root, 'displayName') || attr(root, 'name')),
          part: target,
          range,
          headerRows: numberAttr(root, 'headerRowCount', 1),
          totalsRows: numberAttr(root, 'totalsRowCount', 0),
          filtered: hasFilterCriteria(root),
          columns: columns.map(each => decodeXstring(attr(each, 'name'))),
          ...readLook(child(root, 'tableStyleInfo')),
        },
      ];
    });
}

function readLook(node: XmlNode | undefined): Pick<Table, 'look'> {
  const look = storedLook(node);
  // Without a style name the property is left out altogether, even if the element sets stripes.
  return look.style ? { look } : {};
}

/** What a `tableStyleInfo` says, also for a table without a style. */
export function storedLook(node: XmlNode | undefined): TableLook {
  const flag = (name: string) => booleanAttr(node, name) ?? false;
  // Row stripes are on where the whole element is missing, but off where it is there without
  // `showRowStripes`.
  return {
    style: attr(node, 'name'),
    rowStripes: node === undefined || flag('showRowStripes'),
    columnStripes: flag('showColumnStripes'),
    firstColumn: flag('showFirstColumn'),
    lastColumn: flag('showLastColumn'),
  };
}
