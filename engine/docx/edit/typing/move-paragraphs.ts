// Takes whole paragraphs over the one above or below them.
import { attribute } from '#core/lossless/attributes.ts';
import { first, walkShared } from '#core/lossless/find.ts';
import { type LosslessNode, localName } from '#core/lossless/node.ts';
import { selectedParts } from '#docx/edit/document/selected-text.ts';
import type { WordCommand } from '#docx/edit/session/run-command.ts';

/** The paragraphs stay selected. They don't leave their cell, and don't take a section's end along. */
export const moveParagraphs =
  (by: 1 | -1): WordCommand =>
  edit => {
    const { document, selection } = edit;
    const { paragraphs } = document;
    const selected = selectedParts(document, selection).map(({ paragraph }) => paragraph);
    const [from, to] = [selected[0]!, selected.at(-1)!];
    const beside = by < 0 ? from - 1 : to + 1;
    const involved = [beside, ...selected];
    const holder = document.parentOf(from);
    // Above the first paragraph and below the last there is nothing at the index, which ends the
    // command before parentOf is asked about it.
    if (involved.some(index => !paragraphs[index] || document.parentOf(index) !== holder)) return undefined;
    const nodes = involved.map(index => paragraphs[index]!.node);
    if (nodes.some(node => first(first(node, 'pPr'), 'sectPr'))) return undefined;
    const parent = edit.holder(from);
    const { children } = parent;
    const [passed, ...moved] = nodes;
    // Marks that close a range begun in the moved paragraphs travel along; left behind, an end
    // could come to stand before its start.
    const taken = withRangeEnds(children, moved);
    const rest = children.filter(each => typeof each === 'string' || !taken.includes(each));
    // Going down, the paragraphs must also clear the end marks that belong to the one they pass.
    // With children A, B, the end of a bookmark in B, and C, moving A leaves B, end, C and puts A
    // at 2, before C. Going up, they take the place of the passed one itself.
    const last = by < 0 ? undefined : withRangeEnds(rest, [passed!]).at(-1)!;
    rest.splice(last ? rest.indexOf(last) + 1 : rest.indexOf(passed!), 0, ...taken);
    parent.children = rest;
    edit.moved.push(...moved);
    // An end of the selection beyond the last moved paragraph is drawn back to the end of that
    // one's text, so the selection stays within what moved.
    const place = ({ paragraph, offset }: (typeof selection)['anchor']) => ({
      paragraph: paragraphs[Math.min(Math.max(paragraph, from), to)]!.node,
      offset: paragraph > to ? paragraphs[to]!.text.length : offset,
    });
    return { anchor: place(selection.anchor), focus: place(selection.focus) };
  };

/** The neighboring paragraphs, with the ends of ranges behind them that begin in them. */
function withRangeEnds(
  children: readonly (LosslessNode | string)[],
  paragraphs: readonly LosslessNode[],
): readonly LosslessNode[] {
  // Start and end of one range give the same key: bookmarkStart and bookmarkEnd with id 5 both
  // become "bookmark 5".
  const rangeOf = (mark: LosslessNode) =>
    `${localName(mark).replace(/(?:Start|End)$/, '')} ${attribute(mark, 'id')}`;
  const starts = () =>
    STARTS.flatMap(name => paragraphs.flatMap(paragraph => walkShared(paragraph, name))).map(rangeOf);
  const all = [...paragraphs];
  // Stops at the first element that isn't the end of a range begun in these paragraphs, so marks
  // further on stay where they are. Strings between the elements are passed over and not taken.
  for (const each of children.slice(children.indexOf(paragraphs.at(-1)!) + 1)) {
    if (typeof each === 'string') continue;
    if (!/End$/.test(localName(each)) || !starts().includes(rangeOf(each))) break;
    all.push(each);
  }
  return all;
}

const STARTS = ['moveFromRangeStart', 'moveToRangeStart', 'bookmarkStart', 'commentRangeStart', 'permStart'];
