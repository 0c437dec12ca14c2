// Answers pages that compare or combine Word documents.
import { basename } from 'node:path';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { newDocument } from '#main/documents/opening/new-document.ts';
import type { Opening } from '#main/documents/opening/opening.ts';
import { checkPackage } from '#main/documents/opening/package-checks.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { takeSavedContent, type UploadStores } from '#main/pages/messages/upload-stores.ts';
import type { Senders } from '#main/windows/send.ts';
import { type ComparedContent, comparingChannels } from '#shared/channels/documents/comparing.ts';
import { endingsOf } from '#shared/documents/file-types.ts';
import type { Dialogs, Messages, WindowId } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { compareOnThread } from './compare-on-thread.ts';

export interface ComparingHost {
  readonly messages: Pick<Messages, 'answer' | 'listen'>;
  readonly senders: Pick<Senders, 'sendTo'>;
  readonly dialogs: Dialogs;
  /** The file without its protection and in today's format; null when the password doesn't come. */
  readonly unlock: (bytes: Uint8Array, name: string, window: WindowId) => Promise<Uint8Array | null>;
  readonly opening: Pick<Opening, 'openMade'>;
  readonly uploads: UploadStores;
}

export function answerComparisons(host: ComparingHost): void {
  const { messages, senders, dialogs, unlock, opening, uploads } = host;
  // A page sends either the bytes themselves or the docId of content it has uploaded, which is
  // then taken from the upload stores.
  const wholeFile = (content: ComparedContent) =>
    wholeOf('docId' in content ? takeSavedContent(uploads, content).bytes! : content.bytes);
  // Comparisons under way, by the id that the page chose. The stop message finds its controller
  // here, so an id must not be used twice at the same time.
  const running = new Map<string, AbortController>();

  messages.answer(comparingChannels.chooseCompared, async (_, { window }) => {
    const filters = [{ name: tr('Word Documents'), extensions: endingsOf(({ kind }) => kind === 'docx') }];
    // A dismissed dialog gives no path, which the page hears as null, just as when the password
    // doesn't come.
    const [path] = await dialogs.open(window, { filters });
    if (path === undefined) return null;
    const name = basename(path);
    const bytes = await unlock(await readBytes(path), name, window);
    if (!bytes) return null;
    // Checked only after unlock, because a protected or old file isn't a docx package as it stands
    // on the disk.
    checkPackage('docx', bytes, path);
    return { name, path, bytes };
  });

  messages.answer(comparingChannels.compareDocuments, async (order, { window }) => {
    const { id, name, beside, author, combines, options } = order;
    const stopped = new AbortController();
    running.set(id, stopped);
    // Whole minutes in UTC: the first 16 characters of the ISO form end with the minutes, so
    // 14:37:52.418Z becomes 14:37:00Z. All changes of one comparison carry this same stamp.
    const date = `${new Date().toISOString().slice(0, 16)}:00Z`;
    const progress = (share: number) =>
      void senders.sendTo(window, comparingChannels.comparisonProgress, { id, share });
    try {
      // Read inside the try, so that content that can't be taken also clears the entry in running.
      const [original, revised] = [wholeFile(order.original), wholeFile(order.revised)];
      const request = { original, revised, track: { author, date }, combines, options };
      const bytes = await compareOnThread(request, progress, stopped.signal);
      // No bytes means that both say the same; no document is made and no tab opens.
      if (!bytes) return 'same';
      const initial = { name, bytes, ...(beside && { sourcePath: beside }) };
      const made = await newDocument('docx', 0, () => bytes, initial);
      // Whoever compares goes through the changes next.
      await opening.openMade({ ...made, ribbonTab: 'review' }, window);
      return 'opened';
    } catch (error) {
      // Goes by the signal and not by the error, since compareOnThread fails with whatever reason
      // the signal has. A stop that comes after the thread's answer doesn't hold back the new
      // document.
      if (stopped.signal.aborted) return 'stopped';
      throw error;
    } finally {
      running.delete(id);
    }
  });

  // An id that has ended or was never started is passed over.
  messages.listen(comparingChannels.stopComparison, ({ id }) => running.get(id)?.abort());
}
