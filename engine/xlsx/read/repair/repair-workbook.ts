// Recovers what can be read of a workbook whose zip is broken or cut short, and makes a workbook of it that opens.
import { strFromU8, strToU8, zipSync } from 'fflate';
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { relationshipsIn, relationshipsPart, resolvePart } from '#core/package/relationships.ts';
import { contentTypesFor, typesPart } from '#core/rescue/content-types.ts';
import { OverBudget } from '#core/rescue/entry-content.ts';
import { dropLooseLinks, dropLostReferences, namesPictures } from '#core/rescue/loose-ends.ts';
import type { Rescued } from '#core/rescue/rescue-document.ts';
import { isChartDrawing, type Parts, rescuedParts, spellingIn } from '#core/rescue/rescued-parts.ts';
import { toldParts } from '#core/rescue/told-losses.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { attr, child, children, type XmlNode } from '#core/xml/node.ts';
import { parseXml, strictPart } from '#core/xml/parse.ts';
import { readableXml } from '#core/xml/readable.ts';
import { tr } from '#types/tr.ts';
import { replaceLostBooks } from './lost-books.ts';
import { withoutLostLinks } from './lost-links.ts';
import { lostParts, sharedTexts, textCount } from './lost-parts.ts';
import { replaceLostPictures } from './lost-pictures.ts';
import { partSheetNames, sheetNumber } from './sheet-names.ts';
import { savedRows } from './sheet-rows.ts';
import { withSoundCells } from './sound-cells.ts';

const relationshipType = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const worksheet = /^xl\/worksheets\/[^/]+\.xml$/i;
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

const emptySheet = `${xmlHead}<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetData/></worksheet>`;

/** Parts whose records cells name by their numbers, and what has to be left of them to be worth keeping. */
const readable: readonly (readonly [part: RegExp, needed: RegExp])[] = [
  [/^xl\/sharedStrings\.xml$/i, /<\/(?:\w+:)?si>/],
  [/^xl\/styles\.xml$/i, /<\/(?:\w+:)?cellXfs>/],
  [/^xl\/workbook\.xml$/i, /<\/(?:\w+:)?sheets>\s*<(?!\/)/],
  [/\.rels$/i, /<(?:\w+:)?Relationship\s/],
];

/** Nothing when no sheet could be read, or when the file holds more than a repair may inflate. */
export function repairWorkbook(bytes: Uint8Array): Rescued | undefined {
  try {
    const { parts, damaged, lost } = rescuedParts(bytes);
    const types = parts.get(typesPart);
    parts.delete(typesPart);
    const gone = new Set(lost);
    const cut = keepReadableXml(parts);
    for (const part of cut) if (!parts.has(part)) gone.add(part);
    const worksheets = [...parts.keys()]
      .filter(name => worksheet.test(name))
      .sort((one, other) => sheetNumber(one) - sheetNumber(other));
    if (worksheets.length === 0) return undefined;
    const kept = cut.filter(part => parts.has(part));
    for (const part of worksheets)
      if (damaged.has(part)) parts.set(part, strToU8(withSoundCells(decodeXmlPart(parts.get(part)!))));
    // Programs find the order of calculation anew; one that names cells without formulas is refused.
    parts.delete(spellingIn(parts)('xl/calcChain.xml'));
    const told = rebuildWorkbook(parts, worksheets, gone);
    replaceLostCharts(parts);
    replaceLostBooks(parts);
    replaceLostPictures(parts, gone);
    dropLostTexts(parts);
    for (const part of dropEmptyPivots(parts)) gone.add(part);
    const list = contentTypesFor([...parts.keys()], types, isChartDrawing(parts));
    for (const part of list.unknown) parts.delete(part);
    for (const part of dropLooseLinks(parts)) gone.add(part);
    for (const part of parts.keys()) {
      if (hasLinks.test(part)) dropLostLinks(parts, part);
      else if (namesPictures.test(part)) dropLostReferences(parts, part);
    }
    const texts = spellingIn(parts)(sharedTexts);
    gone.delete(texts);
    const isDoubtful = [...damaged].some(part => parts.has(part));
    const others = kept.filter(part => part !== texts && !worksheet.test(part));
    const removed = [
      ...told,
      ...cutSheets(parts, kept).map(name => tr('Rows of the sheet “{name}” may be missing.', { name })),
      ...(isDoubtful ? [tr('Some values may be wrong: compare them with an earlier copy.')] : []),
      ...toldParts([...gone], others),
    ];
    return {
      bytes: zipSync({ [typesPart]: strToU8(list.text), ...Object.fromEntries(parts) }, { level: 6 }),
      removed,
      hasMacros: list.hasMacros,
    };
  } catch (error) {
    if (error instanceof OverBudget) return undefined;
    throw error;
  }
}

