// Takes whole paragraphs over the one above or below them.
import { first } from '#core/lossless/find.ts';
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
    if (involved.some(index => !paragraphs[index] || document.parentOf(index) !== holder)) return undefined;
    const nodes = involved.map(index => paragraphs[index]!.node);
    if (nodes.some(node => first(first(node, 'pPr'), 'sectPr'))) return undefined;
    const parent = edit.holder(from);
    const { children } = parent;
    const moved = new Set(nodes.slice(1));
    const rest = children.filter(each => typeof each === 'string' || !moved.has(each));
    rest.splice(rest.indexOf(nodes[0]!) + (by < 0 ? 0 : 1), 0, ...nodes.slice(1));
    parent.children = rest;
    edit.moved.push(...moved);
    const place = ({ paragraph, offset }: (typeof selection)['anchor']) => ({
      paragraph: paragraphs[Math.min(Math.max(paragraph, from), to)]!.node,
      offset: paragraph > to ? paragraphs[to]!.text.length : offset,
    });
    return { anchor: place(selection.anchor), focus: place(selection.focus) };
  };
