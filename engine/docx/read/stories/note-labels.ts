// What the marks of notes show, by the numbering options of their sections and the document.
import { child, type XmlNode } from '#core/xml/node.ts';
import type { NoteOptions } from '#docx/model/section.ts';
import { referenceNumber } from '#docx/read/numbering/counters/reference-numbers.ts';
import { bodyNoteEvents, type ChunkBlocks, isReference, noteKey, noteSections } from './note-events.ts';
import { noteOptions } from './sections/read-sections.ts';

const KINDS = ['footnotePr', 'endnotePr'] as const;
const FORMATS = ['decimal', 'lowerRoman'] as const;

/**
 * Labels by `footnote:` or `endnote:` and the note's id, in the order of the references. Numbers that start anew on
 * each page count on here; layout knows the pages.
 */
export function noteLabels(
  root: XmlNode,
  settings: XmlNode | undefined,
  chunkBlocks?: ChunkBlocks,
): ReadonlyMap<string, string> {
  const labels = new Map<string, string>();
  const body = child(root, 'body');
  if (body === undefined) return labels;
  const sections = noteSections(root);
  const counters = [0, 0];
  const started = [false, false];
  const governing: (XmlNode | undefined)[] = [undefined, undefined];
  for (const event of bodyNoteEvents(body, chunkBlocks)) {
    if (!isReference(event)) continue;
    const key = noteKey(event);
    if (labels.has(key)) continue;
    const [kind, , ownMark] = event;
    const section = sections.get(key);
    const options: NoteOptions = {
      ...noteOptions(child(settings, KINDS[kind])),
      ...noteOptions(child(section, KINDS[kind])),
    };
    const anew = options.restart === 'eachSect' && governing[kind] !== section;
    if (!started[kind] || anew) counters[kind] = (options.start ?? 1) - 1;
    started[kind] = true;
    governing[kind] = section;
    if (!ownMark) counters[kind]!++;
    labels.set(key, ownMark ? '' : referenceNumber(counters[kind]!, options.format ?? FORMATS[kind]));
  }
  return labels;
}
