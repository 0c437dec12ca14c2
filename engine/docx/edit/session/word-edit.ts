// An edit in progress: what a command works on.
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import { type OrderedSelection, ordered, type WordSelection } from '#docx/edit/document/positions.ts';
import { writtenPackage } from '#docx/edit/parts/word-prefix.ts';
import { tracksFormatting } from '#docx/edit/review/tracked-kinds.ts';
import type { RevisionContext, TrackingStamp } from '#docx/edit/text/revision-context.ts';
import { highestId } from '#docx/edit/tree/highest-id.ts';
import { TreeCopy, type TreePath } from '#docx/edit/tree/tree-copy.ts';
import { OtherParts } from './other-parts.ts';

const IDS_IN_ROW = 0x1000;
const hex = (number: number, digits: number) => number.toString(16).toUpperCase().padStart(digits, '0');

/**
 * The document as it was, and a copy that may be written: of the story's tree by the elements that are asked for,
 * of other parts through `parts`. Everything else stays shared with the earlier version, byte for byte.
 */
export class WordEdit implements RevisionContext {
  readonly document: WordEditingDocument;
  readonly selection: WordSelection;
  /** Whose tracked changes the edit makes; nothing when changes aren't tracked. */
  readonly track: TrackingStamp | undefined;
  /** Who edits. */
  readonly author: string;
  readonly parts: StagedParts;
  /** Blocks that the command takes to another place in the story as they are. */
  readonly moved: LosslessNode[] = [];
  readonly #copy: TreeCopy;
  #nextId: number | undefined;
  #paraIds = 0;
  #paraIdStem = '';
  #wrote = false;

  constructor(
    document: WordEditingDocument,
    selection: WordSelection,
    track?: TrackingStamp,
    author = track?.author ?? '',
  ) {
    this.document = document;
    this.selection = selection;
    this.track = track;
    this.author = author;
    this.parts = new OtherParts(document.package, document.story.part);
    this.#copy = new TreeCopy(document.tree);
  }

  /** The same for looks alone: a document may ask for changes of text to be tracked without them. */
  get trackFormats(): TrackingStamp | undefined {
    return this.track && tracksFormatting(this.document.model) ? this.track : undefined;
  }

  get prefix(): string {
    return this.document.prefix;
  }

  get range(): OrderedSelection {
    return ordered(this.selection);
  }

  readonly nextId = (): string => {
    this.#nextId ??= highestId(this.document.tree) + 1;
    return String(this.#nextId++);
  };

  /** Ids come in rows with one beginning, so that the paragraphs are looked through once for thousands of them. */
  readonly newParaId = (): string => {
    if (this.#paraIds % IDS_IN_ROW === 0) this.#paraIdStem = this.#freeStem();
    const index = this.#paraIds++ % IDS_IN_ROW;
    return this.#paraIdStem + hex(index, 3);
  };

  #freeStem(): string {
    for (;;) {
      // An id must be less than 0x80000000, and not 0.
      const stem = hex(Math.floor(1 + Math.random() * 0x7fffe), 5);
      const isTaken = this.document.paragraphs.some(({ node }) => node.open.includes(`"${stem}`));
      if (!isTaken && stem !== this.#paraIdStem) return stem;
    }
  }

  /** The element whose children are the story's blocks: blocks may be added and taken out. */
  get body(): LosslessNode {
    return this.open(this.document.bodyPath);
  }

  /** The element that holds the whole part, whose tag may be changed. */
  readonly root = (): LosslessNode => this.open([first(this.document.tree)!]);

  /** An element of the document, to be written with everything below it. `path` leads to it from the part's root. */
  own(path: TreePath): LosslessNode {
    this.#wrote = true;
    return this.#copy.own(path);
  }

  /** An element whose tag and list of children may be changed, but not the children themselves. */
  open(path: TreePath): LosslessNode {
    this.#wrote = true;
    return this.#copy.open(path);
  }

  /** Whether the command has asked for one of the elements with everything below it. */
  owns(path: TreePath): boolean {
    return this.#copy.isOwned(path);
  }

  /** An element of the document as this edit has it so far, to be read. */
  readonly current = (node: LosslessNode): LosslessNode => this.#copy.current(node);

  /** The open story's part as this edit has it so far, to be read. */
  get tree(): LosslessNode {
    return this.#copy.root;
  }

  /** A paragraph of the story, to be written. */
  paragraph(index: number): LosslessNode {
    return this.own(this.document.pathOf(index));
  }

  /** The element that holds a paragraph, whose list of children may be changed. */
  holder(index: number): LosslessNode {
    return this.open(this.document.pathOf(index).slice(0, -1));
  }

  /** Whether the command has asked for anything of the open story's part to be written. */
  get wroteStory(): boolean {
    return this.#wrote;
  }

  /** The package with all that the command wrote; nothing when it wrote nothing. */
  finish(): OfficePackage | undefined {
    if (!this.#wrote && this.parts.isEmpty) return undefined;
    const { document } = this;
    if (this.#wrote) this.parts.take(document.story.part, this.#copy.root);
    return writtenPackage(document.package, this.parts);
  }
}
