// Arrays without room: files show older programs #VALUE! there, and tell by a richer value what it really is.
import type { OfficePackage } from '#core/package/office-package.ts';
import { attr, children, numberAttr, textContent } from '#core/xml/node.ts';
import { richValues } from './rich-values.ts';

/** The number by which the format knows #SPILL! among errors. */
export const spillErrorType = 8;

/** The numbers by which cells name such a value. */
export function spillErrors(source: OfficePackage, workbook: string): ReadonlySet<number> {
  const metadata = source.related(workbook, 'sheetMetadata');
  if (!metadata || !source.has(metadata)) return new Set();
  const [values, structures] = ['rdRichValue', 'rdRichValueStructure'].map(kind => {
    const part = source.related(workbook, kind) ?? source.related(metadata, kind);
    return part && source.has(part) ? source.xml(part) : undefined;
  });
  const places = children(structures, 's').map(each =>
    attr(each, 't') === '_error' ? children(each, 'k').findIndex(key => attr(key, 'n') === 'errorType') : -1,
  );
  const all = children(values, 'rv');
  const isSpill = (entry: number) => {
    const value = all[entry];
    const place = places[numberAttr(value, 's', -1)] ?? -1;
    return place >= 0 && Number(textContent(children(value, 'v')[place])) === spillErrorType;
  };
  return new Set(
    richValues(source.xml(metadata)).flatMap(([number, entry]) => (isSpill(entry) ? [number] : [])),
  );
}
