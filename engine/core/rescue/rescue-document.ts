// Recovers what can be read of a Word document or presentation whose file is broken or cut short, and makes a document of
// it that opens.
import { strFromU8, strToU8, zipSync } from 'fflate';
import { decodeXmlPart } from '#core/bytes/utf8-part.ts';
import { relationshipsPart } from '#core/package/relationships.ts';
import { escapeXml } from '#core/xml/entities.ts';
import { attr, type XmlNode } from '#core/xml/node.ts';
import { parseXml, strictPart } from '#core/xml/parse.ts';
import { readableXml } from '#core/xml/readable.ts';
import { contentTypesFor, typesPart } from './content-types.ts';
import { OverBudget } from './entry-content.ts';
import { dropLooseLinks, dropLostReferences, namesPictures } from './loose-ends.ts';
import { replaceLostMasters } from './lost-masters.ts';
import { isChartDrawing, type Parts, rescuedParts } from './rescued-parts.ts';
import { slideList, toldLosses } from './told-losses.ts';

export interface Rescued {
  readonly bytes: Uint8Array;
  /** What could not be kept, a line each. */
  readonly removed: readonly string[];
  readonly hasMacros: boolean;
}

const relationshipType = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const xmlHead = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

/** Nothing when no text or slide could be read, or when the file holds more than a rescue may inflate. */
export function rescueDocument(kind: 'docx' | 'pptx', bytes: Uint8Array): Rescued | undefined {
  try {
    const { parts, damaged, lost } = rescuedParts(bytes);
    const types = parts.get(typesPart);
    parts.delete(typesPart);
    const cut = keepReadable(parts);
    // What was put together anew is no longer what somebody signed.
    for (const part of parts.keys()) if (part.startsWith('_xmlsignatures/')) parts.delete(part);
    const listed = parts.get(slideList);
    const masters = new Set([...parts.keys()].filter(part => part.startsWith('ppt/slideMasters/')));
    if (!(kind === 'docx' ? completeWord(parts) : completeDeck(parts))) return undefined;
    const list = contentTypesFor([...parts.keys()], types, isChartDrawing(parts));
    for (const part of list.unknown) parts.delete(part);
    // A presentation is saved without what is missing in it; only its older drawings are left as they are.
    const missing = dropLooseLinks(parts, source => kind === 'pptx' && !source.endsWith('.vml'));
    const texts = [...parts.keys()].filter(part => /^word\/[^/]+\.xml$/.test(part));
    const emptied = texts.filter(part => dropLostReferences(parts, part, cut.includes(part)));
    for (const part of parts.keys()) if (namesPictures.test(part)) dropLostReferences(parts, part);
    const gone = new Set([...lost, ...missing, ...list.unknown]);
    for (const part of parts.keys())
      if (part.startsWith('ppt/slideMasters/') && !masters.has(part)) gone.add(part);
    const hasSlides = [...parts.keys()].some(part => /^ppt\/slides\/[^/]+\.xml$/.test(part));
    if (parts.get(slideList) !== listed) gone.add(slideList);
    const wrong = new Set([...damaged, ...cut].filter(part => parts.has(part)));
    for (const part of cut) if (!parts.has(part)) gone.add(part);
    return {
      bytes: zipSync({ [typesPart]: strToU8(list.text), ...Object.fromEntries(parts) }, { level: 6 }),
      removed: toldLosses(gone, wrong, {
        lacksObjects: emptied.length > 0,
        lacksSlides: kind === 'pptx' && !hasSlides,
      }),
      hasMacros: list.hasMacros,
    };
  } catch (error) {
    if (error instanceof OverBudget) return undefined;
    throw error;
  }
}

/** The half of one is worse than none: other programs refuse it, and the document does without it. */
const needsAll = /\/theme\/theme\d*\.xml$|\/slideLayouts\/[^/]+\.xml$|^word\/glossary\/document\.xml$/i;

/** It ends before its colors and the list of its layouts: a plain one serves them better. */
const isHalfMaster = (name: string, text: string) =>
  /\/slideMasters\/[^/]+\.xml$/i.test(name) && !/<(?:\w+:)?clrMap\s/.test(text);

/** These say nothing when the text ends in them, and other programs refuse them empty. */
const halves = /<((?:\w+:)?(?:lnSpc|spcBef|spcAft|buClr|highlight))(?:\s[^>]*)?><\/\1>/g;

/** Damaged text ends where it can't be read any longer. Answers the parts that were cut so. */
function keepReadable(parts: Parts): readonly string[] {
  const cut: string[] = [];
  for (const [name, bytes] of parts) {
    if (!/\.(?:xml|rels)$|^ppt\/.*\.vml$/i.test(name) || isSound(bytes, name)) continue;
    const text = readableXml(decodeXmlPart(bytes)).replace(halves, '');
    const isHalf = isHalfMaster(name, text);
    // The plain one brings its own.
    if (isHalf) parts.delete(relationshipsPart(name));
    if (text === '<empty/>' || needsAll.test(name) || isHalf) parts.delete(name);
    else parts.set(name, strToU8(text));
    cut.push(name);
  }
  return cut;
}

