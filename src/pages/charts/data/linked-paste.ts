// A chart on the clipboard that shall follow the workbook from which it was copied.
import type { CarriedChart } from '#charts/create/carried-chart.ts';
import { linkedFileAddress } from '#core/linked-files/linked-file.ts';
import { readClipboard } from '#pages/shared/clipboard/clipboard.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { unpackChart } from './copied-chart.ts';

/** `into` is the path of the document that gets it: files beside it are named without their folder. */
export async function linkedChart(into: string | null): Promise<CarriedChart> {
  const { own } = await readClipboard();
  const chart = unpackChart(own?.chart);
  if (!chart?.file) throw new UserFacingError(tr('Copy a chart of a saved workbook first.'));
  return { ...chart, link: linkedFileAddress(chart.file, into) };
}
