// Answers pages that keep AutoText entries and sources.
import { wordStoreChannels } from '#shared/channels/documents/word-stores.ts';
import type { Dialogs, Messages } from '#shell/shell.ts';
import { tr } from '#types/tr.ts';
import { browseMasterSources, readMasterSources, writeMasterSources } from './source-lists.ts';
import { readWordAutoText, saveWordAutoText } from './word-autotext.ts';

export function answerWordStores(messages: Pick<Messages, 'answer'>, dialogs: Dialogs, folder: string): void {
  messages.answer(wordStoreChannels.autoText, () => readWordAutoText(folder));
  messages.answer(wordStoreChannels.saveAutoText, ({ text }) => saveWordAutoText(text, folder));
  messages.answer(wordStoreChannels.masterSources, () => readMasterSources(folder));
  messages.answer(wordStoreChannels.saveMasterSources, ({ xml }) => writeMasterSources(xml, folder));
  messages.answer(wordStoreChannels.browseMasterSources, (_, { window }) => {
    const filters = [{ name: tr('Source Lists'), extensions: ['xml'] }];
    return browseMasterSources(async () => (await dialogs.open(window, { filters }))[0], folder);
  });
}
