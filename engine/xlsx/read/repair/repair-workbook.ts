// Recovers what can be read of a workbook whose zip is broken or cut short, and makes a workbook of it that opens.
import { strFromU8, strToU8, zipSync } from 'fflate';
import { escapeXml } from '#core/xml/entities.ts';
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import { parseXml, strictPart } from '#core/xml/parse.ts';
import { readableXml } from '#core/xml/readable.ts';
import { contentTypesFor, hasKnownType } from './content-types.ts';
import { entryContent, type InflationBudget, OverBudget } from './entry-content.ts';
import { localEntries } from './local-entries.ts';
import { lostParts } from './lost-parts.ts';
import { partSheetNames, sheetNumber } from './sheet-names.ts';
import { savedRows } from './sheet-rows.ts';

export interface RepairedWorkbook {
  readonly bytes: Uint8Array;
  /** What could not be kept, a line each. */
  readonly removed: readonly string[];
}

const largestPackage = 1024 * 1024 * 1024;
const largestEntry = 512 * 1024 * 1024;
const relationshipType = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const worksheet = /^xl\/worksheets\/[^/]+\.xml$/i;
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

/** Parts whose records cells name by their numbers, and what has to be left of them to be worth keeping. */
const readable: readonly (readonly [RegExp, string])[] = [
  [/^xl\/sharedStrings\.xml$/i, '</si>'],
  [/^xl\/styles\.xml$/i, '</cellXfs>'],
];

type Parts = Map<string, Uint8Array>;

/** Nothing when no sheet could be read, or when the file holds more than a repair may inflate. */
export function repairWorkbook(bytes: Uint8Array): RepairedWorkbook | undefined {
  const removed: string[] = [];
  try {
    const parts = recoveredParts(bytes, { left: largestPackage, entry: largestEntry }, removed);
    keepReadableXml(parts, removed);
    const worksheets = [...parts.keys()]
      .filter(name => worksheet.test(name))
      .sort((one, other) => sheetNumber(one) - sheetNumber(other));
    if (worksheets.length === 0) return undefined;
    rebuildWorkbook(parts, worksheets, removed);
    dropLooseLinks(parts);
    return { bytes: packed(parts), removed };
  } catch (error) {
    if (error instanceof OverBudget) return undefined;
    throw error;
  }
}

