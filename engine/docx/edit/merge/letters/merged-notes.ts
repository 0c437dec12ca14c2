// Footnotes and endnotes of merged letters: each letter has its own, which say what they are to say to its recipient.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { elements, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { writeNotes } from '#docx/edit/notes/notes-part.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import type { LetterIds } from './letter-ids.ts';
import { hasMergeFields } from './merged-headers.ts';

const kinds = ['footnote', 'endnote'] as const;

/** The notes of one kind as they were before any letter was written. */
interface NotePatterns {
  readonly root: LosslessNode;
  readonly byId: ReadonlyMap<string, LosslessNode>;
  lastId: number;
}

export class MergedNotes {
  readonly #edit: WordEdit;
  readonly #ids: LetterIds;
  readonly #patterns = new Map<(typeof kinds)[number], NotePatterns>();

  constructor(edit: WordEdit, ids: LetterIds) {
    this.#edit = edit;
    this.#ids = ids;
  }

  /** Has the marks of a letter lead to notes that `fill` has written for its record. The first one keeps those of the text. */
  write(letter: LosslessNode, isFirst: boolean, fill: (note: LosslessNode) => void): void {
    for (const kind of kinds) {
      for (const mark of walk(letter, `${kind}Reference`)) {
        const patterns = this.#patternsOf(kind);
        const id = attribute(mark, 'id') ?? '';
        const pattern = patterns.byId.get(id);
        if (!pattern) continue;
        const asksList = hasMergeFields(pattern);
        if (isFirst && !asksList) continue;
        const note = cloneTree(pattern);
        if (asksList) fill(note);
        const { children } = patterns.root;
        if (isFirst) {
          const isIt = (each: LosslessNode) => attribute(each, 'id') === id;
          children[children.indexOf(elements(patterns.root, kind).find(isIt)!)] = note;
          continue;
        }
        const fresh = String(++patterns.lastId);
        setAttribute(mark, attributeName(mark, 'id')!, fresh);
        this.#ids.renew(note);
        setAttribute(note, attributeName(note, 'id')!, fresh);
        children.push(note);
      }
    }
  }

  #patternsOf(kind: (typeof kinds)[number]): NotePatterns {
    let patterns = this.#patterns.get(kind);
    if (!patterns) {
      const root = writeNotes(this.#edit, kind);
      const notes = elements(root, kind).map(note => [attribute(note, 'id') ?? '', cloneTree(note)] as const);
      const lastId = Math.max(0, ...notes.map(([id]) => Number(id) || 0));
      this.#patterns.set(kind, (patterns = { root, byId: new Map(notes), lastId }));
    }
    return patterns;
  }
}
