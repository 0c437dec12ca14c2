// Lists of merged letters: each letter counts its points anew, in lists of its own.
import { attribute, attributeName, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create, opened } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import { hasLocalName, type LosslessNode, serialize } from '#core/lossless/node.ts';
import { child, numberAttr } from '#core/xml/node.ts';
import { nameStyledList, type StyledNumber, styledNumber } from '#docx/edit/lists/styled-number.ts';
import { writeMainPart } from '#docx/edit/parts/main-parts.ts';
import { prefixOfRoot } from '#docx/edit/parts/word-prefix.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';
import { type DocumentScope, documentScope } from '#docx/read/scope.ts';

/** A list that shows numbers. */
interface CountedList {
  readonly numId: string;
  readonly stored: LosslessNode;
  /** Lists of the same key count together. */
  readonly key: string;
}

/**
 * Each letter gets copies of the `num` elements that it uses, still of the same abstract list,
 * with start overrides that set the counting back. What was read about lists and styles is kept
 * from letter to letter; which copies stand for which lists is known only within one call of
 * `renew`.
 */
export class LetterLists {
  readonly #edit: WordEdit;
  readonly #scope: DocumentScope;
  /**
   * Holds undefined as an answer too, hence the `has` checks: a style without a list is looked up
   * once.
   */
  readonly #styled = new Map<string | undefined, StyledNumber | undefined>();
  readonly #counted = new Map<string, CountedList | undefined>();
  #written: { readonly root: LosslessNode; readonly prefix: string; nextId: number; at: number } | undefined;

  constructor(edit: WordEdit) {
    this.#edit = edit;
    const { package: pkg, part } = edit.document.model;
    this.#scope = documentScope(pkg, part, font => font);
  }

  /** Gives the paragraphs of another copy of the letter lists like those that they are in. */
  renew(letter: LosslessNode): void {
    const { lists } = this.#scope.numbering;
    if (!lists) return;
    // New for each letter, by key rather than by numId: two ids that count together must lead to
    // the same copy, or the second would begin again in the middle of the letter.
    const fresh = new Map<string, LosslessNode>();
    const listFor = (numId: string, level: number) => {
      const known = this.#countedList(numId);
      if (!known) return undefined;
      let own = fresh.get(known.key);
      if (!own) fresh.set(known.key, (own = this.#add(known)));
      // Asked for every paragraph, since a deeper level may turn up only later. After one at level
      // 0, one at level 2 adds the overrides for 1 and 2.
      this.#startAnew(own, known, level);
      return attribute(own, 'numId')!;
    };
    for (const paragraph of walk(letter, 'p')) {
      const properties = first(paragraph, 'pPr');
      const own = first(properties, 'numPr');
      const named = first(own, 'numId');
      const ownLevel = attribute(first(own, 'ilvl'), 'val');
      if (named) {
        const numId = listFor(attribute(named, 'val') ?? '0', Number(ownLevel ?? 0));
        if (numId) setAttribute(named, attributeName(named, 'val')!, numId);
        // A list named in the paragraph itself goes before that of its style, even where it shows
        // no numbers and nothing was changed.
        continue;
      }
      const styled = this.#styledNumber(attribute(first(properties, 'pStyle'), 'val'));
      const numId = styled && listFor(styled.numId, Number(ownLevel ?? styled.level));
      // The style is shared by all letters, so the new number is written at the paragraph.
      if (numId) nameStyledList(this.#edit.prefix, paragraph, { ...styled, numId });
    }
  }

  #styledNumber(style: string | undefined): StyledNumber | undefined {
    if (!this.#styled.has(style)) this.#styled.set(style, styledNumber(this.#scope, style));
    return this.#styled.get(style);
  }

  #countedList(numId: string): CountedList | undefined {
    if (!this.#counted.has(numId)) this.#counted.set(numId, this.#readList(numId));
    return this.#counted.get(numId);
  }

  #readList(numId: string): CountedList | undefined {
    const lists = this.#scope.numbering.lists!;
    const definition = lists.abstractIdOf(numId);
    const stored = elements(this.#part().root, 'num').find(each => attribute(each, 'numId') === numId);
    // Bullets and the like need no copy; their paragraphs stay in the list they have.
    if (definition === undefined || !stored || lists.uncountedAbstract(definition)) return undefined;
    const changes = elements(stored, 'lvlOverride').map(serialize).join('');
    const countsAlone = walk(stored, 'startOverride').length > 0;
    // Without overrides, numIds 3 and 5 of abstract list 1 get the same key and go on counting
    // together. One with a start of its own gets a key of its own, such as "num 5".
    return { numId, stored, key: countsAlone ? `num ${numId}` : `abstract ${definition} ${changes}` };
  }

  /**
   * Opened once, on first need. `nextId` and `at` move on with each copy and hold for all later
   * letters.
   */
  #part() {
    if (!this.#written) {
      const root = opened(writeMainPart(this.#edit, 'numbering'));
      const ids = elements(root, 'num').map(each => Number(attribute(each, 'numId')) || 0);
      // A `num` has to stand before this element, so copies go in ahead of it, or at the end if
      // there is none.
      const end = root.children.findIndex(
        each => typeof each !== 'string' && hasLocalName(each, 'numIdMacAtCleanup'),
      );
      const at = end < 0 ? root.children.length : end;
      this.#written = { root, prefix: prefixOfRoot(root), nextId: Math.max(0, ...ids) + 1, at };
    }
    return this.#written;
  }

  #add({ stored }: CountedList): LosslessNode {
    const part = this.#part();
    const copy = cloneTree(stored);
    setAttribute(copy, attributeName(copy, 'numId')!, String(part.nextId++));
    // Moving `at` along keeps the copies in the order of their ids.
    part.root.children.splice(part.at++, 0, copy);
    return copy;
  }

  /** At a level, and at those above it. */
  #startAnew(list: LosslessNode, { numId }: CountedList, level: number): void {
    // `numId` is that of the list which was copied: the starts are read from there, while the
    // overrides go into the copy alone.
    const { prefix } = this.#part();
    for (let at = 0; at <= level; at++) {
      const own = elements(list, 'lvlOverride').find(each => attribute(each, 'ilvl') === String(at));
      // Keeps a start that the list brought along, and makes repeated calls for the same level
      // harmless.
      if (first(own, 'startOverride')) continue;
      const override = own ?? create(`${prefix}:lvlOverride`, { [`${prefix}:ilvl`]: at });
      const { definition } = this.#scope.numbering.lists!.readLevel(numId, at);
      const start = numberAttr(child(definition, 'start'), 'val', 0);
      // In front, because `startOverride` must come before a `lvl` in the same override. A level
      // that names no start begins at 0.
      opened(override).children.unshift(create(`${prefix}:startOverride`, { [`${prefix}:val`]: start }));
      if (!own) opened(list).children.push(override);
    }
  }
}
