// Other workbooks that formulas read: where they lie, and the values that were kept of them.
import type { StagedParts } from '#core/package/staged-parts.ts';
import { escapeText, escapeXml } from '#core/xml/entities.ts';
import { PartRelations } from '#legacy/shared/part-relations.ts';
import type { KeptValue, OldLink } from '#legacy/workbook/read/book.ts';
import { escapedText } from '#xlsx/markup/xstring.ts';
import { cellAddress } from '#xlsx/model/address.ts';

/**
 * Writes one externalLink part for each other workbook that formulas refer to. addOtherBooks
 * builds the markup from the sheet names, the defined names and the kept cell values, and adds it
 * to the package. The path of the workbook stands in the relations of the part, and the markup
 * holds only its id. The order of the links must stay as it is, since formulas number the
 * workbooks by it.
 */
const namespaces =
  'xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"';
const contentType = 'application/vnd.openxmlformats-officedocument.spreadsheetml.externalLink+xml';

/** Adds a part for each, and gives their names in the order in which formulas number them. */
export const addOtherBooks = (links: readonly OldLink[], parts: StagedParts): readonly string[] =>
  links.map(link => {
    const relations = new PartRelations();
    // An empty path becomes a space, so that the relation still has a target.
    const id = relations.outside('externalLinkPath', link.path || ' ');
    const markup = `<externalLink ${namespaces}><externalBook r:id="${id}">${names(link)}${values(link)}</externalBook></externalLink>`;
    // Each link asks for the same name, so only the name that add returns may be used from here
    // on. The relations are stored under it, which is why the part has to be added first.
    const name = parts.add(
      'xl/externalLinks/externalLink1.xml',
      new TextEncoder().encode(markup),
      contentType,
    );
    relations.store(parts, name);
    return name;
  });

const named = (name: string) => escapeXml(escapedText(name));

function names({ sheets, names }: OldLink): string {
  // The order of the tabs counts: the sheetId below is a place in this list.
  const tabs = sheets.map(name => `<sheetName val="${named(name)}"/>`).join('');
  const defined = names.map(name => `<definedName name="${named(name)}"/>`).join('');
  return (
    (tabs && `<sheetNames>${tabs}</sheetNames>`) + (defined && `<definedNames>${defined}</definedNames>`)
  );
}

function values({ sheets, values }: OldLink): string {
  // A sheet without kept values still gets its empty element, as long as the workbook has sheets
  // at all.
  const kept = sheets.map((_, sheetId) => {
    const rows = Map.groupBy(values.get(sheetId) ?? [], ({ row }) => row);
    // Rows are sorted by number, but the cells within a row stay in the order in which they were
    // kept.
    const lines = [...rows]
      .sort(([one], [other]) => one - other)
      .map(([row, cells]) => `<row r="${row + 1}">${cells.map(cellElement).join('')}</row>`);
    return `<sheetData sheetId="${sheetId}">${lines.join('')}</sheetData>`;
  });
  return kept.length > 0 ? `<sheetDataSet>${kept.join('')}</sheetDataSet>` : '';
}

function cellElement({ row, col, value }: KeptValue): string {
  const place = `r="${cellAddress(row + 1, col + 1)}"`;
  if (typeof value === 'number') return `<cell ${place}><v>${value}</v></cell>`;
  if (typeof value === 'boolean') return `<cell ${place} t="b"><v>${value ? 1 : 0}</v></cell>`;
  // What is neither number nor truth value is a text or an error, and both are written as escaped
  // text.
  const [type, text] = typeof value === 'string' ? ['str', value] : ['e', value.error];
  return `<cell ${place} t="${type}"><v>${escapeText(escapedText(text))}</v></cell>`;
}
