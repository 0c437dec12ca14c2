// Pasted cells and text that go into the cells of a table on the slide.
import type { SlideTextLine } from '#drawing/model/text.ts';
import type { SlideEditor } from '#pages/slides/slide-editor.ts';
import type { CellArea } from '#pptx/edit/tables/cell-area.ts';
import { tr } from '#types/tr.ts';
import { type CellTexts, filledCells } from './copied-cells.ts';

/** They go into the selected cells, or from the open one on; tells whether there are any. */
export function fillCells(view: SlideEditor, texts: CellTexts): boolean {
  const { slide, selected, selection } = view;
  const from = selection.cells ?? selection.cell;
  const [table] = selected;
  if (!slide || !table || !from) return false;
  const fitted = selection.cells ? overArea(texts, selection.cells) : texts;
  void view.edit(filledCells(slide.index, table, from, fitted), { name: tr('Paste') });
  return true;
}

/** Text comes into each of the selected cells; tells whether there are any. */
export const fillSelectedCells = (view: SlideEditor, lines: readonly SlideTextLine[]): boolean =>
  view.selection.cells !== undefined && fillCells(view, [[lines]]);

/** A single cell is meant for all of them. */
export function overArea(texts: CellTexts, { rows, columns }: CellArea): CellTexts {
  const [[only, ...beside] = [], ...below] = texts;
  if (!only || beside.length > 0 || below.length > 0) return texts;
  return Array.from({ length: rows }, () => Array.from({ length: columns }, () => only));
}
