// What the marks of notes show, by the numbering options of their sections and the document.
import { child, type XmlNode } from '#core/xml/node.ts';
import type { NoteOptions } from '#docx/model/section.ts';
import { noteNumber } from '#docx/read/numbering/counters/reference-numbers.ts';
import {
  bodyNoteEvents,
  type ChunkBlocks,
  isReference,
  type NoteEvent,
  noteKey,
  noteSections,
} from './note-events.ts';
import { noteOptions } from './sections/read-sections.ts';

const KINDS = ['footnotePr', 'endnotePr'] as const;
const FORMATS = ['decimal', 'lowerRoman'] as const;

interface KnownLabels {
  readonly sections: ReadonlyMap<string, XmlNode | undefined>;
  readonly settings: XmlNode | undefined;
  readonly labels: ReadonlyMap<string, string>;
}

const lastLabels = new WeakMap<readonly NoteEvent[], KnownLabels>();

/**
 * Labels by `footnote:` or `endnote:` and the note's id, in the order of the references; the same map while notes, sections
 * and settings stay as they are. Numbers that start anew on each page count on here; layout knows the pages.
 */
export function noteLabels(
  root: XmlNode,
  settings: XmlNode | undefined,
  chunkBlocks?: ChunkBlocks,
): ReadonlyMap<string, string> {
  const body = child(root, 'body');
  if (body === undefined) return new Map();
  const sections = noteSections(root);
  const events = bodyNoteEvents(body, chunkBlocks);
  const last = lastLabels.get(events);
  if (last && last.sections === sections && last.settings === settings) return last.labels;
  const labels = labelsOf(events, sections, settings);
  lastLabels.set(events, { sections, settings, labels });
  return labels;
}

function labelsOf(
  events: readonly NoteEvent[],
  sections: KnownLabels['sections'],
  settings: XmlNode | undefined,
): ReadonlyMap<string, string> {
  const labels = new Map<string, string>();
  const counters = [0, 0];
  const started = [false, false];
  const governing: (XmlNode | undefined)[] = [undefined, undefined];
  for (const event of events) {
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
    labels.set(key, ownMark ? '' : noteNumber(counters[kind]!, options.format ?? FORMATS[kind]));
  }
  return labels;
}
