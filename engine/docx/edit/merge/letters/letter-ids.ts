// Ids of merged letters: no two things of the new document may have the same.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { elements, first } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, localName } from '#core/lossless/node.ts';
import { newDrawingIds } from '#docx/edit/objects/drawing-ids.ts';
import { isRecord } from '#docx/edit/review/tracked-markup.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

/** Ranges that mark where text was moved from and to: both ends share an id, and both places a name. */
const MOVE_RANGE = /^move(?:From|To)Range(?:Start|End)$/;

export class LetterIds {
  readonly #edit: WordEdit;
  readonly #drawingId: () => string;
  readonly #marks = /^(?:bookmark|commentRange|perm)(?:Start|End)$/;

  constructor(edit: WordEdit) {
    this.#edit = edit;
    this.#drawingId = newDrawingIds(edit);
  }

  /** Of all below a copy of a letter or note. Names, comments and permissions belong to the first copy. */
  renew(copy: LosslessNode): void {
    this.#renew(copy, new Map());
  }

  /** `moves` has what the ranges of moves are called in this copy. */
  #renew(node: LosslessNode, moves: Map<string, string>): void {
    const edit = this.#edit;
    const name = localName(node);
    const id = attributeName(node, 'id');
    if (name === 'docPr' && id) setAttribute(node, id, this.#drawingId());
    if (MOVE_RANGE.test(name)) {
      for (const kind of ['id', 'name']) {
        const own = attributeName(node, kind);
        const known = `${kind} ${attribute(node, kind)}`;
        if (!own) continue;
        if (!moves.has(known)) moves.set(known, (kind === 'name' ? 'move' : '') + edit.nextId());
        setAttribute(node, own, moves.get(known)!);
      }
    } else if (isRecord(node) && id) setAttribute(node, id, edit.nextId());
    if (name === 'sdtPr') {
      const own = first(node, 'id');
      const val = own && attributeName(own, 'val');
      if (val) setAttribute(own, val, String(Math.floor(1 + Math.random() * 0x7ffffffe)));
    }
    for (const kind of ['paraId', 'textId']) {
      const own = attributeName(node, kind);
      if (own) setAttribute(node, own, edit.newParaId());
    }
    node.children = node.children.filter(
      each => typeof each === 'string' || !(this.#marks.test(localName(each)) || isCommentMark(each)),
    );
    for (const each of elements(node)) this.#renew(each, moves);
  }
}

const isCommentMark = (run: LosslessNode) =>
  hasLocalName(run, 'r') && first(run, 'commentReference') !== undefined;
