// The stylesheet of a workbook.
import { usualEntries } from './style-lists.ts';
import type { WorkbookParts } from './workbook-parts.ts';

const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.styles+xml';
const lists = Object.entries(usualEntries).map(
  ([name, entries]) => `<${name} count="${entries.length}">${entries.join('')}</${name}>`,
);
const plainStyles = `<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">${lists.join('')}<cellStyles count="1"><cellStyle name="Normal" xfId="0" builtinId="0"/></cellStyles></styleSheet>`;

/** Its name; a workbook without a stylesheet gets one that holds what every reader needs. */
export function stylesPart(parts: WorkbookParts, workbookPart: string): string {
  const stored = parts.related(workbookPart, 'styles');
  if (stored) return stored;
  const part = parts.add(workbookPart.replace(/[^/]*$/, 'styles.xml'), plainStyles, type);
  parts.relate(workbookPart, 'styles', part);
  return part;
}
