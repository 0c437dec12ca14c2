// Headers and footers of merged letters: those with fields of the merge are copied for each letter.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, opened } from '#core/lossless/edit.ts';
import { elements, first, walk, walkShared } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode } from '#core/lossless/node.ts';
import { copyPart } from '#core/package/copy-part.ts';
import { codePieces } from '#docx/edit/references/fields/code-pieces.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { flattenInline } from '#docx/edit/text/inline-items.ts';
import { isMergeField } from './merged-text.ts';

/** Whether a story asks the list for anything. */
export const hasMergeFields = (story: LosslessNode): boolean =>
  [...walkShared(story, 'instrText'), ...walkShared(story, 'fldSimple')].length > 0 &&
  walk(story, 'p').some(paragraph =>
    flattenInline(paragraph).some(item => {
      const pieces = codePieces(item);
      return pieces !== undefined && isMergeField(pieces);
    }),
  );

export class MergedHeaders {
  readonly #edit: WordEdit;
  /** By the ids of their relationships: the part of a header that is copied, or nothing for one that all share. */
  readonly #copied = new Map<string, string | undefined>();

  readonly #isOwn: (story: LosslessNode) => boolean;

  /** `isOwn` tells which headers each letter has for itself. */
  constructor(edit: WordEdit, isOwn = hasMergeFields) {
    this.#edit = edit;
    this.#isOwn = isOwn;
  }

  /** Has a section of a letter show headers of its own, which `fill` writes for its record. */
  fill(section: LosslessNode, fill: (header: LosslessNode) => void): void {
    const { parts, document } = this.#edit;
    for (const reference of elements(section)) {
      const side = sides.find(each => hasLocalName(reference, `${each}Reference`));
      const id = attribute(reference, 'id');
      const part = side && id !== undefined && this.#partToCopy(id);
      if (!part) continue;
      const copy = copyPart(parts, parts, part, { standIn: ({ target }) => target });
      fill(first(parts.write(copy))!);
      setAttribute(reference, attributeName(reference, 'id')!, parts.relate(document.model.part, side, copy));
    }
  }

  #partToCopy(id: string): string | undefined {
    if (!this.#copied.has(id)) {
      const { parts, document } = this.#edit;
      const part = parts.relationships(document.model.part).find(link => link.id === id)?.target;
      const isMerged = part !== undefined && parts.has(part) && this.#isOwn(first(parts.read(part))!);
      this.#copied.set(id, isMerged ? part : undefined);
    }
    return this.#copied.get(id);
  }
}

const sides = ['header', 'footer'] as const;

/**
 * Names for a letter's first section the headers that the section before would hand down to it: within the letter
 * it had none, and now the letter before ends there. `blank` makes an empty one.
 */
export function withoutInherited(
  sections: readonly LosslessNode[],
  blank: (side: 'header' | 'footer') => string,
): void {
  const [head, ...others] = sections;
  if (!head) return;
  const keyOf = (each: LosslessNode) => `${each.name} ${attribute(each, 'type') ?? 'default'}`;
  const references = (section: LosslessNode) =>
    elements(section).filter(each => /(?:header|footer)Reference$/.test(each.name));
  const own = new Set(references(head).map(keyOf));
  for (const reference of others.flatMap(references)) {
    if (own.has(keyOf(reference))) continue;
    own.add(keyOf(reference));
    const copy = cloneTree(reference);
    const side = hasLocalName(copy, 'headerReference') ? 'header' : 'footer';
    setAttribute(copy, attributeName(copy, 'id')!, blank(side));
    opened(head).children.unshift(copy);
  }
}
