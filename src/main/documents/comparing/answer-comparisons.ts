// Answers pages that compare or combine Word documents.
import { basename } from 'node:path';
import { wholeOf } from '#core/zip/pieced-file.ts';
import { newDocument } from '#main/documents/opening/new-document.ts';
import type { Opening } from '#main/documents/opening/opening.ts';
import { checkPackage } from '#main/documents/opening/package-checks.ts';
import type { PasswordPrompts } from '#main/documents/passwords/password-prompts.ts';
import { unlockPackage } from '#main/documents/passwords/plain-package.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import { takeSavedContent, type UploadStores } from '#main/pages/messages/upload-stores.ts';
import type { Senders } from '#main/windows/send.ts';
import { type ComparedContent, comparingChannels } from '#shared/channels/comparing.ts';
import type { Dialogs, Messages } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { compareOnThread } from './compare-on-thread.ts';

export interface ComparingHost {
  readonly messages: Pick<Messages, 'answer' | 'listen'>;
  readonly senders: Pick<Senders, 'sendTo'>;
  readonly dialogs: Dialogs;
  readonly prompts: Pick<PasswordPrompts, 'ask'>;
  readonly opening: Pick<Opening, 'openMade'>;
  readonly uploads: UploadStores;
}

export function answerComparisons(host: ComparingHost): void {
  const { messages, senders, dialogs, prompts, opening, uploads } = host;
  const wholeFile = (content: ComparedContent) =>
    wholeOf('docId' in content ? takeSavedContent(uploads, content).bytes! : content.bytes);
  const running = new Map<string, AbortController>();

  messages.answer(comparingChannels.chooseCompared, async (_, { window }) => {
    const filters = [{ name: tr('Word Documents'), extensions: ['docx', 'docm', 'dotx', 'dotm'] }];
    const [path] = await dialogs.open(window, { filters });
    if (path === undefined) return null;
    const name = basename(path);
    const ask = (incorrect: boolean) => prompts.ask(name, incorrect, window);
    const plain = await unlockPackage(await readBytes(path), name, undefined, ask);
    if (!plain) return null;
    checkPackage('docx', plain.bytes, path);
    return { name, bytes: plain.bytes };
  });

  messages.answer(comparingChannels.compareDocuments, async (order, { window }) => {
    const { id, name, author, combines, options } = order;
    const stopped = new AbortController();
    running.set(id, stopped);
    const date = `${new Date().toISOString().slice(0, 16)}:00Z`;
    const progress = (share: number) =>
      void senders.sendTo(window, comparingChannels.comparisonProgress, { id, share });
    try {
      const [original, revised] = [wholeFile(order.original), wholeFile(order.revised)];
      const request = { original, revised, track: { author, date }, combines, options };
      const bytes = await compareOnThread(request, progress, stopped.signal);
      if (!bytes) return 'same';
      await opening.openMade(await newDocument('docx', 0, () => bytes, { name, bytes }), window);
      return 'opened';
    } catch (error) {
      if (stopped.signal.aborted) return 'stopped';
      throw error;
    } finally {
      running.delete(id);
    }
  });

  messages.listen(comparingChannels.stopComparison, ({ id }) => running.get(id)?.abort());
}