const hasLinks = /^xl\/(?:(?:work|chart|dialog)sheets\/[^/]+|workbook)\.xml$/i;

function dropLostLinks(parts: Parts, sheet: string): void {
  const links = parts.get(spellingIn(parts)(relationshipsPart(sheet)));
  const ids = new Set(links && relationshipsIn(parseXml(links), sheet).map(({ id }) => id));
  const text = decodeXmlPart(parts.get(sheet)!);
  const kept = withoutLostLinks(text, ids);
  if (kept !== text) parts.set(sheet, strToU8(kept));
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

/**
 * A damaged sheet keeps its whole rows, and cells the texts and looks before the damage; any other damaged part goes.
 * Answers them all.
 */
function keepReadableXml(parts: Parts): readonly string[] {
  const cut: string[] = [];
  for (const [name, bytes] of [...parts]) {
    if (!/\.(xml|rels)$/i.test(name) || readXml(parts, name)) continue;
    cut.push(name);
    const rows = worksheet.test(name) ? savedRows(decodeXmlPart(bytes)) : undefined;
    const records = readable.find(([pattern]) => pattern.test(name));
    const kept = records && readableXml(decodeXmlPart(bytes));
    if (rows && rows.count > 0) parts.set(name, strToU8(rows.xml));
    else if (kept && records![1].test(kept)) parts.set(name, strToU8(uncounted(kept)));
    else parts.delete(name);
  }
  return cut;
}

/** Cut texts are fewer than their list says. */
const uncounted = (xml: string) =>
  xml.replace(/<(?:\w+:)?sst\s[^>]*>/, list => list.replace(/\s(?:count|uniqueCount)=["']\d+["']/g, ''));

/** The sheets as the workbook part lists them, and the parts that its relationships lead to, by their ids. */
function listedSheets(parts: Parts) {
  const workbook = readXml(parts, 'xl/workbook.xml');
  const stored = readXml(parts, 'xl/_rels/workbook.xml.rels');
  const links = stored ? relationshipsIn(stored, 'xl/workbook.xml') : [];
  const spelled = spellingIn(parts);
  const linked = new Map(links.map(({ id, target }) => [id, spelled(target)]));
  return { workbook, linked, sheets: children(child(workbook, 'sheets'), 'sheet') };
}

/** The names of sheets that were cut. */
function cutSheets(parts: Parts, cut: readonly string[]): readonly string[] {
  const { linked, sheets } = listedSheets(parts);
  return sheets
    .filter(sheet => cut.includes(linked.get(attr(sheet, 'id')) ?? ''))
    .map(sheet => attr(sheet, 'name'));
}

/**
 * Keeps a workbook part that still leads to every sheet; else writes a plain one over the sheets that there are. Answers a
 * line for each loss that can be named; other lost parts join `gone`.
 */
function rebuildWorkbook(parts: Parts, worksheets: readonly string[], gone: Set<string>): readonly string[] {
  const { workbook, linked, sheets } = listedSheets(parts);
  const told = lostParts({ workbook, linked, parts }, gone);
  // Formulas and names go on leading to a lost sheet, whose cells may be filled in from an earlier copy.
  for (const part of sheets.map(sheet => linked.get(attr(sheet, 'id')))) {
    if (part && worksheet.test(part) && !parts.has(part)) parts.set(part, strToU8(emptySheet));
  }
  const isWhole = sheets.length > 0 && sheets.every(sheet => parts.has(linked.get(attr(sheet, 'id')) ?? ''));
  parts.set('_rels/.rels', relationships([['officeDocument', 'xl/workbook.xml']]));
  if (isWhole) return told;

  const byPart = new Map(sheets.map(sheet => [linked.get(attr(sheet, 'id')), attr(sheet, 'name')]));
  const known =
    linked.size > 0 ? worksheets.map(part => byPart.get(part)) : partSheetNames(workbook, worksheets);
  const names = uniqueNames(worksheets.map((_, index) => known?.[index] || `Sheet${index + 1}`));
  const spelled = spellingIn(parts);
  const others = Object.entries({
    styles: 'xl/styles.xml',
    sharedStrings: sharedTexts,
    theme: 'xl/theme/theme1.xml',
  }).flatMap(([type, part]) => (parts.has(spelled(part)) ? [[type, spelled(part)] as const] : []));
  const caches = pivotCaches(parts);
  parts.set(
    'xl/_rels/workbook.xml.rels',
    relationships([
      ...worksheets.map(part => ['worksheet', part.slice('xl/'.length)] as const),
      ...caches.map(([part]) => ['pivotCacheDefinition', part.slice('xl/'.length)] as const),
      ...others.map(([type, part]) => [type, part.slice('xl/'.length)] as const),
    ]),
  );
  // Else all dates would be four years off.
  const dates = /^(?:1|true)$/.test(attr(child(workbook, 'workbookPr'), 'date1904'))
    ? '<workbookPr date1904="1"/>'
    : '';
  const list = names.map(
    (name, index) => `<sheet name="${escapeXml(name)}" sheetId="${index + 1}" r:id="rId${index + 1}"/>`,
  );
  const records = caches.map(
    ([, id], index) => `<pivotCache cacheId="${id}" r:id="rId${worksheets.length + index + 1}"/>`,
  );
  const summed = records.length > 0 ? `<pivotCaches>${records.join('')}</pivotCaches>` : '';
  parts.set(
    'xl/workbook.xml',
    strToU8(
      `${xmlHead}<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main" xmlns:r="${relationshipType}">${dates}<sheets>${list.join('')}</sheets>${summed}</workbook>`,
    ),
  );
  return [...told, tr('Names of sheets or cells, and settings of the workbook, may be missing.')];
}

/** The records that PivotTables sum up, each with the number by which these name them. */
function pivotCaches(parts: Parts): readonly (readonly [part: string, id: string])[] {
  const spelled = spellingIn(parts);
  const caches = new Map<string, string>();
  for (const [part, bytes] of parts) {
    if (!pivotTable.test(part)) continue;
    const links = readXml(parts, spelled(relationshipsPart(part)));
    const [{ target } = { target: '' }] = links ? relationshipsIn(links, part) : [];
    const id = /\scacheId\s*=\s*["'](\d+)/.exec(decodeXmlPart(bytes))?.[1];
    if (id !== undefined && parts.has(spelled(target))) caches.set(spelled(target), id);
  }
  return [...caches];
}

const pivotTable = /^xl\/pivotTables\/[^/]+\.xml$/i;

/** Other programs refuse a cell that names a text behind the last. */
function dropLostTexts(parts: Parts): void {
  const count = textCount(parts);
  for (const part of [...parts.keys()].filter(name => worksheet.test(name))) {
    const sheet = decodeXmlPart(parts.get(part)!);
    const kept = sheet.replace(
      /(<(?:\w+:)?c\s[^>]*?)\st=["']s["']([^>]*>)\s*<((?:\w+:)?v)>\s*(\d+)\s*<\/\3>/g,
      (cell, before, behind, _, text) => (Number(text) < count ? cell : before + behind),
    );
    if (kept !== sheet) parts.set(part, strToU8(kept));
  }
}

/** A PivotTable can't do without the records that it sums up. */
function dropEmptyPivots(parts: Parts): readonly string[] {
  const spelled = spellingIn(parts);
  const empty = [...parts.keys()].filter(part => {
    if (!pivotTable.test(part)) return false;
    const links = readXml(parts, spelled(relationshipsPart(part)));
    return !links || !relationshipsIn(links, part).some(({ target }) => parts.has(spelled(target)));
  });
  for (const part of empty) parts.delete(part);
  return empty;
}

const chartSheet = /^xl\/chartsheets\/([^/]+)\.xml$/i;

/** A chart sheet is nothing without its drawing: an empty sheet keeps its name and place. */
function replaceLostCharts(parts: Parts): void {
  const spelled = spellingIn(parts);
  const book = spelled('xl/_rels/workbook.xml.rels');
  for (const part of [...parts.keys()].filter(name => chartSheet.test(name))) {
    const links = parts.get(spelled(relationshipsPart(part)));
    const drawings = links ? relationshipsIn(parseXml(links), part) : [];
    if (drawings.some(({ type, target }) => type.endsWith('/drawing') && parts.has(spelled(target))))
      continue;
    const name = part.replace(chartSheet, 'xl/worksheets/chart-$1.xml');
    parts.delete(part);
    parts.delete(spelled(relationshipsPart(part)));
    parts.set(name, strToU8(emptySheet));
    const list = strFromU8(parts.get(book)!);
    const leadsHere = (link: string) =>
      spelled(resolvePart('xl/workbook.xml', /\sTarget\s*=\s*["']([^"']*)/.exec(link)?.[1] ?? '')) === part;
    const changed = list.replace(/<(?:\w+:)?Relationship\s[^>]*>/g, link =>
      leadsHere(link)
        ? link
            .replace(/(\sTarget\s*=\s*["'])[^"']*/, `$1${name.slice('xl/'.length)}`)
            .replace(/\/chartsheet(?=["'])/, '/worksheet')
        : link,
    );
    parts.set(book, strToU8(changed));
  }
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

function relationships(links: readonly (readonly [type: string, target: string])[]): Uint8Array {
  const each = links.map(
    ([type, target], index) =>
      `<Relationship Id="rId${index + 1}" Type="${relationshipType}/${type}" Target="${target}"/>`,
  );
  return strToU8(
    `${xmlHead}<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${each.join('')}</Relationships>`,
  );
}
