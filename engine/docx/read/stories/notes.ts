// Footnotes and endnotes, and the stories that separate them from the text.
import { identityOf } from '#core/lists/identity.ts';
import { attr, attrIfAny, child, children, descendants, numberAttr, type XmlNode } from '#core/xml/node.ts';
import { noteStory } from '#docx/model/addresses.ts';
import type { NoteKind, NoteSeparators, SeparatorKind, SeparatorStory, WordNote } from '#docx/model/notes.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { KeptReadings } from '#docx/read/again/kept-readings.ts';
import type { ReaderState, StoryScope } from '#docx/read/reader-state.ts';
import type { DocumentScope } from '#docx/read/scope.ts';
import { noteSections } from './note-events.ts';
import { keptStory, readStoryContent } from './read-story.ts';
import { noteOptions } from './sections/read-sections.ts';

/** How the notes of a document name themselves: those of an embedded one carry its name. */
export interface NotesHost {
  readonly document: DocumentScope;
  readonly settings: XmlNode | undefined;
  readonly labels: ReadonlyMap<string, string>;
  /**
   * Gives the name that notes and separators carry as their `part`, and that starts their keys in
   * `kept`. The XML itself is still looked up by the plain part name.
   */
  readonly source: (part: string) => string;
  /**
   * Maps a stored id to the one a note carries. `labels` has to be keyed by the mapped id, while
   * sections are looked up by the stored one.
   */
  readonly id: (id: string) => string;
  /** Of an embedded document: brings its elements into the host's ids. */
  readonly adopt?: (node: XmlNode) => XmlNode;
  readonly kept: KeptReadings;
}

export interface ReadNotes {
  readonly notes: readonly WordNote[];
  readonly separators: { readonly [kind in NoteKind]?: NoteSeparators };
}

/** Every note of the document's two notes parts, whether something refers to it or not. Yields after each. */
export function* parseNotes(state: ReaderState, host: NotesHost): Generator<void, ReadNotes> {
  const footnotes = yield* notesOf(state, host, 'footnote');
  const endnotes = yield* notesOf(state, host, 'endnote');
  // A kind without a part comes back undefined, and its list falls back to an empty one. With
  // footnotes alone, their own array is returned rather than a copy, so its identity lasts as long
  // as the kept record does.
  const [first = [], last = []] = [footnotes?.notes, endnotes?.notes];
  return {
    notes: last.length === 0 ? first : [...first, ...last],
    separators: {
      ...(footnotes && { footnote: footnotes.separators }),
      ...(endnotes && { endnote: endnotes.separators }),
    },
  };
}

interface NotesOfKind {
  readonly notes: readonly WordNote[];
  readonly separators: NoteSeparators;
}

/** They are the same records for as long as no edit reaches one of them, or the numbers and sections of their marks. */
function* notesOf(
  state: ReaderState,
  host: NotesHost,
  kind: NoteKind,
): Generator<void, NotesOfKind | undefined> {
  const { pkg, part: text } = host.document;
  const part = pkg.related(text, `${kind}s`);
  // Undefined rather than an empty record, so that `parseNotes` leaves this kind out of
  // `separators` altogether.
  if (part === undefined || !pkg.has(part)) return undefined;
  const sections = noteSections(pkg.xml(text));
  // The records take in labels, sections and settings, so a change to one of these must lead to a
  // new reading even if the part's XML is the same. Identity counts, not content: a new map with
  // equal entries is a change.
  const context = [host.labels, sections, host.settings].map(identityOf).join(' ');
  return yield* host.kept.read(`${host.source(part)}/notes`, pkg.xml(part), context, () =>
    readNotes(state, host, kind, part, sections),
  );
}

