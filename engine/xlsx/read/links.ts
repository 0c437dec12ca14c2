// The links of a worksheet's cells.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, attrIfAny, child, children } from '#core/xml/node.ts';
import { type Range, rangeHolds } from '#xlsx/model/address.ts';
import type { Sheet } from '#xlsx/model/sheet.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { rangesIn } from './ranges.ts';
import { splitSheet } from './sheet-shell.ts';

export interface CellLink {
  readonly range: Range;
  /** An address outside the workbook. */
  readonly target?: string;
  /** A place in this workbook, or in the target. */
  readonly location?: string;
  readonly tip?: string;
  /** The text that the cell showed when the link was made. */
  readonly display?: string;
}

/** All links that are stored beside the sheet's cells, in their order; read once for each version of the part. */
export function sheetLinks({ package: source }: Workbook, sheet: Sheet): readonly CellLink[] {
  const version = source.has(sheet.part) ? source.partVersion(sheet.part) : undefined;
  return version ? linksIn(version, source, sheet.part) : [];
}

const linksIn = remembered((_version: object, source: OfficePackage, part: string): readonly CellLink[] => {
  const targets = new Map(source.relationships(part).map(each => [each.id, each.target]));
  const { shell } = splitSheet(source.partPeek(part));
  return children(child(shell, 'hyperlinks'), 'hyperlink').flatMap(node =>
    rangesIn(attr(node, 'ref')).map(range => {
      const target = targets.get(attr(node, 'id'));
      const location = attrIfAny(node, 'location');
      const tip = attrIfAny(node, 'tooltip');
      const display = attrIfAny(node, 'display');
      return {
        range,
        ...(target && { target }),
        ...(location && { location }),
        ...(tip && { tip }),
        ...(display && { display }),
      };
    }),
  );
});

/** The link that covers the cell. */
export function linkAt(book: Workbook, sheet: Sheet, row: number, column: number): CellLink | undefined {
  return sheetLinks(book, sheet).find(link => rangeHolds(link.range, row, column));
}
