// A Word document with one of its stories open for editing. It never changes: an edit gives another one, which
// shares all that stayed.
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { OfficePackage } from '#core/package/office-package.ts';
import { storedTree } from '#core/package/stored-trees.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { TreePath } from '#docx/edit/tree/tree-copy.ts';
import { BODY } from '#docx/model/addresses.ts';
import type { WordDocumentModel } from '#docx/model/document.ts';
import { ReadParagraphs } from './read-paragraphs.ts';
import { type StoryIndex, storyIndex } from './story-index.ts';
import { type StoryName, storyOf, storyPath } from './story-name.ts';
import { pathBelow, type StoryParagraph } from './story-paragraphs.ts';

export class WordEditingDocument {
  readonly model: WordDocumentModel;
  readonly story: StoryName;
  /** The lossless tree of the part that holds the story. */
  readonly tree: LosslessNode;
  /** From the part's root to the element whose children are the story's blocks. */
  readonly bodyPath: TreePath;
  /** What new elements are written under. */
  readonly prefix: string;
  /** What was read of them; all versions share it. */
  readonly read: ReadParagraphs;
  readonly #index: StoryIndex;
  #places: ReadonlyMap<string, number> | undefined;

  /**
   * Opens the body unless another story is named. Fails when that story isn't there. `earlier` is a version of the
   * document with the same story open, whose paragraphs are taken over where nothing changed.
   */
  constructor(
    model: WordDocumentModel,
    story: StoryName = { part: model.part, address: BODY },
    earlier?: WordEditingDocument,
  ) {
    this.model = model;
    this.story = story;
    this.tree = storedTree(model.package, story.part);
    const outer = (id: string) => paragraphPath(model, { part: story.part, address: id });
    const path = storyPath(this.tree, story.address, outer);
    if (path === undefined) throw new Error(`${story.part} has no story ${story.address}`);
    this.bodyPath = path;
    this.prefix = prefixOfRoot(first(this.tree)!);
    const keys = story.address === BODY ? model.blockKeys : undefined;
    this.#index = storyIndex(
      this.body,
      story.address,
      keys,
      earlier === undefined ? undefined : earlier.#index,
    );
    this.read = earlier?.read ?? new ReadParagraphs(story.part);
  }

  get package(): OfficePackage {
    return this.model.package;
  }

  /** Every paragraph of the story in document order: carets name them by their index. */
  get paragraphs(): readonly StoryParagraph[] {
    return this.#index.paragraphs.joined;
  }

  /** One of them. What is asked for each letter and each move of the caret is asked here, without a list of them all. */
  paragraph(index: number): StoryParagraph | undefined {
    return this.#index.paragraphs.at(index);
  }

  get paragraphCount(): number {
    return this.#index.paragraphs.count;
  }

  /** The element whose children are the story's blocks. */
  get body(): LosslessNode {
    return this.bodyPath.at(-1)!;
  }

  /** The index of the paragraph with that address; nothing for one of another story. */
  indexOf(id: string): number | undefined {
    this.#places ??= new Map(this.paragraphs.map((paragraph, index) => [paragraph.id, index]));
    return this.#places.get(id);
  }

  /** The story's block that a paragraph is or stands in: the paragraph itself, a table or a control. */
  blockOf(paragraph: number): LosslessNode {
    return this.#index.items[this.blockIndexOf(paragraph)]!;
  }

  /** The place of that block among the story's blocks. */
  blockIndexOf(paragraph: number): number {
    return this.#index.paragraphs.listOf(paragraph);
  }

  /** The first paragraph of that block, and the one behind its last. */
  blockParagraphs(paragraph: number): { readonly from: number; readonly to: number } {
    const block = this.blockIndexOf(paragraph);
    const { starts } = this.#index.paragraphs;
    return { from: starts[block]!, to: starts[block + 1]! };
  }

  /** The elements from the part's root down to a paragraph. */
  pathOf(paragraph: number): TreePath {
    const { node } = this.paragraph(paragraph)!;
    return [...this.bodyPath, ...pathBelow(this.blockOf(paragraph), node)];
  }

  /** The element that holds a paragraph directly: the story's body, a cell, a control's content. */
  parentOf(paragraph: number): LosslessNode {
    return this.pathOf(paragraph).at(-2)!;
  }
}

/** Where a paragraph of any story stands in its part. */
function paragraphPath(model: WordDocumentModel, { part, address }: StoryName): TreePath | undefined {
  const story = new WordEditingDocument(model, storyOf({ part, address }));
  const index = story.indexOf(address);
  return index === undefined ? undefined : story.pathOf(index);
}
