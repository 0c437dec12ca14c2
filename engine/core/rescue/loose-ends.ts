// After a rescue: takes away what names parts that are gone, or other programs would refuse the document.
import { strFromU8, strToU8 } from 'fflate';
import { attribute, attributeEntries, removeAttribute } from '#core/lossless/attributes.ts';
import { anyLocalName, hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { parseLossless } from '#core/lossless/parse.ts';
import { relationshipsIn, relationshipsPart, resolvePart } from '#core/package/relationships.ts';
import { parseXml } from '#core/xml/parse.ts';
import { type Parts, spellingIn } from './rescued-parts.ts';
import { completeEnd } from './whole-ends.ts';

/**
 * Takes away the relationships to parts that are gone, and those of such parts. Answers the parts that were missed, save
 * the links of parts that `isKept` leaves to others.
 */
export function dropLooseLinks(parts: Parts, isKept = (_source: string) => false): readonly string[] {
  const missed = new Set<string>();
  const spelled = spellingIn(parts);
  for (const name of [...parts.keys()].filter(part => part.endsWith('.rels'))) {
    const source = name.replace(/_rels\/([^/]*)\.rels$/, '$1');
    if (source && !parts.has(spelled(source))) {
      parts.delete(name);
      continue;
    }
    const text = strFromU8(parts.get(name)!);
    const kept = text.replace(/<Relationship\s(?:"[^"]*"|'[^']*'|[^>"'])*\/>/g, link => {
      const [, written = '', place] = /\sTarget\s*=\s*["']([^"'#]*)(#?)/.exec(link) ?? [];
      // A place in the document itself.
      if (written === '' && place) return link;
      const target = resolvePart(source, written);
      if (/\sTargetMode\s*=\s*["']External["']/.test(link) || parts.has(spelled(target)) || target === source)
        return link;
      missed.add(target);
      return isKept(source) ? link : '';
    });
    if (kept !== text) parts.set(name, strToU8(kept));
  }
  return [...missed];
}

/** Elements that go with the part that they, or something in them, name. */
const carriers = [
  ...['headerReference', 'footerReference', 'drawing', 'object', 'pict', 'altChunk', 'subDoc'],
  ...['twoCellAnchor', 'oneCellAnchor', 'absoluteAnchor'],
];
/** These go by themselves: what a click does, where a template, a list of addresses or the numbers of a chart lie. */
const silent = [
  ...['hlinkClick', 'hlinkHover', 'hlinkMouseOver', 'attachedTemplate', 'dataSource', 'headerSource'],
  ...['embedRegular', 'embedBold', 'embedItalic', 'embedBoldItalic'],
  ...['externalData', 'userShapes'],
];
const notes = { footnoteReference: 'footnote', endnoteReference: 'endnote' } as const;

/**
 * Takes out of a Word part or the drawing of a sheet what names lost parts and lost notes, and an object in which a part
 * that `isCut` ends. Answers whether there was any object.
 */
export function dropLostReferences(parts: Parts, part: string, isCut = false): boolean {
  const links = parts.get(relationshipsPart(part));
  const ids = new Set(links && relationshipsIn(parseXml(links), part).map(({ id }) => id));
  const lostLinks = (node: LosslessNode) =>
    attributeEntries(node).filter(
      ([name, value]) => /^(?:r:|o:relid$)/.test(name) && value !== '' && !ids.has(value),
    );
  const known = Object.entries(notes).map(([reference, note]) => {
    const stored = parts.get(`word/${note}s.xml`);
    const found = strFromU8(stored ?? new Uint8Array()).matchAll(
      new RegExp(`<w:${note}\\s[^>]*?w:id="([^"]*)"`, 'g'),
    );
    return [reference, new Set(Array.from(found, ([, id]) => id!))] as const;
  });
  const isLostNote = (node: LosslessNode) =>
    known.some(([name, found]) => hasLocalName(node, name) && !found.has(attribute(node, 'w:id') ?? ''));

  let isSame = true;
  let lacksObjects = false;
  const names = (node: LosslessNode | string): boolean =>
    typeof node !== 'string' &&
    !anyLocalName(node, silent) &&
    (lostLinks(node).length > 0 || node.children.some(names));
  const clean = (node: LosslessNode): void => {
    node.children = node.children.filter(each => {
      if (typeof each === 'string') return true;
      const goes = isLostNote(each) || (anyLocalName(each, carriers) && names(each));
      lacksObjects ||= goes;
      if (goes) return false;
      if (anyLocalName(each, silent) && lostLinks(each).length > 0) {
        isSame = false;
        return false;
      }
      // The words of a link stay.
      for (const [name] of lostLinks(each)) {
        removeAttribute(each, name);
        isSame = false;
      }
      clean(each);
      return true;
    });
  };
  const tree = parseLossless(strFromU8(parts.get(part)!));
  clean(tree);
  if (isCut && dropLastObject(tree)) lacksObjects = true;
  if (isCut) completeEnd(tree);
  if (isCut || lacksObjects || !isSame) parts.set(part, strToU8(serialize(tree)));
  return lacksObjects;
}

/** Half an object is none. */
function dropLastObject(node: LosslessNode): boolean {
  const last = node.children.findLast(each => typeof each !== 'string');
  if (last === undefined) return false;
  if (!anyLocalName(last, [...carriers, 'AlternateContent'])) return dropLastObject(last);
  node.children = node.children.filter(each => each !== last);
  return true;
}
