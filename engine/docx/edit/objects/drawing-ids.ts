// Numbers for new drawings, which no other drawing of the document has.
import { attribute } from '#core/lossless/attributes.ts';
import { walkShared } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { WordEdit } from '#docx/edit/session/word-edit.ts';

const highest = 2147483647;

export function newDrawingId({ document, parts, nextId }: WordEdit): string {
  const { package: pkg, model, story } = document;
  const others = pkg
    .relationships(model.part)
    .filter(
      ({ external, type }) => !external && /\/(?:header|footer|footnotes|endnotes|comments)$/.test(type),
    )
    .map(({ target }) => target);
  const stories = new Set([model.part, ...others].filter(part => part !== story.part && parts.has(part)));
  const trees = [document.tree, ...[...stories].map(part => parts.read(part))];
  const used = new Set(trees.flatMap(idsIn));
  const next = Math.max(Number(nextId()), ...used) + 1;
  if (next < highest) return String(next);
  let free = 1;
  while (used.has(free)) free++;
  return String(free);
}

const idsIn = (tree: LosslessNode): number[] =>
  walkShared(tree, 'docPr').map(each => Number(attribute(each, 'id')) || 0);
