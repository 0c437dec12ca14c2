// The lists in which a presentation names its masters, and a master its layouts.
import { decodeSlideXmlEntities } from '#core/xml/entities.ts';
import { patchXmlAttribute, storedAttribute } from '#pptx/stored/markup/attributes.ts';
import { appendElement } from '#pptx/stored/markup/children.ts';
import type { NativeElement } from '#pptx/stored/markup/element.ts';
import { workbookRelationshipId } from '#pptx/stored/markup/namespaces.ts';
import { type Splice, spliced } from '#pptx/stored/markup/splice.ts';
import { childrenIn } from '#pptx/stored/markup/vocabularies.ts';
import type { PartMap } from '#pptx/stored/package/part-map.ts';
import { scopeNativeFragment } from '#pptx/stored/shape-index/rescope.ts';
import { nativePresentationRoot } from '#pptx/stored/shape-index/slide-root.ts';
import { firstRegistrationId, lastRegistrationId } from './numeric-ids.ts';

/** What is registered: masters in the presentation part, layouts in their master. */
export type RegistrationKind = 'master' | 'layout';

const elements = {
  master: { owner: 'presentation', list: 'sldMasterIdLst', entry: 'sldMasterId', before: undefined },
  layout: {
    owner: 'sldMaster',
    list: 'sldLayoutIdLst',
    entry: 'sldLayoutId',
    before: ['transition', 'timing', 'hf', 'txStyles', 'extLst'],
  },
} as const;

export interface RegistrationList {
  readonly root: NativeElement;
  /** Missing when the owner has registered nothing yet. */
  readonly list: NativeElement | undefined;
  readonly entries: readonly NativeElement[];
}

/** The presentation part's name. Fails when the package has none. */
export function findPresentationPartPathForEdit(parts: PartMap): string {
  const usual = '/ppt/presentation.xml';
  const path = parts.has(usual)
    ? usual
    : [...parts.keys()].find(name => name.endsWith('ppt/presentation.xml'));
  if (path === undefined) throw new Error('presentation.xml was not found');
  return path.startsWith('/') ? path : `/${path}`;
}

/** The list of an owner's text; nothing when the text is no such owner. Fails when it has two lists. */
export function nativeSourceRegistrationList(
  text: string,
  kind: RegistrationKind,
): RegistrationList | undefined {
  const names = elements[kind];
  const root = readable(text);
  if (root?.localName !== names.owner) return undefined;
  const lists = childrenIn(root, 'p', names.list);
  if (lists.length > 1) throw new Error(`Ambiguous native ${kind} registration list`);
  return { root, list: lists[0], entries: childrenIn(lists[0], 'p', names.entry) };
}

function readable(text: string): NativeElement | undefined {
  try {
    return nativePresentationRoot(text);
  } catch {
    return undefined;
  }
}

function requiredList(text: string, kind: RegistrationKind): RegistrationList {
  const list = nativeSourceRegistrationList(text, kind);
  if (list === undefined) throw new Error(`Missing native ${kind} registration owner`);
  return list;
}

/** The relationship id of an entry; nothing when it has none. */
function relationshipIdOf(entry: NativeElement): string | undefined {
  const id = workbookRelationshipId(entry);
  return id && decodeSlideXmlEntities(id);
}

function numericIdOf(entry: NativeElement): string | undefined {
  const id = storedAttribute(entry.xml, 'id');
  return id === undefined ? undefined : decodeSlideXmlEntities(id);
}

/** The entries by relationship id. Fails unless each has an id of both kinds that no other has. */
function checkedRegistrationEntries(
  entries: readonly NativeElement[],
  kind: RegistrationKind,
): Map<string, NativeElement> {
  const byId = new Map<string, NativeElement>();
  const numbers = new Set<number>();
  for (const entry of entries) {
    const id = relationshipIdOf(entry);
    const text = numericIdOf(entry)?.trim() ?? '';
    const number = Number(text);
    const sound =
      id && /^\d+$/.test(text) && Number.isSafeInteger(number) && !byId.has(id) && !numbers.has(number);
    if (!sound) throw new Error(`Ambiguous native ${kind} registration identity`);
    byId.set(id, entry);
    numbers.add(number);
  }
  return byId;
}

/** The owner's text with an entry at the end of its list, which is made where the schema wants it. */
export function appendNativeSourceRegistration(text: string, kind: RegistrationKind, entry: string): string {
  const { root, list, entries } = requiredList(text, kind);
  checkedRegistrationEntries(entries, kind);
  if (list !== undefined) return appendElement(text, list, scopeNativeFragment(entry, list.namespaces));
  const names = elements[kind];
  const made = scopeNativeFragment(`<p:${names.list}>${entry}</p:${names.list}>`, root.namespaces);
  const next = childrenIn(root, 'p').find(
    child => names.before?.some(name => name === child.localName) ?? true,
  );
  return next === undefined
    ? appendElement(text, root, made)
    : text.slice(0, next.start) + made + text.slice(next.start);
}

