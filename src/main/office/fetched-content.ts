// What a file has other programs fetch as soon as they open or calculate it. Such an address can carry text of the
// document away, and nobody has to click on it.
import { OfficePackage } from '#core/package/office-package.ts';
import { decodeXmlEntities } from '#core/xml/entities.ts';
import { readZipDirectory } from '#core/zip/directory.ts';
import { extensionOf } from '#shared/documents/file-kind.ts';

/** Addresses, fields and formulas that call out; those of the earlier file are left out. */
export function fetchedByDocument(file: Uint8Array, before?: Uint8Array): readonly string[] {
  const known = new Map(before ? readZipDirectory(before).map(entry => [entry.name, entry.crc]) : []);
  const changed = readZipDirectory(file).filter(({ name, crc }) => known.get(name) !== crc);
  const names = changed.map(({ name }) => name);
  const now = fetchedBy(file, names);
  if (now.length === 0 || !before) return now;
  const earlier = new Set(fetchedBy(before, [...known.keys()]));
  return now.filter(each => !earlier.has(each));
}

function fetchedBy(file: Uint8Array, names: readonly string[]): readonly string[] {
  const opened = new OfficePackage(file);
  const found = names
    .filter(name => /\.(?:xml|rels)$/i.test(name) && opened.has(name))
    .flatMap(name => fetchedByPart(name, new TextDecoder().decode(opened.partPeek(name))));
  return [...new Set(found.map(each => decodeXmlEntities(each).trim()))];
}

function fetchedByPart(name: string, xml: string): readonly string[] {
  if (name.endsWith('.rels')) return outsideParts(xml);
  if (/^\/?word\//i.test(name)) return callingFields(xml);
  return /^\/?xl\//i.test(name) ? callingFormulas(xml) : [];
}

/** On the internet, or on another computer of the network. */
const isElsewhere = (address: string) =>
  /^(?:https?:|ftp:|[\\/]{2}|file:(?:\/{0,3}[\\/]{2}|\/\/[^/]))/i.test(address);

/** Links wait for a click. */
function outsideParts(rels: string): readonly string[] {
  return [...rels.matchAll(/<(?:\w+:)?Relationship\s[^>]*>/g)].flatMap(([tag]) => {
    const attribute = (name: string) =>
      new RegExp(`\\s${name}\\s*=\\s*(["'])(.*?)\\1`, 's').exec(tag)?.[2] ?? '';
    const isFetched = attribute('TargetMode') === 'External' && !attribute('Type').endsWith('/hyperlink');
    return isFetched && isElsewhere(attribute('Target')) ? [attribute('Target')] : [];
  });
}

const callingField = /^\s*(?:INCLUDEPICTURE|INCLUDETEXT|IMPORT|DATABASE|DDEAUTO|DDE|LINK|RD)\b/i;

/** Their text may lie in several runs. An address that another field puts together counts, too. */
function callingFields(xml: string): readonly string[] {
  if (!/instr/i.test(xml)) return [];
  const simple = [...xml.matchAll(/<w:fldSimple\s[^>]*?w:instr\s*=\s*(["'])(.*?)\1/gs)].map(
    found => found[2]!,
  );
  const complex = xml
    .split(/<w:fldChar\s[^>]*?w:fldCharType\s*=\s*["']begin["']/)
    .slice(1)
    .map(field => [...field.matchAll(/<w:instrText(?:\s[^>]*)?>([^<]*)/g)].map(found => found[1]).join(''));
  return [...simple, ...complex].filter(field => {
    if (!callingField.test(field)) return false;
    const rest = decodeXmlEntities(field).replace(callingField, '').trim();
    return !rest || /^"?\s*"?$|\/\/|\\{4}/.test(rest);
  });
}

const callingFunction = /\b(?:WEBSERVICE|IMAGE|RTD)\s*\(/i;

function callingFormulas(xml: string): readonly string[] {
  if (!callingFunction.test(xml)) return [];
  const formulas = /<(?:\w+:)?(?:f|formula\d?|definedName)(?:\s[^>]*)?>([^<]+)</g;
  return [...xml.matchAll(formulas)].map(found => found[1]!).filter(formula => callingFunction.test(formula));
}

/** The same for plain text that other programs show as a page, or open as a workbook. */
export function fetchedByText(path: string, text: string): readonly string[] {
  const ending = extensionOf(path);
  if (/^(?:csv|tsv|tab)$/.test(ending)) return text.split(/\r?\n/).filter(line => callingCell.test(line));
  if (/^(?:x?html?|svg|xml)$/.test(ending)) return inMarkup(text);
  if (!/^(?:md|markdown)$/.test(ending)) return [];
  const pictures = [...text.matchAll(/!\[[^\]]*\]\(\s*<?([^\s)>]+)/g)].map(found => found[1]!);
  return [...inMarkup(text), ...pictures.filter(isElsewhere)];
}

const callingCell = new RegExp(`[=+@-].*${callingFunction.source}`, 'i');

/** Whatever a page names outside of its text and of links that wait for a click. */
function inMarkup(text: string): readonly string[] {
  const scripts = [...text.matchAll(/<(script|style)\b[^>]*>(.*?)<\/\1/gis)].map(found => found[2]!);
  const tags = [...text.matchAll(/<(?!a\s|!|\?|\/)[a-z][^>]*>/gi)].map(([tag]) =>
    tag.replace(/\sxmlns(?::\w+)?\s*=\s*(["']).*?\1/g, ''),
  );
  const address = /(?:https?:)?\/\/[\w[][^\s"'`<>)]*/gi;
  return [...new Set([...tags, ...scripts].flatMap(piece => piece.match(address) ?? []))];
}
