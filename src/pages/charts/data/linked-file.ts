// The file from which a linked chart takes its numbers: it is read when a person asks for it.
import { kestro } from '#bridge/kestro.ts';
import { toBase64 } from '#core/bytes/base64.ts';
import type { ChartDataHost } from '#pages/charts/chart-host.ts';
import { IPC } from '#shared/channels.ts';
import { UserFacingError } from '#types/errors.ts';

/** The chart shows what its file holds now; nothing happens where the person doesn't agree that it is read. */
export async function updateFromFile(data: ChartDataHost, address: string): Promise<void> {
  const file = await kestro().request(IPC.readLinkedFile, { docId: data.docId(), target: address });
  if (file === null) return;
  if ('error' in file) throw new UserFacingError(file.error);
  await data.follow(toBase64(file.bytes));
}

/** Its numbers are changed there; the chart takes them over with the next update. */
export const openFile = (data: ChartDataHost, address: string): Promise<void> =>
  kestro().request(IPC.openLinkedFile, { docId: data.docId(), target: address });

/** Answers the address of the file that was chosen in its place. */
export async function changeFile(data: ChartDataHost): Promise<string | undefined> {
  const file = await kestro().request(IPC.chooseLinkedFile, { docId: data.docId() });
  if (file === null) return undefined;
  if ('error' in file) throw new UserFacingError(file.error);
  await data.follow(toBase64(file.bytes), file.address);
  return file.address;
}
