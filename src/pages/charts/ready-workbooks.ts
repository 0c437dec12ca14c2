// The engine of workbooks in pages of other documents: it is loaded when the first chart needs its cells.
import { chartWorkbooks, setChartWorkbooks } from '#charts/data/chart-workbook.ts';
import type { ReadCells } from '#charts/read/chart-data.ts';

export async function readyWorkbooks(): Promise<void> {
  const { embeddedWorkbooks } = await import('#xlsx/embedded/chart-workbook.ts');
  setChartWorkbooks(embeddedWorkbooks);
}

export async function cellsOfWorkbook(workbook: Uint8Array): Promise<ReadCells> {
  await readyWorkbooks();
  return chartWorkbooks().cellsOf(workbook, true);
}
