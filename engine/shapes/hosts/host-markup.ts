// Slides and worksheets store drawn objects alike; only the names around what makes up their look differ.
import { removeAttribute } from '#core/lossless/attributes.ts';
import { create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { type LosslessNode, localName, serialize } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import { identityHolder } from '#shapes/format/object-parts.ts';

const prefixes = { slide: 'p', sheet: 'xdr' } as const;

export type Host = keyof typeof prefixes;

const shared: readonly string[] = ['sp', 'cxnSp', 'pic', 'grpSp'];

/**
 * A copy of the object in the markup of the other kind of document. Nothing for what only its own kind can hold, or groups
 * of such: tables, charts, films, slicers.
 */
export function inHost(object: LosslessNode, host: Host): LosslessNode | undefined {
  const own = object.name.slice(0, -localName(object).length);
  if (own === '' || !objectsIn(object).every(isShared)) return undefined;
  const markup = serialize(object).replaceAll(new RegExp(`<(/?)${own}`, 'g'), `<$1${prefixes[host]}:`);
  const copy = parseElement(markup);
  for (const each of objectsIn(copy)) setRole(each, host);
  return copy;
}

const isShared = (object: LosslessNode): boolean =>
  isDiagram(object) || (shared.includes(localName(object)) && !isFilm(object));

/** Frames also hold tables and charts. */
const isDiagram = (object: LosslessNode): boolean =>
  localName(object) === 'graphicFrame' && diagramNames(object) !== undefined;

/** The element that names the parts of a diagram. */
export const diagramNames = (frame: LosslessNode): LosslessNode | undefined =>
  first(first(first(frame, 'graphic'), 'graphicData'), 'relIds');

const isAround = (name: string) => /^nv\w+Pr$|^grpSpPr$|^extLst$/.test(name);

/** The object, and those that it groups. */
const objectsIn = (object: LosslessNode): readonly LosslessNode[] =>
  localName(object) === 'grpSp'
    ? [
        object,
        ...elements(object)
          .filter(each => !isAround(localName(each)))
          .flatMap(objectsIn),
      ]
    : [object];

const isFilm = (object: LosslessNode) =>
  ['videoFile', 'audioFile', 'wavAudioFile', 'quickTimeFile'].some(name => walk(object, name).length > 0);

/** Slides say of each object what it is there for; worksheets, which macro it runs and which cell it shows. */
function setRole(object: LosslessNode, host: Host): void {
  for (const name of ['macro', 'textlink', 'fLocksText', 'fPublished']) removeAttribute(object, name);
  const holder = identityHolder(object);
  const role = first(holder, 'nvPr');
  if (host === 'sheet') holder.children = holder.children.filter(each => each !== role);
  else if (!role) holder.children.push(create(`${prefixes.slide}:nvPr`));
}
