// Saves the whole rows of a worksheet whose XML breaks off or is damaged somewhere.
import { MalformedXmlError } from '#core/xml/errors.ts';
import { attr } from '#core/xml/node.ts';
import { parseXmlText } from '#core/xml/parse.ts';
import { lastRow, position } from '#xlsx/model/address.ts';

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** The row that all cells of a row element name, or nothing when they don't agree. `prefix` ends in a colon or is empty. */
export function rowFromCells(prefix: string, inner: string): number | undefined {
  const cells = inner.matchAll(
    new RegExp(`<${escaped(prefix)}c(?=[\\s/>])((?:"[^"]*"|'[^']*'|[^>"'])*)>`, 'g'),
  );
  let row: number | undefined;
  for (const [, attributes = ''] of cells) {
    const reference = /\sr\s*=\s*(?:"([^"]*)"|'([^']*)')/.exec(attributes);
    const found = reference && rowOf(reference[1] ?? reference[2] ?? '');
    if (!found || (row !== undefined && row !== found)) return undefined;
    row = found;
  }
  return row;
}

function rowOf(reference: string): number | undefined {
  try {
    return position(reference).row;
  } catch {
    return undefined;
  }
}

export interface SavedRows {
  /** A worksheet with these rows and nothing else. */
  readonly xml: string;
  readonly count: number;
}

/** The rows that read by themselves, in their order; a row that can't be placed is left out. */
export function savedRows(text: string): SavedRows {
  const root = /<((?:[\w.-]+:)?)worksheet(?=[\s>])(?:"[^"]*"|'[^']*'|[^>"'])*>/.exec(text);
  const prefix = root?.[1] ?? '';
  const declarations =
    root?.[0].match(/\s(?:xmlns(?::[\w.-]+)?|\w+:Ignorable)\s*=\s*(?:"[^"]*"|'[^']*')/g) ?? [];
  const name = `${escaped(prefix)}row`;
  const rows = new RegExp(
    `<${name}(?=[\\s/>])((?:"[^"]*"|'[^']*'|[^>"'])*?)(?:/>|>([^]*?)</${name}\\s*>)`,
    'g',
  );
  const open = root
    ? `<${prefix}worksheet${declarations.join('')}>`
    : '<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">';

  let before = 0;
  const kept: string[] = [];
  for (const [row, attributes = '', inner = ''] of text.matchAll(rows)) {
    const number = rowNumber(open, prefix, row, attributes, inner);
    if (number === undefined || number <= before || number > lastRow) continue;
    before = number;
    kept.push(/\sr\s*=/.test(attributes) ? row : row.replace(/row/, `row r="${number}"`));
  }
  const xml = `${open}<${prefix}sheetData>${kept.join('')}</${prefix}sheetData></${prefix}worksheet>`;
  return { xml: `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${xml}`, count: kept.length };
}

function rowNumber(
  open: string,
  prefix: string,
  row: string,
  attributes: string,
  inner: string,
): number | undefined {
  try {
    const [read] = parseXmlText(`${open}${row}</${prefix}worksheet>`).children;
    const own = Number(attr(read, 'r'));
    return Number.isInteger(own) && own > 0 ? own : rowFromCells(prefix, inner || attributes);
  } catch (error) {
    if (error instanceof MalformedXmlError) return undefined;
    throw error;
  }
}