/** The owner's text with its entries in the order of these relationship ids, which must name each once. */
export function reorderNativeSourceRegistrations(
  text: string,
  kind: RegistrationKind,
  ids: readonly string[],
): string {
  const { list, entries } = requiredList(text, kind);
  if (list === undefined) throw new Error(`Missing native ${kind} registration list`);
  const byId = checkedRegistrationEntries(entries, kind);
  if (ids.length !== entries.length || new Set(ids).size !== ids.length || !ids.every(id => byId.has(id))) {
    throw new Error('Reorder must contain every registered source part exactly once');
  }
  return spliced(
    text,
    entries.map(({ start, end }, place) => {
      const moved = byId.get(ids[place]!)!;
      return { start, end, text: scopeNativeFragment(moved.xml, list.namespaces, moved.namespaces) };
    }),
  );
}

/** The owner's text without the entry of that relationship id; as it is when there is none. */
export function removeNativeSourceRegistration(text: string, kind: RegistrationKind, id: string): string {
  const list = nativeSourceRegistrationList(text, kind);
  const entry = list && checkedRegistrationEntries(list.entries, kind).get(id);
  return entry === undefined ? text : text.slice(0, entry.start) + text.slice(entry.end);
}

/** Every numeric id that presentation and master texts give to masters and layouts. */
export function sourceRegistrationIds(texts: readonly string[]): number[] {
  return texts.flatMap(text =>
    (['master', 'layout'] as const).flatMap(kind =>
      (nativeSourceRegistrationList(text, kind)?.entries ?? [])
        .map(entry => numericIdOf(entry)?.trim() ?? '')
        .filter(id => /^\d+$/.test(id))
        .map(Number),
    ),
  );
}

/** A registered part; older files leave the numeric id out, and it is then given one. */
export interface RegistrationId {
  readonly rId: string;
  readonly numericId: string;
}

export interface MasterRegistrationId extends RegistrationId {
  readonly layouts: readonly RegistrationId[];
}

type MasterText = (rId: string) => string | undefined;

/** The masters of a presentation with their layouts, in order; `masterText` gives a master's text by its rId. */
function registrationIdsWithFallback(presentation: string, masterText: MasterText): MasterRegistrationId[] {
  const read = (text: string | undefined, kind: RegistrationKind) =>
    (text === undefined ? [] : (nativeSourceRegistrationList(text, kind)?.entries ?? [])).flatMap(entry => {
      const rId = relationshipIdOf(entry);
      return rId ? [{ rId, numericId: numericIdOf(entry) }] : [];
    });
  const masters = read(presentation, 'master').map(each => ({
    ...each,
    layouts: read(masterText(each.rId), 'layout'),
  }));
  const written = masters
    .flatMap(master => [master, ...master.layouts])
    .map(({ numericId }) => numericId?.trim() ?? '');
  const used = new Set(written.filter(id => /^\d+$/.test(id)).map(Number));
  let next = Math.max(firstRegistrationId, ...[...used].filter(Number.isSafeInteger).map(id => id + 1));
  const idOf = (numericId: string | undefined): string => {
    if (numericId !== undefined) return numericId;
    if (next > lastRegistrationId) next = firstRegistrationId;
    while (used.has(next)) next++;
    used.add(next);
    return String(next++);
  };
  return masters.map(master => ({
    rId: master.rId,
    numericId: idOf(master.numericId),
    layouts: master.layouts.map(layout => ({ rId: layout.rId, numericId: idOf(layout.numericId) })),
  }));
}

/** Writes the numeric ids that a presentation and its masters leave out; `masters` holds the texts that changed. */
export function writeMissingRegistrationIds(
  presentation: string,
  masterText: MasterText,
): { readonly presentationXml: string; readonly masters: ReadonlyMap<string, string> } {
  const ids = registrationIdsWithFallback(presentation, masterText);
  const masters = new Map<string, string>();
  for (const { rId, layouts } of ids) {
    const text = masterText(rId);
    const written = text === undefined ? undefined : withNumericIds(text, 'layout', layouts);
    if (written !== undefined && written !== text) masters.set(rId, written);
  }
  return { presentationXml: withNumericIds(presentation, 'master', ids), masters };
}

function withNumericIds(text: string, kind: RegistrationKind, ids: readonly RegistrationId[]): string {
  const numbers = new Map(ids.map(each => [each.rId, each.numericId]));
  const entries = nativeSourceRegistrationList(text, kind)?.entries ?? [];
  const missing = entries.flatMap((entry): Splice[] => {
    const number = numbers.get(relationshipIdOf(entry) ?? '');
    if (number === undefined || numericIdOf(entry) !== undefined) return [];
    return [{ start: entry.start, end: entry.end, text: patchXmlAttribute(entry.xml, 'id', number) }];
  });
  return spliced(text, missing);
}
