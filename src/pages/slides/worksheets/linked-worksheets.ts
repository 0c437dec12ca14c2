// Cells of a workbook on a slide that go on following it: the slide has their picture, and the address of the file.
import { kestro } from '#bridge/kestro.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import { itemAddress, linkedFileAddress } from '#core/linked-files/linked-file.ts';
import { linkedChart } from '#pages/charts/data/linked-paste.ts';
import { readClipboard } from '#pages/shared/clipboard/clipboard.ts';
import { doubtAbout } from '#pages/shared/links/doubtful-cell.ts';
import { linkedWorksheet } from '#pages/shared/worksheets/shown-worksheet.ts';
import { inPoints } from '#pages/slides/shapes/frames.ts';
import type { SlideTools } from '#pages/slides/slide-tools.ts';
import type { OleLink } from '#pptx/deck-model/shape.ts';
import type { WorksheetContent } from '#pptx/edit/worksheets/worksheet-content.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';
import { insertContent } from './held-worksheets.ts';

interface LinkedContent {
  readonly content: WorksheetContent;
  /** What the person has to look after. */
  readonly doubt?: string;
}

/** What the cells show now; nothing when the file has them no longer. */
export async function linkedContent(
  address: string,
  { item, labels }: Pick<OleLink, 'item' | 'labels'>,
  bytes: Uint8Array,
): Promise<LinkedContent | undefined> {
  const shown = await linkedWorksheet(bytes, { item: item && plain(item), labels });
  if (!shown) return undefined;
  const { picture, width, height, isDoubtful } = shown;
  const content = {
    link: shown.item ? itemAddress(address, encodeURI(shown.item)) : address,
    labels: shown.labels,
    preview: toBase64(picture),
    ...inPoints({ width, height }),
  };
  return { content, ...(isDoubtful && { doubt: doubtAbout(labels, shown.item ?? '') }) };
}

function plain(item: string): string {
  try {
    return decodeURI(item);
  } catch {
    return item;
  }
}

/** The address of the file alone, as charts have it, too. */
export const fileOf = ({ target, item }: OleLink): string =>
  item ? target.slice(0, -(item.length + 1)).replace(/^\.\//, '') : target;

/** What was copied in a workbook: a chart, or cells. */
export async function pasteAsLink(view: SlideTools): Promise<void> {
  const { own } = await readClipboard();
  if (own?.chart) return view.charts.host.paste?.(await linkedChart(view.addressedFrom));
  const { cellsOnClipboard } = await import('#pages/sheet/view/clipboard/sheet-clipboard.ts');
  const cells = await cellsOnClipboard();
  const { from, range } = cells && 'range' in cells ? cells : {};
  if (!from?.filePath || !range)
    throw new UserFacingError(tr('Copy cells or a chart of a saved workbook first.'));
  const address = linkedFileAddress(from.filePath, view.addressedFrom);
  const file = await kestro().request(IPC.readLinkedFile, { docId: view.docId, target: address });
  if (!file) return;
  if ('error' in file) throw new UserFacingError(file.error);
  const { top, left, bottom, right } = range;
  const item = encodeURI(`${from.sheet}!R${top}C${left}:R${bottom}C${right}`);
  const linked = await linkedContent(address, { item }, file.bytes);
  if (linked) await insertContent(view, tr('Paste Link'), linked.content);
}
