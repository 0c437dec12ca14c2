// What a deck keeps when it takes on another design: the texts of its footers, and the language of its prompts.
import { attribute, setAttribute } from '#core/lossless/attributes.ts';
import { cloneTree, create } from '#core/lossless/edit.ts';
import { elements, first, walk } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import { parseElement } from '#core/lossless/parse.ts';
import type { EditScope } from '#pptx/edit/batch/edit-scope.ts';
import { editPart, placeholderOf } from '#pptx/edit/shapes/edit-shape.ts';

/**
 * Lifts footer paragraphs and a language out of one master and writes them into other masters or
 * layouts. Reading leaves the source master unchanged and gives a value that can be applied to
 * several parts in turn. Both directions find their shapes in the same way, which passes over
 * shapes without a placeholder mark or a text body. This set decides the treatment: types in it
 * have their paragraphs replaced, while other placeholders at most get another language.
 */
const footers = new Set(['dt', 'ftr', 'sldNum', 'hdr']);

export interface DeckText {
  /** The paragraphs of the master's footers by their type. */
  readonly footers: ReadonlyMap<string, readonly LosslessNode[]>;
  readonly lang: string | undefined;
}

interface Placeholder {
  readonly type: string;
  readonly body: LosslessNode;
  readonly hasCustomPrompt: boolean;
}

function placeholdersOf(root: LosslessNode): Placeholder[] {
  return walk(root, 'sp').flatMap(shape => {
    const [ph, body] = [placeholderOf(shape), first(shape, 'txBody')];
    if (ph === undefined || body === undefined) return [];
    const custom = attribute(ph, 'hasCustomPrompt');
    return [
      { type: attribute(ph, 'type') ?? 'obj', body, hasCustomPrompt: custom === '1' || custom === 'true' },
    ];
  });
}

/** What the deck's master says so far. */
export function deckTextOf(scope: EditScope, master: string): DeckText {
  const all = placeholdersOf(parseElement(scope.text(master)));
  // A Map keeps the last value for a repeated key, so the reversal lets the first of two footers
  // of the same type win.
  const own = all.filter(({ type }) => footers.has(type)).reverse();
  const prompts = all.filter(({ type }) => !footers.has(type));
  // Titles appear twice in this list, which does no harm because only the first language found is
  // used.
  const titlesFirst = [...prompts.filter(({ type }) => type === 'title'), ...prompts];
  const langs = titlesFirst.flatMap(({ body }) => walk(body, 'rPr').map(look => attribute(look, 'lang')));
  return {
    footers: new Map(own.map(({ type, body }) => [type, elements(body, 'p')])),
    lang: langs.find(lang => lang !== undefined),
  };
}

/** Writes it into a master or layout that came from elsewhere; prompts that somebody wrote stay. */
export function carryDeckText(scope: EditScope, part: string, { footers: kept, lang }: DeckText): void {
  editPart(scope, part, root => {
    for (const { type, body, hasCustomPrompt } of placeholdersOf(root)) {
      const paragraphs = kept.get(type);
      if (paragraphs) {
        // What is not a paragraph, such as body properties and list style, is kept and goes in
        // front, since the format wants paragraphs last.
        const others = body.children.filter(
          each => typeof each === 'string' || !elements(body, 'p').includes(each),
        );
        // Cloned because the same kept paragraphs may go into several parts, and a shared node
        // would let an edit in one tree show up in another.
        body.children = [...others, ...paragraphs.map(cloneTree)];
      } else if (!footers.has(type) && !hasCustomPrompt && lang) {
        for (const run of walk(body, 'r')) setLanguage(run, lang);
      }
    }
  });
}

function setLanguage(run: LosslessNode, lang: string): void {
  const look = first(run, 'rPr');
  // Run properties must come before the text of a run, so newly made ones go to the front.
  if (look) setAttribute(look, 'lang', lang);
  else run.children.unshift(create('a:rPr', { lang }));
}
