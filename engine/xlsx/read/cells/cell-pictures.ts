// Pictures that are the value of a cell. Programs that don't know them find an error there.
import { remembered } from '#core/lists/remembered.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, children, numberAttr, textContent, type XmlNode } from '#core/xml/node.ts';
import type { Cell } from '#xlsx/model/cell.ts';
import type { Workbook } from '#xlsx/model/workbook.ts';
import { richValues } from './rich-values.ts';

const none: ReadonlyMap<number, string> = new Map();

/** The parts of the pictures by the numbers of the values that stand for them. */
export function cellPictures({ package: source, part: workbook }: Workbook): ReadonlyMap<number, string> {
  const metadata = source.related(workbook, 'sheetMetadata');
  if (!metadata || !source.has(metadata)) return none;
  return picturesIn(source.xml(metadata), source, workbook, metadata);
}

/** The part of the picture that a cell holds; nothing for all other cells. */
export const pictureIn = (book: Workbook, { valueMetadata }: Cell): string | undefined =>
  valueMetadata === undefined ? undefined : cellPictures(book).get(valueMetadata);

const picturesIn = remembered(
  (root: XmlNode, source: OfficePackage, workbook: string, metadata: string): ReadonlyMap<number, string> => {
    const related = (kind: string) => {
      const part = source.related(workbook, kind) ?? source.related(metadata, kind);
      return part && source.has(part) ? part : undefined;
    };
    const [links, values, structures] = ['richValueRel', 'rdRichValue', 'rdRichValueStructure'].map(related);
    if (!links || !values || !structures) return none;
    const targets = new Map(source.relationships(links).map(link => [link.id, link]));
    const pictures = children(source.xml(links), 'rel').map(each => targets.get(attr(each, 'id')));
    const kinds = children(source.xml(structures), 's').map(placeOfPicture);
    const entries = children(source.xml(values), 'rv').map(value => {
      const place = kinds[numberAttr(value, 's', 0)] ?? -1;
      const link = pictures[Number(textContent(children(value, 'v')[place]) || Number.NaN)];
      return link && !link.external && source.has(link.target) ? link.target : undefined;
    });
    const found = new Map<number, string>();
    for (const [number, entry] of richValues(root)) {
      const picture = entries[entry];
      if (picture) found.set(number, picture);
    }
    return found;
  },
);

/** Which of its values names the picture; -1 for what is none. */
const placeOfPicture = (structure: XmlNode): number =>
  attr(structure, 't') === '_localImage'
    ? children(structure, 'k').findIndex(key => attr(key, 'n') === '_rvRel:LocalImageIdentifier')
    : -1;
