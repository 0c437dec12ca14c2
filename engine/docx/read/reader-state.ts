// What one read of a document knows and gathers. Paragraphs hold text boxes, those hold tables, and tables hold
// paragraphs: the readers of each import this file, not one another, and reach the others through `readers`.
import type { XmlNode } from '#core/xml/node.ts';
import type { BlockKeys } from '#docx/model/block-keys.ts';
import type { WordBlock } from '#docx/model/document.ts';
import type { DrawingImage, DrawingTextBox } from '#docx/model/drawing.ts';
import type { WordParagraph } from '#docx/model/paragraph.ts';
import type { RevisionMark } from '#docx/model/run.ts';
import type { PageSettings } from '#docx/model/section.ts';
import type { WordTable } from '#docx/model/table.ts';
import type { Diagnostic } from '#types/scene.ts';
import type { KeptReadings } from './again/kept-readings.ts';
import { type NumberingHistory, NumberingReplay } from './again/numbering-replay.ts';
import { type Asked, type LookUp, noFlow, type StoryFlow } from './again/reading-trace.ts';
import type { SettledBlocks } from './again/settled-blocks.ts';
import { drawingObjectId } from './drawings/drawing-ids.ts';
import { pictNumber } from './drawings/vml/object-ids.ts';
import { type AltChunkScope, altChunkScope } from './embedded/embedded-scope.ts';
import { altChunkNumIdParts } from './embedded/import/chunk-ids.ts';
import type { EmbeddedDocument } from './embedded/import/embedded-docx.ts';
import { styleIdsNamedIn } from './fields/style-names.ts';
import type { WordFont } from './fonts/word-font.ts';
import type { NumberingResolver, ResolvedListNumber } from './numbering/lists/resolver.ts';
import type { DocumentScope } from './scope.ts';
import type { ParagraphBases } from './styles/style-resolver.ts';

/** The story that is being read. */
export interface StoryScope extends DocumentScope {
  /** The part that holds it, in `pkg`. */
  readonly storyPart: string;
  /** How source references name that part. */
  readonly source: string;
  /** Page numbers and style references are computed for each page: headers and footers. */
  readonly pageFields?: boolean;
  /** Inside a note: what its own mark shows. */
  readonly noteLabel?: string;
}

/** What surrounds a block and changes how it reads. */
export interface BlockContext {
  readonly bases: ParagraphBases;
  /** The fill behind the text, which text of automatic color has to stand out from. */
  readonly background?: string;
  /** The tracked change around whole blocks. */
  readonly revision?: RevisionMark;
  /** In the body, outside tables and text boxes: how its blocks are named, and kept for the next read. */
  readonly body?: BodyReading;
}

export interface BodyReading {
  readonly keys: BlockKeys;
  readonly kept: KeptReadings;
  readonly settled: SettledBlocks;
}

/** The readers that call each other. */
export interface BlockReaders {
  readonly paragraph: (
    state: ReaderState,
    node: XmlNode,
    address: string,
    context: BlockContext,
  ) => WordParagraph;
  /** Yields after each row. */
  readonly table: (
    state: ReaderState,
    node: XmlNode,
    address: string,
    context: BlockContext,
  ) => Generator<void, WordTable>;
  /** The blocks of a document that stands embedded in this one. */
  readonly embedded: (
    state: ReaderState,
    node: XmlNode,
    address: string,
    context: BlockContext,
  ) => Generator<void, readonly WordBlock[]>;
  /** The blocks among a container's children; yields after each block and row. */
  readonly blocks: (
    state: ReaderState,
    container: XmlNode,
    address: string,
    context: BlockContext,
  ) => Generator<void, WordBlock[]>;
}

/** More fields than any one block has. */
const FIELDS = 4096;

export class ReaderState {
  readonly readers: BlockReaders;
  readonly document: DocumentScope;
  readonly diagnostics: Diagnostic[] = [];
  readonly images: DrawingImage[] = [];
  readonly textBoxes: DrawingTextBox[] = [];
  /** What notes' marks show, by `footnote:` or `endnote:` and the note's id. */
  readonly noteLabels: ReadonlyMap<string, string>;
  readonly bookmarks: ReadonlySet<string>;
  /** The embedded documents that were read, by the parts that hold them. */
  readonly embedded = new Map<string, AltChunkScope>();
  story: StoryScope;
  /** The page of the section that is being read; the same record for equal pages. */
  page: () => PageSettings | undefined = () => undefined;
  flow: StoryFlow = noFlow;
  asked: Asked = { lookUps: [], questions: [] };
  #nextField = 0;
  readonly numbering: NumberingReplay;

