// Answers pages that take slides out of a presentation that isn't open.
import { basename } from 'node:path';
import { checkPackage } from '#main/documents/opening/package-checks.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import type { SlidePictures } from '#main/previews/slide-pictures.ts';
import { otherDeckChannels } from '#shared/channels/other-decks.ts';
import type { Dialogs, Messages, WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** What is done with a presentation beside the main thread. */
export interface SlideSource {
  readonly pictures: Pick<SlidePictures, 'slides'>;
  /** A presentation of nothing but these slides. */
  readonly slidesOf: (bytes: Uint8Array, slides: readonly number[]) => Promise<Uint8Array>;
}

export interface OtherDecksHost extends SlideSource {
  readonly messages: Pick<Messages, 'answer' | 'listen'>;
  readonly dialogs: Pick<Dialogs, 'open'>;
  /** The file without its protection, for which the person is asked for the password; null when none comes. */
  readonly unlock: (bytes: Uint8Array, name: string, window: WindowId) => Promise<Uint8Array | null>;
}

interface ChosenDeck {
  readonly path: string;
  readonly bytes: Uint8Array;
}

const extensions = ['pptx', 'pptm', 'potx', 'potm', 'ppsx', 'ppsm'];

/** Each window looks at one presentation at a time, which goes with its page. */
export function answerOtherDecks(host: OtherDecksHost): { pageLeft(window: WindowId): void } {
  const { messages, dialogs, unlock, pictures, slidesOf } = host;
  const chosen = new Map<WindowId, ChosenDeck>();
  const drawn = ({ path, bytes }: ChosenDeck, slides: readonly number[]) =>
    pictures.slides(path, slides, async () => bytes);
  const chosenIn = (window: WindowId) => {
    const deck = chosen.get(window);
    if (deck) return deck;
    throw new UserFacingError(tr('Choose the presentation again.'));
  };

  messages.answer(otherDeckChannels.chooseOtherDeck, async (_, { window }) => {
    const [path] = await dialogs.open(window, {
      filters: [{ name: tr('PowerPoint Presentations'), extensions }],
    });
    if (path === undefined) return null;
    const name = basename(path);
    const bytes = await unlock(await readBytes(path), name, window);
    if (!bytes) return null;
    checkPackage('pptx', bytes, path);
    const deck = { path, bytes };
    const { total } = await drawn(deck, [0]);
    chosen.set(window, deck);
    return { name, count: total };
  });
  messages.answer(otherDeckChannels.otherDeckPictures, async ({ slides }, { window }) =>
    (await drawn(chosenIn(window), slides)).pictures.map(({ png }) => png),
  );
  messages.answer(otherDeckChannels.otherDeckSlides, ({ slides }, { window }) =>
    slidesOf(chosenIn(window).bytes, slides),
  );
  messages.listen(otherDeckChannels.leaveOtherDeck, (_, { window }) => void chosen.delete(window));
  return { pageLeft: window => void chosen.delete(window) };
}
