// The engine of workbooks in pages of other documents: it is loaded when the first chart needs its cells.

import { chartWorkbooks, setChartWorkbooks } from '#charts/create/chart-workbook.ts';
import { readableWorkbook } from '#charts/create/embedded-chart.ts';
import { keptWorkbook } from '#charts/create/kept-workbook.ts';
import { nameOwnCells } from '#charts/create/own-references.ts';
import type { ReadCells } from '#charts/read/source-cells.ts';
import { showsHidden } from '#charts/stored/values.ts';
import { cloneTree } from '#core/lossless/edit.ts';
import { first } from '#core/lossless/find.ts';
import type { LosslessNode } from '#core/lossless/node.ts';
import type { StagedParts } from '#core/package/staged-parts.ts';

export async function readyWorkbooks(): Promise<void> {
  const { embeddedWorkbooks } = await import('#xlsx/embedded/chart-workbook.ts');
  setChartWorkbooks(embeddedWorkbooks);
}

/** The cells that a chart draws. */
export async function cellsOfWorkbook(root: LosslessNode, workbook: Uint8Array): Promise<ReadCells> {
  await readyWorkbooks();
  return chartWorkbooks().cellsOf(workbook, showsHidden(root));
}

/** The workbook behind a chart, or one that is made of what the chart keeps; nothing where that is nothing. */
export async function workbookToEdit(parts: StagedParts, part: string): Promise<Uint8Array | undefined> {
  await readyWorkbooks();
  const stored = readableWorkbook(parts, part);
  if (stored) return stored;
  const root = first(parts.read(part));
  if (!root) return undefined;
  const named = cloneTree(root);
  nameOwnCells(named, undefined);
  return keptWorkbook(named);
}