function isSound(bytes: Uint8Array, name: string): boolean {
  try {
    strictPart(parseXml(bytes), name);
    return true;
  } catch {
    return false;
  }
}

const link = (id: string, type: string, target: string) =>
  `<Relationship Id="${id}" Type="${relationshipType}/${type}" Target="${escapeXml(target)}"/>`;

const links = (list: readonly string[]) =>
  strToU8(
    `${xmlHead}<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${list.join('')}</Relationships>`,
  );

/** The parts that a Word document has once each; nothing in the text names them. */
const beside = [
  'styles',
  'numbering',
  'settings',
  'fontTable',
  'webSettings',
  'footnotes',
  'endnotes',
  'comments',
];

function completeWord(parts: Parts): boolean {
  const main = 'word/document.xml';
  if (!parts.has(main) || !/<(?:\w+:)?(?:p|tbl|sdt)[\s>/]/.test(strFromU8(parts.get(main)!))) return false;
  leadTo(parts, main);
  const own = relationshipsPart(main);
  if (!parts.has(own)) {
    const found = beside.filter(name => parts.has(`word/${name}.xml`));
    parts.set(own, links(found.map(name => link(`kept-${name}`, name, `${name}.xml`))));
  }
  return true;
}

function leadTo(parts: Parts, main: string): void {
  const stored = parts.get('_rels/.rels');
  if (!stored || !strFromU8(stored).includes(main))
    parts.set('_rels/.rels', links([link('rId1', 'officeDocument', main)]));
}

const numberOf = (part: string) => Number(/(\d+)\.xml$/.exec(part)?.[1] ?? 0);

/** Without its own part, or what that leads to, the slides come in the order of their numbers. */
function completeDeck(parts: Parts): boolean {
  const main = slideList;
  const named = (folder: string) =>
    [...parts.keys()]
      .filter(part => part.startsWith(`ppt/${folder}/`) && part.endsWith('.xml'))
      .sort((one, other) => numberOf(one) - numberOf(other));
  const slides = named('slides');
  const found = parts.get(main);
  const stored = found && /<(?:\w+:)?presentation[\s>]/.test(strFromU8(found)) ? found : undefined;
  if (slides.length === 0 && !stored) return false;
  leadTo(parts, main);
  replaceLostMasters(parts);
  const own = relationshipsPart(main);
  const leadsToSlides = stored && parts.has(own) && /<(?:\w+:)?sldId\s/.test(strFromU8(stored));
  if (leadsToSlides || slides.length === 0) return true;

  const masters = named('slideMasters');
  const size =
    (stored && sizeIn(parseXml(stored))) ?? sizeOf(masters.map(part => strFromU8(parts.get(part)!)));
  const entry = (element: string, id: number, name: string) => `<p:${element} id="${id}" r:id="${name}"/>`;
  const text = [
    `<p:presentation xmlns:p="http://schemas.openxmlformats.org/presentationml/2006/main" xmlns:r="${relationshipType}"><p:sldMasterIdLst>`,
    ...masters.map((_, index) => entry('sldMasterId', 2 ** 31 + index * 1000, `master${index + 1}`)),
    '</p:sldMasterIdLst><p:sldIdLst>',
    ...slides.map((_, index) => entry('sldId', 256 + index, `slide${index + 1}`)),
    `</p:sldIdLst><p:sldSz cx="${size.cx}" cy="${size.cy}"/><p:notesSz cx="6858000" cy="9144000"/></p:presentation>`,
  ];
  parts.set(main, strToU8(xmlHead + text.join('')));
  const to = (type: string) => (part: string, index: number) =>
    link(`${type === 'slide' ? 'slide' : 'master'}${index + 1}`, type, part.slice('ppt/'.length));
  parts.set(own, links([...masters.map(to('slideMaster')), ...slides.map(to('slide'))]));
  return true;
}

/** Whatever lies on the masters has room on a slide. */
function sizeOf(masters: readonly string[]): { readonly cx: number; readonly cy: number } {
  const ends = masters.flatMap(text =>
    Array.from(
      text.matchAll(/<a:off x="(\d+)"[^>]*>\s*<a:ext cx="(\d+)"/g),
      ([, x, cx]) => Number(x) + Number(cx),
    ),
  );
  const isNarrow = ends.length > 0 && Math.max(...ends) <= 9144000;
  return { cx: isNarrow ? 9144000 : 12192000, cy: 6858000 };
}

function sizeIn(presentation: XmlNode) {
  const size = presentation.children.find(({ name }) => name === 'sldSz');
  const [cx, cy] = [Number(attr(size, 'cx')), Number(attr(size, 'cy'))];
  return cx > 0 && cy > 0 ? { cx, cy } : undefined;
}
