// The note references and section breaks of a body in source order, and which section each note belongs to.
import { attr, attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { type ChildListSlot, childLists, recentLists } from '#docx/read/again/child-lists.ts';
import { isOff } from '#docx/read/markup.ts';

/** Kind (0 for a footnote, 1 for an endnote), id, and whether it has a mark of its own. */
export type NoteReference = readonly [kind: 0 | 1, id: string, ownMark: boolean];
/** A reference, or the properties of a section that ends here. */
export type NoteEvent = NoteReference | XmlNode;

export const isReference = (event: NoteEvent): event is NoteReference => Array.isArray(event);
export const noteKey = ([kind, id]: NoteReference): string => `${kind === 0 ? 'footnote' : 'endnote'}:${id}`;

const none: readonly NoteEvent[] = Object.freeze([]);
const known = new WeakMap<XmlNode, readonly NoteEvent[]>();

/** The events below one element, kept as long as the element lives. */
export function noteEvents(node: XmlNode): readonly NoteEvent[] {
  let events = known.get(node);
  if (events === undefined) {
    events = node.name === 'p' ? paragraphEvents(node) : childNoteEvents(node);
    known.set(node, events);
  }
  return events;
}

export function childNoteEvents(node: XmlNode): readonly NoteEvent[] {
  let events = none;
  for (const each of node.children) {
    if (each.children.length === 0) continue;
    const found = noteEvents(each);
    if (found.length > 0) events = events.length === 0 ? found : [...events, ...found];
  }
  return events;
}

function paragraphEvents(paragraph: XmlNode): readonly NoteEvent[] {
  const events: NoteEvent[] = [];
  let nested: XmlNode | undefined;
  const visit = (node: XmlNode) => {
    for (const each of node.children) {
      if (each.name === 'footnoteReference' || each.name === 'endnoteReference') {
        const custom = attrIfAny(each, 'customMarkFollows');
        const ownMark = custom !== undefined && !isOff(custom);
        events.push([each.name === 'footnoteReference' ? 0 : 1, attr(each, 'id'), ownMark]);
      } else if (each.name === 'p') nested ??= child(child(each, 'pPr'), 'sectPr');
      if (each.children.length > 0) visit(each);
    }
  };
  visit(paragraph);
  const section = child(child(paragraph, 'pPr'), 'sectPr') ?? nested;
  if (section) events.push(section);
  return events.length > 0 ? events : none;
}

const slots: ChildListSlot<NoteEvent>[] = [];
export const noteSlotReads = { matched: 0, missed: 0 };

/** The blocks that are shown for embedded content. */
export type ChunkBlocks = (chunk: XmlNode) => readonly XmlNode[];

/** The events of a body; after an edit only the changed children are looked through. */
export function bodyNoteEvents(body: XmlNode, chunkBlocks?: ChunkBlocks): readonly NoteEvent[] {
  if (chunkBlocks && body.children.some(each => each.name === 'altChunk')) {
    return body.children.flatMap(each =>
      each.name === 'altChunk' ? chunkBlocks(each).flatMap(noteEvents) : noteEvents(each),
    );
  }
  let events = known.get(body);
  if (events === undefined) {
    events = childLists(recentLists(slots, body, noteSlotReads), body, noteEvents);
    known.set(body, events);
  }
  return events;
}

const sections = new WeakMap<XmlNode, ReadonlyMap<string, XmlNode | undefined>>();

/** The section properties that govern each note of a document, by `footnote:` or `endnote:` and its id. */
export function noteSections(root: XmlNode): ReadonlyMap<string, XmlNode | undefined> {
  let found = sections.get(root);
  if (found === undefined) sections.set(root, (found = sectionsOf(child(root, 'body'))));
  return found;
}

function sectionsOf(body: XmlNode | undefined): ReadonlyMap<string, XmlNode | undefined> {
  const found = new Map<string, XmlNode | undefined>();
  if (body === undefined) return found;
  let pending: string[] = [];
  const assign = (section: XmlNode | undefined) => {
    for (const key of pending) if (!found.has(key)) found.set(key, section);
    pending = [];
  };
  for (const event of bodyNoteEvents(body)) {
    if (isReference(event)) pending.push(noteKey(event));
    else assign(event);
  }
  assign(child(body, 'sectPr'));
  return found;
}