function* readNotes(
  state: ReaderState,
  host: NotesHost,
  kind: NoteKind,
  part: string,
  sections: ReadonlyMap<string, XmlNode | undefined>,
): Generator<void, NotesOfKind> {
  const { document } = host;
  const source = host.source(part);
  // Content is read in the scope of the notes part, so that relationships are looked up beside
  // that part and not beside the main text.
  const story: StoryScope = { ...document, storyPart: part, source };
  const stored = children(document.pkg.xml(part), kind);
  const all = host.adopt ? stored.map(host.adopt) : stored;
  // Read ahead of the notes, since each note carries the paragraphs that hold the lines.
  const separators = readSeparators(state, story, all, kind);
  const rules = ruleParagraphs(separators);
  const notes: WordNote[] = [];
  for (const node of all) {
    if (isSeparator(node)) continue;
    const stored = attr(node, 'id');
    const id = host.id(stored);
    // Empty for a note that nothing refers to, and for one whose reference brings its own mark.
    const label = host.labels.get(`${kind}:${id}`) ?? '';
    const section = sections.get(`${kind}:${stored}`);
    // The section's options go over the document's one by one, as in `labelsOf`: with `eachPage`
    // in the settings and just a format in the section, `restart` stays `eachPage`.
    const options = {
      ...noteOptions(child(host.settings, `${kind}Pr`)),
      ...noteOptions(child(section, `${kind}Pr`)),
    };
    const cols = child(section, 'footnoteColumns');
    // Missing means 0, which adds no `columns`. For footnotes 1 to 12 are taken; 13 is dropped
    // rather than cut to 12.
    const count = numberAttr(cols, 'val', 0);
    notes.push({
      kind,
      id,
      label,
      ...(yield* keptStory(state, host.kept, { ...story, noteLabel: label }, node, noteStory(kind, stored))),
      part: source,
      ...(kind === 'footnote' && count > 0 && count <= 12 && { columns: { count } }),
      ...(options.restart && { restart: options.restart }),
      ...(host.adopt && { embedded: true }),
      ...(rules && { ruleParagraphs: rules }),
    });
  }
  return { notes, separators };
}

/**
 * A note may leave out its type or say `normal`. With another type, even one that `SEPARATORS`
 * doesn't know, the element is not read as a note.
 */
function isSeparator(node: XmlNode): boolean {
  const type = attrIfAny(node, 'type');
  return type !== undefined && type !== 'normal';
}

const SEPARATORS: Readonly<Record<string, keyof NoteSeparators>> = {
  separator: 'separator',
  continuationSeparator: 'continuationSeparator',
  continuationNotice: 'continuationNotice',
};

/**
 * Of two elements with the same type the later one stays. These stories don't go through
 * `keptStory`: they are read anew whenever `readNotes` runs, and kept along with its notes.
 */
function readSeparators(
  state: ReaderState,
  story: StoryScope,
  all: readonly XmlNode[],
  kind: NoteKind,
): NoteSeparators {
  const separators: { -readonly [name in keyof NoteSeparators]: SeparatorStory } = {};
  for (const node of all) {
    const name = SEPARATORS[attr(node, 'type')];
    if (name === undefined) continue;
    const content = readStoryContent(state, story, node, noteStory(kind, attr(node, 'id')));
    const rule = ruleOf(node, content.paragraphs);
    separators[name] = { part: story.source, ...content, ...(rule && { rule }) };
  }
  return separators;
}

/** Where the line itself stands in a separator's text. */
function ruleOf(node: XmlNode, paragraphs: readonly WordParagraph[]): SeparatorStory['rule'] {
  const holds = (paragraph: XmlNode) =>
    descendants(paragraph, 'separator').length + descendants(paragraph, 'continuationSeparator').length > 0;
  const at = descendants(node, 'p').findIndex(holds);
  // Without a line `at` is -1, which finds no paragraph and so gives no rule.
  const paragraph = paragraphs[at];
  return paragraph && { paragraph: at, textBefore: paragraph.runs.map(run => run.text).join('') };
}

/**
 * Picks the paragraphs themselves for the notes to carry. Undefined when neither separator has a
 * rule, so that notes get no empty record.
 */
function ruleParagraphs(separators: NoteSeparators): WordNote['ruleParagraphs'] {
  const of = (kind: SeparatorKind) => {
    const story = separators[kind];
    return story?.rule && story.paragraphs[story.rule.paragraph];
  };
  const separator = of('separator');
  const continuationSeparator = of('continuationSeparator');
  if (!separator && !continuationSeparator) return undefined;
  return {
    ...(separator && { separator }),
    ...(continuationSeparator && { continuationSeparator }),
  };
}