/** The later of two entries with one name is the newer one, when it reads. */
function recoveredParts(bytes: Uint8Array, budget: InflationBudget, removed: string[]): Parts {
  const parts: Parts = new Map();
  const lost = new Set<string>();
  for (const entry of localEntries(bytes)) {
    if (entry.name.endsWith('/') || /^\[content_types\]\.xml$/i.test(entry.name)) continue;
    const content = hasKnownType(entry.name) ? entryContent(entry, budget) : undefined;
    if (content) parts.set(entry.name, content);
    else if (/^xl\//i.test(entry.name)) lost.add(entry.name);
  }
  for (const name of lost) if (!parts.has(name)) removed.push(`Removed part: /${name}`);
  return parts;
}

function readXml(parts: Parts, name: string): XmlNode | undefined {
  const bytes = parts.get(name);
  if (!bytes) return undefined;
  try {
    return strictPart(parseXml(bytes), name);
  } catch {
    return undefined;
  }
}

/** A damaged sheet keeps its whole rows, and cells the texts and looks before the damage; any other damaged part goes. */
function keepReadableXml(parts: Parts, removed: string[]): void {
  for (const [name, bytes] of [...parts]) {
    if (!/\.(xml|rels)$/i.test(name) || readXml(parts, name)) continue;
    const rows = worksheet.test(name) ? savedRows(strFromU8(bytes)) : undefined;
    const records = readable.find(([pattern]) => pattern.test(name));
    const kept = records && readableXml(strFromU8(bytes));
    if (rows && rows.count > 0) {
      parts.set(name, strToU8(rows.xml));
      removed.push(`Repaired records: rows of /${name}`);
    } else if (kept?.includes(records![1])) {
      parts.set(name, strToU8(kept));
      removed.push(`Repaired records: /${name}`);
    } else {
      parts.delete(name);
      removed.push(`Removed part: /${name}`);
    }
  }
}

/** Keeps a workbook part that still leads to every sheet; else writes a plain one over the sheets that there are. */
function rebuildWorkbook(parts: Parts, worksheets: readonly string[], removed: string[]): void {
  const workbook = readXml(parts, 'xl/workbook.xml');
  const links = children(readXml(parts, 'xl/_rels/workbook.xml.rels'), 'Relationship');
  const sheets = children(child(workbook, 'sheets'), 'sheet');
  const linked = new Map(
    links.map(link => [attr(link, 'Id'), resolveTarget('xl/workbook.xml', attr(link, 'Target'))]),
  );
  removed.push(...lostParts({ workbook, linked, parts }, removed));
  const isWhole = sheets.length > 0 && sheets.every(sheet => parts.has(linked.get(attr(sheet, 'id')) ?? ''));
  parts.set('_rels/.rels', relationships([['officeDocument', 'xl/workbook.xml']]));
  if (isWhole) return;

  const byPart = new Map(sheets.map(sheet => [linked.get(attr(sheet, 'id')), attr(sheet, 'name')]));
  const known =
    links.length > 0 ? worksheets.map(part => byPart.get(part)) : partSheetNames(workbook, worksheets);
  const names = uniqueNames(worksheets.map((_, index) => known?.[index] || `Sheet${index + 1}`));
  const others = (['styles.xml', 'sharedStrings.xml', 'theme/theme1.xml'] as const).filter(part =>
    parts.has(`xl/${part}`),
  );
  parts.set(
    'xl/_rels/workbook.xml.rels',
    relationships([
      ...worksheets.map(part => ['worksheet', part.slice('xl/'.length)] as const),
      ...others.map(part => [part.split(/[/.]/, 1)[0]!, part] as const),
    ]),
  );
  const list = names.map(
    (name, index) => `<sheet name="${escapeXml(name)}" sheetId="${index + 1}" r:id="rId${index + 1}"/>`,
  );
  parts.set(
    'xl/workbook.xml',
    strToU8(
      `${xmlHead}<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="${relationshipType}"><sheets>${list.join('')}</sheets></workbook>`,
    ),
  );
  removed.push('Repaired records: workbook properties of /xl/workbook.xml');
}

function uniqueNames(names: readonly string[]): readonly string[] {
  const taken = new Set<string>();
  return names.map(name => {
    let unique = name;
    for (let count = 2; taken.has(unique.toLowerCase()); count++) unique = `${name.slice(0, 27)} (${count})`;
    taken.add(unique.toLowerCase());
    return unique;
  });
}

/** Relationships to parts that are gone would make other programs refuse the file. */
function dropLooseLinks(parts: Parts): void {
  for (const name of [...parts.keys()].filter(part => part.endsWith('.rels'))) {
    const source = name.replace(/_rels\/([^/]*)\.rels$/, '$1');
    if (source && !parts.has(source)) {
      parts.delete(name);
      continue;
    }
    const text = strFromU8(parts.get(name)!);
    const kept = text.replace(/<Relationship\s(?:"[^"]*"|'[^']*'|[^>"'])*\/>/g, link => {
      const target = /\sTarget\s*=\s*["']([^"']*)["']/.exec(link)?.[1] ?? '';
      const isOutside = /\sTargetMode\s*=\s*["']External["']/.test(link);
      return isOutside || parts.has(resolveTarget(source, target)) ? link : '';
    });
    if (kept !== text) parts.set(name, strToU8(kept));
  }
}

/** The part that a relationship of `source` leads to; an empty source is the package itself. */
function resolveTarget(source: string, target: string): string {
  if (target.startsWith('/')) return target.slice(1);
  const segments = source.split('/').slice(0, -1);
  for (const segment of target.split('/')) {
    if (segment === '..') segments.pop();
    else if (segment !== '.' && segment !== '') segments.push(segment);
  }
  return segments.join('/');
}

function relationships(links: readonly (readonly [type: string, target: string])[]): Uint8Array {
  const each = links.map(
    ([type, target], index) =>
      `<Relationship Id="rId${index + 1}" Type="${relationshipType}/${type}" Target="${target}"/>`,
  );
  return strToU8(
    `${xmlHead}<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${each.join('')}</Relationships>`,
  );
}

function packed(parts: Parts): Uint8Array {
  const types = strToU8(contentTypesFor([...parts.keys()]));
  return zipSync({ '[Content_Types].xml': types, ...Object.fromEntries(parts) }, { level: 6 });
}