  constructor(
    readers: BlockReaders,
    document: DocumentScope,
    noteLabels: ReadonlyMap<string, string>,
    bookmarks: ReadonlySet<string>,
    lastNumbering?: NumberingHistory,
  ) {
    this.readers = readers;
    this.document = document;
    this.noteLabels = noteLabels;
    this.bookmarks = bookmarks;
    this.story = { ...document, storyPart: document.part, source: document.part };
    this.numbering = new NumberingReplay(document.numbering, lastNumbering);
  }

  /** A number for a field. */
  newField(): number {
    return this.#nextField++;
  }

  /** Numbers fields from a number of the block's own, so that an edit elsewhere leaves them alone. */
  beginFields(address: string): void {
    let hash = 0x811c9dc5;
    for (let at = 0; at < address.length; at++) hash = Math.imul(hash ^ address.charCodeAt(at), 0x01000193);
    this.#nextField = (hash >>> 0) * FIELDS;
  }

  /** The lists that a list id belongs to: the document's own, or those of an embedded one. */
  listsOf(id: string): { readonly numbering: NumberingResolver; readonly numId: string } {
    const embedded = altChunkNumIdParts(id);
    const scope = embedded && this.embedded.get(embedded.target);
    return scope
      ? { numbering: scope.numbering, numId: embedded.numId }
      : { numbering: this.document.numbering, numId: id };
  }

  /** The scope of an embedded document: one for all chunks that show it. */
  embeddedScope(target: string, document: EmbeddedDocument): AltChunkScope {
    let scope = this.embedded.get(target);
    if (scope === undefined) {
      scope = altChunkScope(this.document, target, document);
      this.embedded.set(target, scope);
    }
    return scope;
  }

  /** The label of a numbered paragraph; asked once for each, in reading order. */
  listNumber(id: string, level: number, font: WordFont): ResolvedListNumber | undefined {
    const { numbering, numId } = this.listsOf(id);
    if (numbering !== this.document.numbering) return numbering.resolve(numId, level, font);
    const question = this.numbering.ask(numId, level, font);
    this.asked.questions.push(question);
    return question.answer;
  }

  /** Asks for something outside the block that is being read. */
  lookUp(kind: LookUp['kind'], key: LookUp['key']): unknown {
    const { storyPart, source } = this.story;
    const asked = { kind, key, storyPart, source };
    const answer = this.find(asked);
    this.asked.lookUps.push({ ...asked, answer });
    return answer;
  }

  /** What a question gives now. */
  find({ kind, key, storyPart, source }: Omit<LookUp, 'answer'>): unknown {
    const { pkg } = this.story;
    if (typeof key !== 'string') {
      const root = pkg.xml(storyPart);
      return kind === 'pict' ? pictNumber(root, key) : drawingObjectId(root, key, source);
    }
    switch (kind) {
      case 'label':
        return this.noteLabels.get(key);
      case 'bookmark':
        return this.bookmarks.has(key);
      case 'page':
        return this.page();
      case 'style':
        return styleIdsNamedIn(this.document.styles.root)(key).ids.join();
      case 'list':
        return this.listsOf(key).numbering.lists?.num(this.listsOf(key).numId) !== undefined;
      case 'never':
        return Number.NaN;
      default:
        return pkg.partVersion(key);
    }
  }

  /** Notes what had to be repaired or left out. `address` is below the story's part, or the main one's. */
  report(code: string, message: string, address: string, part = this.story.source): void {
    this.diagnostics.push({ code, message, source: { part, address } });
  }

  /** Reads within another story, and comes back. */
  within<T>(story: StoryScope, read: () => T): T {
    const { story: outer, flow } = this;
    this.story = story;
    this.flow = noFlow;
    try {
      return read();
    } finally {
      this.story = outer;
      this.flow = flow;
    }
  }
}

/** Runs steps to their end at once. */
export function allSteps<T>(steps: Generator<void, T>): T {
  let step = steps.next();
  while (!step.done) step = steps.next();
  return step.value;
}
