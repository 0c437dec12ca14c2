// Ids of merged letters: no two things of the new document may have the same.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { writeNotes } from '#docx/edit/notes/notes-part.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/**
 * One instance must serve all letters of a merge, since it remembers the last note id that it gave
 * out.
 */
export class LetterIds {
  readonly #edit: WordEdit;
  /**
   * Filled when a reference of that kind is first copied; from then on counted up without reading
   * the ids again.
   */
  readonly #lastNote: { footnote?: number; endnote?: number } = {};
  readonly #marks = /^(?:bookmark|commentRange|perm)(?:Start|End)$/;

  constructor(edit: WordEdit) {
    this.#edit = edit;
  }

  /** Of all below a node. Names, comments and permissions belong to the first copy. */
  renew(node: LosslessNode): void {
    const edit = this.#edit;
    const name = localName(node);
    const id = attributeName(node, 'id');
    // These take their numbers from one counter of the edit, so an insertion can't share an id
    // with a drawing.
    if (/^(?:docPr|ins|del|moveFrom|moveTo|rPrChange|pPrChange)$/.test(name) && id)
      setAttribute(node, id, edit.nextId());
    if (id && (name === 'footnoteReference' || name === 'endnoteReference'))
      setAttribute(
        node,
        id,
        this.#copiedNote(name === 'footnoteReference' ? 'footnote' : 'endnote', attribute(node, 'id')!),
      );
    if (name === 'sdtPr') {
      const own = first(node, 'id');
      const val = own && attributeName(own, 'val');
      // Gives a whole number from 1 to 0x7ffffffe, which stays positive as a signed 32-bit value.
      if (val) setAttribute(own, val, String(Math.floor(1 + Math.random() * 0x7ffffffe)));
    }
    for (const kind of ['paraId', 'textId']) {
      const own = attributeName(node, kind);
      if (own) setAttribute(node, own, edit.newParaId());
    }
    // Comes before the descent, so that no ids are spent on what is dropped. A comment's run goes
    // as a whole, with its reference.
    node.children = node.children.filter(
      each => typeof each === 'string' || !(this.#marks.test(localName(each)) || isCommentMark(each)),
    );
    for (const each of elements(node)) this.renew(each);
  }

  /** Each copy has notes of its own. */
  #copiedNote(kind: 'footnote' | 'endnote', id: string): string {
    const root = writeNotes(this.#edit, kind);
    const notes = elements(root, kind);
    // A missing or unreadable id counts as 0, and so does an empty part. With notes -1, 0, 1 and 2
    // the last is 2, and the first copy becomes 3.
    this.#lastNote[kind] ??= Math.max(0, ...notes.map(note => Number(attribute(note, 'id')) || 0));
    const note = notes.find(each => attribute(each, 'id') === id);
    // A reference without a note keeps its id, and no number is used up.
    if (!note) return id;
    const fresh = String(++this.#lastNote[kind]!);
    const copy = cloneTree(note);
    setAttribute(copy, attributeName(copy, 'id')!, fresh);
    for (const paragraph of walk(copy, 'p'))
      for (const own of ['paraId', 'textId']) {
        const named = attributeName(paragraph, own);
        if (named) setAttribute(paragraph, named, this.#edit.newParaId());
      }
    // Pushed under its fresh id, so a later letter that asks for the old id still finds the note
    // of the pattern.
    root.children.push(copy);
    return fresh;
  }
}

const isCommentMark = (run: LosslessNode) =>
  hasLocalName(run, 'r') && first(run, 'commentReference') !== undefined;
