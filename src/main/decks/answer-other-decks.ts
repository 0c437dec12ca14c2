// Answers pages that take slides out of a presentation that isn't open.
import { basename } from 'node:path';
import { checkPackage } from '#main/documents/opening/package-checks.ts';
import { readBytes } from '#main/files/stores/read-bytes.ts';
import type { SlidePictures } from '#main/previews/slide-pictures.ts';
import type { Happened } from '#main/windows/happened.ts';
import type { Revision } from '#pptx/compare/revisions.ts';
import { type OtherDeck, otherDeckChannels } from '#shared/channels/documents/other-decks.ts';
import { endingsOf } from '#shared/documents/file-types.ts';
import type { Dialogs, Messages, WindowId } from '#shell/shell.ts';
import { UserFacingError } from '#types/errors.ts';
import { tr } from '#types/tr.ts';

/** What is done with a presentation beside the main thread. */
export interface SlideSource {
  readonly pictures: Pick<SlidePictures, 'slides'>;
  /** A presentation of nothing but these slides. */
  readonly slidesOf: (bytes: Uint8Array, slides: readonly number[]) => Promise<Uint8Array>;
  /** What the second version of a presentation changed. */
  readonly compare: (original: Uint8Array, revised: Uint8Array) => Promise<readonly Revision[]>;
}

export interface OtherDecksHost extends SlideSource {
  /**
   * Either event ends a window's hold on its presentations: a page can go while its window stays.
   */
  readonly happened: Pick<Happened, 'pageLeft' | 'windowClosed'>;
  readonly messages: Pick<Messages, 'answer' | 'listen'>;
  readonly dialogs: Pick<Dialogs, 'open'>;
  /** The file without its protection and in today's format; null when the password doesn't come. */
  readonly unlock: (bytes: Uint8Array, name: string, window: WindowId) => Promise<Uint8Array | null>;
}

/**
 * A presentation as it was when it was read. Entries aren't altered later: a file that has changed
 * gets an entry and a number of its own.
 */
interface ChosenDeck {
  readonly window: WindowId;
  readonly path: string;
  /** As the file held them, under its protection. */
  readonly stored: Uint8Array;
  /**
   * What unlock gave; drawing, taking slides and comparing work with these, not with the file.
   */
  readonly bytes: Uint8Array;
  /**
   * Kept so that rereading an unchanged file needs no drawing.
   */
  readonly count: number;
}

const extensions = endingsOf(({ kind }) => kind === 'pptx');

/** Presentations that a page looks at go with it, if it doesn't leave them before. */
export function answerOtherDecks(host: OtherDecksHost): void {
  const { happened, messages, dialogs, unlock, pictures, slidesOf, compare } = host;
  const chosen = new Map<number, ChosenDeck>();
  // Numbers are shared by all windows and not given twice, so a page with an old number can't come
  // upon a later presentation.
  let last = 0;
  // Hands over the bytes in memory, so the pictures fit the chosen version even if the file at
  // this path has changed since.
  const drawn = ({ path, bytes }: Pick<ChosenDeck, 'path' | 'bytes'>, slides: readonly number[]) =>
    pictures.slides(path, slides, async () => bytes);
  // A number that was left and one that belongs to another window fail alike, so a page learns
  // nothing about the choices of others.
  const chosenBy = (window: WindowId, number: number) => {
    const deck = chosen.get(number);
    if (deck?.window === window) return deck;
    throw new UserFacingError(tr('Choose the presentation again.'));
  };
  // Unlocks, checks and counts before anything is kept: a missing password or a failure on the way
  // leaves the map as it was.
  const read = async (window: WindowId, path: string, stored: Uint8Array): Promise<OtherDeck | null> => {
    const name = basename(path);
    const bytes = await unlock(stored, name, window);
    if (!bytes) return null;
    checkPackage('pptx', bytes, path);
    // The first slide is drawn for the sake of the total that comes with it.
    const { total: count } = await drawn({ path, bytes }, [0]);
    // Nothing is awaited between raising the number and returning it, so two readings at the same
    // time can't mix up theirs.
    chosen.set(++last, { window, path, stored, bytes, count });
    return { deck: last, name, count };
  };

  messages.answer(otherDeckChannels.chooseOtherDeck, async (_, { window }) => {
    const [path] = await dialogs.open(window, {
      filters: [{ name: tr('PowerPoint Presentations'), extensions }],
    });
    if (path === undefined) return null;
    return read(window, path, await readBytes(path));
  });
  messages.answer(otherDeckChannels.rereadOtherDeck, async ({ deck }, { window }) => {
    // Asked before the file is read, so a window can only have files read again that it chose
    // itself.
    const { path, stored, count } = chosenBy(window, deck);
    const now = await readBytes(path);
    // Compares the files as stored, still protected, so unlock is called again only if something
    // changed. Deck 1 stays 1 for equal bytes; otherwise the answer has the next free number, or
    // is null if the password doesn't come, and deck 1 remains usable.
    return Buffer.compare(stored, now) === 0
      ? { deck, name: basename(path), count }
      : read(window, path, now);
  });
  messages.answer(otherDeckChannels.otherDeckPictures, async ({ deck, slides }, { window }) =>
    (await drawn(chosenBy(window, deck), slides)).pictures.map(({ png }) => png),
  );
  messages.answer(otherDeckChannels.otherDeckSlides, ({ deck, slides }, { window }) =>
    slidesOf(chosenBy(window, deck).bytes, slides),
  );
  // The page sends the original, and the chosen presentation counts as the revised version.
  messages.answer(otherDeckChannels.compareOtherDeck, ({ deck, original }, { window }) =>
    compare(original, chosenBy(window, deck).bytes),
  );
  messages.listen(otherDeckChannels.leaveOtherDeck, ({ deck }) => void chosen.delete(deck));
  const leave = (window: WindowId) => {
    // A Map may lose entries while it is walked through; the rest are still visited.
    for (const [deck, by] of chosen) if (by.window === window) chosen.delete(deck);
  };
  happened.pageLeft.subscribe(leave);
  // This event wraps the window in an object, unlike pageLeft. If both come, the second finds
  // nothing left to delete.
  happened.windowClosed.subscribe(({ window }) => leave(window));
}
