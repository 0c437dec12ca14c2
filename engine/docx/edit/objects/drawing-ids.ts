// Numbers for new drawings, which no other drawing of the document has.
import { remembered } from '#core/lists/remembered.ts';
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

const highest = 2147483647;

export const newDrawingId = (edit: WordEdit): string => newDrawingIds(edit)();

/** One number after the other, for drawings that aren't in the document yet: an edit gives each of them once. */
export const newDrawingIds = remembered(numbering);

function numbering(edit: WordEdit): () => string {
  let used: Set<number> | undefined;
  let last = 0;
  return () => {
    if (!used) {
      used = new Set(idsInDocument(edit));
      last = Math.max(Number(edit.nextId()), ...used);
    }
    let free = last + 1 < highest ? last + 1 : 1;
    while (used.has(free)) free++;
    used.add(free);
    last = Math.max(last, free);
    return String(free);
  };
}

function idsInDocument({ document, parts }: WordEdit): readonly number[] {
  const { package: pkg, model, story } = document;
  const others = pkg
    .relationships(model.part)
    .filter(
      ({ external, type }) => !external && /\/(?:header|footer|footnotes|endnotes|comments)$/.test(type),
    )
    .map(({ target }) => target);
  const stories = new Set([model.part, ...others].filter(part => part !== story.part && parts.has(part)));
  const trees = [document.tree, ...[...stories].map(part => parts.read(part))];
  return trees.flatMap(idsIn);
}

const idsIn = (tree: LosslessNode): number[] =>
  walkShared(tree, 'docPr').map(each => Number(attribute(each, 'id')) || 0);
