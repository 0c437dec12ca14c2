// After a rescue: takes away what names parts that are gone, or other programs would refuse the document.
import { strFromU8, strToU8 } from 'fflate';
import { attribute, attributeEntries, removeAttribute } from '#core/lossless/attributes.ts';
import {
  anyLocalName,
  hasLocalName,
  type LosslessNode,
  sameNamespace,
  serialize,
} from '#core/lossless/node.ts';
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

/** What looks or numbers are taken from: each may name pictures and workbooks. */
export const namesPictures =
  /\/(?:charts|diagrams|theme)\/[^/]+\.xml$|^ppt\/drawings\/[^/]+\.vml$|^xl\/drawings\/[^/]+\.xml$/i;

/** Elements that go with the part that they name, or when nothing is left in them. */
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
/** Each of their members stands by itself. */
const groups = ['wgp', 'wpc', 'grpSp', 'lockedCanvas', 'group', 'pict'];
/** What a group has beside its members. */
const groupLooks = [
  ...['nvGrpSpPr', 'cNvPr', 'cNvGrpSpPr', 'grpSpPr', 'bg', 'whole', 'extLst'],
  ...['shapetype', 'lock', 'wrap', 'anchorlock'],
];
/** An object does without these: other forms of its picture, a bullet, the pattern of an older shape. */
const trimmings = ['ext', 'buBlip', 'fill', 'stroke'];
const notes = { footnoteReference: 'footnote', endnoteReference: 'endnote' } as const;

const isMember = (node: LosslessNode | string) => typeof node !== 'string' && !anyLocalName(node, groupLooks);
const isEmbedded = (node: LosslessNode | string) =>
  typeof node !== 'string' && anyLocalName(node, ['OLEObject', 'control']);

/** Stands where a shape was filled with a picture. */
function noFill(fill: LosslessNode): LosslessNode {
  for (const [name] of attributeEntries(fill)) if (!name.startsWith('xmlns')) removeAttribute(fill, name);
  const name = sameNamespace(fill, 'noFill');
  return { name, open: fill.open.replace(fill.name, name), close: `</${name}>`, children: [] };
}

/** What stays of an element that lost what it shows; nothing is answered where the one around it can't stand either. */
function leftOf(
  node: LosslessNode,
  parent: LosslessNode,
  object: LosslessNode,
): readonly LosslessNode[] | undefined {
  // An embedded object gets its picture back when somebody edits it.
  if (hasLocalName(node, 'imagedata') && object.children.some(isEmbedded)) return [node];
  if (hasLocalName(node, 'blipFill') && !hasLocalName(parent, 'pic')) return [noFill(node)];
  const isFree = anyLocalName(parent, groups) && !isEmbedded(node);
  return isFree || anyLocalName(node, [...carriers, ...trimmings]) ? [] : undefined;
}

/**
 * Takes out of a Word part or the drawing of a sheet what names lost parts and lost notes, and an object in which a part
 * that `isCut` ends. Of an object goes only what can't stand without the lost part. Answers whether any object lost
 * something.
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
  /** Answers whether a node within an `object` can't stand without what is lost in it. */
  const clean = (node: LosslessNode, object?: LosslessNode): boolean => {
    const hadMembers = node.children.some(isMember);
    let isBroken = false;
    node.children = node.children.flatMap((each): readonly (LosslessNode | string)[] => {
      if (typeof each === 'string') return [each];
      if (isLostNote(each)) {
        lacksObjects = true;
        return [];
      }
      const lost = lostLinks(each);
      // The words of a link stay.
      for (const [name] of lost) removeAttribute(each, name);
      if (lost.length > 0) isSame = false;
      const isSilent = anyLocalName(each, silent);
      if (isSilent && lost.length > 0) return [];
      const isApart = isSilent || hasLocalName(each, 'txbxContent');
      const around = anyLocalName(each, carriers) ? each : isApart ? undefined : object;
      const lacksInside = clean(each, around);
      if (!around || (!lacksInside && lost.length === 0)) return [each];
      lacksObjects = true;
      const left = leftOf(each, node, around);
      isBroken ||= left === undefined;
      return left ?? [];
    });
    return isBroken || (anyLocalName(node, groups) && hadMembers && !node.children.some(isMember));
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
