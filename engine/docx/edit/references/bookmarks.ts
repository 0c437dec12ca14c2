// Bookmarks: names for places in the text.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { create, opened } from '#core/lossless/edit.ts';
import { walk, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import type { WordEditingDocument } from '#docx/edit/document/editing-document.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** The names that people gave, in the order of the open story. */
export const bookmarkNames = ({ tree }: WordEditingDocument): readonly string[] =>
  walkShared(tree, 'bookmarkStart')
    .map(each => attribute(each, 'name') ?? '')
    .filter(name => name !== '' && !name.startsWith('_'));

const lowerCaseNames = remembered(
  (tree: LosslessNode): ReadonlySet<string> =>
    new Set(walkShared(tree, 'bookmarkStart').map(each => (attribute(each, 'name') ?? '').toLowerCase())),
);

/** Whether the part of the open story has a bookmark of this name, in either case; hidden ones count. */
export function hasBookmark({ tree }: WordEditingDocument, name: string): boolean {
  return lowerCaseNames(tree).has(name.toLowerCase());
}

/** The hidden ones around headings, by which links and tables of contents find them. */
export class Bookmarks {
  readonly #edit: WordEdit;
  readonly #text: WordEditingDocument;
  readonly #used: Set<string>;

  /** `text` is the document with the story open that has the headings. */
  constructor(edit: WordEdit, text = edit.document) {
    this.#edit = edit;
    this.#text = text;
    const stored = walkShared(edit.document.tree, 'bookmarkStart');
    this.#used = new Set(stored.map(each => attribute(each, 'name') ?? ''));
  }

  /**
   * The name of the one around a paragraph, made when there is none. Nothing for a paragraph that this edit can't write:
   * one of another part, or the one that holds the open text box.
   */
  at(index: number): string | undefined {
    const edit = this.#edit;
    const path = this.#text.pathOf(index);
    const { node } = this.#text.paragraph(index)!;
    const known = walk(node, 'bookmarkStart')
      .map(each => attribute(each, 'name') ?? '')
      .find(name => name.startsWith('_Toc'));
    if (known) return known;
    if (this.#text.tree !== edit.document.tree || edit.document.bodyPath.includes(node)) return undefined;
    const id = edit.nextId();
    let number = 200000000 + Number(id);
    while (this.#used.has(`_Toc${number}`)) number++;
    const name = `_Toc${number}`;
    this.#used.add(name);
    surround(edit.own(path), edit.prefix, { id, name });
    return name;
  }
}

/** A place in what a field shows would go with that. */
function beforeField(children: readonly (LosslessNode | string)[], at: number): number {
  const open: number[] = [];
  for (const [index, child] of children.slice(0, Math.max(0, at)).entries())
    for (const mark of typeof child === 'string' ? [] : walk(child, 'fldChar')) {
      const type = attribute(mark, 'fldCharType');
      if (type === 'begin') open.push(index);
      else if (type === 'end') open.pop();
    }
  return open[0] ?? at;
}

function surround(
  paragraph: LosslessNode,
  prefix: string,
  { id, name }: { readonly id: string; readonly name: string },
): void {
  const isText = (node: LosslessNode | string) =>
    typeof node !== 'string' &&
    !hasLocalName(node, 'pPr') &&
    (walk(node, 't').length > 0 || hasLocalName(node, 'hyperlink'));
  const { children } = opened(paragraph);
  const text = children.findIndex(isText);
  const at = beforeField(children, text);
  const start = create(`${prefix}:bookmarkStart`, { [`${prefix}:id`]: id, [`${prefix}:name`]: name });
  children.splice(at < 0 ? children.length : at, 0, start);
  children.push(create(`${prefix}:bookmarkEnd`, { [`${prefix}:id`]: id }));
}
