// The note references and section breaks of a body in source order, and which section each note belongs to.
import { remembered } from '#core/lists/remembered.ts';
import { attr, attrIfAny, child, type XmlNode } from '#core/xml/node.ts';
import { type ChildListSlot, childLists, isLongCell, recentLists } from '#docx/read/again/child-lists.ts';
import { isOff } from '#docx/read/markup.ts';

/** Kind (0 for a footnote, 1 for an endnote), id, and whether it has a mark of its own. */
export type NoteReference = readonly [kind: 0 | 1, id: string, ownMark: boolean];
/** A reference, or the properties of a section that ends here. */
export type NoteEvent = NoteReference | XmlNode;

export const isReference = (event: NoteEvent): event is NoteReference => Array.isArray(event);
export const noteKey = ([kind, id]: NoteReference): string => `${kind === 0 ? 'footnote' : 'endnote'}:${id}`;

const none: readonly NoteEvent[] = Object.freeze([]);

/** The events below one element, kept as long as the element lives. */
export const noteEvents = remembered(eventsOf);

function eventsOf(node: XmlNode): readonly NoteEvent[] {
  if (node.name === 'p') return paragraphEvents(node);
  if (node.name === 'sectPr') return [node];
  return isLongCell(node) ? listedEvents(node) : childNoteEvents(node);
}

function childNoteEvents(node: XmlNode): readonly NoteEvent[] {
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

/** The same reference, or the same element of a section. */
const sameEvent = (one: NoteEvent, other: NoteEvent): boolean =>
  one === other ||
  (isReference(one) && isReference(other) && one.every((value, index) => value === other[index]));

const slots: ChildListSlot<NoteEvent>[] = [];
const noteSlotReads = { matched: 0, missed: 0 };

const listedEvents = (node: XmlNode) =>
  childLists(recentLists(slots, node, noteSlotReads), node, noteEvents, sameEvent);

const eventsOfBody = remembered((body: XmlNode) => listedEvents(body));

/** The blocks that are shown for embedded content. */
export type ChunkBlocks = (chunk: XmlNode) => readonly XmlNode[];

/** The events of a body; without embedded content only the children that an edit changed are looked through. */
export function bodyNoteEvents(body: XmlNode, chunkBlocks?: ChunkBlocks): readonly NoteEvent[] {
  if (chunkBlocks) {
    return body.children.flatMap(each =>
      each.name === 'altChunk' ? chunkBlocks(each).flatMap(noteEvents) : noteEvents(each),
    );
  }
  return eventsOfBody(body);
}

type GovernedNotes = ReadonlyMap<string, XmlNode | undefined>;

/**
 * The section properties that govern each note of a document, by `footnote:` or `endnote:` and its id. The same map for as
 * long as an edit leaves notes and sections alone.
 */
export function noteSections(root: XmlNode): GovernedNotes {
  const body = child(root, 'body');
  if (body === undefined) return new Map();
  return sectionsOf(bodyNoteEvents(body));
}

const sectionsOf = remembered((events: readonly NoteEvent[]): GovernedNotes => {
  const found = new Map<string, XmlNode | undefined>();
  let pending: string[] = [];
  const assign = (section: XmlNode | undefined) => {
    for (const key of pending) if (!found.has(key)) found.set(key, section);
    pending = [];
  };
  for (const event of events) {
    if (isReference(event)) pending.push(noteKey(event));
    else assign(event);
  }
  // Text that somebody put behind the last section's properties belongs to it all the same.
  assign(events.findLast(event => !isReference(event)) as XmlNode | undefined);
  return found;
});
